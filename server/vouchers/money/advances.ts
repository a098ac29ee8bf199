import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import type { Currency } from '../record/currency.ts';
import { sum } from '../record/sums-of-rows.ts';
import { howPaid } from './how-paid.ts';

/*
 * What a customer paid in advance with an order stands on his account until that order is billed. The bill takes it, so that
 * nobody asks him for this money again.
 */

/** What is paid in advance with a voucher. */
export const advanceOf = ({ BMDDTO }: Data): number => roundTo(number(BMDDTO?.Advance), 2);

/** The lines of earlier documents with which some rows of a bill go on. What comes back over the counter takes no advance. */
export const linesBilled = (items: readonly Data[]): number[] =>
  items.flatMap((row) => (isOn(row.IsReturn) ? [] : number(row.RefBillingID) || []));

/** Begins a query about the documents that some lines (`?1`) belong to, and those that they go on with, also by way of others. */
const behind = `WITH RECURSIVE sources (id) AS (
  SELECT VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?1))
  UNION SELECT source.VouID FROM sources JOIN items ON items.VouID = sources.id
    JOIN items AS source ON source.BillingID = items.RefBillingID)`;

/** Begins a query about the documents that go on with a voucher (`?1`), also by way of others. It is the first of them. */
export const goingOn = `WITH RECURSIVE takers (id) AS (
  SELECT ?1 UNION SELECT taker.VouID FROM takers JOIN items ON items.VouID = takers.id
    JOIN items AS taker ON taker.RefBillingID = items.BillingID)`;

/** Finds the receipts of what a party paid in advance with the orders behind some lines, as far as no bill has taken them. */
type FindAdvances = (database: DatabaseSync, lines: readonly number[], party: number, except?: number) => Data[];

/** Those of a party whose bills are followed. `except` is the voucher in hand. */
export const openAdvances: FindAdvances = (database, lines, party, except = 0) =>
  prepared(
    database,
    // Without the sign all bills of the party would be read, at each save.
    `${behind} SELECT vouchers.VouID, FullNo, round(sum(Credit - Debit), 2) AS open
     FROM vouchers JOIN bills ON RefVouID = vouchers.VouID
     WHERE SourceVouID IN (SELECT id FROM sources) AND +bills.AccountID = ?2 AND bills.VouID <> ?3
     GROUP BY vouchers.VouID HAVING open > 0 ORDER BY vouchers.VouID`,
  ).all(JSON.stringify(lines), party, except);

/**
 * The same for a party whose bills nobody follows one by one. Whatever bills of these orders have left to pay, the money in
 * advance has paid, the oldest first. The cross joins begin with these few vouchers: "Cash" has more postings than any other account.
 */
export const unfollowedAdvances: FindAdvances = (database, lines, party, except = 0) => {
  const ids = JSON.stringify(lines);
  const { owed } = database
    .prepare(
      `${behind}, takers (id) AS (
         SELECT id FROM sources
         UNION SELECT taker.VouID FROM takers JOIN items ON items.VouID = takers.id
           JOIN items AS taker ON taker.RefBillingID = items.BillingID AND taker.Qty > 0)
       SELECT coalesce(sum(Debit - Credit), 0) AS owed FROM takers CROSS JOIN postings ON VouID = id
       WHERE AccountID = ?2 AND VouID <> ?3`,
    )
    .get(ids, party, except)!;
  let taken = Math.max(0, Number(owed));
  return database
    .prepare(
      `${behind} SELECT vouchers.VouID, FullNo, sum(Credit - Debit) AS paid FROM vouchers CROSS JOIN postings USING (VouID)
       WHERE SourceVouID IN (SELECT id FROM sources) AND postings.AccountID = ?2
       GROUP BY vouchers.VouID ORDER BY vouchers.VouID`,
    )
    .all(ids, party)
    .flatMap(({ VouID, FullNo, paid }) => {
      const used = Math.min(Number(paid), taken);
      taken -= used;
      const open = roundTo(Number(paid) - used, 2);
      return open > 0 ? [{ VouID, FullNo, open }] : [];
    });
};

const linesOf = (database: DatabaseSync, voucher: number): number[] =>
  prepared(database, 'SELECT BillingID FROM items WHERE VouID = ?')
    .all(voucher)
    .map(({ BillingID }) => Number(BillingID));

/** What is left of the advance of an order whose party has bills that nobody follows. */
export function unfollowedRest(database: DatabaseSync, order: number, party: number): number {
  return sum(unfollowedAdvances(database, linesOf(database, order), party), 'open');
}

/** What is left of the advance of some orders, by the order. */
export function advancesLeft(database: DatabaseSync, orders: readonly number[]): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT SourceVouID AS id, vouchers.AccountID AS party, round(sum(Credit - Debit), 2) AS open
       FROM vouchers LEFT JOIN bills ON RefVouID = vouchers.VouID AND bills.AccountID = vouchers.AccountID
       WHERE SourceVouID IN (SELECT value FROM json_each(?)) GROUP BY SourceVouID`,
    )
    .all(JSON.stringify(orders)) as Data[];
  return new Map(rows.map(({ id, party, open }) => [id, open ?? unfollowedRest(database, id, party)]));
}

/**
 * What one of a currency was worth when it was paid with the orders behind some lines. Whoever has paid 3,000 dollars in advance has
 * paid as many of his bill, though each of them is worth more or less by then.
 */
export function rateInAdvance(
  database: DatabaseSync,
  lines: readonly number[],
  { CurrencyID, ForexRate }: Currency,
): number {
  const { rate } = prepared(
    database,
    `${behind} SELECT sum(receipt.Amount) / sum(receipt.Amount / (source.data ->> '$.TDTO.ForexRate')) AS rate
     FROM sources CROSS JOIN vouchers AS source ON source.VouID = id CROSS JOIN vouchers AS receipt ON receipt.SourceVouID = id
     WHERE +receipt.VoucherType = 'Receipt' AND source.data ->> '$.TDTO.CurrencyID' = ?2`,
  ).get(JSON.stringify(lines), CurrencyID) as Data;
  return rate ?? ForexRate;
}

/**
 * What an advance has paid of a stored bill in a currency, and what its party still owed then. The books may tell a little more or less:
 * what the rates differ by stays there until somebody books it.
 */
export function paidInAdvance(
  database: DatabaseSync,
  bill: number,
  currency: Currency,
): { advance: number; left: number } {
  const { advance, credit } = howPaid(database, [bill]).get(bill)!;
  const amount = roundTo((advance + credit) / currency.ForexRate, 2);
  if (!advance) return { advance, left: amount };
  const paid = roundTo(advance / rateInAdvance(database, linesOf(database, bill), currency), 2);
  const left = credit > 0 ? Math.max(0, roundTo(amount - paid, 2)) : 0;
  return { advance: roundTo(amount - left, 2), left };
}
