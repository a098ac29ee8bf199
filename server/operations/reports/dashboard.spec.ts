import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today, yearOf } from '../../basics/time.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';
import { startTestServer } from '../../testing/server.ts';

const { call, signIn, book, stop } = await startTestServer();
afterAll(stop);

const inYear = (year: number) => ({ Company: { CompanyID: 1, LocationID: 1, YearFrom: `${year}-04-01T00:00:00` } });

test('the home page counts the financial year that the person works in', async () => {
  const session = await signIn('administrator');
  const ask = (year: number) => call('GetDashboardCardSummary', { ...session, ...inYear(year) });
  const begin = Number(book.database.prepare('SELECT min(FinYear) AS year FROM vouchers').get()!.year);
  expect(Math.min((await ask(begin)).TotalSale, (await ask(begin)).StockValue)).toBeGreaterThan(0);
  expect(await ask(begin - 1)).toMatchObject({
    ThisWeekSale: 0,
    ThisMonthSale: 0,
    TotalSale: 0,
    BankBalance: 0,
    StockValue: 0,
    RecentTransactions: [],
  });
});

test('the week in which a financial year begins has days of the one before', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-04-01T10:00:00+05:30') });
  const april = await startTestServer();
  onTestFinished(async () => {
    await april.stop();
    vi.useRealTimers();
  });
  const session = { ...(await april.signIn('administrator')), ...inYear(2027) };
  const { ThisWeekSale } = await april.call('GetDashboardCardSummary', session);
  const week = `VoucherType = 'Sale' AND VouDate BETWEEN '2027-03-29' AND '2027-04-01'`;
  const sold = april.book.database.prepare(`SELECT sum(Amount) AS total FROM vouchers WHERE ${week}`).get()!.total;
  expect(sold).toBeGreaterThan(0);
  expect(ThisWeekSale).toBeCloseTo(Number(sold), 2);
});

test('a customer counts among the debtors in whatever group below theirs he is filed', async () => {
  const ask = async () =>
    (await call('GetDashboardCardSummary', { ...(await signIn('administrator')), ...inYear(yearOf(today())) })).Debtors;
  const before = await ask();
  const { GroupID } = book.store.put('AccountGroup', { GroupName: 'Retailers', ParentGroupID: 22 });
  for (const account of book.store.list('Account'))
    if (account.GroupID === 22) book.store.put('Account', { ...account, GroupID });
  expect(before).toBeGreaterThan(0);
  expect(await ask()).toBe(before);
});

test('the home page knows a bill for a service from one that was paid', async () => {
  const { account, ask, expense, registered, save, stop: close } = await startLedgerHouse();
  onTestFinished(close);
  const header = { AccountID: account(22, { ...registered, IsBillwiseOn: false }), ContraID: expense, DocNo: 'B-1' };
  const rows = { BDList: [{ SNo: 1, TaxableAmount: 500 }] };
  await save('GST Inward', { ...header, GSTStatType: GSTStatTypes.GSTInward_Purchase }, rows);
  await save('GST Outward', { ...header, GSTStatType: GSTStatTypes.GSTOutward_Service }, rows);
  const { RecentTransactions } = await ask('GetDashboardCardSummary');
  expect(RecentTransactions.map(({ IsBill }: Data) => IsBill)).toEqual([true, false]);
});

test('a role without the business summary learns no figures', async () => {
  const body = { ...(await signIn('clerk')), ...inYear(yearOf(today())) };
  for (const operation of ['GetDashboardCardSummary', 'monthlysales'])
    expect(await call(operation, body)).toEqual({ Message: 'Permission denied.' });
});
