import { remembered } from '../../basics/remembered.ts';
import { compareNames } from '../../basics/values.ts';

/** What a product is found by: its own name, and in small letters all that somebody may type. */
export interface NamedProduct {
  ProductID: number;
  name: string;
  codes: readonly string[];
}

/** All products by name. */
export const productNames = remembered('Product', (database): readonly NamedProduct[] => {
  const rows = database
    .prepare(
      "SELECT id, name, data ->> '$.AliasName' AS code, data ->> '$.Barcode' AS barcode FROM records WHERE kind = 'Product'",
    )
    .all();
  const lower = (text: unknown) => String(text ?? '').toLowerCase();
  return rows
    .map(({ id, name, code, barcode }) => ({
      ProductID: Number(id),
      name: String(name),
      codes: [name, code, barcode].map(lower),
    }))
    .sort((one, other) => compareNames(one.name, other.name));
});
