import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { batchesOf } from '../../masters/goods/batches.ts';
import { dimensionsOf } from '../../masters/goods/matrices.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { mainWarehouse } from '../stock/where-goods-lie.ts';

/**
 * The batch that a product has under a name; another product may have one of the same name. Goods of a matrix are known by
 * their values, which may have got other names since.
 */
export function findBatch(store: Store, batch: Data): Data | undefined {
  const { ProductID, BatchName } = batch;
  const lists = dimensionsOf(store, store.get('Product', ProductID) ?? {});
  if (!lists.length)
    return store
      .namesakes('Batch', String(BatchName ?? ''))
      .find((other) => other.ProductID === ProductID && other.BatchName === BatchName);
  const isSame = (other: Data) => lists.every(({ Slot }) => other[`Matrix${Slot}`] === batch[`Matrix${Slot}`]);
  return batchesOf(store, ProductID).find(isSame);
}

/** The batches of a row. Older bills of the counter name the batch in the row alone. */
export function splitsOfRow({ BMDDTO }: Pick<ScreenState, 'BMDDTO'>, row: Data, splits: readonly Data[]): Data[] {
  const { BillingID, ProductID, BatchID, BatchName, Qty, Free, Conversion } = row;
  const own = splits.filter((split) => split.BillingID === BillingID);
  if (own.length || !number(BatchID) || !number(Qty)) return own;
  const QueryWarehouseID = number(BMDDTO?.FromWarehouseID) || mainWarehouse;
  const named = BatchID === withoutBatch.BatchID ? withoutBatch : { BatchID, BatchName };
  return [{ BillingID, ProductID, ...named, QueryWarehouseID, Qty, Free, Conversion }];
}

/** A batch as it is stored, or what stands for goods without one. */
export const batchOf = (store: Store, BatchID: unknown): Data | undefined =>
  BatchID === withoutBatch.BatchID ? withoutBatch : store.get('Batch', BatchID);

/** What a row says of the batches over which it is divided. Papers name none for goods that have none. */
export function batchesNamed(own: readonly Data[]): { BatchID: number; BatchName: string } {
  const isBatch = ({ BatchID }: Data) => BatchID !== withoutBatch.BatchID;
  return {
    BatchID: own.every(({ BatchID }) => BatchID === own[0].BatchID) ? number(own[0]?.BatchID) : 0,
    BatchName: [...new Set(own.filter(isBatch).map(({ BatchName }) => BatchName))].join(', '),
  };
}

/** What one of a row was bought for whose batches have several rates; 0 where nobody typed any. */
export const averageRate = (own: readonly Data[]): number =>
  own.reduce((worth, batch) => worth + number(batch.Qty) * number(batch.PurchaseRate), 0) / (sum(own, 'Qty', 4) || 1);

/** Whether the business wants a row for each batch of goods that leave. */
export const takesFromOne = (store: Store): boolean =>
  isOn(setup(store).Company.DisableMultipleBatchSelectionInOutward);
