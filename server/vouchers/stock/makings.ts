import type { DatabaseSync } from 'node:sqlite';
import { prepared } from '../../basics/database.ts';
import { later } from '../../basics/time.ts';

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

/** The days on which each of some goods became others, the first one first. */
export type DaysOfUse = ReadonlyMap<string, readonly string[]>;

/** All goods of a company that ever became others. Most businesses make nothing, and what they buy and sell is not looked through. */
export function daysOfUseIn(database: DatabaseSync, CompanyID: number): DaysOfUse {
  const rows = prepared(
    database,
    `SELECT DISTINCT vouchers.VouDate AS day, ProductID || ' ' || BatchID AS goods FROM vouchers CROSS JOIN movements USING (VouID)
     WHERE VoucherType IN ('Production', 'Stock Journal') AND vouchers.CompanyID = ? AND Owned < 0 ORDER BY day`,
  ).all(CompanyID);
  const days = new Map<string, string[]>();
  for (const { day, goods } of rows) {
    const own = days.get(String(goods));
    if (own) own.push(String(day));
    else days.set(String(goods), [String(day)]);
  }
  return days;
}
