/*
 * Gives one party two sales and several receipts, runs the step, and reads which bills each
 * receipt's discount was written to. Every voucher has its posting, because the step skips
 * receipts without one and sets debits and credits side by side from postings.
 */
import { afterAll, expect, test } from 'vitest';
import { openDatabase } from './open-database.ts';
import { sharedDiscounts } from './shared-discounts.ts';

const book = openDatabase(':memory:');
book.exec('PRAGMA foreign_keys = OFF');
afterAll(() => book.close());

test('receipts keep what they let off, and a discount on the whole goes to the bills that were paid', () => {
  // The step creates this index itself and would fail on one that exists.
  book.exec('DROP INDEX discounts_of_parties');
  const [first, second, returned, entry, paid, named, lowered] = [901, 902, 903, 904, 905, 906, 907];
  const voucher = book.prepare(
    `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, AccountID, data)
     VALUES (?1, 1, ?2, 1, 1, 2026, '2026-12-01', ?1, '', 101, ?3)`,
  );
  const posting = book.prepare(
    `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
     VALUES (?1, '2026-12-01', 1, 101, 9, max(0, ?2), max(0, -?2))`,
  );
  const OutstandingList = [{ RefVouID: second, Discount: 5 }];
  // Debits cover 0 to 100 and 100 to 400. The returned receipt and its entry drop out, so the
  // receipt of 200 covers 0 to 200, meets each sale by 100, and splits 30 into 15 and 15. The last
  // one lists 5 but lets off only 2, so its entry is cut by 3.
  for (const [id, type, owed, data] of [
    [first, 'Sale', 100, {}],
    [second, 'Sale', 300, {}],
    [returned, 'Receipt', -100, { TDTO: { Discount: 10 } }],
    [entry, 'Journal', 100, { TDTO: { IsChequeReturn: true, ReferenceVouID: returned } }],
    [paid, 'Receipt', -200, { TDTO: { Discount: 30 } }],
    [named, 'Receipt', -50, { TDTO: { Discount: 5 }, OutstandingList }],
    [lowered, 'Receipt', -50, { TDTO: { Discount: 2 }, OutstandingList }],
  ] as const) {
    voucher.run(id, type, JSON.stringify(data));
    posting.run(id, owed);
  }
  sharedDiscounts({ database: book } as Parameters<typeof sharedDiscounts>[0]);
  const told = book.prepare("SELECT data -> '$.DiscountList' AS list FROM vouchers WHERE VouID = ?");
  expect([returned, paid, named, lowered].map((id) => JSON.parse(String(told.get(id)!.list)))).toEqual([
    [],
    [
      { RefVouID: first, Discount: 15 },
      { RefVouID: second, Discount: 15 },
    ],
    OutstandingList,
    [{ RefVouID: second, Discount: 2 }],
  ]);
});
