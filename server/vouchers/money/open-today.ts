import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/**
 * What parties owe today of some bills. Where bills are followed, these say it; but goods that came back may stand to the
 * credit of their customer beside the bill, and nobody asks him for what they had cost. Of a bill that was paid by an advance
 * from the start nothing was ever open: it only tells what it took of that.
 */
export function openToday(database: DatabaseSync, bills: readonly number[]): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT VouID, round(sum(part), 2) AS open FROM (
         SELECT vouchers.VouID, Debit - Credit AS part FROM vouchers
         CROSS JOIN bills ON bills.AccountID = vouchers.AccountID AND RefVouID = vouchers.VouID
         WHERE vouchers.VouID IN (SELECT value FROM json_each(?1))
         UNION ALL SELECT vouchers.VouID, 0 FROM vouchers
         CROSS JOIN bills ON bills.VouID = vouchers.VouID AND +bills.AccountID = vouchers.AccountID
         WHERE vouchers.VouID IN (SELECT value FROM json_each(?1))
       ) GROUP BY VouID`,
    )
    .all(JSON.stringify(bills)) as Data[];
  const open = new Map<number, number>(rows.map((row) => [row.VouID, row.open]));
  const owed = rows.filter((row) => row.open).map(({ VouID }) => VouID);
  for (const [bill, worth] of broughtBack(database, owed)) {
    const own = open.get(bill)!;
    open.set(bill, own > 0 ? Math.max(0, roundTo(own + worth, 2)) : Math.min(0, roundTo(own + worth, 2)));
  }
  const others = bills.filter((id) => !open.has(id));
  return new Map([...open, ...openOfUnfollowed(database, others)]);
}

/**
 * What returns hold still to the credit of whoever had bought their goods, by the bill of these. One that names several bills
 * counts for each by what came back of it.
 */
function broughtBack(database: DatabaseSync, bills: readonly number[]): [bill: number, worth: number][] {
  const rows = database
    .prepare(
      `WITH named AS (
         SELECT sold.VouID AS bill, back.VouID AS id, sum(back.TaxableAmount + back.TaxAmount) AS part
         FROM items AS sold CROSS JOIN items AS back ON back.RefBillingID = sold.BillingID AND back.RefBillingID > 0
         JOIN vouchers ON vouchers.VouID = back.VouID AND VoucherType IN ('Sale Return', 'Purchase Return')
         WHERE sold.VouID IN (SELECT value FROM json_each(?)) GROUP BY 1, 2)
       SELECT bill, sum(part / (SELECT sum(TaxableAmount + TaxAmount) FROM items WHERE VouID = id) * (
         SELECT sum(Debit - Credit) FROM bills WHERE bills.AccountID = vouchers.AccountID AND RefVouID = id)) AS worth
       FROM named JOIN vouchers ON VouID = id GROUP BY bill`,
    )
    .all(JSON.stringify(bills));
  return rows.flatMap(({ bill, worth }) => (worth ? [[Number(bill), Number(worth)]] : []));
}
