import type { Records } from './records.ts';

/** What one of a unit weighs in grams, by its name or its code for GST. */
const grams = new Map([
  ...['G', 'GM', 'GMS', 'GRM', 'GRMS', 'GRAM', 'GRAMS'].map((name) => [name, 1] as const),
  ...['KG', 'KGS', 'KILO', 'KILOGRAM', 'KILOGRAMS'].map((name) => [name, 1000] as const),
]);

/** A chain of 8.4 g that jewellers sell by the gram weighed 8.4 times 8.4 g in stock. */
export function goldByTheGram(records: Records): void {
  const { database } = records;
  const [setting] = records.list('Setting');
  if (!['JEWELLERY (RETAIL)', 'JEWELLERY (WHOLESALE)'].includes(setting?.Company?.BusinessVertical)) return;
  const units = new Map<unknown, number>();
  for (const { ComboID, ComboName, AliasName } of records.list('UnitName')) {
    const [each] = [ComboName, AliasName].flatMap((name) => grams.get(String(name ?? '').toUpperCase()) ?? []);
    if (each) units.set(ComboID, each);
  }
  const change = database.prepare(`
    UPDATE movements SET NetWeight = round((QtyIn + QtyOut) * :each, 4),
        GrossWeight = round((QtyIn + QtyOut) * :each * (batch.data ->> '$.GrossWeight')
          / coalesce(nullif(batch.data ->> '$.NetWeight', 0), batch.data ->> '$.GrossWeight'), 4)
      FROM records AS batch
      WHERE movements.ProductID = :product AND batch.kind = 'Batch' AND batch.id = movements.BatchID
        AND batch.data ->> '$.GrossWeight' > 0`);
  for (const { ProductID, UnitID, Units } of records.list('Product')) {
    const each = units.get(Units?.[0]?.UnitID ?? UnitID);
    if (each) change.run({ each, product: ProductID });
  }
}
