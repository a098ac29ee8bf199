import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { unitsOf } from '../../masters/goods/products.ts';
import { isByWeight, sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/**
 * Whoever sells a chain by the gram and types 1 mostly means one chain, and would charge a single gram for it. Its label brings its
 * weight by itself, so nobody who scans is asked.
 */
export function askAboutGrams(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, splits, byProgram } = voucher;
  if (kind.trade !== 'sells' || !kind.stock || isReturn(kind) || byProgram) return;
  const { store } = context;
  const saved = rowsBefore(before);
  const single = items.flatMap((row) => {
    // What an earlier document has moved, and what was saved so, was decided then.
    if (number(row.Qty) <= 0 || number(row.RefBillingID) || saved.get(row.BillingID)?.Qty === row.Qty) return [];
    return splits
      .filter(({ BillingID }) => BillingID === row.BillingID)
      .flatMap((split) => {
        const batch = store.get('Batch', split.BatchID);
        if (piecesOf(split) !== 1 || !isByWeight(store, batch) || sizeOfPiece(store, batch) <= 1) return [];
        const [{ UnitID }] = unitsOf(store.get('Product', row.ProductID)!);
        const unit = store.get('UnitName', UnitID)?.ComboName;
        return `Only 1 ${unit} of "${batch.BatchName}" is sold, which weighs ${sizeOfPiece(store, batch)} ${unit}.`;
      });
  });
  if (single.length) askFirst(context, `${single.join('\n')}\nFor the whole piece, type its weight as quantity.`);
}
