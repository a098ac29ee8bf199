import type { DatabaseSync } from 'node:sqlite';
import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { type Context, type Place, Refusal } from '../context.ts';
import type { Store } from '../store.ts';
import { mainWarehouse } from './movements.ts';
import { piecesOf } from './pricing.ts';

/**
 * Fields that belong to one voucher: how much of a batch it moves, and in which row. The batch itself is stored without
 * them, with what stays true of it, such as its name and expiry date.
 */
const passing = ['Qty', 'Free', 'BillingID', 'SNo', 'Stock', 'Amount'];

/** The batch that a product has under a name; another product may have one of the same name. */
export const findBatch = (store: Store, { ProductID, BatchName }: Data): Data | undefined =>
  store.list('Batch', BatchName).find((batch) => batch.ProductID === ProductID && batch.BatchName === BatchName);

/** Gives the batches of a voucher their ids. Only goods that come in can bring new ones. */
export function storeBatches(
  { store }: Context,
  batches: readonly Data[],
  /** Whether the goods of a batch leave or come in, as `directionOf` says it. */
  direction: (batch: Data) => number,
): Data[] {
  return batches.map((batch) => {
    if (Number(batch.BatchID)) return batch;
    const known = findBatch(store, batch);
    if (!known && direction(batch) === 1) throw new Refusal(`Batch "${batch.BatchName}" does not exist.`);
    const fresh = Object.fromEntries(Object.entries(batch).filter(([field]) => !passing.includes(field)));
    return { ...batch, BatchID: (known ?? store.put('Batch', fresh)).BatchID };
  });
}

/** A locked batch is not sold. It can be sent back, moved and written off. */
export const isLockedFor = (kind: VoucherKind, batch: Data | undefined): boolean =>
  isOn(batch?.Locked) && kind.trade === 'sells' && kind.behaviour === 1 && !kind.internal;

/** Refuses more of a batch than lies in its warehouse. `except` is the voucher in hand. */
export function checkStock(
  database: DatabaseSync,
  { CompanyID, LocationID }: Pick<Place, 'CompanyID' | 'LocationID'>,
  batches: readonly Data[],
  except = 0,
): void {
  const lying = database.prepare(
    `SELECT round(coalesce(sum(QtyIn - QtyOut), 0), 4) AS stock FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND WarehouseID = ? AND LocationID = ? AND VouID <> ?`,
  );
  for (const own of Map.groupBy(batches, (batch) => `${batch.BatchID} ${batch.QueryWarehouseID}`).values()) {
    const { ProductID, BatchID, BatchName, QueryWarehouseID } = own[0];
    const place = [QueryWarehouseID || mainWarehouse, LocationID];
    const stock = Number(lying.get(CompanyID, ProductID, BatchID, ...place, except)!.stock);
    const pieces = own.reduce((total, batch) => total + piecesOf(batch), 0);
    if (pieces > stock) throw new Refusal(`Only ${Math.max(0, stock)} of batch "${BatchName}" are in stock.`);
  }
}
