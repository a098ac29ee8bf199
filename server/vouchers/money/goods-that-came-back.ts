import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { sum } from '../record/sums-of-rows.ts';
import { claims, giveWay, type OwnBill, settle } from './bills-after-changes.ts';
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
  /** What they paid of other goods on the same voucher: these stand in their place, and so does what is owed of them. */
  exchanged: number;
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
    const isReturn = moved && Math.abs(Math.abs(total) - moved) < 0.005;
    if (!isReturn)
      return { VouID, worth: roundTo(worth, 2), rounded: 0, ...inExchange(database, VouID, worth, moved - total) };
    const share = worth / moved;
    return {
      VouID,
      worth: roundTo(worth, 2),
      credited: roundTo(Math.abs(Amount) * share, 2),
      exchanged: 0,
      rounded: roundTo(number(round) * Math.sign(Amount) * share, 2),
    };
  });
}

/**
 * What goods have brought that came back on a bill for others: only what they are worth more than these is credited or paid out. The
 * postings tell it, as older bills were paid in full beside them. `twice` is double the worth of all that came back there.
 */
function inExchange(
  database: DatabaseSync,
  id: number,
  worth: number,
  twice: number,
): Pick<Back, 'credited' | 'exchanged'> {
  const { Amount, letOff, owed } = prepared(
    database,
    `SELECT Amount, (SELECT total(value ->> '$.Amount') FROM json_each(data, '$.LetOffList')) AS letOff,
       (SELECT total(Debit - Credit) FROM postings WHERE postings.VouID = vouchers.VouID AND AccountID = vouchers.AccountID) AS owed
     FROM vouchers WHERE VouID = ?`,
  ).get(id) as Data;
  const share = twice ? (2 * worth) / twice : 0;
  const credited = Math.max(0, letOff - owed, -Amount) * share;
  return {
    credited: roundTo(credited, 2),
    exchanged: roundTo(Math.max(0, worth - credited - letOff * share), 2),
  };
}

/** What some return credits for the goods of a bill, or for others that stand in their place. */
type Credit = Pick<Back, 'VouID' | 'credited'>;

/** All that was credited for the goods of a bill, the earliest first. `behind` are the bills from which the question came. */
function creditsFor(database: DatabaseSync, bill: number, except = 0, behind: readonly number[] = []): Credit[] {
  if (behind.includes(bill)) return [];
  const own = cameBack(database, bill, except);
  const later = own.flatMap(({ VouID, exchanged }) => {
    if (!exchanged) return [];
    const { all, credits } = passedOn(database, VouID, except, [...behind, bill]);
    return credits.map((credit) => ({ ...credit, credited: roundTo((credit.credited * exchanged) / all, 2) }));
  });
  return [...own, ...later].sort((one, other) => one.VouID - other.VouID);
}

/**
 * What returns have credited for goods that stand in the place of others, as far as these had paid for them: `all` is how much that was.
 * It belongs to the bills of those others, where it may be owed still.
 */
function passedOn(
  database: DatabaseSync,
  bill: number,
  except = 0,
  behind: readonly number[] = [],
): { all: number; credits: Credit[] } {
  const all = sum(exchangedFor(database, bill), 'exchanged');
  let left = all;
  const credits = !all
    ? []
    : creditsFor(database, bill, except, behind).map(({ VouID, credited }) => {
        const part = Math.min(left, credited);
        left = roundTo(left - part, 2);
        return { VouID, credited: part };
      });
  return { all, credits };
}

/** The bills whose goods were exchanged for others on a bill, and how much they have paid of these. */
const exchangedFor = (database: DatabaseSync, id: number): { bill: number; exchanged: number }[] =>
  billsBehind(database, id).flatMap(({ bill }) => {
    const exchanged = bill === id ? 0 : (cameBack(database, bill).find(({ VouID }) => VouID === id)?.exchanged ?? 0);
    return exchanged ? { bill, exchanged } : [];
  });

/**
 * What is owed still of goods that were exchanged for those of a bill: nobody has ever paid that part of these. `openOf` tells what is
 * open of a bill, and `except` is the voucher in hand.
 */
export function owedInExchange(
  database: DatabaseSync,
  id: number,
  openOf: (bill: number) => number,
  except = 0,
  behind: readonly number[] = [],
): number {
  const sources = behind.includes(id) ? [] : exchangedFor(database, id);
  if (!sources.length) return 0;
  const { all, credits } = passedOn(database, id, except);
  const left = 1 - sum(credits, 'credited') / all;
  const owed = sources.map(({ bill, exchanged }) =>
    Math.min(exchanged * left, openOf(bill) + owedInExchange(database, bill, openOf, except, [...behind, id])),
  );
  return roundTo(
    owed.reduce((total, part) => total + part, 0),
    2,
  );
}

/** What the goods of a bill came to. */
export const worthOf = (database: DatabaseSync, bill: number): number =>
  Number(
    prepared(database, 'SELECT sum(max(0, TaxableAmount + TaxAmount)) AS worth FROM items WHERE VouID = ?').get(bill)!
      .worth,
  );

/** Some goods that a party has still of a bill, or got for those of another one. */
interface Standing {
  bill: number;
  worth: number;
}

/**
 * Which goods stood behind what was owed of a bill when a voucher was written, by their own bills: some may have been exchanged for
 * others since they were sold.
 */
export function goodsBehind(database: DatabaseSync, bill: number, until: number): Standing[] {
  const back = cameBack(database, bill).filter(({ VouID }) => VouID > bill && VouID < until);
  const left = roundTo(worthOf(database, bill) - sum(back, 'worth'), 2);
  const others = back.flatMap(({ VouID, exchanged }) => {
    const share = exchanged && exchanged / worthOf(database, VouID);
    return share ? goodsBehind(database, VouID, until).map((own) => ({ ...own, worth: own.worth * share })) : [];
  });
  return [{ bill, worth: left }, ...others].filter(({ worth }) => worth > 0.005);
}

/** The bills whose goods a voucher takes back. */
const billsBehind = (database: DatabaseSync, id: number): OwnBill[] =>
  prepared(
    database,
    `SELECT DISTINCT bill.VouID AS bill, bill.AccountID AS party
     FROM items AS taken CROSS JOIN items AS sold ON sold.BillingID = taken.RefBillingID
       CROSS JOIN vouchers AS bill ON bill.VouID = sold.VouID
     WHERE taken.VouID = ? AND taken.RefBillingID > 0 AND bill.VoucherType IN ('Sale', 'Purchase')`,
  )
    .all(id)
    .map(({ bill, party }) => ({ bill: Number(bill), party: Number(party) }));

/** The same, with the bills for whose goods those were taken in exchange. */
export function allBehind(database: DatabaseSync, id: number): OwnBill[] {
  const found = new Map<number, OwnBill>();
  const follow = (voucher: number): void => {
    for (const own of billsBehind(database, voucher)) {
      if (found.has(own.bill)) continue;
      found.set(own.bill, own);
      follow(own.bill);
    }
  };
  follow(id);
  return [...found.values()];
}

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

/** What was credited for the goods of a bill, without what belongs to the bills of goods that were exchanged for them. */
function ownCredits(database: DatabaseSync, bill: number): Credit[] {
  const { credits } = passedOn(database, bill);
  return creditsFor(database, bill).map((credit, index) => ({
    ...credit,
    credited: roundTo(credit.credited - (credits[index]?.credited ?? 0), 2),
  }));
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

/** The bills whose goods a voucher has taken back, before it changes or goes. */
export const creditedBehind = (database: DatabaseSync, id: number): Credited[] =>
  allBehind(database, id).map((own) => ({ ...own, credited: creditedFor(database, own.bill) }));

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
    const { Amount, VoucherType } = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(bill) as Data;
    const side = Math.sign(Amount) * (VoucherType === 'Purchase' ? -1 : 1);
    const paid = brought.reduce((total, { amount }) => total + Math.abs(amount), 0);
    const wanted = Math.max(0, openIn(database, party, bill) * side + paid - (Math.abs(Amount) - now));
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
    `SELECT RefVouID, open FROM (${openSums('AccountID = ?1 AND VouID <> ?3')}) AS own
       CROSS JOIN vouchers ON vouchers.VouID = RefVouID
     WHERE type IN ('OA', 'AD') AND open <> 0 AND CompanyID = ?2 AND SourceVouID IS NULL ORDER BY VouDate, RefVouID`,
  ).all(party, company, except) as Data[];
