import { afterAll, expect, test } from 'vitest';
import { today } from '../basics/time.ts';
import { openBranch } from '../testing/branches.ts';
import type { Typed } from '../testing/clerk.ts';
import { startReader } from '../testing/reader.ts';
import { worthOn } from '../vouchers/stock/worth.ts';
import { goodsBetweenOwnNumbers } from './goods-between-own-numbers.ts';
import { Records } from './records.ts';

const reader = await startReader();
const { article, database, stop } = reader;
afterAll(stop);
const { bill, enter } = openBranch(reader);

test('goods that were billed to the own branch are worth what they cost, unless their year is closed', async () => {
  const day = today();
  const [open, closed] = [await article([['Purchase', 201, day, 110]]), await article([['Purchase', 201, day, 110]])];
  const worth = (product: number) => worthOn(database, 1, [day], [product]).get(product)?.[0];
  const typed = (product: number): Typed => ({ goods: [[product, 110, { Rate: 150, IsRateTyped: true }]] });
  const invoices = [await bill(typed(open)), await bill(typed(closed))];
  const bought = [await enter(invoices[0], typed(open)), await enter(invoices[1], typed(closed))];

  // So the program wrote them before.
  database.exec('DROP INDEX sent_inside; DROP INDEX received_inside; ALTER TABLE vouchers DROP COLUMN SentVouID');
  const pay = database.prepare(
    'UPDATE movements SET Cost = 16500, LotDate = VouDate, LotVouID = VouID, LotRow = BillingID WHERE VouID = ?',
  );
  for (const id of bought) pay.run(id);
  database.prepare("UPDATE vouchers SET VouDate = '2000-04-01' WHERE VouID = ?").run(bought[1]);
  database
    .prepare(
      `INSERT INTO vouchers (VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, data)
       VALUES (99, 'Journal', 1, 1, 1999, '2000-03-31', 1, '', '{"TDTO":{"IsTransferEntry":true}}'),
         (99, 'Journal', 1, 1, 2000, '2001-03-31', 1, '', '{"TDTO":{"IsTransferEntry":true}}')`,
    )
    .run();
  expect([worth(open), worth(closed)]).toEqual([16_500, 16_500]);
  goodsBetweenOwnNumbers(new Records(database));
  expect([worth(open), worth(closed)]).toEqual([11_000, 16_500]);
  const told = database.prepare('SELECT SentVouID FROM vouchers WHERE VouID IN (?, ?, ?, ?) ORDER BY VouID');
  const sent = told.all(...invoices, ...bought).map(({ SentVouID }) => SentVouID);
  expect(sent).toEqual([0, 0, invoices[0], null]);
});
