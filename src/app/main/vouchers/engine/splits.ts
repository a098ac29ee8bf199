import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';

/*
 * What of an item row lies in which warehouse or batch. These splits hang on the row's billing id, which changes when an
 * edit begins.
 */

export function belongs(split: Data, row: BDDTO): boolean {
  const old = ZeroIfNull(row.OldBillingID);
  return split.BillingID === row.BillingID || (old > 0 && split.BillingID === old);
}

export const isSplit = (splits: readonly Data[], row: BDDTO): boolean => splits.some((split) => belongs(split, row));

/** Splits follow their row to its present id. */
export function relink(splits: readonly Data[], row: BDDTO): void {
  for (const split of splits) if (belongs(split, row)) split.BillingID = row.BillingID;
}
