import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';

/*
 * What of an item row lies in which warehouse or batch. These splits hang on the row's billing id, which changes when an
 * edit begins.
 */

export const belongs = (split: Data, row: BDDTO): boolean => split.BillingID === row.BillingID;

export const isSplit = (splits: readonly Data[], row: BDDTO): boolean => splits.some((split) => belongs(split, row));

/** Whether the quantities of a row are typed in a dialog, which divides them. */
export const isDivided = (row: BDDTO): boolean => isOn(row.EnableBatchPopup) || isOn(row.EnableWarehousePopup);

/** Whether a row is about the goods that somebody has chosen: one product, or the same batch of it, where he has named one. */
export const isSameGoods = (row: BDDTO, chosen: BDDTO): boolean =>
  row.ProductID === chosen.ProductID &&
  ZeroIfNull(row.CountedBatchID) === ZeroIfNull(chosen.CountedBatchID) &&
  (!chosen.BatchID || row.BatchID === chosen.BatchID);

/**
 * Splits follow their rows to the ids that an edit gave them. All do so at once: a row may have got the id that another
 * one had before.
 */
export function relink(splits: readonly Data[], rows: readonly BDDTO[]): void {
  const ids = new Map(rows.map((row) => [ZeroIfNull(row.OldBillingID) || row.BillingID, row.BillingID]));
  for (const split of splits) split.BillingID = ids.get(split.BillingID) ?? split.BillingID;
}
