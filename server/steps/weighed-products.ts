import type { Records } from './records.ts';

/** What one of a unit weighs in grams, by its name or its code for GST. */
const grams = new Map([
  ...['G', 'GM', 'GMS', 'GRM', 'GRMS', 'GRAM', 'GRAMS'].map((name) => [name, 1] as const),
  ...['KG', 'KGS', 'KILO', 'KILOGRAM', 'KILOGRAMS'].map((name) => [name, 1000] as const),
]);

/** The products that a jeweller sells by the gram, with the weight of their unit. Other businesses have none. */
export function weighedProducts(records: Records): { product: number; each: number }[] {
  const [setting] = records.list('Setting');
  if (!['JEWELLERY (RETAIL)', 'JEWELLERY (WHOLESALE)'].includes(setting?.Company?.BusinessVertical)) return [];
  const units = new Map<unknown, number>();
  for (const { ComboID, ComboName, AliasName } of records.list('UnitName')) {
    const [each] = [ComboName, AliasName].flatMap((name) => grams.get(String(name ?? '').toUpperCase()) ?? []);
    if (each) units.set(ComboID, each);
  }
  return records.list('Product').flatMap(({ ProductID, UnitID, Units }) => {
    const each = units.get(Units?.[0]?.UnitID ?? UnitID);
    return each ? { product: ProductID, each } : [];
  });
}
