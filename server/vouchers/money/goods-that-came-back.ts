import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';
import { claims, giveWay, type OwnBill, settle } from './bills-after-changes.ts';
import { openSums } from './open-bills.ts';
import { allBehind, ownCredits } from './what-came-back.ts';

/*
 * Goods that come back are paid for no more. What a return leaves to the credit of its party goes to the bill of its goods first,
 * whether they came back at the desk or over the counter, and also if that bill is open again later.
 */

/**
 * Brings what came back of some bills to these, as far as both are open. Nobody owes anything for goods that he has no more: where
 * a return has paid money out, the party had paid before, if not for this bill. That money pays it now.
 */
export function bringReturns(database: DatabaseSync, bills: readonly OwnBill[]): void {
  for (const own of new Map(bills.map((bill) => [`${bill.bill} ${bill.party}`, bill])).values()) bringTo(database, own);
}

/** The same for all bills of a party that are open still, as there may be money on its account now. */
export function bringToAll(database: DatabaseSync, party: number): void {
  const open = prepared(
    database,
    `SELECT RefVouID AS bill FROM (${openSums('AccountID = ?')}) WHERE open <> 0 AND EXISTS (
       SELECT 1 FROM items AS sold JOIN items AS taken ON taken.RefBillingID = sold.BillingID AND taken.RefBillingID > 0
       WHERE sold.VouID = RefVouID)`,
  ).all(party);
  bringReturns(
    database,
    open.map(({ bill }) => ({ bill: Number(bill), party })),
  );
}

function bringTo(database: DatabaseSync, { bill, party }: OwnBill): void {
  const found = prepared(
    database,
    "SELECT FullNo, Amount, CompanyID FROM vouchers WHERE VouID = ? AND AccountID = ? AND VoucherType IN ('Sale', 'Purchase')",
  ).get(bill, party) as Data | undefined;
  let open = found ? openIn(database, party, bill) : 0;
  const returns = open ? ownCredits(database, bill) : [];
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
    take(VouID, openIn(database, party, VouID), roundTo(credited - Number(brought.get(VouID, bill, party)!.part), 2));

  const kept = Math.abs(found.Amount) - returns.reduce((total, { credited }) => total + credited, 0);
  if (Math.abs(open) - kept < 0.01) return;
  for (const { RefVouID, open: credit } of moneyOnAccount(database, party, found.CompanyID))
    take(RefVouID, credit, roundTo(Math.abs(open) - Math.max(0, kept), 2));
}

/** A bill, and how much returns had credited for its goods, if one of them was the cause. */
interface Credited extends OwnBill {
  credited?: number;
}

const creditedFor = (database: DatabaseSync, bill: number): number => sum(ownCredits(database, bill), 'credited');

/**
 * The bills whose goods a voucher has taken back and paid out, before it changes or goes. What it has credited goes with the voucher
 * itself, and so does what had been let off, where that was set against the bill.
 */
export const creditedBehind = (database: DatabaseSync, id: number): Credited[] =>
  allBehind(database, id).flatMap((own) => {
    const credits = ownCredits(database, own.bill);
    const { settled } = prepared(
      database,
      `SELECT (SELECT abs(total(Debit - Credit)) FROM bills WHERE VouID = ?1 AND RefVouID = ?2)
         + (SELECT total(back.value ->> '$.Amount') FROM json_each(vouchers.data, '$.LetOffList') AS back WHERE back.value ->> '$.RefVouID' = ?2
           AND EXISTS (SELECT 1 FROM bills JOIN vouchers AS giver USING (VouID), json_each(giver.data, '$.OutstandingList') AS given
             WHERE bills.RefVouID = ?2 AND given.value ->> '$.RefVouID' = ?2 AND giver.data ->> '$.DiscountList' IS NOT NULL)) AS settled
       FROM vouchers WHERE VouID = ?1`,
    ).get(id, own.bill) as Data;
    const isPaidOut = credits.some(({ VouID, credited }) => VouID === id && credited - settled > 0.005);
    return isPaidOut ? { ...own, credited: sum(credits, 'credited') } : [];
  });

/** How much more is open of a bill than its party owes for what it has kept; `credited` is what it brought back. */
function openBeyond(database: DatabaseSync, { bill, party }: OwnBill, credited: number): number {
  const { Amount, VoucherType } = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(bill) as Data;
  const side = Math.sign(Amount) * (VoucherType === 'Purchase' ? -1 : 1);
  return roundTo(openIn(database, party, bill) * side - (Math.abs(Amount) - credited), 2);
}

/** The bills to which money on account may have come while a cheque was returned: as far as it went, no less is open than was kept. */
export const paidInstead = (database: DatabaseSync, bills: readonly OwnBill[]): OwnBill[] =>
  bills.filter((own) => openBeyond(database, own, creditedFor(database, own.bill)) >= 0);

/**
 * Goods that had come back are sold again, as their return has changed or gone; or money has paid their bill after all. Money on account
 * that paid the bill because of that goes back there. What a person has set against a bill stays.
 */
export function freeMoney(database: DatabaseSync, bills: readonly Credited[]): void {
  for (const { bill, party, credited } of bills) {
    const now = creditedFor(database, bill);
    const less = credited === undefined ? Infinity : roundTo(credited - now, 2);
    if (less <= 0) continue;
    const brought = claims(
      database,
      `RefVouID = ?1 AND bills.VouID <> ?1 AND bills.AccountID = ?2 AND SourceVouID IS NULL
         AND NOT EXISTS (SELECT 1 FROM items WHERE items.VouID = bills.VouID)
         AND NOT EXISTS (SELECT 1 FROM json_each(data, '$.OutstandingList') WHERE value ->> '$.RefVouID' = ?1)`,
      bill,
      party,
    );
    const paid = brought.reduce((total, { amount }) => total + Math.abs(amount), 0);
    const wanted = Math.max(0, openBeyond(database, { bill, party }, now) + paid);
    const most = roundTo(Math.min(less, paid - wanted), 2);
    let left = most;
    for (const claim of brought) {
      // What came by an earlier return stays, though it would need a little less since something was let off.
      if (left < most && Math.abs(claim.amount) > left) break;
      const part = Math.min(left, Math.abs(claim.amount));
      if (part > 0) giveWay(database, claim, Math.sign(claim.amount) * part);
      left = roundTo(left - part, 2);
    }
  }
}

const openIn = (database: DatabaseSync, party: number, bill: number): number =>
  Number(prepared(database, openSums('AccountID = ? AND RefVouID = ?')).get(party, bill)?.open ?? 0);

/** Money of a party that pays no bill yet, the oldest first. What was paid with an order waits for the goods of that. */
export const moneyOnAccount = (database: DatabaseSync, party: number, company: number, except = 0): Data[] =>
  prepared(
    database,
    // Whatever is open of one party is little beside all vouchers, so it comes first.
    `SELECT RefVouID, open, VoucherType FROM (${openSums('AccountID = ?1 AND VouID <> ?3')}) AS own
       CROSS JOIN vouchers ON vouchers.VouID = RefVouID
     WHERE type IN ('OA', 'AD') AND open <> 0 AND CompanyID = ?2 AND SourceVouID IS NULL ORDER BY VouDate, RefVouID`,
  ).all(party, company, except) as Data[];
