import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Typed } from '../testing/clerk.ts';
import { startReader } from '../testing/reader.ts';
import { add, round } from './shared/request.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { ask, run, enter, save, stop, store, article, database } = await startReader();
afterAll(stop);

const [lamp, plug] = [
  await article([['Purchase', 201, '2026-04-10', 50]]),
  await article([['Purchase', 201, '2026-04-10', 50]]),
];
const { UserID } = store.find('User', 'Arun Selvam')!;
const rate = (Rate: number): Data => ({ Rate, IsRateTyped: true });
/** Two articles for 1,000 and freight of 100, all with 18 % tax. */
await enter(
  'GST Invoice',
  102,
  {
    header: { VouDate: '2026-12-01T06:30:00.000Z', SalesPersonUserID: UserID },
    goods: [
      [lamp, 3, rate(200)],
      [plug, 4, rate(100)],
    ],
  },
  100,
);
const asked = { FromDate: '2026-12-01', ToDate: '2026-12-01', AccountIDs: '102', Status_Sort: 'Summary' };

test.each<[Screen, field: string, more?: Data]>([
  ['SalesRegister', 'Amount', { RegisterType: 'General Register' }],
  ['SalesRegister', 'Amount', { RegisterType: 'Detailed Register' }],
  ['AccountWiseNormal', 'NetAmount'],
  ['ProductWiseNormal', 'NetAmount'],
  ['TradingHistory', 'NetAmount'],
  ['TopNReports', 'Amount', { RegisterType: 'Customers' }],
  ['TopNReports', 'Amount', { RegisterType: 'Products' }],
  ['SalesPersonIncentives', 'NetAmount'],
])('what a customer bought is what he paid for it, with its freight: %s', async (screen, field, more) => {
  const paid = async (own: Data) => add(await run(screen, { ...asked, ...more, ...own }), field);
  expect(await paid({})).toBe(1298);
  // Whoever asks for one article gets the same share as whoever asks for all.
  expect([await paid({ ProductIDs: String(lamp) }), await paid({ ProductIDs: String(plug) })]).toEqual([778.8, 519.2]);
});

test('a way bill names the value to which its tax belongs, with the freight', async () => {
  const RptDTO = { ...asked, SummaryType: 'e-Way Summary', ScreenID: idOf('SalesRegister') };
  const { ReportData } = await ask('GetSummaryReport', { RptDTO });
  expect(['TaxableValue', 'TotalTax', 'Amount'].map((field) => add(ReportData, field))).toEqual([1100, 198, 1298]);
});

test.each<[what: string, day: string, user: Data, told: Data]>([
  ['in percent of the taxable amount', '2026-11-02', { CommissionRate: 2.5 }, { Commission: '2.5 %', Incentive: 25 }],
  [
    'by the piece',
    '2026-11-03',
    { CommissionRate: 3, ApplyCommissionPerPC: true },
    { Commission: '3 a piece', Incentive: 30 },
  ],
  ['nothing without a rate', '2026-11-04', { CommissionRate: 0 }, { Commission: '', Incentive: 0 }],
])('sales persons read what they have earned: %s', async (_, day, user, told) => {
  store.put('User', { ...store.get('User', UserID), ...user });
  const header = { VouDate: `${day}T06:30:00.000Z`, SalesPersonUserID: UserID };
  await enter('GST Invoice', 102, { header, goods: [[lamp, 10, rate(100)]] }, 0);
  const rows = await run('SalesPersonIncentives', { ...asked, FromDate: day, ToDate: day });
  expect(rows).toEqual([expect.objectContaining({ SalesPerson: 'Arun Selvam', Qty: 10, ...told })]);
});

test('a raise, and another rate of interest, are for the bills that come after it', async () => {
  const agree = async (CommissionRate: number, InterestRate: number) => {
    const UserDTO = { ...store.get('User', UserID)!, CommissionRate, ApplyCommissionPerPC: false };
    expect(await ask('SaveUserMaster', { UserDTO, IsFromSalesperson: true })).toBe('');
    const { AMTable: AMDTO, DetailsDTO } = await ask('FillAccountDetails', { AccountID: 103 });
    const body = { AMDTO, ADDTO: { ...DetailsDTO, InterestRate }, SaveAll: true };
    expect((await ask('SaveAccountMaster', body)).Message).toBe('');
  };
  const header = { VouDate: '2026-08-03T06:30:00.000Z', SalesPersonUserID: UserID };
  const bill = (name: string, more: Data = {}) =>
    enter(name, 103, { header, goods: [[lamp, 10, { ...rate(100), ...more }]] }, 0);
  const told = async () => {
    const period = { FromDate: '2026-08-03', ToDate: '2026-08-03', AccountIDs: '103' };
    const earned = await run('SalesPersonIncentives', { ...period, Status_Sort: 'Detailed' });
    const owed = await run('InterestCalculation', { ...period, ToDate: '2026-12-01', ApplyMasterInterestRates: true });
    // He owes for other bills, too.
    const own = owed.filter(({ VouDate }) => VouDate.startsWith('2026-08-03'));
    return [earned.map(({ Incentive }) => Incentive), own.map(({ RatePercent }) => RatePercent)];
  };
  // Who sold without a commission earns none later. Interest that nobody had thought of follows the first rate, and no later one.
  await agree(0, 0);
  const unpaid = await bill('GST Invoice');
  await agree(1, 12);
  expect(await told()).toEqual([[0], [12]]);
  const paid = await bill('GST Invoice');
  await agree(3, 24);
  expect(await told()).toEqual([
    [0, 10],
    [12, 12],
  ]);
  await bill('GST Invoice');
  // What comes back loses what was earned with it, and nobody owes interest for it.
  for (const id of [unpaid, paid]) {
    const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(id)!;
    await bill('Sales Return', { RefBillingID: Number(BillingID) });
  }
  expect(await told()).toEqual([[0, 10, 30, 0, -10], [24]]);
});

test('who sold it loses what he earned with goods that come back, whoever takes them at the counter', async () => {
  const header = { VouDate: '2026-08-04T06:30:00.000Z' };
  const goods = (count: number, more: Data = {}): Typed => ({
    header,
    goods: [[lamp, count, { ...rate(100), ...more }]],
  });
  const sold = await save('Counter Sale', 1, { ...goods(10), header: { ...header, SalesPersonUserID: UserID } });
  const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(sold)!;
  await save('Counter Sale', 1, goods(-4, { RefBillingID: Number(BillingID), IsReturn: true }));
  const asked = { FromDate: '2026-08-04', ToDate: '2026-08-04', AccountIDs: '1', Status_Sort: 'Summary' };
  const told = await run('SalesPersonIncentives', asked);
  expect(told.map(({ SalesPerson, Qty }) => [SalesPerson, Qty])).toEqual([['Arun Selvam', 6]]);
});

test('freight on a purchase makes no profit', async () => {
  const profits = async () => {
    const statement = await run('ProfitLoss');
    const gross = statement.find((row) => row.DebitDescription === 'Gross Profit')!.Debit;
    const net = statement.find((row) => row.DebitDescription === 'Net Profit')!.Debit;
    const summary = await run('BusinessSummary');
    return { gross, net, months: add(summary, 'Profit'), incomes: add(summary, 'Incomes') };
  };
  const before = await profits();
  expect(before.gross).toBeCloseTo(before.months, 2);
  const header = { VouDate: '2026-12-02T06:30:00.000Z' };
  await enter('Purchase', 201, { header, goods: [[lamp, 10, rate(100)]] }, 120);
  expect(await profits()).toEqual(before);
  // What the customer pays for freight is earned, but not with the goods.
  await enter('GST Invoice', 102, { header, goods: [[lamp, 1, rate(100)]] }, 50);
  const { gross, net, months } = await profits();
  expect([gross - before.gross, months - before.months, net - before.net].map(round)).toEqual([0, 0, 50]);
});

test('of a bill that two people have served each has what he sold, in every report', async () => {
  const { UserID: other } = store.find('User', 'Farida Begum')!;
  const header = { VouDate: '2026-08-05T06:30:00.000Z', SalesPersonUserID: UserID };
  const goods: Typed['goods'] = [
    [lamp, 2, rate(100)],
    [plug, 3, { ...rate(100), SalesPersonUserID: other }],
  ];
  await enter('Counter Sale', 103, { header, goods }, 50);
  const day = { FromDate: '2026-08-05', ToDate: '2026-08-05' };
  const whole = 5 * 118 + 59;
  for (const [screen, field, name] of [
    ['SalesPersonIncentives', 'NetAmount', 'SalesPerson'],
    ['SalesPersonWiseNormal', 'NetAmount', 'F1'],
  ] as const) {
    const told = (await run(screen, day)).map((row) => [row[name], row[field]]).sort();
    const [first, second] = told;
    expect([screen, first![0], second![0], round(first![1] + second![1])]).toEqual([
      screen,
      'Arun Selvam',
      'Farida Begum',
      whole,
    ]);
    for (const [index, id] of [UserID, other].entries()) {
      const own = { ...day, SalesPersonUserIDs: String(id) };
      expect((await run(screen, own)).map((row) => [row[name], row[field]])).toEqual([told[index]]);
      const asked = { ...day, RegisterSalesPersonIDs: String(id), RegisterType: 'General Register' };
      expect(add(await run('SalesRegister', asked), 'Amount')).toBe(told[index]![1]);
    }
  }
});

test('goods that nobody had sold are nobody’s when they come back on the bill of a seller, in every report', async () => {
  const day = '2026-08-16';
  const { UserName } = store.get('User', UserID)!;
  const header = (SalesPersonUserID: number) => ({ VouDate: `${day}T06:30:00.000Z`, SalesPersonUserID });
  const sold = await save('Counter Sale', 1, { header: header(0), goods: [[plug, 2, rate(100)]] });
  const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(sold)!;
  const back = { ...rate(100), RefBillingID: Number(BillingID), IsReturn: true };
  const goods: Typed['goods'] = [
    [plug, -1, back],
    [lamp, 3, rate(100)],
  ];
  await save('Counter Sale', 1, { header: header(UserID), goods });
  const asked = { FromDate: day, ToDate: day, ProductIDs: `${plug},${lamp}` };
  for (const screen of ['SalesPersonIncentives', 'SalesPersonWiseNormal'] as const) {
    const told = (await run(screen, asked)).map((row) => [row.SalesPerson || row.F1, row.Qty]);
    expect(told.sort()).toEqual([
      ['(none)', 1],
      [UserName, 3],
    ]);
  }
  const own = { ...asked, RegisterSalesPersonIDs: String(UserID), RegisterType: 'General Register' };
  expect((await run('SalesRegister', own)).map(({ TotalQty }) => TotalQty)).toEqual([3]);
});
