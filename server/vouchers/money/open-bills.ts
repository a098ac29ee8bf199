import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { daysBetween } from '../../basics/time.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/*
 * What is still open of a bill: its amount less all that was paid, came back, was let off or taken from an advance. Each of these
 * is a row of the bill, so `openSums` alone adds up. Whoever needs the answer asks here.
 *
 * bills.ts writes these rows when a voucher is saved. When another one changes or goes, bills-after-changes.ts keeps them right, and
 * credit-of-returns.ts brings returns to the bills of their goods. What was let off is no money: let-off.ts tells it, and it follows
 * what becomes of bills (let-off-after-changes.ts) and of cheques (returned-cheques.ts). A screen hears from deposits.ts what is left to
 * pay, and for goods that come back from paid-of-goods-back.ts what their party has paid of them.
 * Notes without goods stand beside all that: they stay as they were written (notes.ts), for the goods of one bill or none.
 */

/** When a bill of some rows has to be paid. What settles it, or opens it again, has a day of its own, which says nothing here. */
const dueOfBill = 'coalesce(min(iif(VouID = RefVouID, DueDate, NULL)), min(DueDate))';

/**
 * Whether a row is what a bill began with. A cheque that had paid a bill over the counter, and came back, opens it as the credit does
 * that a bill gives: until then nothing of it was ever open.
 */
export const opensBill = "(bills.VouID = RefVouID OR RefType = 'NR')";

/**
 * Finds what each bill of each account holds open, by some rows of `bills`: above zero where the party owes it. `opened` is what the
 * bill began with, and `type` as what it did so: "OA" and "AD" stand for money that pays no bill yet.
 */
export const openSums = (condition: string): string =>
  `SELECT AccountID, RefVouID, min(VouDate) AS since, ${dueOfBill} AS due, round(sum(Debit - Credit), 2) AS open,
     round(sum((Debit - Credit) * ${opensBill}), 2) AS opened, max(iif(VouID = RefVouID, RefType, '')) AS type
   FROM bills WHERE ${condition} GROUP BY AccountID, RefVouID`;

/** What the bill of a voucher began with for one of its parties, and what is open of it. */
export const balanceOfBill = (database: DatabaseSync, party: number, bill: number): Data =>
  prepared(database, openSums('AccountID = ? AND RefVouID = ?')).get(party, bill) ?? { opened: 0, open: 0 };

/**
 * The open bills of an account, or one of them, without what the voucher `except` says of them. A good customer has thousands that
 * are settled, so the vouchers of the open ones alone are read.
 */
export const openBills = ({ database, place }: Context, account: number, except = 0, bill?: number): Data[] =>
  prepared(
    database,
    `SELECT own.*, open AS Pending, type IN ('OA', 'AD') AS isOnAccount, VoucherType, FullNo, VouDate, Amount, SalesPersonUserID,
       data ->> '$.TDTO.DocNo' AS theirs,
       (SELECT RefNo FROM bills WHERE VouID = own.RefVouID AND RefVouID = own.RefVouID AND AccountID = ?1 LIMIT 1) AS name
     FROM (${openSums(`AccountID = ?1 AND VouID <> ?2 ${bill === undefined ? '' : 'AND RefVouID = ?4'}`)}) AS own
       CROSS JOIN vouchers ON vouchers.VouID = own.RefVouID
     WHERE open <> 0 AND CompanyID = ?3 ORDER BY VouDate, RefVouID`,
  ).all(account, except, place.CompanyID, ...(bill === undefined ? [] : [bill])) as Data[];

/**
 * What the parties of some bills owe of them; below zero is what the business owes. `except` is a voucher whose part does not count.
 * Of a bill that was paid by an advance from the start nothing was ever open: it only tells what it took of that.
 */
export function openOf(database: DatabaseSync, bills: readonly number[], except = 0): Map<number, number> {
  const ids = JSON.stringify(bills);
  const own = 'SELECT AccountID, VouID FROM vouchers WHERE VouID IN (SELECT value FROM json_each(?1))';
  const rows = prepared(
    database,
    `SELECT RefVouID AS id, open FROM (${openSums(`(AccountID, RefVouID) IN (${own}) AND VouID <> ?2`)})
     UNION ALL SELECT vouchers.VouID, 0 FROM vouchers
       CROSS JOIN bills ON bills.VouID = vouchers.VouID AND +bills.AccountID = vouchers.AccountID
     WHERE vouchers.VouID IN (SELECT value FROM json_each(?1))`,
  ).all(ids, except) as Data[];
  const open = new Map<number, number>();
  for (const row of rows) open.set(row.id, (open.get(row.id) ?? 0) + row.open);
  const others = bills.filter((id) => !open.has(id));
  return new Map([...open, ...openOfUnfollowed(database, others, { before: except || undefined })]);
}

/**
 * Whether anybody knows how old a bill is. What a party owed before the books began stands there as one sum: it counts for the credit
 * limit, but it is never late and bears no interest.
 */
export const isDated = ({ VoucherType }: Data): boolean => VoucherType !== 'Opening Balance';

/** For how many days a bill has been open, or late, since a day; none where nobody knows how old it is. */
export const daysOpen = (bill: Data, since: string, until: string): number =>
  isDated(bill) ? Math.max(0, daysBetween(since, until)) : 0;

/**
 * What is left to ask for where something stands to the credit of a party: that pays its oldest bills, whatever it was meant for.
 * `bills` are all of the party, the oldest first, and `amount` names what is open of them.
 */
export function withoutCredit(bills: readonly Data[], amount: string): Data[] {
  const isOwed = (bill: Data) => bill[amount] > 0;
  let credit = bills.reduce((sum, bill) => sum - Math.min(0, bill[amount]), 0);
  return bills.filter(isOwed).flatMap((bill) => {
    const paid = Math.min(credit, bill[amount]);
    credit = roundTo(credit - paid, 2);
    const left = roundTo(bill[amount] - paid, 2);
    return left ? [{ ...bill, [amount]: left }] : [];
  });
}
