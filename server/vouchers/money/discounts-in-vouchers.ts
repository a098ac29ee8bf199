import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { sum } from '../record/sums-of-rows.ts';
import { giveBack, lessenClaims } from './bills-after-changes.ts';
import { insertion } from './bills.ts';
import type { OwnBill } from './returns-and-exchanges.ts';

/*
 * What stored vouchers tell of a discount stands in several places: in their records, their postings, and the bills that they settle. It
 * changes here, in all of them at once.
 */

/**
 * Takes a part of a discount out of what a voucher posts to its party, and to the account for discounts. `credited` is what the party had
 * been credited with. What it paid too much stands on that account as well, and stays: the account may change its side.
 */
function lessenPostings(
  database: DatabaseSync,
  voucher: number,
  [party, ledger]: readonly number[],
  credited: number,
): void {
  for (const [account, contra, debit] of [
    [party, ledger, credited],
    [ledger, party, -credited],
  ]) {
    // The discount may be a posting of its own, or a part of the only one.
    const posting = database
      .prepare(
        'SELECT PostingID FROM postings WHERE VouID = ? AND AccountID = ? ORDER BY ContraID = ? DESC, PostingID LIMIT 1',
      )
      .get(voucher, account, contra);
    if (posting)
      database
        .prepare(
          `UPDATE postings SET Debit = max(0, round(Debit - Credit + ?1, 2)), Credit = max(0, round(Credit - Debit - ?1, 2))
           WHERE PostingID = ?2`,
        )
        .run(debit, posting.PostingID);
    else
      database
        .prepare(
          `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
           SELECT VouID, VouDate, CompanyID, ?2, ?3, max(0, ?4), max(0, -?4) FROM vouchers WHERE VouID = ?1`,
        )
        .run(voucher, account, contra, debit);
  }
  database.prepare('DELETE FROM postings WHERE VouID = ? AND Debit = 0 AND Credit = 0').run(voucher);
}

/** Takes a part of the discount out of a receipt or payment, wherever that tells of it. Its log tells why. */
export function letOffLess(
  context: Context,
  money: number,
  { bill, party, ledger, part, worth }: Data,
  why: string,
): void {
  const { database } = context;
  const { VoucherType, data } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(money) as Data;
  const records: Data = JSON.parse(data);
  const { TDTO, DiscountList = [], OutstandingList = [] } = records;
  const isOfBill = ({ RefVouID }: Data) => RefVouID === bill;
  const before = sum(DiscountList, 'Discount');
  TDTO.Discount = roundTo(number(TDTO.Discount) - part, 2);
  for (const list of [DiscountList, OutstandingList]) {
    let left: number = part;
    for (const row of list.filter(isOfBill)) {
      const less = Math.max(0, Math.min(left, number(row.Discount)));
      row.Discount = roundTo(number(row.Discount) - less, 2);
      left = roundTo(left - less, 2);
    }
  }
  if (worth !== undefined) for (const discount of DiscountList.filter(isOfBill)) discount.Worth = worth;
  database.prepare('UPDATE vouchers SET data = ? WHERE VouID = ?').run(JSON.stringify(records), money);
  const credited = VoucherType === 'Payment' ? -part : part;
  lessenPostings(database, money, [party, ledger], credited);
  giveBack(database, lessenClaims(database, { VouID: money, party, bill }, credited).touched);
  note(context, money, 'Edited', `discount ${amountText(before)} became ${amountText(before - part)} ${why}`);
}

/**
 * A return takes so much more of a discount out of its account, and credits that less to its party; below zero it is the reverse.
 * Answers the bills that this has changed.
 */
export function takeBack(database: DatabaseSync, back: number, { bill, party, ledger }: Data, part: number): OwnBill[] {
  const { data, FullNo, VouDate } = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(back) as Data;
  const records: Data = JSON.parse(data);
  const isOwn = (row: Data) => row.RefVouID === bill && row.AccountID === ledger;
  const [own, others] = [true, false].map((wanted) =>
    (records.LetOffList ?? []).filter((row: Data) => isOwn(row) === wanted),
  );
  const Amount = roundTo(sum(own, 'Amount') + part, 2);
  records.LetOffList = [...others, ...(Amount ? [{ RefVouID: bill, AccountID: ledger, Amount }] : [])];
  if (!records.LetOffList.length) delete records.LetOffList;
  prepared(database, 'UPDATE vouchers SET data = ? WHERE VouID = ?').run(JSON.stringify(records), back);

  const { VoucherType } = prepared(database, 'SELECT VoucherType FROM vouchers WHERE VouID = ?').get(bill) as Data;
  const owed = VoucherType === 'Purchase' ? -part : part;
  lessenPostings(database, back, [party, ledger], owed);
  // Where nobody follows the bills of a party, the ledger alone tells what it owes.
  if (!isOn(new Store(database).get('Account', party)?.IsBillwiseOn)) return [{ bill, party }];
  const { left, touched } =
    part > 0 ? lessenClaims(database, { VouID: back, party }, owed) : { left: owed, touched: [] };
  if (left) prepared(database, insertion).run(back, party, 'NR', FullNo, back, VouDate, VouDate, left);
  return [{ bill: back, party }, ...touched];
}
