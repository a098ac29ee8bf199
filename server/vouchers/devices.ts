import { ProductTypes } from '../../src/app/core/constants/vocabulary.ts';
import { directionOf } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { hasMoved, dividedBy } from './movements.ts';
import type { Voucher } from './posting.ts';
import { movedBy } from './pricing.ts';

/*
 * Goods that are known by the number of the device are one piece each: no other has that number. The same box is easily
 * scanned twice.
 */

const isDevice = (product: Data | undefined): boolean => product?.ProductType === ProductTypes.IMEITRACKING;

/** Refuses batches of a device that hold more than one of them, or the same one twice. */
export function refuseTwice({ store }: Context, ProductID: unknown, batches: readonly Data[]): void {
  if (!isDevice(store.get('Product', ProductID))) return;
  for (const [name, own] of Map.groupBy(batches, ({ BatchName }) => String(BatchName).trim()))
    if (movedBy(own) > 1) throw new Refusal(`Only one device has the IMEI "${name}".`);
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
  for (const own of Map.groupBy(moved, ({ way }) => way).values()) refuseTwice(context, own[0].ProductID, own);

  const there = database.prepare(
    'SELECT coalesce(sum(Qty), 0) AS pieces FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?',
  );
  // Somebody may have chosen another article for the same box before.
  const named = moved.map(({ BatchName }) =>
    store.namesakes('Batch', String(BatchName)).filter(({ ProductID }) => isDevice(store.get('Product', ProductID))),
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
