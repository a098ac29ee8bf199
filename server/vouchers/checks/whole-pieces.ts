import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { unitsOf } from '../../masters/goods/products.ts';
import { isByWeight, piecesIn, sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/**
 * Whoever sells a chain by the gram and types 1 mostly means one chain, and would charge a single gram for it. So does he who types 2
 * for two coins of 8 g. A label brings the weight by itself, so nobody who scans is asked. Nor is anybody who cuts a chain.
 */
export function askAboutGrams(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, splits, byProgram } = voucher;
  if (kind.trade !== 'sells' || !kind.stock || isReturn(kind) || byProgram) return;
  const { store } = context;
  const saved = rowsBefore(before);
  const parts = items.flatMap((row) => {
    // What an earlier document has moved, and what was saved so, was decided then.
    if (number(row.Qty) <= 0 || number(row.RefBillingID) || saved.get(row.BillingID)?.Qty === row.Qty) return [];
    return splits
      .filter(({ BillingID }) => BillingID === row.BillingID)
      .flatMap((split) => {
        const batch = store.get('Batch', split.BatchID);
        if (!isByWeight(store, batch) || !mayBeCount(piecesOf(split), store, batch)) return [];
        const [{ UnitID }] = unitsOf(store.get('Product', row.ProductID)!);
        const unit = store.get('UnitName', UnitID)?.ComboName;
        const size = sizeOfPiece(store, batch);
        return `You sell ${piecesOf(split)} ${unit} of "${batch.BatchName}". One piece weighs ${size} ${unit}.`;
      });
  });
  if (parts.length) askFirst(context, `${parts.join('\n')}\nFor whole pieces, type their weight as quantity.`);
}

/** Whether so many grams of a batch may have been meant as so many pieces: no more than it had, and no whole ones by their weight. */
function mayBeCount(grams: number, store: Store, batch: Data): boolean {
  const size = sizeOfPiece(store, batch);
  const isWhole = Number.isInteger(roundTo(grams / size, 3));
  return size > 1 && !isWhole && Number.isInteger(grams) && grams <= piecesIn(batch);
}
