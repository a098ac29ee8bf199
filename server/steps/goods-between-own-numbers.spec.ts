/*
 * Follows goods that one branch bills to another of the same business. Both tests enter papers
 * through the branch helpers, rewrite the stored rows by SQL into the form they had in older
 * books, and check that worth and links come out right once the rows are reckoned again. They
 * share one reader and its database, but each makes articles of its own.
 */
import { afterAll, expect, test } from 'vitest';
import { today } from '../basics/time.ts';
import { openBranch } from '../testing/branches.ts';
import type { Typed } from '../testing/clerk.ts';
import { startReader } from '../testing/reader.ts';
import { receiveAllAgain } from '../vouchers/saving/following.ts';
import { worthOn } from '../vouchers/stock/worth.ts';
import { goodsBetweenOwnNumbers } from './goods-between-own-numbers.ts';
import { Records } from './records.ts';

const reader = await startReader();
const { article, database, stop } = reader;
afterAll(stop);
const { bill, enter, rowOf, sendBack, takeBack } = openBranch(reader);

test('what was sent in one month and entered in the next follows when an older book is opened', async () => {
  const bulb = await article([['Purchase', 201, '2026-11-01', 110]]);
  const on = (day: string): Typed => ({ header: { VouDate: `${day}T06:30:00.000Z` }, goods: [[bulb, 110, {}]] });
  const bought = await enter(await bill(on('2026-11-30')), on('2026-12-02'));
  const days = ['2026-11-30', '2026-12-02'];
  const now = () => [
    worthOn(database, 1, days, [bulb]).get(bulb),
    database.prepare('SELECT VouDate, Debit, Credit FROM postings WHERE VouID = ? ORDER BY 1, 2, 3').all(bought),
  ];
  const before = now();
  // Puts what is left of the purchase's movements, and all of its postings, on the day of entry,
  // so that nothing tells any more that the goods were under way since 30 November.
  database.exec(`DELETE FROM movements WHERE VouID = ${bought} AND Owned = 0;
    UPDATE movements SET QtyIn = Owned, VouDate = '2026-12-02' WHERE VouID = ${bought};
    UPDATE postings SET VouDate = '2026-12-02' WHERE VouID = ${bought}`);
  expect(now()[0]).toEqual([0, 11_000]);
  receiveAllAgain(database);
  expect(now()).toEqual(before);
});

test('goods that were billed to the own branch are worth what they cost, unless their year is closed', async () => {
  const day = today();
  const [open, closed] = [await article([['Purchase', 201, day, 110]]), await article([['Purchase', 201, day, 110]])];
  const worth = (product: number) => worthOn(database, 1, [day], [product]).get(product)?.[0];
  const typed = (product: number, pieces = 110, RefBillingID = 0): Typed => ({
    goods: [[product, pieces, { Rate: 150, IsRateTyped: true, RefBillingID }]],
  });
  // The second article is split: the invoice and the purchase of 100 pieces both move into the
  // closed year below, while of the other 10 only the invoice does.
  const invoices = [await bill(typed(open)), await bill(typed(closed, 100)), await bill(typed(closed, 10))];
  const bought = [await enter(invoices[0], typed(open)), await enter(invoices[1], typed(closed, 100))];
  const entered = await enter(invoices[2], typed(closed, 10));
  const sent = await sendBack(typed(open, 10, rowOf(bought[0])));
  const taken = await takeBack(typed(open, 10, rowOf(invoices[0])));

  // So the program wrote them before.
  database.exec(`DROP INDEX sent_inside; DROP INDEX received_inside; ALTER TABLE vouchers DROP COLUMN SentVouID;
    UPDATE movements SET Cost = 150 * Owned, LotDate = VouDate, LotVouID = VouID, LotRow = BillingID
      WHERE VouID IN (${bought}, ${entered});
    UPDATE vouchers SET VouDate = '2000-04-01', FinYear = 2000 WHERE VouID IN (${invoices[1]}, ${bought[1]}, ${invoices[2]})`);
  database
    .prepare(
      `INSERT INTO vouchers (VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, data)
       VALUES (99, 'Journal', 1, 1, 1999, '2000-03-31', 1, '', '{"TDTO":{"IsTransferEntry":true}}'),
         (99, 'Journal', 1, 1, 2000, '2001-03-31', 1, '', '{"TDTO":{"IsTransferEntry":true}}')`,
    )
    .run();
  expect([worth(open), worth(closed)]).toEqual([16_500, 16_500]);
  goodsBetweenOwnNumbers(new Records(database));
  // Before, all 110 pieces of each article stood at the billed 150. The open ones return to their
  // cost of 100 each, which makes 11,000. Of the others, 100 stay at 150 and the 10 that were
  // entered in the open year go to 100: 15,000 and 1,000.
  expect([worth(open), worth(closed)]).toEqual([11_000, 16_000]);
  const told = (id: number) => database.prepare('SELECT SentVouID FROM vouchers WHERE VouID = ?').get(id)!.SentVouID;
  // Invoices of the closed year are sales, but for the one whose goods came later.
  expect(invoices.map(told)).toEqual([0, null, 0]);
  // A paper that sent goods inside the business has 0, and the one that received them has the id
  // of its sender. Goods taken back therefore name the return that sent them, not the first
  // invoice. Null is left on the pair in the closed year.
  expect([...bought, entered, sent, taken].map(told)).toEqual([invoices[0], null, invoices[2], 0, sent]);
});
