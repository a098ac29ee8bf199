import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';
import { isFreeNote } from './notes.ts';
import { creditsFor } from './returns-and-exchanges.ts';

/*
 * Parties whose bills nobody follows one by one. Whatever they pay settles their oldest bills first, and money in advance the
 * bills of its order.
 */

interface Owing {
  VouID: number;
  AccountID: number;
  /** What the party owed by the bill, less what it paid at once. */
  owed: number;
}

/** What some bills took of the money that was paid in advance with their orders. */
export function unfollowedShares(database: DatabaseSync, bills: readonly Owing[]): Map<number, number> {
  const shares = new Map<number, number>();
  if (!bills.length) return shares;
  // Each order that was paid in advance, with all bills that go on with it: earlier ones have taken their part.
  // Goods that come back over the counter stand there below zero, and take nothing.
  const rows = database
    .prepare(
      `WITH RECURSIVE behind (id) AS (
         SELECT value FROM json_each(?)
         UNION SELECT source.VouID FROM behind JOIN items ON items.VouID = behind.id AND items.RefBillingID > 0 AND items.Qty > 0
           JOIN items AS source ON source.BillingID = items.RefBillingID),
       receipts AS (
         SELECT SourceVouID AS source, AccountID AS party, sum(Amount) AS paid
         FROM behind CROSS JOIN vouchers ON SourceVouID = id AND SourceVouID > 0
         WHERE VoucherType = 'Receipt' GROUP BY 1, 2),
       takers (source, party, paid, id) AS (
         SELECT source, party, paid, source FROM receipts
         UNION SELECT source, party, paid, taker.VouID FROM takers JOIN items ON items.VouID = takers.id
           JOIN items AS taker ON taker.RefBillingID = items.BillingID AND taker.RefBillingID > 0 AND taker.Qty > 0)
       SELECT source, paid, VouID, sum(Debit - Credit) AS owed
       FROM takers CROSS JOIN postings ON VouID = id AND AccountID = party
       GROUP BY source, VouID HAVING owed > 0.005 ORDER BY VouID, source`,
    )
    .all(JSON.stringify(bills.map(({ VouID }) => VouID))) as Data[];
  const left = new Map<number, number>(rows.map(({ source, paid }) => [source, paid]));
  for (const { source, VouID, owed } of rows) {
    const taken = shares.get(VouID) ?? 0;
    const part = Math.min(left.get(source)!, owed - taken);
    left.set(source, left.get(source)! - part);
    shares.set(VouID, roundTo(taken + part, 2));
  }
  return shares;
}

/** The account of a party in the books of one company. */
interface Party {
  AccountID: number;
  CompanyID: number;
}

/** Which papers of a party count; all of them where nothing is said. */
interface Known {
  /** Those that were written before this one. */
  before?: number;
  /** All but this one. */
  without?: number;
  /** Those that are dated until this day. */
  until?: string;
  /** No notes that are for no goods: they pay bills, but nobody has paid them. */
  isInMoney?: boolean;
}

/**
 * What papers of a party say, the newest first, with a cheque that came back and its return as one: together they say only what that has
 * cost. Else the return would be the newest debt, and the bill that is owed again would pass for paid.
 */
function papersOf(database: DatabaseSync, { AccountID, CompanyID }: Party, known: Known): Data[] {
  const { before = Number.MAX_SAFE_INTEGER, without = 0, until = '9999-12-31', isInMoney } = known;
  const isLeftOut = `(SELECT ${isFreeNote('note')} FROM vouchers AS note WHERE note.VouID = postings.VouID)`;
  const rows = prepared(
    database,
    `SELECT VouID, sum(Debit - Credit) AS owed FROM postings
     WHERE AccountID = ? AND CompanyID = ? AND VouID < ? AND VouID <> ? AND VouDate <= ? ${isInMoney ? `AND NOT ${isLeftOut}` : ''}
     GROUP BY VouID ORDER BY VouDate DESC, VouID DESC`,
  ).all(AccountID, CompanyID, before, without, until) as Data[];
  const returns = prepared(
    database,
    `SELECT VouID, data ->> '$.TDTO.ReferenceVouID' AS cheque, data ->> '$.TDTO.ModeOfPaymentID' AS mode FROM vouchers
     WHERE AccountID = ? AND VoucherType = 'Journal' AND data ->> '$.TDTO.IsChequeReturn'`,
  ).all(AccountID) as Data[];
  for (const { VouID, cheque, mode } of returns) {
    const [back, money] = [VouID, cheque].map((id) => rows.find((row) => row.VouID === id));
    if (!back || !money) continue;
    // A cheque that had paid a bill over the counter is a part of that, which is owed again.
    const [rest, none] = mode ? [money, back] : [back, money];
    [rest.owed, none.owed] = [roundTo(back.owed + money.owed, 2), 0];
  }
  return rows;
}

/**
 * What is open of the papers of a party, the newest first: these make up what stands on its account. Nobody owes anything for goods that
 * he has no more. Else whoever brings those of an older bill, too, would get money that he has never paid.
 */
export function openPapers(database: DatabaseSync, party: Party, known: Known): { VouID: number; open: number }[] {
  const papers = papersOf(database, party, known);
  const written = new Set(papers.map(({ VouID }) => VouID));
  let left = sum(papers, 'owed');
  return papers.flatMap(({ VouID, owed }) => {
    if (owed * left <= 0) return [];
    const back = creditsFor(database, VouID).filter((own) => written.has(own.VouID));
    const kept = Math.max(0, Math.abs(owed) - sum(back, 'credited'));
    const open = roundTo(Math.sign(left) * Math.min(Math.abs(left), kept), 2);
    left = roundTo(left - open, 2);
    return open ? { VouID, open } : [];
  });
}

/**
 * What is open of some bills. Of one that was paid at once nothing can be, unless its cheque came back. Most are such, and a party may have
 * a hundred thousand papers, so these are read only where a bill was owed.
 */
export function openOfUnfollowed(
  database: DatabaseSync,
  bills: readonly number[],
  known: Known = {},
): Map<number, number> {
  const parties = prepared(
    database,
    `SELECT DISTINCT AccountID, CompanyID FROM (
       SELECT vouchers.AccountID, vouchers.CompanyID FROM vouchers JOIN postings USING (VouID, AccountID)
       WHERE VouID IN (SELECT value FROM json_each(?)) GROUP BY VouID
       HAVING abs(sum(Debit - Credit)) > 0.005 OR EXISTS (SELECT 1 FROM vouchers AS back
         WHERE back.data ->> '$.TDTO.ReferenceVouID' = +vouchers.VouID AND back.data ->> '$.TDTO.IsChequeReturn'))`,
  ).all(JSON.stringify(bills)) as unknown as Party[];
  const open = parties.flatMap((party) => openPapers(database, party, known));
  const wanted = new Set(bills);
  return new Map(open.filter(({ VouID }) => wanted.has(VouID)).map((bill) => [bill.VouID, bill.open]));
}

/** Some money of a party; below zero it came in. */
export interface Money extends Party {
  /** 0 for one that is not written yet. */
  VouID: number;
  amount: number;
}

/**
 * How much of each bill some money has paid: of those that were open when it was written, the oldest first. `without` is a voucher that
 * does not count.
 */
export function paidByUnfollowed(database: DatabaseSync, money: Money, without = 0): Map<number, number> {
  const paid = new Map<number, number>();
  let left = Math.abs(money.amount);
  for (const { VouID, open } of openPapers(database, money, { before: money.VouID || undefined, without }).reverse()) {
    const part = open * money.amount < 0 ? Math.min(left, Math.abs(open)) : 0;
    left = roundTo(left - part, 2);
    if (part) paid.set(VouID, part);
  }
  return paid;
}
