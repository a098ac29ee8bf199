/** How many grams one of a unit is, by the names that people and GST give it. */
const grams: Record<string, number> = Object.fromEntries([
  ...['G', 'GM', 'GMS', 'GRM', 'GRMS', 'GRAM', 'GRAMS'].map((name) => [name, 1]),
  ...['KG', 'KGS', 'KILO', 'KILOS', 'KILOGRAM', 'KILOGRAMS'].map((name) => [name, 1000]),
]);

/** How many grams one of a unit is that has such a name; 0 if it is no weight. */
export const gramsOf = (name: unknown): number => grams[String(name ?? '').toUpperCase()] ?? 0;
