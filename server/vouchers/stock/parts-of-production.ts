import { produced } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { partsOfMade } from '../../masters/goods/bill-of-materials.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { stored } from '../record/stored-vouchers.ts';
import { piecesOf, sum } from '../record/sums-of-rows.ts';

/**
 * The material and the by-products of what a production makes. A new one takes them from the bills of materials. A stored one keeps
 * what it has used, whatever these say by now: so much more or less of it, where all its products become more or fewer alike, and
 * else what the bills say of the difference.
 */
export function partsFor(context: Context, made: readonly Data[]): Data[] {
  const source = context.database.prepare('SELECT VouID FROM items WHERE BillingID = ?');
  const known = made.map(({ OldBillingID }) => source.get(number(OldBillingID))).find((row) => row);
  const rows: Data[] = known ? itemsOf(context, stored(context, known.VouID).VouID) : [];
  const isMade = ({ ListName }: Data) => ListName === produced;
  const [before, now] = [piecesOfEach(rows.filter(isMade)), piecesOfEach(made)];
  if (![...now.keys()].some((product) => before.has(product))) return partsOfMade(context, made);

  const products = [...new Set([...before.keys(), ...now.keys()])];
  const times = products.map((id) => roundTo((now.get(id) ?? 0) / (before.get(id) ?? 0), 8));
  const isAlike = times.every((other) => other === times[0]);
  const used = usedBy(
    rows.filter((row) => !isMade(row)),
    isAlike ? times[0] : 1,
    partsOfMade(context, rows.filter(isMade)),
  );
  if (isAlike) return used;
  const difference = products.map((ProductID) => ({
    ProductID,
    Qty: roundTo((now.get(ProductID) ?? 0) - (before.get(ProductID) ?? 0), 4),
  }));
  return partsOfMade(context, difference, used);
}

/** How many pieces of each product some rows hold. */
const piecesOfEach = (rows: readonly Data[]): Map<number, number> =>
  new Map(
    [...Map.groupBy(rows, ({ ProductID }): number => ProductID)].map(([ProductID, own]) => [
      ProductID,
      roundTo(
        own.reduce((pieces, row) => pieces + piecesOf(row), 0),
        4,
      ),
    ]),
  );

/**
 * So many times what some rows have used, each product once in its list. Where somebody has typed how much that was, `needed` says what
 * it should have been.
 */
const usedBy = (rows: readonly Data[], times: number, needed: readonly Data[]): Data[] =>
  [...Map.groupBy(rows, ({ ListName, ProductID }) => `${ListName} ${ProductID}`).values()].map((own) => {
    const [{ ListName, ProductID, ProductName }] = own;
    const isTyped = own.some(({ IsFromBill }) => !isOn(IsFromBill));
    const part = isTyped && needed.find((part) => part.ListName === ListName && part.ProductID === ProductID);
    const Qty = roundTo((part ? part.Qty : piecesOfEach(own).get(ProductID)) * times, 4);
    return { ListName, ProductID, ProductName, Qty, Expenses: roundTo(sum(own, 'Expenses') * times, 2) };
  });
