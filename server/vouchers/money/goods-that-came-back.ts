import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { type OwnBill, settle } from './bills-after-changes.ts';
import { openSums } from './open-bills.ts';

/*
 * Goods that come back are paid for no more. What a return leaves to the credit of its party goes to the bill of its goods first,
 * whether they came back at the desk or over the counter, and also if that bill is open again later.
 */

/** What one return has taken back of a bill. */
interface Back {
  VouID: number;
  /** What its rows come to, with their taxes. */
  worth: number;
  /** What it credits for them: their part of its amount, so that what it was rounded by counts too. */
  credited: number;
  /** By how much that is more than they came to, because whole rupees are paid. */
  rounded: number;
}

/** What came back of a bill, the earliest first; `except` is the voucher in hand. Nothing else goes on with the lines of a bill. */
export function cameBack(database: DatabaseSync, bill: number, except = 0): Back[] {
  const rows = prepared(
    database,
    `SELECT VouID, Amount, worth, data ->> '$.BMDTO.Round' AS round,
       (SELECT sum(TaxableAmount + TaxAmount) FROM items WHERE items.VouID = own.VouID) AS total,
       (SELECT sum(abs(TaxableAmount + TaxAmount)) FROM items WHERE items.VouID = own.VouID) AS moved
     FROM (
       SELECT taken.VouID, abs(sum(taken.TaxableAmount + taken.TaxAmount)) AS worth
       FROM items AS sold CROSS JOIN items AS taken ON taken.RefBillingID = sold.BillingID AND taken.RefBillingID > 0
       WHERE sold.VouID = ?1 AND taken.VouID <> ?2 GROUP BY taken.VouID
     ) AS own JOIN vouchers USING (VouID) WHERE NOT IsCancelled ORDER BY VouID`,
  ).all(bill, except) as Data[];
  return rows.map(({ VouID, Amount, worth, round, total, moved }) => {
    // Where other goods were sold by the same bill, its amount says nothing of those that came back.
    const isReturn = moved && Math.abs(Math.abs(total) - moved) < 0.005;
    const share = isReturn ? worth / moved : 0;
    return {
      VouID,
      worth: roundTo(worth, 2),
      credited: roundTo(isReturn ? Math.abs(Amount) * share : worth, 2),
      rounded: roundTo(number(round) * Math.sign(Amount) * share, 2),
    };
  });
}

/** The bills whose goods a voucher takes back. */
export const billsBehind = (database: DatabaseSync, id: number): OwnBill[] =>
  prepared(
    database,
    `SELECT DISTINCT bill.VouID AS bill, bill.AccountID AS party
     FROM items AS taken CROSS JOIN items AS sold ON sold.BillingID = taken.RefBillingID
       CROSS JOIN vouchers AS bill ON bill.VouID = sold.VouID
     WHERE taken.VouID = ? AND taken.RefBillingID > 0 AND bill.VoucherType IN ('Sale', 'Purchase')`,
  )
    .all(id)
    .map(({ bill, party }) => ({ bill: Number(bill), party: Number(party) }));

/**
 * Brings what came back of some bills to these, as far as both are open. Nobody owes anything for goods that he has no more: where
 * a return has paid money out, the party had paid before, if not for this bill. That money pays it now.
 */
export function bringReturns(database: DatabaseSync, bills: readonly OwnBill[]): void {
  for (const own of new Map(bills.map((bill) => [`${bill.bill} ${bill.party}`, bill])).values()) bringTo(database, own);
}

function bringTo(database: DatabaseSync, { bill, party }: OwnBill): void {
  const found = prepared(
    database,
    "SELECT FullNo, Amount, CompanyID FROM vouchers WHERE VouID = ? AND AccountID = ? AND VoucherType IN ('Sale', 'Purchase')",
  ).get(bill, party) as Data | undefined;
  const openIn = (id: number): number =>
    Number(prepared(database, openSums('AccountID = ? AND RefVouID = ?')).get(party, id)?.open ?? 0);
  let open = found ? openIn(bill) : 0;
  const returns = open ? cameBack(database, bill) : [];
  if (!found || !returns.length) return;
  const take = (id: number, credit: number, most: number): void => {
    if (credit * open >= 0 || most <= 0) return;
    const part = Math.sign(credit) * Math.min(Math.abs(credit), Math.abs(open), most);
    settle(database, { bill: id, party }, { VouID: bill, FullNo: found.FullNo }, part);
    open = roundTo(open + part, 2);
  };
  const brought = prepared(
    database,
    'SELECT abs(coalesce(sum(Debit - Credit), 0)) AS part FROM bills WHERE VouID = ? AND RefVouID = ? AND AccountID = ?',
  );
  for (const { VouID, credited } of returns)
    take(VouID, openIn(VouID), roundTo(credited - Number(brought.get(VouID, bill, party)!.part), 2));

  const kept = Math.abs(found.Amount) - returns.reduce((total, { credited }) => total + credited, 0);
  if (Math.abs(open) - kept < 0.01) return;
  for (const { RefVouID, open: credit } of moneyOnAccount(database, party, found.CompanyID))
    take(RefVouID, credit, roundTo(Math.abs(open) - Math.max(0, kept), 2));
}

/** Money of a party that pays no bill yet, the oldest first. What was paid with an order waits for the goods of that. */
export const moneyOnAccount = (database: DatabaseSync, party: number, company: number, except = 0): Data[] =>
  prepared(
    database,
    // Whatever is open of one party is little beside all vouchers, so it comes first.
    `SELECT RefVouID, open FROM (${openSums('AccountID = ?1 AND VouID <> ?3')}) AS own
       CROSS JOIN vouchers ON vouchers.VouID = RefVouID
     WHERE type IN ('OA', 'AD') AND open <> 0 AND CompanyID = ?2 AND SourceVouID IS NULL ORDER BY VouDate, RefVouID`,
  ).all(party, company, except) as Data[];
