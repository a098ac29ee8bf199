/*
 * Writes papers between two GST numbers with today's rules, sets them back by SQL to what older
 * books held, and checks that opening such a book mends them. The first test does so for
 * `SentVouID` and `papersBetweenOwnNumbers`, the second for movements and postings and
 * `receiveAllAgain`. Both share one reader and its database, so each makes an article of its own.
 */
import { afterAll, expect, test } from 'vitest';
import { openBranch } from '../testing/branches.ts';
import type { Typed } from '../testing/clerk.ts';
import { startReader } from '../testing/reader.ts';
import { receiveAllAgain } from '../vouchers/saving/posting.ts';
import { worthOn } from '../vouchers/stock/worth.ts';
import { papersBetweenOwnNumbers } from './papers-between-own-numbers.ts';
import { Records } from './records.ts';

const reader = await startReader();
const { article, database, stop } = reader;
afterAll(stop);
const { bill, enter, rowOf, sendBack, takeBack } = openBranch(reader);

test('invoices of closed years are sales again, and returns know which paper has sent their goods', async () => {
  const bulb = await article([['Purchase', 201, '2026-12-01', 110]]);
  const typed = (pieces: number, RefBillingID = 0): Typed => ({ goods: [[bulb, pieces, { RefBillingID }]] });
  const [signed, onItsWay, open] = [await bill(typed(5)), await bill(typed(6)), await bill(typed(50))];
  const bought = [await enter(signed, typed(5)), await enter(onItsWay, typed(6)), await enter(open, typed(50))];
  const sent = await sendBack(typed(10, rowOf(bought[2])));
  const taken = await takeBack(typed(10, rowOf(open)));

  // So an earlier step left them.
  const say = database.prepare('UPDATE vouchers SET SentVouID = ? WHERE VouID = ?');
  // Without this link no voucher names the first invoice as its sender, so nothing keeps it from
  // becoming a sale again.
  say.run(null, bought[0]);
  say.run(0, taken);
  // The journal closes year 2000 for company 1. Both `signed` and `onItsWay` lie in it, but the
  // purchase of the second stays in its open year and still names it, so that one keeps 0. `open`
  // is of a later year and is not touched.
  database.exec(`UPDATE vouchers SET FinYear = 2000 WHERE VouID IN (${signed}, ${onItsWay}, ${bought[0]});
    INSERT INTO vouchers (VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, LogTime, data)
    VALUES (99, 'Journal', 1, 1, 2000, '2001-03-31', 1, '', '{"TDTO":{"IsTransferEntry":true}}')`);
  papersBetweenOwnNumbers(new Records(database));
  // The return taken back finds its sender by the crossed GST numbers and by the same product and
  // quantity, here 10 pieces.
  const told = [signed, onItsWay, open, taken].map(
    (id) => database.prepare('SELECT SentVouID FROM vouchers WHERE VouID = ?').get(id)!.SentVouID,
  );
  expect(told).toEqual([null, 0, 0, sent]);
});

test('what was sent in one month and entered in the next follows when an older book is opened', async () => {
  const bulb = await article([['Purchase', 201, '2026-11-01', 110]]);
  const on = (day: string): Typed => ({ header: { VouDate: `${day}T06:30:00.000Z` }, goods: [[bulb, 110, {}]] });
  const bought = await enter(await bill(on('2026-11-30')), on('2026-12-02'));
  const days = ['2026-11-30', '2026-12-02'];
  // Sorted by all three columns, the postings compare equal even if they are written again in
  // another order.
  const now = () => [
    worthOn(database, 1, days, [bulb]).get(bulb),
    database.prepare('SELECT VouDate, Debit, Credit FROM postings WHERE VouID = ? ORDER BY 1, 2, 3').all(bought),
  ];
  const before = now();
  // One movement is left, which brings quantity and ownership together on the day of entry. So the
  // goods are worth nothing on 2026-11-30 and 11,000 on 2026-12-02, though they had been sent by
  // then.
  database.exec(`DELETE FROM movements WHERE VouID = ${bought} AND Owned = 0;
    UPDATE movements SET QtyIn = Owned, VouDate = '2026-12-02' WHERE VouID = ${bought};
    UPDATE postings SET VouDate = '2026-12-02' WHERE VouID = ${bought}`);
  expect(now()[0]).toEqual([0, 11_000]);
  receiveAllAgain(database);
  expect(now()).toEqual(before);
});
