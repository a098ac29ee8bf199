import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';
import { billsNamed, settle, tooMuchOf } from './bills-after-changes.ts';
import { letOffLess, takeBack } from './discounts-in-vouchers.ts';
import { billsLetOff, discountsFor, takenBackOf } from './let-off.ts';
import { openSums } from './open-bills.ts';
import { cameBack, type OwnBill, worthOfBill } from './returns-and-exchanges.ts';
import { type Money, paidByUnfollowed } from './unfollowed-bills.ts';

/*
 * A cheque was no money. Goods of its bills that have come back give back their part of its discount (`moveLetOff`).
 *
 * Or it is good after all, and the entry goes by which it had come back. These goods take their part along again. What had named the cheque
 * is paid by it again (`payAgain`). And if its bills were paid a second time meanwhile, that money stays on account, but nobody is let off
 * twice (`dropSecondLetOff`).
 */

/**
 * What came back of a bill for money or credit since some money was written, and what all goods were worth that were still out then. Those
 * that were exchanged for others have left their discount with these.
 */
function backSince(database: DatabaseSync, bill: number, money: number) {
  const back = cameBack(database, bill).flatMap(({ VouID, worth, exchanged }) =>
    worth > exchanged ? { VouID, worth: worth - exchanged } : [],
  );
  const since = back.filter(({ VouID }) => VouID > money);
  return { since, stillOut: worthOfBill(database, bill) - sum(back, 'worth') + sum(since, 'worth') };
}

/**
 * Whatever money is gone by which a party was let off something, such as a payment that was deleted: goods that came back take no more of
 * a discount along than there still is.
 */
export function restoreLetOff(database: DatabaseSync, bills: readonly OwnBill[]): void {
  for (const { bill, party } of bills) {
    const takenBack = takenBackOf(database, bill);
    if (!takenBack.length) continue;
    const given = discountsFor(database, bill, party);
    for (const [ledger, own] of Map.groupBy(takenBack, ({ AccountID }): number => AccountID)) {
      const known = given.filter(({ AccountID }) => AccountID === ledger);
      let over = roundTo(sum(own, 'Amount') - sum(known, 'Amount'), 2);
      for (const { VouID, Amount } of own) {
        const part = Math.min(over, Amount);
        // A return also tells of goods that took no discount along.
        if (part <= 0) continue;
        takeBack(database, VouID, { bill, party, ledger }, -part);
        over = roundTo(over - part, 2);
      }
    }
  }
}

/** The cheque that a voucher has taken back, or 0. */
export const chequeTakenBack = (database: DatabaseSync, id: number): number =>
  Number(
    prepared(
      database,
      "SELECT data ->> '$.TDTO.ReferenceVouID' AS cheque FROM vouchers WHERE VouID = ? AND NOT IsCancelled AND data ->> '$.TDTO.IsChequeReturn'",
    ).get(id)?.cheque ?? 0,
  );

/** Papers that a cheque on account had paid, such as a journal, are paid by it again, as far as they are open. */
export function payAgain(database: DatabaseSync, cheque: number): void {
  const { AccountID: party, FullNo } = prepared(database, 'SELECT AccountID, FullNo FROM vouchers WHERE VouID = ?').get(
    cheque,
  ) as Data;
  const papers = prepared(
    database,
    `SELECT paper.VouID, open, sum(abs(value ->> '$.Amount')) AS part
     FROM (${openSums('AccountID = ?1')}) CROSS JOIN vouchers AS paper ON paper.VouID = RefVouID, json_each(data, '$.OutstandingList')
     WHERE open <> 0 AND value ->> '$.RefVouID' = ?2 GROUP BY paper.VouID`,
  ).all(party, cheque) as Data[];
  for (const { VouID, open, part } of papers)
    settle(
      database,
      { bill: VouID, party },
      { VouID: cheque, FullNo },
      Math.sign(open) * Math.min(Math.abs(open), part),
    );
}

/**
 * A cheque is no money, or is money after all: goods that came back since it was written give their part of its discount back, or take it
 * along again. Answers the bills that this has changed.
 */
export const moveLetOff = (
  database: DatabaseSync,
  cheque: number,
  bills: readonly OwnBill[],
  isMoney: boolean,
): OwnBill[] =>
  bills.flatMap(({ bill, party }) => {
    const discount = discountsFor(database, bill, party, cheque).find(({ VouID }) => VouID === cheque);
    if (!discount) return [];
    const ledger: number = discount.AccountID;
    const takenBack = takenBackOf(database, bill).filter(({ AccountID }) => AccountID === ledger);
    const { since, stillOut } = backSince(database, bill, cheque);
    return since.flatMap(({ VouID, worth }) => {
      const share = roundTo((discount.Amount * worth) / stillOut, 2);
      const taken = sum(
        takenBack.filter((own) => own.VouID === VouID),
        'Amount',
      );
      return takeBack(database, VouID, { bill, party, ledger }, isMoney ? share : -Math.min(share, taken));
    });
  });

/** Which part of what was let off with some money has gone with goods of its bill that came back since. */
function partGoneWithGoods(database: DatabaseSync, bill: number, money: number): number {
  const { since, stillOut } = backSince(database, bill, money);
  return since.length ? sum(since, 'worth') / stillOut : 0;
}

/**
 * A voucher goes that had opened bills again, such as the return of a cheque that is good after all. The money that has paid such a
 * bill a second time stays on account; what was let off with it is no money, and goes. It does not come back by itself: whoever wants
 * to let the party off something again says so. What has left it with goods that came back stays as it was.
 */
export function dropSecondLetOff(context: Context, { VouID, AccountID, VoucherType, FullNo }: Data): void {
  const { database } = context;
  const cheque = chequeTakenBack(database, VouID);
  const whole = cheque ? [...withoutBill(database, cheque), ...paidTwiceAsWhole(database, AccountID, VouID)] : [];
  const named = billsNamed(database, VouID)
    .flatMap((own) => paidTwice(database, own, VouID, cheque))
    // What was written before had not paid it a second time.
    .filter(({ money }) => money > VouID && whole.every((own) => own.money !== money));
  for (const { bill, party, money, share } of [...named, ...whole]) {
    const discount = discountsFor(database, bill, party, cheque).find((own) => own.VouID === money);
    if (!discount || discount.isNote) continue;
    const part = roundTo(discount.Amount * share * (1 - partGoneWithGoods(database, bill, money)), 2);
    if (!part) continue;
    const less = { bill, party, ledger: discount.AccountID, part };
    letOffLess(context, money, less, `without ${VoucherType} ${FullNo}`);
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
  const leaving = tooMuchOf(database, own, lastToLeave(database, own, cheque), without);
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

/**
 * What leaves a bill last if too much was paid of it: the cheque that is good after all, and goods that came back. Whatever was paid since
 * goes first.
 */
export const lastToLeave = (database: DatabaseSync, { bill }: OwnBill, cheque: number): number[] =>
  cheque ? [cheque, ...cameBack(database, bill).map(({ VouID }) => VouID)] : [];
