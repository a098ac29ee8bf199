import type { DatabaseSync } from 'node:sqlite';
import { isOn } from '../../../src/app/kit/data.ts';
import { prepared, transaction } from '../../basics/database.ts';
import { lastDayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { billsNamed, giveBack, release } from '../money/bills-after-changes.ts';
import { debtsOf } from '../money/double-entry.ts';
import { bringReturns } from '../money/credit-of-returns.ts';
import { billsLetOff } from '../money/let-off.ts';
import { chequeTakenBack, lastToLeave, payAgain, restoreLetOff, moveLetOff } from '../money/returned-cheques.ts';
import { allBehind, type OwnBill } from '../money/returns-and-exchanges.ts';
import { closedYears } from '../record/closed-years.ts';
import type { Voucher } from '../record/voucher.ts';
import { followCosts, touchGoods } from '../stock/cost-of-made-goods.ts';
import { receiveAgain, receivedBy } from '../stock/moved-again.ts';
import { dateBill, postAgain } from './written-postings.ts';

/*
 * When a voucher is written, changed or taken out, other papers follow it, always in this order:
 *
 * 1. Before anything changes, the voucher is asked what it has to do with others: afterwards nobody could tell.
 * 2. What no longer fits a bill leaves it, and stands on account. Only then is it free for what comes next.
 * 3. Discounts follow the goods and the money for which they were given. They say how much of a bill is money at all.
 * 4. What came back goes to the bills of its goods. It takes what all others have left.
 * 5. Other places receive what was sent to them: their papers settle nothing here, and need the sender as he is in the end.
 */

/** Changes vouchers whole or not at all, and with them what goods have cost that were made of theirs. */
export const changing = <T>(database: DatabaseSync, work: () => T): T =>
  transaction(database, () => followCosts(database, work));

/** Writes a voucher by some `work`, which answers its id, and has others follow it. */
export function followWritten(database: DatabaseSync, voucher: Voucher, work: () => number): number {
  return changing(database, () => {
    const { VouID = 0, AccountID: party, records } = voucher;
    const { IsChequeReturn, ReferenceVouID } = records.TDTO ?? {};
    const bounced = isOn(IsChequeReturn) ? number(ReferenceVouID) : 0;
    const receivers = VouID ? receivedBy(database, VouID) : [];
    const named = [...billsNamed(database, VouID), ...billsLetOff(database, bounced || VouID)];
    const back = allBehind(database, VouID);
    const id = work();
    const own = { bill: id, party };
    const parties = debtsOf(voucher).map(({ AccountID }) => AccountID);
    if (VouID) release(database, id, parties);
    const settled = [...named, ...back, ...billsNamed(database, id)];
    if (bounced && !VouID) moveLetOff(database, bounced, billsLetOff(database, bounced), false);
    settleAnew(database, settled);
    bringReturns(database, [own, ...allBehind(database, id)]);
    followSender(database, [...new Set([...receivers, ...receivedBy(database, id)])]);
    return id;
  });
}

/** Takes a voucher out of the books by some `work`, and has others follow it. */
export function followTakenOut(database: DatabaseSync, id: number, work: () => void): void {
  changing(database, () => {
    touchGoods(database, id);
    const cheque = chequeTakenBack(database, id);
    const receivers = receivedBy(database, id);
    const settled = [...billsNamed(database, id), ...billsLetOff(database, id), ...allBehind(database, id)];
    work();
    release(database, id);
    settleAnew(database, settled, cheque);
    followSender(database, receivers);
  });
}

/**
 * A voucher that settled some bills was written, changed or taken out: what others have paid, let off and brought back of these is
 * set against them anew. `cheque` is one that such a voucher had taken back, and that counts again.
 */
function settleAnew(database: DatabaseSync, named: readonly OwnBill[], cheque = 0): void {
  if (cheque) payAgain(database, cheque);
  const whole = cheque ? billsLetOff(database, cheque) : [];
  const bills = [...named, ...whole.filter(({ bill }) => named.every((own) => own.bill !== bill))];
  const touched = cheque ? moveLetOff(database, cheque, bills, true) : [];
  for (const own of [...touched, ...bills]) giveBack(database, [own], lastToLeave(database, own, cheque));
  restoreLetOff(database, bills);
  bringReturns(database, bills);
}

/** Papers by which goods came in at another GST number of the company follow the one that has sent them. */
function followSender(database: DatabaseSync, papers: readonly number[]): void {
  receiveAgain(database, papers);
  for (const id of papers) {
    postAgain(database, id);
    dateBill(database, id);
  }
}

/**
 * Writes anew what came in at other GST numbers of a company, in the years that are open: in books of an earlier version these goods and
 * their ledgers count from another day, and what was made of them has another cost.
 */
export function receiveAllAgain(database: DatabaseSync): void {
  const closed = new Map(closedYears(database).map((year) => [year.CompanyID, lastDayOf(year.year)]));
  const papers = database
    .prepare(
      `SELECT own.VouID, own.CompanyID, min(own.VouDate, sent.VouDate) AS day FROM vouchers AS own
       JOIN vouchers AS sent ON sent.VouID = own.SentVouID WHERE own.SentVouID > 0 AND NOT own.IsCancelled ORDER BY own.VouDate, own.VouID`,
    )
    .all()
    .filter(({ CompanyID, day }) => String(day) > (closed.get(Number(CompanyID)) ?? ''));
  if (papers.length)
    changing(database, () =>
      followSender(
        database,
        papers.map(({ VouID }) => Number(VouID)),
      ),
    );
}

/**
 * From which day on the books change when a stored voucher does that counts since `own`. Older papers can follow it: money and returns
 * that tell of a discount on its bills, and what others have received of it.
 */
export function changesSince(database: DatabaseSync, id: number, own: string): string {
  const named = [...billsNamed(database, id), ...billsLetOff(database, id), ...allBehind(database, id)];
  const bills = JSON.stringify([id, ...named.map(({ bill }) => bill)]);
  const { day } = prepared(
    database,
    `SELECT min(VouDate) AS day FROM vouchers WHERE VouID IN (
       SELECT money.VouID FROM vouchers AS bill CROSS JOIN vouchers AS money USING (AccountID), json_each(money.data, '$.DiscountList')
       WHERE bill.VouID IN (SELECT value FROM json_each(?1)) AND money.data ->> '$.DiscountList' IS NOT NULL
         AND json_each.value ->> '$.RefVouID' = bill.VouID
       UNION SELECT taken.VouID FROM items AS sold CROSS JOIN items AS taken ON taken.RefBillingID = sold.BillingID AND taken.RefBillingID > 0
       WHERE sold.VouID IN (SELECT value FROM json_each(?1))
       UNION SELECT value FROM json_each(?2))`,
  ).get(bills, JSON.stringify(receivedBy(database, id)))!;
  return day && String(day) < own ? String(day) : own;
}
