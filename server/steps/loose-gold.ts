import type { Records } from './records.ts';

/** What one of a unit weighs in grams, by its name or its code for GST. */
const grams = new Map([
  ...['G', 'GM', 'GMS', 'GRM', 'GRMS', 'GRAM', 'GRAMS'].map((name) => [name, 1] as const),
  ...['KG', 'KGS', 'KILO', 'KILOGRAM', 'KILOGRAMS'].map((name) => [name, 1000] as const),
]);

/**
 * What jewellers sell by the gram weighed nothing in stock where it had no batch, such as old gold, or where nobody had typed the weight
 * of its batch. A gram weighs a gram, and such a batch what was brought of it first.
 */
export function looseGold(records: Records): void {
  const { database } = records;
  const [setting] = records.list('Setting');
  if (!['JEWELLERY (RETAIL)', 'JEWELLERY (WHOLESALE)'].includes(setting?.Company?.BusinessVertical)) return;
  const units = new Map<unknown, number>();
  for (const { ComboID, ComboName, AliasName } of records.list('UnitName')) {
    const [each] = [ComboName, AliasName].flatMap((name) => grams.get(String(name ?? '').toUpperCase()) ?? []);
    if (each) units.set(ComboID, each);
  }
  const move = database.prepare(`
    UPDATE movements SET GrossWeight = max(GrossWeight, round((QtyIn + QtyOut) * :each, 4)),
        NetWeight = round((QtyIn + QtyOut) * :each, 4)
      WHERE ProductID = :product AND NOT NetWeight`);
  const weigh = database.prepare(`
    UPDATE records SET data = json_set(data, '$.GrossWeight', came.weight, '$.NetWeight', came.weight)
      FROM (SELECT BatchID, round(QtyIn * :each, 4) AS weight, min(VouDate || printf('%012d', VouID)) FROM movements
        WHERE ProductID = :product AND BatchID AND QtyIn > 0 GROUP BY BatchID) AS came
      WHERE kind = 'Batch' AND id = came.BatchID AND NOT coalesce(data ->> '$.GrossWeight', 0)`);
  for (const { ProductID, UnitID, Units } of records.list('Product')) {
    const each = units.get(Units?.[0]?.UnitID ?? UnitID);
    if (!each) continue;
    weigh.run({ each, product: ProductID });
    move.run({ each, product: ProductID });
  }
}
