import { isDevice, isInBatches, ProductTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { directionOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { isJeweller } from '../../masters/business/settings.ts';
import { countOfPieces, isByWeight } from '../../masters/goods/weighed-pieces.ts';
import { productsAt } from '../../masters/goods/products.ts';
import { bringing } from '../batches/facts-from-purchases.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { movedBy } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { dividedBy, hasMoved } from '../stock/where-goods-lie.ts';

/*
 * Goods that are known by the number of the device are one piece each: no other has that number. The same box is easily
 * scanned twice.
 */

/** No two devices in the world have one IMEI. Other numbers are given by each maker for himself, so two articles can have the same. */
const isIMEI = (name: unknown): boolean => /^\d{15,16}$/.test(String(name).replace(/[\s/-]/g, ''));

/** Refuses batches of devices that hold more than one of them, or the same one twice. */
export function refuseTwice({ store }: Context, batches: readonly Data[]): void {
  const devices = batches.filter(({ ProductID }) => isDevice(store.get('Product', ProductID)));
  const nameOf = ({ BatchName }: Data) => String(BatchName).trim();
  const keyOf = (batch: Data) => (isIMEI(nameOf(batch)) ? nameOf(batch) : `${batch.ProductID} ${nameOf(batch)}`);
  for (const own of Map.groupBy(devices, keyOf).values())
    if (movedBy(own) > 1) throw new Refusal(`Only one device has the IMEI "${nameOf(own[0])}".`);
}

/**
 * Refuses devices that a voucher moves more than once. What it answers looks once more when the voucher is stored, and refuses
 * those that come in though they are there already: nobody can buy them, or bring them back. Older books may have some.
 */
export function watchDevices(context: Context, voucher: Voucher): () => void {
  const { database, store } = context;
  const { items, kind, CompanyID } = voucher;
  const partsOf = dividedBy(voucher);
  const moved = (kind.stock ? items : [])
    .filter((row) => isDevice(store.get('Product', row.ProductID)) && !hasMoved(database, row.RefBillingID, kind))
    .flatMap((row) =>
      partsOf(row).map(({ BatchID, pieces }) => ({
        ProductID: row.ProductID!,
        BatchID,
        BatchName: store.get('Batch', BatchID)?.BatchName,
        Qty: Math.abs(pieces),
        // Over the counter, one can go and another one come back.
        way: (directionOf(kind, row) ?? 0) * Math.sign(pieces),
      })),
    )
    .filter(({ BatchID, Qty }) => BatchID && Qty);
  for (const own of Map.groupBy(moved, ({ way }) => way).values()) refuseTwice(context, own);

  const there = prepared(
    database,
    'SELECT coalesce(sum(Qty), 0) AS pieces FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?',
  );
  // Somebody may have chosen another article for the same box before.
  const named = moved.map(({ BatchName, ProductID }) =>
    store
      .namesakes('Batch', String(BatchName))
      .filter(
        (other) =>
          other.ProductID === ProductID || (isIMEI(BatchName) && isDevice(store.get('Product', other.ProductID))),
      ),
  );
  const piecesOf = ({ ProductID, BatchID }: Data) => Number(there.get(CompanyID, ProductID, BatchID)!.pieces);
  const count = () =>
    named.map((batches) =>
      roundTo(
        batches.reduce((total, batch) => total + piecesOf(batch), 0),
        4,
      ),
    );
  const before = count();
  return () =>
    count().forEach((pieces, index) => {
      if (pieces > Math.max(1, before[index]))
        throw new Refusal(`The device with the IMEI "${moved[index].BatchName}" is in stock already.`);
    });
}

/**
 * Refuses rings and other single pieces that come back from a customer though they lie in stock: these were not sold. The voucher is
 * stored already. Of goods in batches only those come back without one that had come so.
 */
export function refuseUnsold(context: Context, voucher: Voucher, before?: VoucherBefore): void {
  const { database, store } = context;
  const { kind, items, CompanyID } = voucher;
  if (!kind.stock || kind.trade !== 'sells' || kind.internal) return;
  const came = prepared(
    database,
    `SELECT coalesce(sum(QtyIn), 0) AS pieces, max(VoucherType = 'Opening Stock') AS isOld
     FROM movements JOIN vouchers USING (VouID)
     WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND VoucherType IN (SELECT value FROM json_each(?))`,
  );
  const lies = prepared(
    database,
    'SELECT coalesce(sum(Qty), 0) AS pieces FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?',
  );
  const partsOf = dividedBy(voucher);
  const saved = rowsBefore(before);
  for (const row of items) {
    const old = saved.get(row.BillingID);
    if (old && old.BatchID === row.BatchID && old.Qty === row.Qty) continue;
    const product = productsAt(context)(store.get('Product', row.ProductID)!);
    const comesBack = (directionOf(kind, row) ?? 0) * movedBy([row]) < 0;
    if (!comesBack || number(row.RefBillingID) || !isInBatches(product)) continue;
    for (const { BatchID } of partsOf(row)) {
      const { pieces, isOld } = came.get(CompanyID, row.ProductID!, BatchID, bringing) as Data;
      if (!BatchID && !pieces) throw new Refusal(`Choose the batch of "${row.ProductName}".`);
      // Of what was there when the books began, some may have been sold before. No ring is like another one.
      const batch = store.get('Batch', BatchID);
      const isOne = pieces === 1 || (isByWeight(store, batch) && countOfPieces(store, batch, pieces) === 1);
      const isOnly = isOne && (!isOld || isJeweller(store));
      const isSingle = product.ProductType === ProductTypes.AUTOTRACKING_UNIQUE || isOnly;
      if (BatchID && isSingle && Number(lies.get(CompanyID, row.ProductID!, BatchID)!.pieces) > Math.max(1, pieces))
        throw new Refusal(
          `"${store.get('Batch', BatchID)?.BatchName}" of "${row.ProductName}" lies in stock: it was not sold.`,
        );
    }
  }
}
