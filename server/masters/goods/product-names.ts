import type { DatabaseSync } from 'node:sqlite';

/** What a product is found by: its own name, and in small letters all that somebody may type. */
export interface NamedProduct {
  ProductID: number;
  name: string;
  codes: readonly string[];
}

const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });
const known = new WeakMap<DatabaseSync, { mark: unknown; products: readonly NamedProduct[] }>();

/** All products by name. They are read again only after one of them has changed: a search runs at every key. */
export function productNames(database: DatabaseSync): readonly NamedProduct[] {
  const mark = database.prepare("SELECT value FROM numbers WHERE name = 'ProductMark'").get()?.value;
  const before = known.get(database);
  if (before && before.mark === mark) return before.products;
  const rows = database
    .prepare(
      "SELECT id, name, data ->> '$.AliasName' AS code, data ->> '$.Barcode' AS barcode FROM records WHERE kind = 'Product'",
    )
    .all();
  const lower = (text: unknown) => String(text ?? '').toLowerCase();
  const products = rows
    .map(({ id, name, code, barcode }) => ({
      ProductID: Number(id),
      name: String(name),
      codes: [name, code, barcode].map(lower),
    }))
    .sort((one, other) => compare(one.name, other.name));
  known.set(database, { mark, products });
  return products;
}
