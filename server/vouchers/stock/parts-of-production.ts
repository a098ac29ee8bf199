import { produced } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { stored } from '../record/stored-vouchers.ts';
import { piecesOf } from '../record/sums-of-rows.ts';

/**
 * The material and the by-products of a stored production whose quantities change: so much more or less of what it has used, whatever
 * the bills of materials say by now. Undefined for a new one, or where it makes something else, or more of one product and less of
 * another: nobody knows then what has gone into which.
 */
export function partsAsBefore(context: Context, made: readonly Data[]): Data[] | undefined {
  const source = context.database.prepare('SELECT VouID FROM items WHERE BillingID = ?');
  const known = source.get(number(made[0]?.OldBillingID));
  if (!known) return undefined;
  const rows = itemsOf(context, stored(context, known.VouID).VouID);
  const before = rows.filter(({ ListName }) => ListName === produced);
  const times = made.map((row) => {
    const old = before.find(
      ({ BillingID, ProductID }) => BillingID === row.OldBillingID && ProductID === row.ProductID,
    );
    return old && roundTo(piecesOf(row) / piecesOf(old), 8);
  });
  const [factor] = times;
  if (factor === undefined || made.length !== before.length || times.some((other) => other !== factor))
    return undefined;
  return rows
    .filter(({ ListName }) => ListName !== produced)
    .map(({ ListName, ProductID, ProductName, Expenses, ...row }: Data) => ({
      ListName,
      ProductID,
      ProductName,
      Qty: roundTo(piecesOf(row) * factor, 4),
      Expenses: roundTo(number(Expenses) * factor, 2),
    }));
}
