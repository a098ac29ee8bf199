import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { prepared } from '../../basics/database.ts';
import type { Moving, Sides } from '../record/voucher.ts';
import { sentWith } from './between-own-numbers.ts';
import { touchGoods, voucherOf } from './cost-of-made-goods.ts';
import { storeMovements } from './movements.ts';

/** A stored voucher with the places and batches that somebody chose for its goods. */
export function asTyped(database: DatabaseSync, id: number): Moving {
  const voucher = voucherOf(database, id);
  const { WIList = [], BIList = [] }: Data = voucher.records;
  const ofBatches = BIList.map((batch: Data) => ({ ...batch, WarehouseID: batch.QueryWarehouseID }));
  return { ...voucher, splits: [...WIList, ...ofBatches] };
}

/**
 * The papers by which goods came in at another GST number of the company that a voucher has sent: those that know it, and those on which
 * its number stands.
 */
export const receivedBy = (database: DatabaseSync, sent: number): number[] =>
  prepared(
    database,
    `SELECT own.VouID FROM vouchers AS sent JOIN vouchers AS own ON own.CompanyID = sent.CompanyID AND own.SentVouID IN (0, ?1)
     WHERE sent.VouID = ?1 AND sent.SentVouID = 0 AND (own.SentVouID = ?1
       OR (own.GSTNo = sent.OwnGSTNo AND own.OwnGSTNo = sent.GSTNo AND (
         (own.VoucherType = 'Purchase' AND trim(own.data ->> '$.TDTO.DocNo') = sent.FullNo COLLATE NOCASE)
         OR (own.VoucherType = 'Sale Return' AND sent.VoucherType = 'Purchase Return'))))`,
  )
    .all(sent)
    .map(({ VouID }) => Number(VouID));

/**
 * Goods that came in follow the paper that has sent them: it was written, changed or taken away. An invoice whose date has moved to another
 * year has another number, too, and its purchase names both.
 */
export function receiveAgain(database: DatabaseSync, papers: readonly number[]): void {
  const find = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?');
  const nameSender = prepared(
    database,
    `UPDATE vouchers SET data = json_set(vouchers.data, '$.TDTO.DocNo', sent.FullNo, '$.BMDTO.InvoiceDate', sent.VouDate || 'T00:00:00')
     FROM vouchers AS sent
     WHERE vouchers.VouID = ? AND vouchers.VoucherType = 'Purchase' AND sent.VouID = vouchers.SentVouID
       AND trim(vouchers.data ->> '$.TDTO.DocNo') <> sent.FullNo COLLATE NOCASE`,
  );
  for (const id of papers) {
    nameSender.run(id);
    const stored = find.get(id) as Data | undefined;
    // It may have gone with the other one.
    if (!stored || stored.IsCancelled) continue;
    const voucher = voucherOf(database, id);
    const sides = { ...(stored as Sides), areKept: true };
    const sent = sentWith(database, { ...voucher, VouID: id }, sides, { SentVouID: stored.SentVouID });
    prepared(database, 'UPDATE vouchers SET SentVouID = ? WHERE VouID = ?').run(sent!, id);
    touchGoods(database, id);
    prepared(database, 'DELETE FROM movements WHERE VouID = ?').run(id);
    storeMovements(database, id, asTyped(database, id));
    touchGoods(database, id);
  }
}
