import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { numbersInUse } from '../../masters/parties/gst-party.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import { dayOfTheirs } from '../record/stored-vouchers.ts';
import { dayOfEntry, type Sides, type StoredVoucher, type Voucher } from '../record/voucher.ts';
import type { Stock } from './cost-of-pieces.ts';
import { type Goods, toPieces } from './worth.ts';

/*
 * Between two GST numbers of one company goods travel with an invoice, and bear tax. Nothing has left the business, though: whatever
 * price the invoice names, its goods stay worth what was paid for them. So they move as by a transfer. What comes in belongs to the paper
 * that has sent it, and is the company's own from the day of that on: on their way goods are worth what they cost.
 */

/** A voucher, as far as it tells whether its goods stay with the company. */
type Paper = Pick<Voucher, 'CompanyID' | 'kind' | 'VouID' | 'items' | 'records'>;

/**
 * The paper with which another GST number of the company has sent the goods of a voucher; 0 if this one sends them, or if that is not
 * known. Undefined stands for all vouchers with others. `before` is what was stored for it until now: it stays on the side of the books
 * on which it was written.
 */
export function sentWith(
  database: DatabaseSync,
  paper: Paper,
  sides: Sides,
  before?: { SentVouID: number | null },
): number | undefined {
  const { kind, CompanyID } = paper;
  if (!kind.stock || !kind.ledger) return undefined;
  const isInside =
    before && sides.areKept
      ? before.SentVouID !== null
      : !!sides.GSTNo && numbersInUse(new Store(database), CompanyID).includes(sides.GSTNo);
  if (!isInside) return undefined;
  if (kind.behaviour === 1) return 0;
  const known = before?.SentVouID ?? 0;
  return kind.trade === 'buys' ? invoiceOf(database, paper, sides, known) : returnOf(database, paper, sides, known);
}

/**
 * The invoice whose number stands on a purchase. Each year begins with number 1 again: of several that comes first which has sent such
 * goods, then the one that is known to have sent these, the one whose goods have not arrived, and whose day stands on the purchase.
 */
function invoiceOf(database: DatabaseSync, paper: Paper, { OwnGSTNo, GSTNo }: Sides, known: number): number {
  const { VouID = 0, CompanyID, items, records } = paper;
  const theirNo = String(records.TDTO?.DocNo ?? '').trim();
  const goods = JSON.stringify(items.map(({ ProductID }) => number(ProductID)));
  const found = prepared(
    database,
    `SELECT VouID FROM vouchers AS sent
     WHERE CompanyID = ?1 AND SentVouID = 0 AND FullNo = ?2 COLLATE NOCASE AND OwnGSTNo = ?3 AND GSTNo = ?4 AND VoucherType = 'Sale'
       AND NOT IsCancelled
     ORDER BY
       EXISTS (SELECT 1 FROM items WHERE items.VouID = sent.VouID AND ProductID IN (SELECT value FROM json_each(?5))) DESC,
       VouID = ?8 DESC,
       EXISTS (SELECT 1 FROM vouchers AS other WHERE other.CompanyID = ?1 AND other.SentVouID = sent.VouID AND other.VouID <> ?6),
       VouDate = ?7 DESC, VouDate DESC LIMIT 1`,
  ).get(CompanyID, theirNo, GSTNo, OwnGSTNo, goods, VouID, dayOf(dayOfTheirs(records)), known);
  return number(found?.VouID);
}

/**
 * The return by which another number has sent back some of the same goods, unless these have arrived already. Of several that comes first
 * which is known to have sent these, then the one in which as many of them left, then the newest.
 */
function returnOf(database: DatabaseSync, paper: Paper, { OwnGSTNo, GSTNo }: Sides, known: number): number {
  const { VouID = 0, CompanyID, items } = paper;
  const found = prepared(
    database,
    `SELECT sent.VouID FROM vouchers AS sent JOIN movements AS gone ON gone.VouID = sent.VouID AND gone.Owned < 0
       JOIN json_each(?1) AS back ON back.key = CAST(gone.ProductID AS TEXT)
       WHERE sent.CompanyID = ?2 AND sent.SentVouID = 0 AND sent.OwnGSTNo = ?4 AND sent.GSTNo = ?5
         AND sent.VoucherType = 'Purchase Return' AND NOT sent.IsCancelled AND NOT EXISTS (
           SELECT 1 FROM vouchers AS other WHERE other.CompanyID = ?2 AND other.SentVouID = sent.VouID AND other.VouID <> ?3)
       GROUP BY sent.VouID
       ORDER BY sent.VouID = ?6 DESC, abs(sum(gone.Owned) + (SELECT sum(value) FROM json_each(?1))), sent.VouDate DESC,
         sent.VouID DESC LIMIT 1`,
  ).get(piecesByProduct(items), CompanyID, VouID, GSTNo, OwnGSTNo, known);
  return number(found?.VouID);
}

const piecesByProduct = (items: Paper['items']): string => {
  const pieces: Record<string, number> = {};
  for (const row of items) pieces[String(row.ProductID)] = (pieces[String(row.ProductID)] ?? 0) + piecesOf(row);
  return JSON.stringify(pieces);
};

/** How goods of a stored voucher are sent inside the company, if they are: by which paper, and on which day that was. */
export function sendingOf(database: DatabaseSync, id: number): { VouID: number; day?: string } | undefined {
  const { SentVouID, day } = prepared(
    database,
    `SELECT own.SentVouID, sent.VouDate AS day FROM vouchers AS own LEFT JOIN vouchers AS sent ON sent.VouID = own.SentVouID
     WHERE own.VouID = ?`,
  ).get(id)!;
  return SentVouID === null ? undefined : { VouID: Number(SentVouID), day: day ? String(day) : undefined };
}

/**
 * The day from which on a voucher counts in the stock, before it is stored or as it is stored now: goods that came from another place of
 * the company were its own already.
 */
export function countsSince(database: DatabaseSync, voucher: Voucher | StoredVoucher): string {
  const day = dayOfEntry(voucher);
  const sent =
    'SentVouID' in voucher
      ? voucher.SentVouID
      : voucher.sides && sentWith(database, voucher, voucher.sides, writtenBefore(database, voucher));
  const sentOn = sent && prepared(database, 'SELECT VouDate FROM vouchers WHERE VouID = ?').get(sent)?.VouDate;
  return sentOn && String(sentOn) < day ? String(sentOn) : day;
}

const writtenBefore = (database: DatabaseSync, { VouID = 0 }: Voucher) =>
  prepared(database, 'SELECT SentVouID FROM vouchers WHERE VouID = ?').get(VouID) as
    { SentVouID: number | null } | undefined;

/** The papers whose goods another GST number of the company was sent in a year, and has not entered. */
export const onTheirWay = (database: DatabaseSync, company: number, year: number): Data[] =>
  prepared(
    database,
    `SELECT VoucherTypeID, FullNo, VouDate, AccountID FROM vouchers AS sent
     WHERE CompanyID = ?1 AND SentVouID = 0 AND FinYear = ?2 AND VoucherType IN ('Sale', 'Purchase Return') AND NOT IsCancelled
       AND EXISTS (SELECT 1 FROM movements WHERE movements.VouID = sent.VouID AND Owned < 0)
       AND NOT EXISTS (SELECT 1 FROM vouchers AS there
         WHERE there.CompanyID = ?1 AND there.SentVouID = sent.VouID AND NOT there.IsCancelled)
     ORDER BY VouDate, VouID`,
  ).all(company, year);

/** So many pieces of some goods. */
interface Pieces extends Goods {
  pieces: number;
}

/**
 * What those goods of a purchase have cost that left in other batches than those in which they came: these bring their cost along. Others
 * are in their batch still, and have none of their own. `stockOf` tells what lay there when the paper had its turn that has sent them.
 */
export function costsBrought(
  database: DatabaseSync,
  sent: number,
  moved: readonly Data[],
  stockOf: (goods: Goods, day: string, voucher: number) => Stock,
): Map<Data, number> {
  const left = prepared(
    database,
    `SELECT ProductID, BatchID, VouDate, -sum(Owned) AS pieces,
       (SELECT (data ->> '$.CostRate') / coalesce(nullif(data ->> '$.Conversion', 0), 1) FROM items
        WHERE items.VouID = movements.VouID AND items.ProductID = movements.ProductID LIMIT 1) AS expected
     FROM movements WHERE VouID = ? AND Owned < 0 GROUP BY ProductID, BatchID`,
  ).all(sent) as unknown as (Pieces & { VouDate: string; expected: number })[];
  const came = moved.filter(({ Owned }) => Owned > 0);
  const costs = new Map<Data, number>();
  for (const [product, own] of Map.groupBy(left, ({ ProductID }) => ProductID)) {
    const arrived = came.filter(({ ProductID }) => ProductID === product);
    const others = arrived.filter(({ BatchID }) => own.every((batch) => batch.BatchID !== BatchID));
    if (!others.length) continue;
    let [missing, worth] = [0, 0];
    for (const { BatchID, VouDate, pieces, expected } of own) {
      const same = arrived.reduce((sum, row) => sum + (row.BatchID === BatchID ? Number(row.Owned) : 0), 0);
      const rest = Math.max(0, toPieces(pieces - same));
      const stock = stockOf({ ProductID: product, BatchID }, VouDate, sent);
      const { known, unbilled } = stock.between(stock.pieces, toPieces(stock.pieces + pieces));
      missing = toPieces(missing + rest);
      worth += ((known + unbilled * number(expected)) * rest) / pieces;
    }
    const count = others.reduce((sum, { Owned }) => sum + Number(Owned), 0);
    // What has not come yet keeps its part. What is too much was found, and has cost nothing.
    const total = missing ? roundTo(worth * Math.min(1, count / missing), 2) : 0;
    const shares = divide(
      total,
      others.map(({ Owned }) => Number(Owned)),
    );
    others.forEach((row, index) => costs.set(row, shares[index]));
  }
  return costs;
}
