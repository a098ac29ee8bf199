import type { DatabaseSync } from 'node:sqlite';
import { prepared } from '../../basics/database.ts';
import { later } from '../../basics/time.ts';
import type { Goods } from './worth.ts';

/** A production or stock journal, or goods that came under another batch name: which goods it has used, and which it has made. */
interface Making {
  VouID: number;
  uses: string[];
  makes: string[];
}

const remaking = [
  "VoucherType IN ('Production', 'Stock Journal') AND CompanyID = ?1 AND NOT IsCancelled",
  'SentVouID > 0 AND CompanyID = ?1 AND NOT IsCancelled',
];

const goodsWhere = (condition: string): string =>
  `(SELECT json_group_array(DISTINCT ProductID || ' ' || BatchID) FROM movements WHERE ${condition})`;

/** All that was made on a day, in the order in which it was written. */
export const makingsOn = (database: DatabaseSync, CompanyID: number, day: string): Making[] =>
  prepared(
    database,
    `SELECT VouID, ${goodsWhere('movements.VouID = coalesce(nullif(SentVouID, 0), own.VouID) AND Owned < 0')} AS uses,
       ${goodsWhere('movements.VouID = own.VouID AND Owned > 0 AND Cost IS NOT NULL')} AS makes
     FROM (${remaking.map((those) => `SELECT VouID, SentVouID FROM vouchers WHERE ${those} AND VouDate = ?2`).join(' UNION ')})
       AS own ORDER BY VouID`,
  )
    .all(CompanyID, day)
    .map(({ VouID, uses, makes }) => ({
      VouID: Number(VouID),
      uses: JSON.parse(String(uses)),
      makes: JSON.parse(String(makes)),
    }));

/** The days on which something was made, from one on. */
export function* daysOfMaking(database: DatabaseSync, CompanyID: number, from: string): Generator<string> {
  const first = (those: string) => `SELECT min(VouDate) AS day FROM vouchers WHERE ${those} AND VouDate >= ?2`;
  const next = prepared(database, `SELECT min(day) AS day FROM (${remaking.map(first).join(' UNION ')})`);
  for (let day = from; ; day = later(day, 1)) {
    day = String(next.get(CompanyID, day)!.day ?? '');
    if (!day) return;
    yield day;
  }
}

/** Those of some makings whose goods become others, and in the end what they were made of. */
export function inCircles(makings: readonly Making[]): Making[] {
  const next = new Map(
    makings.map((own) => [
      own,
      makings.filter((other) => other !== own && other.uses.some((key) => own.makes.includes(key))),
    ]),
  );
  return makings.filter((own) => {
    const reached = new Set(next.get(own));
    for (const other of reached) for (const further of next.get(other)!) reached.add(further);
    return reached.has(own);
  });
}

/** The days before another one on which some goods became others, the first one first. */
export const daysOfUse = (
  database: DatabaseSync,
  company: number,
  { ProductID, BatchID }: Goods,
  before: string,
): string[] =>
  prepared(
    database,
    `SELECT DISTINCT VouDate AS day FROM movements INDEXED BY became_others
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate < ? AND Cost IS NULL AND LotVouID > 0 ORDER BY VouDate`,
  )
    .all(company, ProductID, BatchID, before)
    .map(({ day }) => String(day));
