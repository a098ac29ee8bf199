import type { DatabaseSync } from 'node:sqlite';
import type { BMDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { dayOf, later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import type { StoredVoucher, Voucher } from '../record/voucher.ts';
import { linesBilled, openAdvances } from './advances.ts';
import { debtsOf, settledBy } from './double-entry.ts';

/*
 * What parties owe, bill by bill. A row says which voucher changed which bill (`RefVouID`) and by how much; the rows of a bill
 * come to what is open of it. Money that settles none stands on account, as a bill of its own voucher. So the open bills of a
 * party always come to what its ledger says.
 */

export const insertion = `INSERT INTO bills (VouID, AccountID, RefType, RefNo, RefVouID, VouDate, DueDate, Debit, Credit)
  VALUES (?, ?, ?, ?, ?, ?, ?, max(0, ?8), max(0, -?8))`;

/**
 * The day on which a bill has to be paid. A new voucher that goes on with another one names its own day, which leaves the
 * credit days in force.
 */
export const dueDay = (VouDate: string, { DueDate, DueDays }: BMDDTO): string =>
  dayOf(DueDate) > VouDate ? dayOf(DueDate) : afterDays(VouDate, DueDays);

function afterDays(day: string, days: unknown): string {
  if (Math.abs(number(days)) > 36_500) throw new Refusal('Nobody has credit for more than 100 years.');
  return later(day, number(days));
}

/** What a bill is called where it is paid: a name of its own, else the number that the other side gave it. */
export const nameOfBill = ({ name, theirs, FullNo }: Data): string => (name !== FullNo && name) || theirs || FullNo;

/** Writes down what parties owe by a voucher, less what they paid in advance for it. What settles no bill stands on account. */
export function storeBills(database: DatabaseSync, id: number, voucher: Voucher): void {
  const insert = prepared(database, insertion);
  const { kind, VouDate, DueDate, items, VouNo, FullNo = String(VouNo) } = voucher;
  for (const { AccountID, owed, references } of debtsOf(voucher)) {
    let left = owed;
    const book = (reference: Data) => {
      const { RefType = 'AR', RefNo, RefVouID, Amount, DueDays } = reference;
      // What goes from one reference to another adds up to nothing: it is written as it is told.
      const amount =
        kind.rows === 'none' ? Number(Amount) : Math.sign(owed) * Math.min(Math.abs(left), settledBy(reference));
      const due = number(DueDays) ? afterDays(VouDate, DueDays) : DueDate;
      if (amount)
        insert.run(id, AccountID, RefType, String(RefNo || FullNo), Number(RefVouID) || id, VouDate, due, amount);
      left = roundTo(left - amount, 2);
    };
    references.filter(({ RefVouID }) => RefVouID).forEach(book);
    const advances = kind.trade === 'sells' && left > 0 ? openAdvances(database, linesBilled(items), AccountID) : [];
    for (const { VouID, FullNo: RefNo, open } of advances) book({ RefNo, RefVouID: VouID, Amount: open });
    // Only what nothing has paid can be open under a new name.
    references.filter(({ RefVouID }) => !RefVouID).forEach(book);
    book({ RefType: items.length || kind.opening ? 'NR' : 'OA', Amount: left });
  }
}

/** As what the rest of a voucher stands that settles nothing any more: goods and opening balances are bills of their own. */
export const typeOfRest = (voucher: string): string =>
  `CASE WHEN EXISTS (SELECT 1 FROM items WHERE items.VouID = ${voucher})
     OR EXISTS (SELECT 1 FROM vouchers WHERE VouID = ${voucher} AND VoucherType = 'Opening Balance') THEN 'NR' ELSE 'OA' END`;

/**
 * Follows the bills of an account from now on. What was entered while nobody did becomes open bills, or money on account, so
 * that they come to what the ledger says.
 */
export function followBills(database: DatabaseSync, account: number): void {
  const insert = database.prepare(insertion);
  const unfollowed = database
    .prepare(
      `SELECT VouID, FullNo, VouDate, data -> '$.BMDDTO' AS terms, unfollowed.amount,
         ${typeOfRest('unfollowed.VouID')} AS type
       FROM (
         SELECT VouID, round(sum(part), 2) AS amount FROM (
           SELECT VouID, Debit - Credit AS part FROM postings WHERE AccountID = ?1
           UNION ALL SELECT VouID, Credit - Debit FROM bills WHERE AccountID = ?1)
         GROUP BY VouID HAVING abs(sum(part)) > 0.005
       ) AS unfollowed JOIN vouchers USING (VouID) ORDER BY VouID`,
    )
    .all(account) as Data[];
  for (const { VouID, FullNo, VouDate, terms, amount, type } of unfollowed) {
    const due = dueDay(VouDate, JSON.parse(terms ?? '{}') ?? {});
    insert.run(VouID, account, type, FullNo, VouID, VouDate, due, amount);
  }
}

/**
 * What a voucher settles, as its screen shows it: without bills that are gone by now, and no more of a bill than it still
 * settles. A post-dated cheque settles nothing yet. It keeps its bills as far as they are open.
 */
export function standing(database: DatabaseSync, { VouID, AccountID, kind, records }: StoredVoucher): Data[] {
  const rows = kind.postDated
    ? database
        .prepare('SELECT RefVouID, abs(sum(Debit - Credit)) AS part FROM bills WHERE AccountID = ? GROUP BY RefVouID')
        .all(AccountID)
    : database.prepare('SELECT RefVouID, sum(Debit + Credit) AS part FROM bills WHERE VouID = ? GROUP BY 1').all(VouID);
  const left = new Map(rows.map(({ RefVouID, part }) => [RefVouID, roundTo(Number(part), 2)]));
  return ((records.OutstandingList ?? []) as Data[]).flatMap((reference) => {
    const { RefVouID, Amount } = reference;
    if (!RefVouID) return [reference];
    const wanted = settledBy(reference);
    const settled = Math.min(wanted, left.get(RefVouID) ?? 0);
    left.set(RefVouID, roundTo((left.get(RefVouID) ?? 0) - settled, 2));
    const gone = Math.sign(Amount) * roundTo(wanted - settled, 2);
    return settled > 0 ? [{ ...reference, Amount: roundTo(Amount - gone, 2) }] : [];
  });
}
