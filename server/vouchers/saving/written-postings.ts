import type { DatabaseSync } from 'node:sqlite';
import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { accountGroups, groupsBelow, isInBalance } from '../../masters/business/groups.ts';
import { insertion } from '../money/bills.ts';
import { dayOfEntry, type Voucher } from '../record/voucher.ts';
import { sendingOf } from '../stock/between-own-numbers.ts';

/**
 * The day on which the balance of an account counts that it had when the books began. What was earned and spent until then belongs to
 * their first year, so it stands on their first day. What the business has and owes is there the day before.
 */
export function dayOfOpening(store: Store, opening: Pick<Voucher, 'kind' | 'VouDate' | 'AccountID'>): string {
  const account = store.get('Account', opening.AccountID);
  return isInBalance(store, account?.GroupID) ? dayOfEntry(opening) : opening.VouDate;
}

/** Gives the balances with which an account began their day anew: its group may be another one. Answers the account. */
export function dateOpenings({ database, store }: Pick<Context, 'database' | 'store'>, account: Data): Data {
  const { AccountID } = account;
  const kind = voucherKinds['Opening Balance'];
  const openings = prepared(database, 'SELECT VouID, VouDate FROM vouchers WHERE AccountID = ? AND VoucherType = ?');
  for (const { VouID, VouDate } of openings.all(AccountID, kind.type)) {
    const day = dayOfOpening(store, { kind, VouDate: String(VouDate), AccountID });
    prepared(database, 'UPDATE postings SET VouDate = ? WHERE VouID = ?').run(day, VouID);
  }
  return account;
}

/** One side of a voucher in the ledger; a positive amount is a debit. */
interface Side {
  AccountID: number;
  ContraID: number;
  amount: number;
}

/** Writes both sides of a voucher into the ledger, on its day. */
export function writePostings(database: DatabaseSync, id: number, day: string, sides: readonly Side[]): void {
  const insert = prepared(
    database,
    `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
     SELECT VouID, ?2, CompanyID, ?3, ?4, max(0, ?5), max(0, -?5) FROM vouchers WHERE VouID = ?1`,
  );
  const sentOn = sendingOf(database, id)?.day ?? day;
  const dated = sentOn === day ? sides.map((side) => ({ ...side, day })) : whenSent(database, id, day, sentOn, sides);
  for (const side of dated) insert.run(id, side.day, side.AccountID, side.ContraID, side.amount);
}

/**
 * What came from another GST number of the company has been spent on the day on which that has earned it, or a year in which goods were
 * on their way would show a profit that the next one loses again. The tax counts on the voucher's own day, as in its return.
 */
function whenSent(database: DatabaseSync, id: number, day: string, sentOn: string, sides: readonly Side[]) {
  const store = new Store(database);
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  const isNominal = ({ AccountID }: Side) => nominal.has(store.get('Account', AccountID)?.GroupID);
  const { AccountID: party } = prepared(database, 'SELECT AccountID FROM vouchers WHERE VouID = ?').get(id)!;
  const spent = sides.reduce((total, side) => total + (isNominal(side) ? side.amount : 0), 0);
  const ofParty = sides.filter(({ AccountID }) => AccountID === party);
  const [bill] = ofParty.toSorted((one, other) => Math.abs(other.amount) - Math.abs(one.amount));
  return sides
    .flatMap((side) => {
      if (side !== bill) return { ...side, day: isNominal(side) ? sentOn : day };
      return [
        { ...side, amount: roundTo(-spent, 2), day: sentOn },
        { ...side, amount: roundTo(side.amount + spent, 2), day },
      ];
    })
    .filter(({ amount }) => amount);
}

/** Gives the stored sides of a voucher their days anew: another day may be that on which its goods were sent. */
export function postAgain(database: DatabaseSync, id: number): void {
  const sides = prepared(
    database,
    `SELECT postings.AccountID, postings.ContraID, round(sum(Debit - Credit), 2) AS amount, vouchers.VouDate AS day
     FROM postings JOIN vouchers USING (VouID) WHERE VouID = ? GROUP BY postings.AccountID, postings.ContraID ORDER BY min(PostingID)`,
  ).all(id) as unknown as (Side & { day: string })[];
  if (!sides.length) return;
  prepared(database, 'DELETE FROM postings WHERE VouID = ?').run(id);
  writePostings(database, id, sides[0].day, sides);
}

/** What is open of goods that another GST number of the company has sent is owed since the days on which the ledger owes it. */
export function dateBill(database: DatabaseSync, id: number): void {
  if (!sendingOf(database, id)?.VouID) return;
  const own = 'VouID = ?1 AND AccountID = (SELECT AccountID FROM vouchers WHERE VouID = ?1)';
  const isNew = `${own} AND RefVouID = ?1 AND RefType = 'NR'`;
  const bill = prepared(
    database,
    `SELECT AccountID, RefNo, DueDate, sum(Debit - Credit) AS open FROM bills WHERE ${isNew} GROUP BY AccountID`,
  ).get(id) as Data | undefined;
  if (!bill) return;
  const { AccountID, RefNo, DueDate } = bill;
  const days = prepared(
    database,
    `SELECT VouDate, sum(Debit - Credit) AS amount FROM postings WHERE ${own} GROUP BY VouDate ORDER BY VouDate`,
  ).all(id) as Data[];
  prepared(database, `DELETE FROM bills WHERE ${isNew}`).run(id);
  const insert = prepared(database, insertion);
  let left = roundTo(bill.open, 2);
  days.forEach(({ VouDate, amount }, index) => {
    const isLast = index === days.length - 1;
    const part = isLast ? left : Math.sign(left) * Math.min(Math.abs(left), Math.max(0, amount * Math.sign(left)));
    if (part) insert.run(id, AccountID, 'NR', RefNo, id, VouDate, DueDate, part);
    left = roundTo(left - part, 2);
  });
}
