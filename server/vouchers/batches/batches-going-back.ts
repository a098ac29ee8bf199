import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { keepsBatches } from '../../masters/goods/products.ts';
import { warehousesAt } from '../../masters/goods/warehouses.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import { batchesSaid, openParts } from '../stock/where-goods-lie.ts';

/**
 * Goods go back in the batches in which they came, and into the warehouses that they left: the splits of a row that takes
 * goods of an earlier document back.
 */
export function splitsBack(context: Context, row: BDDTO): Data[] {
  const { database, store } = context;
  const { BillingID, ProductID, RefBillingID } = row;
  const Conversion = number(row.Conversion) || 1;
  const here = new Set(warehousesAt(context).map(({ WarehouseID }) => WarehouseID));
  let [quantity, free] = [number(row.Qty), number(row.Free)];
  const parts = openParts(database, RefBillingID, piecesOf(row), batchesSaid(store, row));
  if (!parts.some(({ BatchID }) => BatchID) && !keepsBatches(store, store.get('Product', ProductID) ?? {})) return [];
  return parts.map(({ BatchID, WarehouseID, pieces }) => {
    const part = roundTo(pieces / Conversion, 4);
    const Qty = Math.min(part, quantity);
    const Free = Math.min(roundTo(part - Qty, 4), free);
    quantity = roundTo(quantity - Qty, 4);
    free = roundTo(free - Free, 4);
    const batch = BatchID ? { BatchID, BatchName: store.get('Batch', BatchID)?.BatchName ?? '' } : withoutBatch;
    const QueryWarehouseID = here.has(WarehouseID) ? WarehouseID : 0;
    return { BillingID, ProductID, ...batch, QueryWarehouseID, Qty, Free, Conversion };
  });
}
