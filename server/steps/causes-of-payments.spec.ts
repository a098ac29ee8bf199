/*
 * Follows receipts through a return at the desk, the dropping and adding again of the column for
 * causes, and the deletion of that return. The same query reads them each time, so the lists can
 * be compared whole.
 */
import { afterAll, expect, test } from 'vitest';
import { startCourses } from '../testing/courses.ts';
import { causesOfPayments } from './causes-of-payments.ts';

const { ask, atTheDesk, customer, database, pay, sell, stop, trades } = await startCourses();
afterAll(stop);

test('in earlier books, too, money on account goes back when the return goes that had brought it to a bill', async () => {
  const [trade, party] = [trades.customer, customer('Earlier')];
  const bill = await sell(trade, party, { paid: 0 });
  const named = await pay(trade, party, 50);
  const onAccount = await pay(trade, party, 186, { isNamed: false });
  // One row for each receipt, voucher it pays and cause, with values in the order of the SELECT.
  const paid = () =>
    database
      .prepare(
        `SELECT VouID, RefVouID, sum(Credit), CauseVouID FROM bills JOIN vouchers USING (VouID)
         WHERE vouchers.AccountID = ? AND VoucherType = 'Receipt' GROUP BY VouID, RefVouID, CauseVouID`,
      )
      .all(party)
      .map((row) => Object.values(row));
  const before = paid();
  await atTheDesk(1, 'CASH')(trade, party, bill);
  const back = Number(database.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id);
  const told = paid();
  // Of the 186 on account, 68 went to the bill because of the return; 186 - 68 = 118 still refers
  // to the receipt itself.
  expect(told).toEqual([
    [named, bill, 50, null],
    [onAccount, bill, 68, back],
    [onAccount, onAccount, 118, null],
  ]);

  // The index goes first, as SQLite drops no column that an index uses.
  database.exec('DROP INDEX bills_by_cause; ALTER TABLE bills DROP COLUMN CauseVouID');
  causesOfPayments({ database } as Parameters<typeof causesOfPayments>[0]);
  expect(paid()).toEqual(told);
  await ask('DeleteVoucher', { VouID: back });
  expect(paid()).toEqual(before);
});
