import { afterEach, expect, test, vi } from 'vitest';
import { later } from '../basics/time.ts';
import { Books } from '../books.ts';
import { freshNumbers } from '../testing/chance.ts';

afterEach(() => void vi.useRealTimers());

// The sample's vouchers follow the calendar, and are checked like any others: none of them may keep the program from starting.
const days = [
  '2027-04-01',
  '2027-07-30',
  '2028-02-29',
  '2028-03-31',
  ...freshNumbers.map((days) => later('2027-04-01', days % 366)),
];
test.each(days)('the sample company begins on %s', (day) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T12:00:00+05:30`) });
  const books = new Books();
  const { database } = books.open(books.names[0])!;
  const one = (sql: string) => Number(Object.values(database.prepare(sql).get()!)[0]) + 0;
  expect(one("SELECT count(*) FROM vouchers WHERE VoucherType = 'Sale'")).toBeGreaterThan(50);
  expect(one('SELECT round(sum(Debit - Credit), 2) FROM postings')).toBe(0);
  expect(one(`SELECT count(*) FROM vouchers WHERE VouDate > '${day}'`)).toBe(0);
  // Nothing was sold before it was bought, and nothing paid before there was money.
  expect(
    one('SELECT min(stock) FROM (SELECT sum(QtyIn - QtyOut) AS stock FROM movements GROUP BY ProductID)'),
  ).toBeGreaterThanOrEqual(0);
  for (const account of [1, 9])
    expect(
      one(`SELECT min(balance) FROM (SELECT sum(Debit - Credit) OVER (ORDER BY VouDate, PostingID) AS balance
           FROM postings WHERE AccountID = ${account})`),
    ).toBeGreaterThanOrEqual(0);
  books.close();
});
