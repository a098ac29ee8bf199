import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { signedCharge } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { currencyOf, rowIn } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';

/*
 * Lines at the foot of a bill can take something off all its goods, which no row tells of. Goods that come back were paid with
 * that much less.
 */

/** Which part of what its rows come to a bill takes off by each line at its foot, by the account of the line. */
export function takenOff({ database }: Context, bill: number): Map<unknown, number> {
  const { data, total } = database
    .prepare(
      `SELECT data, (SELECT sum(max(0, items.data ->> '$.NetAmount')) FROM items WHERE items.VouID = vouchers.VouID) AS total
       FROM vouchers WHERE VouID = ?`,
    )
    .get(bill)!;
  return partsOf(JSON.parse(String(data)).ExpensesCombo ?? [], Number(total));
}

const partsOf = (charges: readonly Data[], total: number): Map<unknown, number> =>
  new Map(
    charges
      .filter((charge) => total && signedCharge(charge) < 0)
      .map((charge) => [charge.AccountID, -signedCharge(charge) / total]),
  );

/** The same for a bill as somebody holds it in his hands. */
export const takenOffIn = (rows: readonly BDDTO[], charges: readonly Data[]): Map<unknown, number> =>
  partsOf(
    charges,
    rows.reduce((total, row) => total + Math.max(0, number(row.NetAmount)), 0),
  );

/** What is left of one rupee after all these lines. */
export const leftAfter = (parts: ReadonlyMap<unknown, number>): number =>
  Math.max(
    0,
    [...parts.values()].reduce((left, part) => left - part, 1),
  );

/** A return that takes off of its goods what their bills had taken off them. `chosen` are the lines and how much comes back. */
export function withTakenOff(
  context: Context,
  state: ScreenState,
  chosen: readonly { line: { row: BDDTO; VouID: number }; ImportQty: number }[],
): ScreenState {
  if (!isReturn(kindIn(context, state))) return state;
  const off = new Map<unknown, number>();
  for (const { line, ImportQty } of chosen) {
    const { NetAmount, Qty } = rowIn(context.store, line.row, currencyOf(context.store, state.TDTO));
    const worth = (number(NetAmount) * ImportQty) / (number(Qty) || 1);
    for (const [AccountID, part] of takenOff(context, line.VouID))
      off.set(AccountID, (off.get(AccountID) ?? 0) + worth * part);
  }
  const charged = (row: Data): Data =>
    row.AddLess === '-' ? { ...row, Amount: roundTo(number(row.Amount) + (off.get(row.AccountID) ?? 0), 2) } : row;
  return { ...state, ExpensesCombo: state.ExpensesCombo?.map(charged) };
}
