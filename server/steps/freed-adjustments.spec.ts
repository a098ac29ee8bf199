/*
 * Runs freedAdjustments on stored rows of bills and compares what is left, in any order. Each row
 * names a voucher, the voucher whose bill it touches, and an amount that is above 0 where the
 * party owes more. Every case starts from empty tables and gets the same five vouchers, so only
 * the bills differ.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { type BillRow, billsAfter, inAnyOrder } from '../testing/rows-of-bills.ts';
import { freedAdjustments } from './freed-adjustments.ts';
import { openDatabase } from './open-database.ts';

const book = openDatabase(':memory:');
book.exec('PRAGMA foreign_keys = OFF');
afterAll(() => book.close());
beforeEach(() => book.exec('DELETE FROM bills; DELETE FROM vouchers'));

const [invoice, receipt, adjustment, back, later] = [901, 902, 903, 904, 905];
const kinds: Record<number, [VoucherType: string, TDTO?: object]> = {
  [invoice]: ['Sale'],
  [receipt]: ['Receipt'],
  [adjustment]: ['Reference Adjustment'],
  [back]: ['Journal', { IsChequeReturn: true, ReferenceVouID: receipt }],
  [later]: ['Receipt'],
};

// In the first case the return of 190 gives 170 to the cheque and keeps 20. The adjustment's 170
// then becomes a bill of its own and cancels its -170 on the invoice, so both rows go. In the
// second, the 120 it holds itself lessen that -170 to -50.
test.each<[what: string, stored: BillRow[], mended: BillRow[]]>([
  [
    'a cheque of 170 came back with charges of 20: the invoice is open',
    [
      [invoice, invoice, 170],
      [receipt, receipt, -170],
      [adjustment, invoice, -170],
      [adjustment, receipt, 170],
      [back, back, 190],
    ],
    [
      [invoice, invoice, 170],
      [receipt, receipt, -170],
      [back, receipt, 170],
      [back, back, 20],
    ],
  ],
  [
    'the receipt became smaller: 50 are paid',
    [
      [invoice, invoice, 170],
      [receipt, receipt, -50],
      [adjustment, invoice, -170],
      [adjustment, receipt, 50],
      [adjustment, adjustment, 120],
    ],
    [
      [invoice, invoice, 170],
      [receipt, receipt, -50],
      [adjustment, invoice, -50],
      [adjustment, receipt, 50],
    ],
  ],
  [
    'the invoice is gone: its money stands on account',
    [
      [receipt, receipt, -170],
      [adjustment, adjustment, -170],
      [adjustment, receipt, 170],
    ],
    [[receipt, receipt, -170]],
  ],
  [
    'what the customer paid since for the adjustment stays',
    [
      [invoice, invoice, 170],
      [adjustment, invoice, -170],
      [adjustment, adjustment, 170],
      [later, adjustment, -170],
    ],
    [
      [invoice, invoice, 170],
      [adjustment, invoice, -170],
      [adjustment, adjustment, 170],
      [later, adjustment, -170],
    ],
  ],
])('%s', (_, stored, mended) => {
  // The invoice's voucher is written in the third case as well. Only its bill is missing there,
  // and the step goes by the bills.
  for (const [id, [VoucherType, TDTO]] of Object.entries(kinds))
    book
      .prepare(
        `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, data)
         VALUES (?1, 1, ?2, 1, 1, 2026, '2026-12-01', ?1, '', ?3)`,
      )
      .run(id, VoucherType, JSON.stringify({ TDTO }));
  expect(billsAfter(book, freedAdjustments, stored)).toEqual(inAnyOrder(mended));
});
