import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';
import { claims, giveWay, settle } from './bills-after-changes.ts';
import { isNote } from './notes.ts';
import { billOf, openSums } from './open-bills.ts';
import { allBehind, type OwnBill, ownCredits } from './returns-and-exchanges.ts';

/*
 * Goods that come back are paid for no more. What a return leaves to the credit of its party goes to the bill of its goods first,
 * whether they came back at the desk or over the counter, and also if that bill is open again later.
 */

/**
 * Brings what came back of some bills to these, as far as both are open. Nobody owes anything for goods that he has no more: where
 * a return has paid money out, the party had paid before, if not for this bill. That money pays it now. `cause` is the voucher that was
 * written, if it was one: what it has brought to a bill goes back when it goes.
 */
export function bringReturns(database: DatabaseSync, bills: readonly OwnBill[], cause = 0): void {
  for (const own of new Map(bills.map((bill) => [`${bill.bill} ${bill.party}`, bill])).values())
    bringTo(database, own, cause);
}

/** The same for all bills of a party that are open still, as there may be money on its account now. */
export function bringToAll(database: DatabaseSync, party: number, cause = 0): void {
  const open = prepared(
    database,
    `SELECT RefVouID AS bill FROM (${openSums('AccountID = ?')}) WHERE open <> 0 AND EXISTS (
       SELECT 1 FROM items AS sold JOIN items AS taken ON taken.RefBillingID = sold.BillingID AND taken.RefBillingID > 0
       WHERE sold.VouID = RefVouID)`,
  ).all(party);
  bringReturns(
    database,
    open.map(({ bill }) => ({ bill: Number(bill), party })),
    cause,
  );
}

function bringTo(database: DatabaseSync, { bill, party }: OwnBill, cause: number): void {
  const found = prepared(
    database,
    "SELECT FullNo, Amount, CompanyID FROM vouchers WHERE VouID = ? AND AccountID = ? AND VoucherType IN ('Sale', 'Purchase')",
  ).get(bill, party) as Data | undefined;
  let open = found ? billOf(database, party, bill).open : 0;
  const returns = open ? ownCredits(database, bill) : [];
  if (!found || !returns.length) return;
  const take = (id: number, credit: number, most: number): void => {
    if (credit * open >= 0 || most <= 0) return;
    const part = Math.sign(credit) * Math.min(Math.abs(credit), Math.abs(open), most);
    settle(database, { bill: id, party }, { VouID: bill, FullNo: found.FullNo }, part, cause);
    open = roundTo(open + part, 2);
  };
  const brought = prepared(
    database,
    'SELECT abs(coalesce(sum(Debit - Credit), 0)) AS part FROM bills WHERE VouID = ? AND RefVouID = ? AND AccountID = ?',
  );
  for (const { VouID, credited } of returns)
    take(
      VouID,
      billOf(database, party, VouID).open,
      roundTo(credited - Number(brought.get(VouID, bill, party)!.part), 2),
    );

  // For what he has kept he owes what it came to.
  const kept = Math.max(0, roundTo(Math.abs(found.Amount) - sum(returns, 'credited'), 2));
  if (Math.abs(open) - kept < 0.01) return;
  for (const { RefVouID, open: credit } of moneyOnAccount(database, party, found.CompanyID))
    take(RefVouID, credit, roundTo(Math.abs(open) - kept, 2));
}

/** A bill, and how much returns had credited for its goods. */
interface Credited extends OwnBill {
  credited: number;
}

const creditedFor = (database: DatabaseSync, bill: number): number => sum(ownCredits(database, bill), 'credited');

/** The bills whose goods a voucher has taken back, and those whose goods were exchanged for these. */
export const creditedBehind = (database: DatabaseSync, id: number): Credited[] =>
  allBehind(database, id).map((own) => ({ ...own, credited: creditedFor(database, own.bill) }));

/** Those of which less came back than before. */
export const lessBack = (database: DatabaseSync, before: readonly Credited[]): OwnBill[] =>
  before.filter(({ bill, credited }) => creditedFor(database, bill) < credited - 0.005);

/**
 * Money that has come to bills because of a voucher goes back to the account of its party, from some of them or from all: the voucher has
 * changed, or is gone. What they still need comes again.
 */
export function freeMoney(database: DatabaseSync, cause: number, bills?: readonly OwnBill[]): void {
  for (const claim of claims(database, 'CauseVouID = ?1 AND bills.VouID <> ?1', cause))
    if (!bills || bills.some(({ bill }) => bill === claim.bill)) giveWay(database, claim, claim.amount);
}

/**
 * Money of a party that pays no bill yet, the oldest first. What was paid with an order waits for the goods of that, and notes are no
 * money.
 */
export const moneyOnAccount = (database: DatabaseSync, party: number, company: number, except = 0): Data[] =>
  prepared(
    database,
    // Whatever is open of one party is little beside all vouchers, so it comes first.
    `SELECT RefVouID, open FROM (${openSums('AccountID = ?1 AND VouID <> ?3')}) AS own
       CROSS JOIN vouchers ON vouchers.VouID = RefVouID
     WHERE type IN ('OA', 'AD') AND open <> 0 AND CompanyID = ?2 AND SourceVouID IS NULL AND NOT ${isNote('vouchers')}
     ORDER BY VouDate, RefVouID`,
  ).all(party, company, except) as Data[];
