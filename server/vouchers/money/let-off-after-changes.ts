import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, divide, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { sum } from '../record/sums-of-rows.ts';
import { billsNamed, giveBack, lessenClaims, type OwnBill, tooMuchOf } from './bills-after-changes.ts';
import { insertion } from './bills.ts';
import { cameBack, worthOf } from './what-came-back.ts';
import { billsLetOff, discountsFor, givenFor, letOffOf, takenBackOf } from './let-off.ts';
import { type Money, paidByUnfollowed } from './unfollowed-bills.ts';

/*
 * Bills, and the money that paid them, change or go after their party was let off something. Then receipts and returns say anew how
 * much of that discount is theirs.
 */

/**
 * A bill goes, or comes to less: what its party was let off for the goods is no money that it has paid. `left` is the part of the bill
 * that stays. Its receipts and notes say so from now on, and their logs tell why.
 */
export function lessenLetOff(context: Context, { VouID, AccountID, VoucherType, FullNo }: Data, left: number): void {
  const { database } = context;
  const given = left < 1 ? givenFor(database, VouID, AccountID) : [];
  if (!given.length) return;
  // What came back has taken its part along already.
  const back = sum(cameBack(database, VouID), 'worth') / worthOf(database, VouID);
  const gone = Math.min(1, (1 - left) / (1 - back || 1));
  for (const { AccountID: ledger, Amount: standing } of letOffOf(database, VouID, AccountID)) {
    const own = given.filter((row) => row.AccountID === ledger);
    const parts = divide(
      roundTo(standing * gone, 2),
      own.map(({ Amount }) => Amount),
    );
    own.forEach(({ VouID: money, Amount }, index) => {
      const part = parts[index];
      if (!part) return;
      letOffLess(database, money, { bill: VouID, party: AccountID, ledger, part });
      noteLess(context, money, Amount, part, `with ${VoucherType} ${FullNo}`);
    });
  }
}

function noteLess(context: Context, money: number, before: number, part: number, why: string): void {
  const now = `${amountText(before)} became ${amountText(roundTo(before - part, 2))}`;
  note(context, money, 'Edited', `discount ${now} ${why}`);
}

/** A voucher is about to go, and with it the discounts that hold no more without it. */
export function dropLetOff(context: Context, voucher: Data): void {
  lessenLetOff(context, voucher, 0);
  dropSecondLetOff(context, voucher);
}

/**
 * A voucher goes that had opened bills again, such as the return of a cheque that is good after all. The money that has paid such a
 * bill a second time stays on account; what was let off with it is no money, and goes. It does not come back by itself: whoever wants
 * to let the party off something again says so. What has left it with goods that came back stays as it was.
 */
function dropSecondLetOff(context: Context, { VouID, AccountID, VoucherType, FullNo }: Data): void {
  const { database } = context;
  const cheque = chequeTakenBack(database, VouID);
  const whole = cheque ? [...withoutBill(database, cheque), ...paidTwiceAsWhole(database, AccountID, VouID)] : [];
  const named = billsNamed(database, VouID)
    .flatMap((own) => paidTwice(database, own, VouID, cheque))
    .filter(({ money }) => whole.every((own) => own.money !== money));
  for (const { bill, party, money, share } of [...named, ...whole]) {
    const discount = discountsFor(database, bill, party, cheque).find((own) => own.VouID === money);
    const backWithGoods = sum(shareOfGoodsBack(database, bill, money), 'share');
    const part = roundTo((discount?.Amount ?? 0) * share * (1 - backWithGoods), 2);
    if (!discount || !part) continue;
    letOffLess(database, money, { bill, party, ledger: discount.AccountID, part });
    noteLess(context, money, discount.Amount, part, `without ${VoucherType} ${FullNo}`);
  }
}

/** Which `share` of what some money has paid of a bill pays it no more. */
interface PaidTwice extends OwnBill {
  money: number;
  share: number;
}

/** The bills that are gone of those that a cheque had paid: they went while it was returned, and nothing could be let off of them. */
const withoutBill = (database: DatabaseSync, cheque: number): PaidTwice[] =>
  billsLetOff(database, cheque).flatMap((own) => {
    const isThere = prepared(database, 'SELECT 1 FROM vouchers WHERE VouID = ? AND NOT IsCancelled').get(own.bill);
    return isThere ? [] : { ...own, money: cheque, share: 1 };
  });

function paidTwice(database: DatabaseSync, own: OwnBill, without: number, cheque: number): PaidTwice[] {
  const leaving = tooMuchOf(database, own, keptOf(database, own, cheque), without);
  // A receipt may name a bill more than once: a part of it was on account first.
  return [...Map.groupBy(leaving, ({ claim }) => claim.VouID)].map(([money, claims]) => ({
    ...own,
    money,
    share: claims.reduce((total, { claim, part }) => total + part / claim.amount, 0) / claims.length,
  }));
}

/** The same of money that was set against no single bills: less of these would have been open when it came. */
function paidTwiceAsWhole(database: DatabaseSync, party: number, without: number): PaidTwice[] {
  const since = database
    .prepare(
      `SELECT VouID, AccountID, CompanyID, (SELECT sum(Debit - Credit) FROM postings
         WHERE postings.VouID = vouchers.VouID AND postings.AccountID = vouchers.AccountID) AS amount
       FROM vouchers WHERE AccountID = ? AND data ->> '$.DiscountList' IS NOT NULL AND VouID > ? AND NOT IsCancelled
         AND VoucherType IN ('Receipt', 'Payment')
         AND NOT EXISTS (SELECT 1 FROM json_each(data, '$.OutstandingList') WHERE value ->> '$.RefVouID')`,
    )
    .all(party, without) as unknown as Money[];
  return since.flatMap((money) => {
    const [before, now] = [0, without].map((gone) => paidByUnfollowed(database, money, gone));
    return billsLetOff(database, money.VouID).map((own) => {
      const paid = before.get(own.bill) ?? 0;
      const share = paid ? Math.max(0, 1 - (now.get(own.bill) ?? 0) / paid) : 0;
      return { ...own, money: money.VouID, share };
    });
  });
}

/** What pays a bill in the end, whatever else was paid since: the cheque that is good after all, and goods that came back. */
export const keptOf = (database: DatabaseSync, { bill }: OwnBill, cheque: number): number[] =>
  cheque ? [cheque, ...cameBack(database, bill).map(({ VouID }) => VouID)] : [];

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
      .prepare('SELECT PostingID FROM postings WHERE VouID = ? AND AccountID = ? ORDER BY ContraID = ? DESC LIMIT 1')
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

/** Takes a part of the discount out of a receipt, payment or note, wherever that tells of it. */
function letOffLess(database: DatabaseSync, money: number, { bill, party, ledger, part }: Data): void {
  const { VoucherType, Amount, data } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(money) as Data;
  const records: Data = JSON.parse(data);
  const isNote = VoucherType === 'Credit Note' || VoucherType === 'Debit Note';
  const isMore = VoucherType === 'Payment' || VoucherType === 'Debit Note';
  const lessen = (record: Data, field: string, less: number) => {
    record[field] = roundTo(number(record[field]) - less, 2);
  };
  const field = isNote ? 'Amount' : 'Discount';
  lessen(records.TDTO, field, part);
  if (isNote) lessen(records.LedgerList[0], field, part);
  const told: Data[] = records.OutstandingList ?? [];
  // What a note settles has the sign of its party's side.
  const lessenAmong = (list: readonly Data[], own: string, most: number) => {
    let left = most;
    for (const settled of list) {
      const less = Math.max(0, Math.min(left, Math.abs(number(settled[own]))));
      lessen(settled, own, settled[own] < 0 ? -less : less);
      left = roundTo(left - less, 2);
    }
  };
  const isOfBill = ({ RefVouID }: Data) => RefVouID === bill;
  lessenAmong((records.DiscountList ?? []).filter(isOfBill), 'Discount', part);
  lessenAmong(told.filter(isOfBill), field, part);
  // The bill may have been exchanged for the one that is named there: together they say no more than the voucher.
  const all = Math.abs(sum(told, field)) - sum(told, 'Excess');
  lessenAmong(told, field, roundTo(all - records.TDTO[field], 2));
  const now = isNote ? roundTo(Amount - part, 2) : Amount;
  // Of a note nothing else is left.
  database
    .prepare('UPDATE vouchers SET data = ?, Amount = ?, IsCancelled = ? WHERE VouID = ?')
    .run(JSON.stringify(records), now, Number(isNote && !now), money);
  const credited = isMore ? -part : part;
  lessenPostings(database, money, [party, ledger], credited);
  giveBack(database, lessenClaims(database, { VouID: money, party, bill }, credited).touched);
}

/** How much less of the discount on a bill some return takes along. */
export interface Restored {
  VouID: number;
  RefVouID: number;
  AccountID: number;
  Amount: number;
}

/**
 * The money is gone by which a party was let off something, such as a cheque that came back. Then the goods that it has brought back
 * are worth what they cost, and no discount is left that could go with them. Answers how much less of it they take along.
 */
export function restoreLetOff(database: DatabaseSync, bills: readonly OwnBill[]): Restored[] {
  const restored: Restored[] = [];
  for (const { bill, party } of bills) {
    const takenBack = takenBackOf(database, bill);
    if (!takenBack.length) continue;
    const given = givenFor(database, bill, party);
    for (const [ledger, own] of Map.groupBy(takenBack, ({ AccountID }): number => AccountID)) {
      const known = given.filter(({ AccountID }) => AccountID === ledger);
      let over = roundTo(sum(own, 'Amount') - sum(known, 'Amount'), 2);
      for (const { VouID, Amount } of own) {
        const part = Math.min(over, Amount);
        if (part <= 0) break;
        takeBack(database, VouID, { bill, party, ledger }, -part);
        restored.push({ VouID, RefVouID: bill, AccountID: ledger, Amount: part });
        over = roundTo(over - part, 2);
      }
    }
  }
  return restored;
}

/** The cheque that a voucher has taken back, or 0. */
const chequeTakenBack = (database: DatabaseSync, id: number): number =>
  Number(
    prepared(
      database,
      "SELECT data ->> '$.TDTO.ReferenceVouID' AS cheque FROM vouchers WHERE VouID = ? AND NOT IsCancelled AND data ->> '$.TDTO.IsChequeReturn'",
    ).get(id)?.cheque ?? 0,
  );

/** A cheque that counts again, as the `entry` goes by which it had come back; `restored` is what that had given back to the discounts. */
export interface GoodCheque {
  cheque: number;
  entry: number;
  restored?: Restored[];
}

/** The cheque that a voucher has taken back, which is about to go. Entries that were written long ago do not tell what they restored. */
export function goodWithout(database: DatabaseSync, entry: number): GoodCheque | undefined {
  const cheque = chequeTakenBack(database, entry);
  return cheque ? { cheque, entry, restored: restoredBy(database, entry) } : undefined;
}

const restoredBy = (database: DatabaseSync, entry: number): Restored[] | undefined => {
  const found = prepared(database, "SELECT data -> '$.RestoredList' AS list FROM vouchers WHERE VouID = ?").get(entry);
  return found?.list ? JSON.parse(String(found.list)) : undefined;
};

/** Writes down what the entry for a returned cheque has restored, so that all is as before if it goes. */
export function keepRestored(database: DatabaseSync, entry: number, restored: readonly Restored[]): void {
  if (chequeTakenBack(database, entry))
    prepared(database, "UPDATE vouchers SET data = json_set(data, '$.RestoredList', json(?)) WHERE VouID = ?").run(
      JSON.stringify(restored),
      entry,
    );
}

/**
 * A cheque is money after all. Goods that came back before take along again what its return had restored, and those that came since
 * their part of its discount. Answers the bills that this has changed.
 */
export function takeLetOffAgain(
  database: DatabaseSync,
  { cheque, entry, restored }: GoodCheque,
  bills: readonly OwnBill[],
): OwnBill[] {
  return bills.flatMap(({ bill, party }) => {
    const discount = discountsFor(database, bill, party).find(({ VouID }) => VouID === cheque);
    if (!discount) return [];
    const own = { bill, party, ledger: discount.AccountID };
    const isBefore = ({ VouID }: Data) => VouID < cheque;
    const back = cameBack(database, bill);
    let worth = worthOf(database, bill) - sum(back.filter(isBefore), 'worth');
    let left: number = discount.Amount;
    return back.flatMap((row) => {
      if (isBefore(row)) return [];
      const known = restored?.filter(
        ({ VouID, RefVouID, AccountID }) => VouID === row.VouID && RefVouID === bill && AccountID === own.ledger,
      );
      const part = known && row.VouID < entry ? sum(known, 'Amount') : roundTo((left * row.worth) / worth, 2);
      worth -= row.worth;
      left -= part;
      return part ? takeBack(database, row.VouID, own, part) : [];
    });
  });
}

/** Which part of what was let off with some money goes with the goods of its bill that have come back since, by return. */
function shareOfGoodsBack(database: DatabaseSync, bill: number, money: number): { VouID: number; share: number }[] {
  const [since, before] = [true, false].map((isSince) =>
    cameBack(database, bill).filter(({ VouID }) => VouID > money === isSince),
  );
  const worth = worthOf(database, bill) - sum(before, 'worth');
  return since.map((back) => ({ VouID: back.VouID, share: back.worth / worth }));
}

/**
 * A return takes so much more of a discount out of its account, and credits that less to its party; below zero it is the reverse.
 * Answers the bills that this has changed.
 */
function takeBack(database: DatabaseSync, back: number, { bill, party, ledger }: Data, part: number): OwnBill[] {
  const { data, FullNo, VouDate, CompanyID } = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(
    back,
  ) as Data;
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
  for (const [account, contra, amount] of [
    [party, ledger, owed],
    [ledger, party, -owed],
  ]) {
    const own = 'FROM postings WHERE VouID = ? AND AccountID = ? AND ContraID = ?';
    const posted = Number(
      prepared(database, `SELECT total(Debit - Credit) AS amount ${own}`).get(back, account, contra)!.amount,
    );
    prepared(database, `DELETE ${own}`).run(back, account, contra);
    const now = roundTo(posted + amount, 2);
    if (now)
      prepared(
        database,
        `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
         VALUES (?1, ?2, ?3, ?4, ?5, max(0, ?6), max(0, -?6))`,
      ).run(back, VouDate, CompanyID, account, contra, now);
  }
  // Where nobody follows the bills of a party, the ledger alone tells what it owes.
  if (!isOn(new Store(database).get('Account', party)?.IsBillwiseOn)) return [{ bill, party }];
  const { left, touched } =
    part > 0 ? lessenClaims(database, { VouID: back, party }, owed) : { left: owed, touched: [] };
  if (left) prepared(database, insertion).run(back, party, 'NR', FullNo, back, VouDate, VouDate, left);
  return [{ bill: back, party }, ...touched];
}
