/*
 * Checks discountsLeftOut on a book in memory that holds two sales and three papers on one
 * account. Vouchers and postings are written straight into their tables, the step runs once, and
 * the lists it leaves in the data are compared with what each paper had let off.
 */
import { afterAll, expect, test } from 'vitest';
import { discountsLeftOut } from './discounts-left-out.ts';
import { openDatabase } from './open-database.ts';

const book = openDatabase(':memory:');
book.exec('PRAGMA foreign_keys = OFF');
afterAll(() => book.close());

test('receipts that took as much too much keep their discount, and notes that name no bill keep theirs', () => {
  const [first, second, even, note, known] = [901, 902, 903, 904, 905];
  const voucher = book.prepare(
    `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, AccountID, data)
     VALUES (?1, 1, ?2, 1, 1, 2026, '2026-12-01', ?1, '', 101, ?3)`,
  );
  const posting = book.prepare(
    `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
     VALUES (?1, '2026-12-01', 1, 101, 9, max(0, ?2), max(0, -?2))`,
  );
  const OutstandingList = [
    { RefVouID: first, Discount: 10 },
    { RefVouID: second, Excess: 10 },
  ];
  const DiscountList = [{ RefVouID: first, Discount: 3 }];
  for (const [id, type, owed, data] of [
    [first, 'Sale', 100, {}],
    [second, 'Sale', 300, {}],
    [even, 'Receipt', -90, { TDTO: { Discount: 0 }, OutstandingList }],
    [note, 'Credit Note', -30, { TDTO: { Amount: 30 } }],
    [known, 'Receipt', -50, { TDTO: { Discount: 3 }, OutstandingList, DiscountList }],
  ] as const) {
    voucher.run(id, type, JSON.stringify(data));
    posting.run(id, owed);
  }
  discountsLeftOut({ database: book } as Parameters<typeof discountsLeftOut>[0]);
  const told = book.prepare("SELECT data -> '$.DiscountList' AS list FROM vouchers WHERE VouID = ?");
  // Amounts of one sign line up by date and number. The sales cover 0 to 100 and 100 to 400. The
  // receipt before the note covers 0 to 90, so the note's 30 reach from 90 to 120: 10 fall on the
  // first sale and 20 on the second.
  expect([even, note, known].map((id) => JSON.parse(String(told.get(id)!.list)))).toEqual([
    [{ RefVouID: first, Discount: 10 }],
    [
      { RefVouID: first, Discount: 10 },
      { RefVouID: second, Discount: 20 },
    ],
    DiscountList,
  ]);
});
