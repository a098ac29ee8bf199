import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { placeOf } from '../../src/app/shared/report/kinds.ts';
import { filtersOf } from '../../src/app/shared/report/subject.ts';
import { textOf } from '../testing/pages.ts';
import { startTestServer } from '../testing/server.ts';
import { vary } from '../testing/varied-book.ts';
import { add } from './shared/request.ts';

const { call, signIn, stop, book, data } = await startTestServer();
afterAll(stop);
vary(book);
const { database, store } = book;
const [administrator, clerk] = [await signIn('administrator'), await signIn('clerk')];
const run = async (screen: Screen, more: Data = {}, session = administrator): Promise<Data[]> => {
  const asked = { ...session, Company: { CompanyID: 1, LocationID: 1 }, ScreenID: idOf(screen) };
  const { RDTO } = await call('LoadReportComboValues', { ...asked, RptDTO: {} });
  return (await call('report', { ...asked, RptDTO: { ...RDTO, ...more } })).ReportData;
};
const rights = { CanView: true, CanDrill: true };
const Screens = Object.values(ScreenIDs).map((ScreenID) => ({ ScreenID, ...rights }));

test.each<[Screen, Data?]>([
  ['StockSummary'],
  ['StockRegister'],
  ['StockAndSales'],
  ['StockAgeingAnalysis'],
  ['BatchList'],
  ['BatchMovement', { Status_Sort: 'All' }],
  ['TrackReport'],
  ['ReorderStatus', { RegisterType: 'On Turnover' }],
  ['ExceptionsReport', { RegisterType: 'Negative Stock Products' }],
])('who is bound to a place learns from %s what lies there, and not its worth', async (screen, more) => {
  const role = store.get('Role', store.find('User', 'Arun Selvam')!.RoleID)!;
  store.put('Role', { ...role, Screens, Special: { CanViewCostRate: true, CannotViewStockValues: true } });
  store.put('User', { ...store.find('User', 'Arun Selvam'), UserLocations: '1' });
  const place = store.get('Location', 1)!.LocationName;
  const [all, own] = [await run(screen, more), await run(screen, more, clerk)];
  const there = all.filter((row) => placeOf(row).location === place);
  expect(all.length).toBeGreaterThan(there.length);
  expect(own.map(({ ProductName }) => ProductName)).toEqual(there.map(({ ProductName }) => ProductName));
  const values = ['Amount', 'ClAmount', 'InwAmount', 'CostValue', 'PurchaseValue'];
  if (screen !== 'ExceptionsReport') expect(own.filter((row) => values.some((field) => row[field]))).toEqual([]);
});

test.each<Screen>(['PurchaseVsSales', 'VendorPerformance', 'VendorStockAndSales'])(
  'who may not know what the stock is worth does not learn it from %s',
  async (screen) => {
    const { RoleID } = store.find('User', 'Arun Selvam')!;
    const Special = { CanViewCostRate: true, CanViewProfits: true, CannotViewStockValues: true };
    store.put('Role', { ...store.get('Role', RoleID), Screens, Special });
    const telling = (rows: Data[]) => rows.filter((row) => row.OpAmount || row.ClAmount || row.ExpectedProfit);
    expect(telling(await run(screen))).not.toEqual([]);
    expect(telling(await run(screen, {}, clerk))).toEqual([]);
  },
);

test('who is bound to a place reads on the home page what reports tell him, and the balance sheet of the company', async () => {
  const { RoleID } = store.find('User', 'Arun Selvam')!;
  store.put('Role', { ...store.get('Role', RoleID), Screens, Special: { CanViewCostRate: true } });
  store.put('User', { ...store.find('User', 'Arun Selvam'), UserLocations: '1', IsSalesPerson: false });
  const total = async (screen: Screen, field: string) =>
    expect.closeTo(
      (await run(screen, {}, clerk)).reduce((sum, row) => sum + (row[field] ?? 0), 0),
      1,
    );
  const home = await call('GetDashboardCardSummary', { ...clerk, Company: { CompanyID: 1, LocationID: 1 } });
  expect(home).toMatchObject({
    StockValue: await total('StockSummary', 'ClAmount'),
    PendingSOrder: await total('PendingSalesOrder', 'Pending'),
  });
  expect(await run('BalanceSheet', {}, clerk)).toEqual(await run('BalanceSheet'));
});

test.each<[string, Screen, own: string, chosen: string, told: string]>([
  ['whoever works everywhere', 'Ledger', '', '', ''],
  ['whoever works at all places', 'Ledger', '1,2,3', '', ''],
  ['whoever works at one place', 'Ledger', '1', '', 'Location: Madurai'],
  ['whoever works at two of three', 'TrialBalance', '1,3', '', 'Location: Madurai, Theni'],
  ['whoever chose one of his places', 'Ledger', '1,3', '1', 'Location: Madurai'],
  ['whoever chose the place of others, too', 'Ledger', '1', '1,2', 'Location: Madurai'],
  ['whoever reads of the whole company', 'ProfitLoss', '1', '', ''],
])('%s reads on %s of which places it tells', async (_, screen, UserLocations, LocationIDs, told) => {
  store.put('Location', { ...store.get('Location', 1), LocationName: 'Madurai' });
  store.put('Location', { LocationID: 3, LocationName: 'Theni', IsInactive: true });
  const user = store.find('User', 'Arun Selvam')!;
  const Special = { CanViewCostRate: true, CanViewProfits: true };
  const printing = Screens.map((one) => ({ ...one, CanPrint: true }));
  store.put('Role', { ...store.get('Role', user.RoleID), Screens: printing, Special });
  store.put('User', { ...user, UserLocations });
  const AccountIDs = screen === 'Ledger' ? '1' : '';
  const RptDTO = { FromDate: '2026-04-01', ToDate: '2027-03-31', AccountIDs, LocationIDs };
  const asked = { ...clerk, Company: { CompanyID: 1, LocationID: 1 }, ScreenID: idOf(screen), RptDTO };
  const { RDTO } = await call('report', asked);
  expect(filtersOf(idOf(screen), RDTO, {})).toEqual(told ? [told] : []);
  const { ColumnName } = await call('PrintReportDetails', asked);
  expect(ColumnName.includes('Madurai')).toBe(told.includes('Madurai'));
  const [page] = await textOf(join(data, 'files', ColumnName));
  expect(/Location: .*?(?= From)/.exec(page)?.[0] ?? '').toBe(told);
});

test('whoever chose only a place where he does not work reads which, and finds nothing there', async () => {
  store.put('User', { ...store.find('User', 'Arun Selvam')!, UserLocations: '1' });
  const RptDTO = { FromDate: '2026-04-01', ToDate: '2027-03-31', AccountIDs: '1' };
  const there = { ...RptDTO, LocationIDs: '2', SelectedLocationNames: 'Dindigul Branch' };
  const { RDTO, ReportData } = await call('report', { ...clerk, ScreenID: idOf('Ledger'), RptDTO: there });
  expect([ReportData, filtersOf(idOf('Ledger'), RDTO, {})]).toEqual([[], ['Location: Dindigul Branch']]);
});

test.each<[Screen, Data, papers: RegExp]>([
  ['EmailCommunicationReport', {}, /Dear customer/],
  ['GroupLedger', { ShowPDCEntries: true }, /Post-dated cheque/],
  ['GSTForm3B', { ReportType: '(a) Outward taxable supplies' }, /^/],
])(
  'whoever is bound to a place reads on %s of its papers alone, as everybody does who asks for it',
  async (screen, more, papers) => {
    const user = store.find('User', 'Arun Selvam')!;
    store.put('Role', { ...store.get('Role', user.RoleID)!, Screens });
    store.put('User', { ...user, UserLocations: '1' });
    const places = async (asked: Data, session?: Data) => {
      const rows = await run(screen, { ...more, ...asked }, session);
      const told = rows.filter(({ Message, Description }) => papers.test(Message ?? Description));
      const placeOf = database.prepare('SELECT LocationID FROM vouchers WHERE VouID = ?');
      return [...new Set(told.map(({ VouID }) => placeOf.get(VouID)!.LocationID))].sort();
    };
    expect(await places({})).toEqual([1, 2]);
    expect(await places({}, clerk)).toEqual([1]);
    expect(await places({ LocationIDs: '2' })).toEqual([2]);
  },
);

test('goods that do not move are worth what of them lies at the chosen place', async () => {
  const there = { LocationIDs: '2' };
  const summary = await run('StockSummary', { ...there, RegisterType: 'Closing Stock Summary' });
  const worth = new Map(summary.map(({ ProductID, ClAmount }) => [ProductID, ClAmount]));
  const still = await run('NonMovingProducts', there);
  expect(still).not.toEqual([]);
  expect(still.map(({ Amount }) => Amount)).toEqual(still.map(({ ProductID }) => worth.get(ProductID)));
});

test('lists tell the prices of the place where one works', async () => {
  const product = store.get('Product', 1)!;
  const Rates = [{ LocationID: 1, ProductUnitID: 1, SalesRate: 196, WholesaleRate: 150, MRP: 245, CostRate: 148 }];
  store.put('Product', { ...product, SalesRate: 999, Rates });
  const rates = async (screen: Screen, more: Data) => (await run(screen, more)).find((row) => row.ProductID === 1);
  expect(await rates('ProductList', { RegisterType: 'Rate List' })).toMatchObject({ SalesRate: 196, WsRate: 150 });
  expect(await rates('StockSummary', { ValuationBy: 'Sales Rate' })).toMatchObject({ ClRate: 196 });
});

test('a report that knows no company has each row once, however many are chosen', async () => {
  const contracts = await run('ContractAnalysis');
  expect(contracts).not.toEqual([]);
  expect(await run('ContractAnalysis', { CompanyIDs: '1,2' })).toEqual(contracts);
});

test('days and months of two companies stay apart', async () => {
  const sums = async (CompanyIDs: string) => {
    const rows = await run('SalesRegister', { RegisterType: 'Monthly Payment Summary', CompanyIDs });
    return rows.map(({ Company, Location, VouDate, Amount }) => `${Company} ${Location} ${VouDate} ${Amount}`);
  };
  const apart = [...(await sums('1')), ...(await sums('2'))];
  expect((await sums('1,2')).sort()).toEqual(apart.sort());
});

test.each<[Screen, summary: string, detailed: string, field: string, summed?: string]>([
  ['ExpensesAnalysis', 'Account Summary', 'Detailed', 'Amount'],
  ['ExpensesAnalysis', 'Daily Summary', 'Detailed', 'Amount'],
  ['ReceiptRegister', 'Account Summary', 'All Entries', 'Amount'],
  ['PendingSalesOrder', 'Product Summary', 'Product Wise Details', 'Qty', 'PendingQty'],
])('%s by "%s" tells of each place what happened there', async (screen, summary, detailed, field, summed = field) => {
  const sums = async (RegisterType: string, field: string) => {
    const rows = await run(screen, { RegisterType, FromDate: '2026-04-01' });
    const places = Map.groupBy(rows, (row) => placeOf(row).location);
    return Object.fromEntries([...places].map(([place, own]) => [place, add(own, field)]));
  };
  const told = await sums(summary, field);
  expect(Object.keys(told).length).toBeGreaterThan(1);
  expect(told).toEqual(await sums(detailed, summed));
});
