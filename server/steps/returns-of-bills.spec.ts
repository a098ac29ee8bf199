/*
 * Lays vouchers, items and open bills into a book in memory, lets the step move what returns hold
 * open, and compares the rows of bills afterwards. A row reads as voucher, bill that it counts
 * for, and amount, with debits above zero. Tables are emptied before each case, as the cases use
 * the same ids again.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { type BillRow, billsAfter, inAnyOrder } from '../testing/rows-of-bills.ts';
import { openDatabase } from './open-database.ts';
import { returnsOfBills } from './returns-of-bills.ts';

const book = openDatabase(':memory:');
book.exec('PRAGMA foreign_keys = OFF');
afterAll(() => book.close());
beforeEach(() => book.exec('DELETE FROM bills; DELETE FROM items; DELETE FROM vouchers'));

const [invoice, other, back, receipt] = [901, 902, 903, 904];
const kinds = { [invoice]: 'Sale', [other]: 'Sale', [back]: 'Sale Return', [receipt]: 'Receipt' };

// In the first case the invoice has 384 - 300 = 84 open, so 84 of the 101 moves and 17 stays on
// the return. In the second, the worth of its own goods limits what each bill gets. In the third
// nothing is open on the invoice, so nothing moves.
test.each<[what: string, takenBack: [bill: number, worth: number][], stored: BillRow[], mended: BillRow[]]>([
  [
    'goods for 101 lower their invoice, and what that does not take stays on account',
    [[invoice, 101]],
    [
      [invoice, invoice, 384],
      [receipt, invoice, -300],
      [back, back, -101],
    ],
    [
      [invoice, invoice, 384],
      [receipt, invoice, -300],
      [back, invoice, -84],
      [back, back, -17],
    ],
  ],
  [
    'each invoice is lowered by its own goods',
    [
      [invoice, 50],
      [other, 40],
    ],
    [
      [invoice, invoice, 100],
      [other, other, 100],
      [back, back, -90],
    ],
    [
      [invoice, invoice, 100],
      [other, other, 100],
      [back, invoice, -50],
      [back, other, -40],
    ],
  ],
  [
    'an invoice that was paid stays so',
    [[invoice, 50]],
    [
      [invoice, invoice, 100],
      [receipt, invoice, -100],
      [back, back, -50],
    ],
    [
      [invoice, invoice, 100],
      [receipt, invoice, -100],
      [back, back, -50],
    ],
  ],
])('%s', (_, takenBack, stored, mended) => {
  // All four share account 101, as the step passes over a return whose account is not that of the
  // bill.
  for (const [id, VoucherType] of Object.entries(kinds))
    book
      .prepare(
        `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime,
           AccountID, data) VALUES (?1, 1, ?2, 1, 1, 2026, '2026-12-01', ?1, '', 101, '{}')`,
      )
      .run(id, VoucherType);
  const item = book.prepare(
    `INSERT INTO items (BillingID, VouID, SNo, RefBillingID, ProductID, Qty, Amount, TaxableAmount, TaxAmount, data)
     VALUES (?, ?, 1, ?, 1, 1, 0, ?, 0, '{}')`,
  );
  // The sold row takes the id of its bill as BillingID, so RefBillingID of the returned row leads
  // to it.
  takenBack.forEach(([bill, worth], index) => {
    item.run(bill, bill, 0, 500);
    item.run(1000 + index, back, bill, worth);
  });
  expect(billsAfter(book, returnsOfBills, stored)).toEqual(inAnyOrder(mended));
});
