import type { DatabaseSync } from 'node:sqlite';
import { byProducts, consumed } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number, only } from '../../basics/values.ts';
import { insideRate, productsFor } from './products.ts';

interface Part {
  ProductID: number;
  Qty: number;
  /** What it costs besides its worth; by-products have none. */
  Expenses: number;
}

/** What a product is made of, and what is left over. The quantities of both lists make `qty` pieces of it. */
interface BillOfMaterials {
  qty: number;
  materials: Part[];
  byProducts: Part[];
}

/** The bill of materials of a product as its screen keeps it. */
export function bomOf(database: DatabaseSync, productID: unknown): Data | undefined {
  const row = database
    .prepare(`SELECT data FROM records WHERE kind = 'BOM' AND data ->> '$.ProductID' = ? ORDER BY id`)
    .get(number(productID));
  return row && JSON.parse(String(row.data));
}

/** The bill of materials of a product, if it has one. */
export function billOfMaterials(database: DatabaseSync, productID: unknown): BillOfMaterials | undefined {
  const bill = bomOf(database, productID);
  const parts = (rows: Data[]): Part[] =>
    rows.map(({ ProductID, Qty, Expenses }) => ({ ProductID, Qty, Expenses: number(Expenses) }));
  return bill && { qty: bill.Qty, materials: parts(bill.Materials), byProducts: parts(bill.ByProducts) };
}

/**
 * The material and the by-products of all that a production makes, each product once in its list. What has gone into other goods
 * already is in `used`; products that are made no more have a quantity below zero, and give theirs back.
 */
export function partsOfMade({ store, database }: Context, made: readonly Data[], used: readonly Data[] = []): Data[] {
  const parts = new Map(used.map((part) => [`${part.ListName} ${part.ProductID}`, part]));
  for (const row of made) {
    const bill = billOfMaterials(database, row.ProductID);
    if (!bill) continue;
    const times = (number(row.Qty) * (number(row.Conversion) || 1)) / bill.qty;
    const add = (ListName: string, { ProductID, Qty, Expenses: each }: Part) => {
      const key = `${ListName} ${ProductID}`;
      const { ProductName } = store.get('Product', ProductID) ?? {};
      const known = parts.get(key);
      const total = roundTo(number(known?.Qty) + Qty * times, 4);
      const Expenses = Math.max(0, roundTo(number(known?.Expenses) + each * times, 2));
      if (total <= 0) parts.delete(key);
      else if (ProductName) parts.set(key, { ListName, ProductID, ProductName, Qty: total, Expenses });
    };
    for (const part of bill.materials) add(consumed, part);
    for (const part of bill.byProducts) add(byProducts, part);
  }
  return [...parts.values()];
}

/** The bill as its screen shows it: each row with the unit of its product and what that costs today. */
export function toldBill(bill: Data, context: Context): Data {
  const complete = productsFor(context);
  const shown = (rows: readonly Data[] = []) =>
    rows.map((row, index) => {
      const product = context.store.get('Product', row.ProductID);
      const { UnitID, ...rates } = product ? complete(product) : row;
      return { ...row, SNo: index + 1, UnitID, CostRate: insideRate(context.store, rates) };
    });
  const { UnitID } = context.store.get('Product', bill.ProductID) ?? {};
  return { ...bill, UnitID, Materials: shown(bill.Materials), ByProducts: shown(bill.ByProducts) };
}

/** Checks a bill that was sent, and leaves out the rows into which nothing was typed. */
export function preparedBill(bill: Data, { store, database }: Context): Data {
  const named = (id: unknown) => `"${store.get('Product', id)?.ProductName ?? ''}"`;
  const ProductID = number(bill.ProductID);
  const product = store.get('Product', ProductID);
  if (!product) throw new Refusal('Choose the product that is made.');
  if (!(number(bill.Qty) > 0)) throw new Refusal('Output Qty must be above zero.');
  const other = bomOf(database, ProductID);
  if (other && other.BOMID !== number(bill.BOMID))
    throw new Refusal(`${named(ProductID)} has a bill of materials already.`);

  const checked = (rows: readonly Data[] = []) =>
    rows
      .filter((row) => number(row.ProductID) || number(row.Qty) || String(row.ProductName ?? '').trim())
      .map((row) => {
        const { ProductName } = store.get('Product', row.ProductID) ?? {};
        if (!ProductName) throw new Refusal('Every row needs a product.');
        if (!(number(row.Qty) > 0)) throw new Refusal(`The quantity of "${ProductName}" must be above zero.`);
        const own = { ProductID: number(row.ProductID), ProductName, Qty: number(row.Qty) };
        return { ...only('Remarks', row), ...own, Expenses: number(row.Expenses) };
      });
  const [Materials, ByProducts] = [checked(bill.Materials), checked(bill.ByProducts)];
  if (!Materials.length) throw new Refusal('Enter what the product is made of.');
  if (ByProducts.some((row) => row.ProductID === ProductID))
    throw new Refusal(`${named(ProductID)} cannot be its own by-product.`);
  for (const material of Materials)
    if (contains(database, material.ProductID, ProductID))
      throw new Refusal(
        material.ProductID === ProductID
          ? `${named(ProductID)} cannot be made of itself.`
          : `${named(ProductID)} cannot be made of ${named(material.ProductID)}, which is made of it.`,
      );
  const head = { ...only('BOMID Revision Remarks', bill), Weight: number(bill.Weight), Qty: number(bill.Qty) };
  return { ...head, ProductID, ProductName: product.ProductName, Materials, ByProducts };
}

/** Whether a product is another one or is made of it, be it through others. */
function contains(database: DatabaseSync, product: number, wanted: number): boolean {
  const found = new Set([product]);
  // Products that are found on the way join the set and have their turn.
  for (const id of found)
    for (const { ProductID } of billOfMaterials(database, id)?.materials ?? []) found.add(ProductID);
  return found.has(wanted);
}

/** Whether one of two products goes into the other, or is left over from it. */
export const isMadeOf = (database: DatabaseSync, one: number, other: number): boolean =>
  [
    [one, other],
    [other, one],
  ].some(
    ([made, part]) =>
      contains(database, made, part) ||
      billOfMaterials(database, made)?.byProducts.some(({ ProductID }) => ProductID === part),
  );
