import type { DatabaseSync } from 'node:sqlite';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { settle } from './bills-after-changes.ts';
import { balanceOfBill } from './open-bills.ts';
import { creditsFor, type OwnBill } from './returns-and-exchanges.ts';

/*
 * Goods that come back are paid for no more. What a return leaves to the credit of its party goes to the bill of its goods first,
 * whether they came back at the desk or over the counter, and also if that bill is open again later.
 */

/** Brings what came back of some bills to these, as far as both are open. */
export function bringReturns(database: DatabaseSync, bills: readonly OwnBill[]): void {
  for (const { bill, party } of bills) {
    const found = prepared(
      database,
      "SELECT FullNo FROM vouchers WHERE VouID = ? AND AccountID = ? AND VoucherType IN ('Sale', 'Purchase')",
    ).get(bill, party);
    let open = found ? balanceOfBill(database, party, bill).open : 0;
    if (!open) continue;
    for (const { VouID, credited } of creditsFor(database, bill)) {
      const credit = balanceOfBill(database, party, VouID).open;
      const most = Math.min(Math.abs(credit), Math.abs(open), credited - broughtTo(database, bill, party, VouID));
      if (credit * open >= 0 || most <= 0) continue;
      const part = Math.sign(credit) * most;
      settle(database, { bill: VouID, party }, { VouID: bill, FullNo: found!.FullNo }, part);
      open = roundTo(open + part, 2);
    }
  }
}

/** How much of a bill a return has paid already. */
const broughtTo = (database: DatabaseSync, bill: number, party: number, back: number): number =>
  Number(
    prepared(
      database,
      'SELECT abs(total(Debit - Credit)) AS part FROM bills WHERE VouID = ? AND RefVouID = ? AND AccountID = ?',
    ).get(back, bill, party)!.part,
  );
