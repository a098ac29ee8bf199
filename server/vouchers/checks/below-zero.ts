import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { reductions, totalOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/*
 * Money goes back only for goods that come back, and goods come back only with a quantity. Else a charge, a rate, a discount or
 * free pieces below zero would give away money or stock, and no report would tell. What was saved before stays.
 */

/** Whether a discount makes a row dearer. */
export const isRaised = (row: BDDTO): boolean => reductions.some((field) => number(row[field]) * number(row.Qty) < 0);

/** What is wrong with a row; undefined for nothing. */
function problemOf({ kind }: Voucher, row: BDDTO, old?: BDDTO): string | undefined {
  const [quantity, free] = [number(row.Qty), number(row.Free)];
  const name = `"${row.ProductName}"`;
  if (number(row.Rate) < 0 && old?.Rate !== row.Rate) return `The rate of ${name} cannot be below zero.`;
  // What came free with goods goes back with them, by the bill that gave it.
  const comesAlong = isOn(row.IsReturn) && number(row.RefBillingID) > 0 && free <= 0;
  if (free < 0 && !comesAlong && old?.Free !== row.Free) return `The free pieces of ${name} cannot be below zero.`;
  if (quantity < 0 && free && !comesAlong && old?.Free !== row.Free)
    return `${name} comes back: nothing is free with it.`;
  if ((quantity < 0 || isReturn(kind)) && isRaised(row) && old?.NetAmount !== row.NetAmount)
    return `${name} comes back: a discount does not make it dearer.`;
  return undefined;
}

/** What a bill comes to without the goods that come back on it. */
const sold = (items: readonly BDDTO[], charges: readonly Data[]): number =>
  totalOf(
    items.filter((row) => number(row.Qty) >= 0),
    charges,
  );

export function refuseBelowZero(voucher: Voucher, before?: VoucherBefore): void {
  const { kind, items, expenses } = voucher;
  if (kind.rows !== 'items') return;
  const [rows, charged]: [BDDTO[], Data[]] = [before?.items ?? [], before?.records.ExpensesCombo ?? []];
  for (const { AccountID, OtherCharges, Amount } of expenses) {
    const isOld = charged.some((charge) => charge.AccountID === AccountID && charge.Amount === Amount);
    if (number(Amount) < 0 && !isOld) throw new Refusal(`"${OtherCharges ?? 'A charge'}" cannot be below zero.`);
  }
  for (const row of items) {
    const old = rows.find(({ BillingID }) => BillingID === row.BillingID);
    const problem = problemOf(voucher, row, old);
    if (problem) throw new Refusal(problem);
  }
  const left = sold(items, expenses);
  if (left < 0 && left < sold(rows, charged)) throw new Refusal('More is taken off than the goods are worth.');
}
