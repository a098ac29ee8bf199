/*
 * Checks how the accounts of one company pass from the year 2026-27 into the next. Vouchers go in
 * either through the server's operations or straight through post, and the statements are then
 * asked for as name and amount pairs. The tests share one server, one clock and one session, and
 * run in order: the opening stock of the first test and the commission of the third stay in the
 * book, and later figures count on them. Entries that would disturb those figures are deleted by
 * the test that made them.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { ledgers } from '../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../masters/business/settings.ts';
import { startTestServer } from '../testing/server.ts';
import type { Voucher } from '../vouchers/record/voucher.ts';
import { post } from '../vouchers/saving/posting.ts';
import { add } from './shared/request.ts';

/**
 * Only Date is faked, so timers and the server's own waiting go on as usual. 06:00 UTC is 11:30 in
 * India, which is the same calendar day in both.
 */
const day = (date: string) => vi.useFakeTimers({ now: Date.parse(`${date}T06:00:00Z`), toFake: ['Date'] });

// The clock is set before the server starts and anybody signs in, so both begin on the last day of
// the year 2026-27.
day('2027-03-31');
const server = await startTestServer();
const { database, store } = server.book;
let session: Data;
beforeAll(async () => {
  // A second company whose books begin in 2026 and are empty.
  store.put('Company', { CompanyID: 2, CompanyName: 'New Shop', FirstYear: 2026 });
  store.put('LocationCompany', { LocationCompanyName: 'New Shop', CompanyID: 2, LocationID: 1 });
  session = await server.signIn('administrator');
});
afterAll(async () => {
  vi.useRealTimers();
  await server.stop();
});

/**
 * The session is read at each call, because a test replaces it after the clock moves. The body
 * comes last, so a test can name another Company than 2.
 */
const ask = (operation: string, body: Data) =>
  server.call(operation, { ...session, Company: { CompanyID: 2, LocationID: 1 }, ...body });
async function run(screen: Screen, from: string, to: string): Promise<Data[]> {
  const RptDTO = { FromDate: `${from}T00:00:00`, ToDate: `${to}T00:00:00`, ShowOpeningBalance: true };
  return (await ask('report', { ScreenID: idOf(screen), RptDTO })).ReportData;
}
/** The lines of a statement that hold an amount, on both sides. */
async function statement(screen: Screen, year: number): Promise<Data> {
  // A year goes by its first part: 2026 runs from 2026-04-01 to 2027-03-31. One row may give two
  // entries, one per side, and sides that are empty or 0 are dropped, so a missing name means no
  // amount.
  const rows = await run(screen, `${year}-04-01`, `${year + 1}-03-31`);
  return Object.fromEntries(
    rows.flatMap((row) =>
      (['Debit', 'Credit'] as const)
        .filter((side) => row[side])
        .map((side) => [row[`${side}Description`] ?? row[`${side}AccountName`], row[side]]),
    ),
  );
}

/**
 * Posts one amount on both sides, so the entry balances by itself, and returns the number by which
 * a test can delete it again.
 */
function journal(VouDate: string, debit: number, credit: number, Amount: number): number {
  const entries = [
    { AccountID: debit, Debit: Amount },
    { AccountID: credit, Credit: Amount },
  ];
  // The counter and the blank voucher are declared further down; that works because this runs only
  // inside tests, when the whole module has been evaluated.
  return post(database, { ...blank, VouNo: ++number, VouDate, Amount, entries });
}
/**
 * Journals and opening balances draw from the same counter, so no two of these vouchers get the
 * same number.
 */
let number = 0;
const blank: Voucher = {
  VoucherTypeID: 23,
  kind: voucherKinds.Journal,
  CompanyID: 2,
  LocationID: 1,
  FinYear: 2026,
  VouDate: '',
  VouNo: 0,
  AccountID: 0,
  ContraID: 0,
  SalesPersonUserID: 0,
  Amount: 0,
  billwise: false,
  DueDate: '',
  records: { TDTO: {}, BMDTO: {}, BMDDTO: {} },
  items: [],
  entries: [],
  payments: [],
  expenses: [],
  references: [],
  splits: [],
  defaults: defaultLedgers(store),
};

test('opening stock is there when the books begin, and earns nothing', async () => {
  // The stock is 100 pieces at 48, which makes 4800. It stands on both sides of the profit and
  // loss account, so no profit line appears, and the balance sheet needs a difference of 4800
  // opposite the goods. This voucher stays for the tests below.
  const VT = store.find('VoucherType', 'Opening Stock')!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: '2026-04-01T00:00:00', VouID: 0, VouNo: 1, Amount: 4800 };
  const row = { SNo: 1, ProductID: 1, Qty: 100, Rate: 48, GSTRate: 18 };
  const state = { ...VVDTO(), VT, TDTO };
  // The server works out the amounts of the row first, and they are merged into the row that is
  // saved.
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: state });
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: [{ ...row, ...BDDTO }] })).Message).toBe('');
  expect(await statement('ProfitLoss', 2026)).toEqual({ 'Opening Stock': 4800, 'Closing Stock': 4800 });
  expect(await statement('BalanceSheet', 2026)).toEqual({
    'Closing Stock': 4800,
    'Difference In Opening Balances': 4800,
  });
});

test('what was sold and spent before a business moved here counts in the profit of that year', async () => {
  const rent = 13;
  // Debits are positive and credits negative, and the three add up to 0. Sales of 1000 less rent
  // of 300 leave the profit of 700, which is also the cash.
  const openings = [
    [blank.defaults.Cash, 700],
    [2, -1000],
    [rent, 300],
  ].map(([AccountID, Amount]) => {
    const entries = [{ AccountID, Amount }];
    const kind = voucherKinds['Opening Balance'];
    return post(database, { ...blank, kind, VouNo: ++number, VouDate: '2026-04-01', AccountID, entries });
  });
  expect(await statement('ProfitLoss', 2026)).toMatchObject({ 'GST Sales': 1000, Rent: 300, 'Net Profit': 700 });
  expect(await statement('BalanceSheet', 2026)).toMatchObject({ Cash: 700, 'Net Profit': 700 });
  // The next year starts without these sales and this rent; only the stock carries over.
  expect(await statement('ProfitLoss', 2027)).toEqual({ 'Opening Stock': 4800, 'Closing Stock': 4800 });
  for (const id of openings) database.prepare('DELETE FROM vouchers WHERE VouID = ?').run(id);
});

test('a new year begins by itself: number 1, incomes at 0, and what was earned stands apart', async () => {
  const indirectIncome = 19;
  store.put('Account', { AccountID: 30, AccountName: 'Commission', GroupID: indirectIncome });
  // This is the whole profit of the year, 10,000, and the tests below build on it.
  journal('2027-03-20', blank.defaults.Cash, 30, 10_000);
  const trial = async (from: string, to: string) =>
    Object.fromEntries((await run('TrialBalance', from, to)).map((row) => [row.AccountName, row.NetClosing]));
  // Debits count as positive here, too: 10,000 + 4800 - 4800, less the commission of 10,000, is 0.
  const before = { Cash: 10_000, Stock: 4800, 'Difference In Opening Balances': -4800 };
  expect(await trial('2026-04-01', '2027-03-31')).toEqual({ ...before, Commission: -10_000 });

  // Only the clock moves and the user signs in again. Nothing is posted, so the commission has to
  // turn into profit brought forward by calculation alone.
  day('2027-04-01');
  session = await server.signIn('administrator');
  expect(await trial('2027-04-01', '2027-04-01')).toEqual({ ...before, 'Profit Brought Forward': -10_000 });
  expect(await statement('ProfitLoss', 2027)).toEqual({ 'Opening Stock': 4800, 'Closing Stock': 4800 });

  const VT = store.find('VoucherType', 'GST Invoice')!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: '2027-04-01T00:00:00', VouID: 0, AccountID: 102 };
  // This voucher belongs to company 1, whose new year must begin at number 1 as well.
  const Company = { CompanyID: 1, LocationID: 1, YearFrom: '2027-04-01T00:00:00' };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO }, Company });
  expect(state.TDTO.VouNo).toBe(1);
  const row = { SNo: 1, ProductID: 1, Qty: 1, Rate: 100, GSTRate: 18 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: state, Company });
  state.TDTO.Amount = BDDTO.NetAmount;
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: [{ ...row, ...BDDTO }], Company })).Message).toBe('');
});

test('the balance sheet of a day tells the profit of its year, whatever year people work in', async () => {
  // The second range starts after it ends, as happens when somebody working in 2027-28 asks for
  // the last day of the year before. The end date decides.
  const [own, next] = [await statement('BalanceSheet', 2026), await run('BalanceSheet', '2027-04-01', '2027-03-31')];
  expect(own).toMatchObject({ 'Net Profit': 10_000 });
  expect(next).toEqual(await run('BalanceSheet', '2026-04-01', '2027-03-31'));
  const RptDTO = { FromDate: '2027-04-01T00:00:00', ToDate: '2027-03-31T00:00:00' };
  // The answer also carries the corrected start, so the form can show the year that was really
  // used.
  const { RDTO } = await ask('report', { ScreenID: idOf('BalanceSheet'), RptDTO });
  expect(RDTO.FromDate).toBe('2026-04-01T00:00:00');
});

test('closing a year takes two entries, and taking them away undoes it', async () => {
  const before = [await statement('BalanceSheet', 2026), await statement('ProfitLoss', 2027)];
  expect(before[0]).toMatchObject({ 'Closing Stock': 4800, 'Net Profit': 10_000 });
  // The goods were counted, and 300 of them are missing; the rest of the profit goes to the capital.
  const entries = [
    journal('2027-03-31', ledgers.broughtForward, ledgers.stock, 300),
    journal('2027-03-31', ledgers.broughtForward, 11, 9700),
  ];
  // Income of 10,000 plus closing stock of 4500 less opening stock of 4800 gives 9700.
  expect(await statement('ProfitLoss', 2026)).toMatchObject({ 'Closing Stock': 4500, 'Net Profit': 9700 });
  const sheet = await statement('BalanceSheet', 2026);
  expect(sheet).toMatchObject({ 'Closing Stock': 4500, Capital: 9700 });
  // The second entry moved exactly those 9700 to the capital, so nothing is left to show as
  // profit.
  expect(sheet).not.toHaveProperty('Net Profit');
  expect(await statement('ProfitLoss', 2027)).toEqual({ 'Opening Stock': 4500, 'Closing Stock': 4500 });
  // 10,000 less 300 and 9700 is 0, so the line disappears from the next year.
  expect(await statement('BalanceSheet', 2027)).not.toHaveProperty('Profit Brought Forward');
  for (const id of entries) database.prepare('DELETE FROM vouchers WHERE VouID = ?').run(id);
  expect([await statement('BalanceSheet', 2026), await statement('ProfitLoss', 2027)]).toEqual(before);
});

test.each<[Screen, string?]>([
  ['PendingSalesOrder', 'PendingSOrder'],
  ['PendingPurchaseOrder', 'PendingPOrder'],
  ['PendingSalesChallan'],
])('%s still lists in a new year what was open at the end of the last', async (screen, figure) => {
  // The clock still stands at 2027-04-01 from an earlier test, and these orders and challans are
  // those of company 1.
  const asked = { ScreenID: idOf(screen), Company: { CompanyID: 1, LocationID: 1, YearFrom: '2027-04-01T00:00:00' } };
  // The report runs with the values that the server itself proposes for the new year, as no dates
  // are given here.
  const { RDTO } = await ask('LoadReportComboValues', { ...asked, RptDTO: {} });
  const { ReportData } = await ask('report', { ...asked, RptDTO: RDTO });
  // Without a row the sum below would prove nothing. The dashboard must show the same total as the
  // list; challans have no figure to compare.
  expect(ReportData.length).toBeGreaterThan(0);
  if (figure) expect((await ask('GetDashboardCardSummary', asked))[figure]).toBe(add(ReportData, 'Amount'));
});
