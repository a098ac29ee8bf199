import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { settle } from './bills-after-changes.ts';
import { isNote } from './notes.ts';
import { billOf, openSums } from './open-bills.ts';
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
    let open = found ? billOf(database, party, bill).open : 0;
    if (!open) continue;
    for (const { VouID, credited } of creditsFor(database, bill)) {
      const credit = billOf(database, party, VouID).open;
      if (credit * open >= 0) continue;
      const part =
        Math.sign(credit) *
        Math.min(Math.abs(credit), Math.abs(open), credited - broughtTo(database, bill, party, VouID));
      if (part * credit <= 0) continue;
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
