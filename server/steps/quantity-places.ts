import type { Records } from './records.ts';

/** To how many places after the point a quantity is given, as far as quantities go. */
const places = (quantity: string): string =>
  `CASE ${[0, 1, 2, 3].map((place) => `WHEN abs(${quantity} - round(${quantity}, ${place})) < 1e-6 THEN ${place}`).join(' ')} ELSE 4 END`;

/** Quantities keep to the decimals of their product from now on. Goods that moved in smaller parts get the places they need. */
export function quantityPlaces({ database }: Records): void {
  database.exec(`
    CREATE TEMP TABLE needed AS
      SELECT ProductID, max(${places('Qty')}, ${places("coalesce(data ->> '$.Free', 0)")}) AS places FROM items;
    CREATE TEMP TABLE most AS SELECT ProductID, max(places) AS places FROM needed GROUP BY ProductID;
    UPDATE records SET data = json_set(data, '$.Decimals', places) FROM most
      WHERE kind = 'Product' AND id = ProductID AND CAST(data ->> '$.Decimals' AS INTEGER) < places;
    DROP TABLE needed;
    DROP TABLE most;
  `);
}
