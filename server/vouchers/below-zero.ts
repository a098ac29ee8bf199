import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { Refusal } from '../context.ts';
import { number } from '../values.ts';
import type { Voucher } from './posting.ts';
import { totalOf } from './pricing.ts';

/** What a bill comes to without the goods that come back on it. */
const sold = (items: readonly BDDTO[], charges: readonly Data[]): number =>
  totalOf(
    items.filter((row) => number(row.Qty) >= 0),
    charges,
  );

/**
 * Money goes back only for goods that come back, and goods come back only with a quantity. Else a charge, a rate or free pieces
 * below zero would give away money or stock, and no report would tell. What was saved before stays.
 */
export function refuseBelowZero({ kind, items, expenses }: Voucher, before?: Data): void {
  if (kind.rows !== 'items') return;
  const charged: Data[] = before?.records.ExpensesCombo ?? [];
  for (const { AccountID, OtherCharges, Amount } of expenses) {
    const isOld = charged.some((charge) => charge.AccountID === AccountID && charge.Amount === Amount);
    if (number(Amount) < 0 && !isOld) throw new Refusal(`"${OtherCharges ?? 'A charge'}" cannot be below zero.`);
  }
  const rows: BDDTO[] = before?.items ?? [];
  for (const { BillingID, ProductName, Qty, Free, Rate } of items) {
    const old = rows.find((row) => row.BillingID === BillingID);
    if (number(Rate) < 0 && old?.Rate !== Rate) throw new Refusal(`The rate of "${ProductName}" cannot be below zero.`);
    if (number(Free) < 0 && old?.Free !== Free)
      throw new Refusal(`The free pieces of "${ProductName}" cannot be below zero.`);
    if (number(Qty) < 0 && number(Free) && old?.Free !== Free)
      throw new Refusal(`"${ProductName}" comes back: nothing is free with it.`);
  }
  const left = sold(items, expenses);
  if (left < 0 && left < sold(rows, charged)) throw new Refusal('More is taken off than the goods are worth.');
}
