import type { AVDTO } from '../../../core/records/voucher-dialogs.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';

export type AdjustmentField = 'AdjustedAmount' | 'Discount' | 'Excess';

/** Takes an entry back that settles more than is open. False when the person has to be told. */
export function cutEntry(row: Data, field: AdjustmentField): boolean {
  const open = RoundValue(ZeroIfNull(row.Pending) * ZeroIfNull(row.BalanceType), 2);
  const settled = ZeroIfNull(row.AdjustedAmount) + ZeroIfNull(row.Discount) - ZeroIfNull(row.Excess);
  if (RoundValue(settled, 2) <= open) return true;
  row[field] = field === 'AdjustedAmount' ? open : 0;
  return field === 'AdjustedAmount';
}

/** Works out what a row settles, as a posting to the account: signed against the reference. */
export function settle(row: Data): void {
  const against = -ZeroIfNull(row.BalanceType);
  const adjusted = ZeroIfNull(row.AdjustedAmount);
  row.TotalAdj = (adjusted + ZeroIfNull(row.Discount)) * against;
  row.ForexTotalAdj = ZeroIfNull(row.ForexAdjusted) * against;
  row.AdjExcess = (adjusted + ZeroIfNull(row.Excess)) * against;
  row.Difference = adjusted ? ZeroIfNull(row.Pending) + row.TotalAdj : 0;
}

/** What is still to be adjusted. */
export function summarize(state: AVDTO, rows: readonly Data[]): void {
  state.TxtDifferenceEditValue = state.TxtAmountEditValue + state.TxtAdjustedEditValue - sum(rows, 'AdjExcess');
  state.TxtForexDifferenceEditValue = state.TxtForexAmountEditValue - sum(rows, 'ForexTotalAdj');
}

/** Purchases and returned sales are paid with the other side's notes. */
export const noteSign = (voucherType?: string): 1 | -1 =>
  voucherType === 'Sale Return' || voucherType === 'Purchase' ? -1 : 1;

/** The amount that chosen credit notes pay of a voucher. */
export const paidByNotes = (rows: readonly Data[], voucherType?: string): number =>
  RoundValue(sum(rows, 'AdjExcess') * noteSign(voucherType), 2);
