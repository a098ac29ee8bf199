import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { startTestServer } from '../testing/server.ts';

// In the first days of a year the books would have nothing to tell of it yet.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { ask, book, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;

const screens: Screen[] = [
  ...(['NonMovingProducts', 'ReorderStatus', 'ExceptionsReport', 'SalesRegister', 'StockSummary'] as const),
  ...(['VendorStockAndSales', 'BusinessSummary', 'BatchMovement'] as const),
];
const Screens = screens.map((name) => ({ ScreenID: idOf(name), CanView: true }));
store.put('Role', { ...store.find('Role', 'Billing Clerk')!, Screens, Special: { CanViewProfits: true } });
// Somebody sold everything for a rupee.
database.exec("UPDATE items SET TaxableAmount = 1, data = json_set(data, '$.TaxableAmount', 1)");

for (const product of store.list('Product'))
  store.put('Product', withRatesAt(store, product, 1, { SalesRate: product.SalesRate + 1 }));

test.each<[name: Screen, asked: Data, hidden: string[], told: string[]]>([
  ['NonMovingProducts', { DueDays: 1 }, ['Rate'], ['Stock', 'Amount']],
  ['ReorderStatus', { RegisterType: 'On Turnover' }, ['Rate', 'Amount'], ['Shortage', 'MRP']],
  [
    'ExceptionsReport',
    { RegisterType: 'Sold Less Than Cost Rate' },
    ['CostRate', 'RateDifference', 'Loss'],
    ['Rate', 'Qty'],
  ],
  [
    'ExceptionsReport',
    { RegisterType: 'Sales Rate Variance From Product Master Rate' },
    [],
    ['Rate', 'RateDifference'],
  ],
  ['StockSummary', { ShowRate: true }, ['OpRate', 'ClRate'], ['Stock', 'ClAmount']],
  ['VendorStockAndSales', {}, ['PurchaseValue'], ['PurchaseQty', 'SalesValue']],
  ['BatchMovement', { Status_Sort: 'All' }, ['PurchaseValue', 'CostRate'], ['InwQty', 'SalesValue']],
  ['BusinessSummary', {}, ['CostValue'], ['PurchaseValue', 'SalesValue']],
])('a cost is told under no name to whoever may not know it: %s %o', async (name, asked, hidden, told) => {
  const rowsFor = async (who: string): Promise<Data[]> =>
    (await ask('report', { ScreenID: idOf(name), RptDTO: asked }, who)).ReportData;
  const known = (rows: Data[]) => [...hidden, ...told].filter((field) => rows.some((row) => row[field] !== undefined));
  expect(known(await rowsFor('administrator'))).toEqual([...hidden, ...told]);
  expect(known(await rowsFor('clerk'))).toEqual(told);
});

test('who may not know what goods are worth does not learn it from their margins', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  store.put('Role', { ...role, Special: { CanViewProfits: true, CannotViewStockValues: true } });
  const asked = { ScreenID: idOf('ExceptionsReport'), RptDTO: { RegisterType: 'Margin More Than', SearchValue: 1 } };
  const { ReportData } = await ask('report', asked, 'clerk');
  expect(ReportData).not.toEqual([]);
  expect(ReportData.flatMap(Object.keys).filter((field: string) => /Amount|Value/.test(field))).toEqual([]);
});

test('who may not know what goods are worth does not learn it from those that came back', async () => {
  const asked = { ScreenID: idOf('StockAndSales'), RptDTO: {} };
  const told = async (who: string) =>
    (await ask('report', asked, who)).ReportData.some((row: Data) => row.SalesReturnValue);
  const role = store.find('Role', 'Billing Clerk')!;
  const see = (Special: Data) =>
    store.put('Role', { ...role, Screens: [{ ScreenID: asked.ScreenID, CanView: true }], Special });
  see({});
  expect(await told('clerk')).toBe(true);
  see({ CannotViewStockValues: true });
  expect(await told('clerk')).toBe(false);
});

test('whose role names one customer follows goods to him alone', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  const TrackReport = { ScreenID: idOf('TrackReport'), CanView: true };
  store.put('Role', { ...role, Screens: [TrackReport], AccountIDs: '102', Special: { CanViewProfits: true } });
  const { ReportData } = await ask('report', { ScreenID: TrackReport.ScreenID, RptDTO: {} }, 'clerk');
  const told = (ReportData as Data[]).filter(({ SalesValue }) => SalesValue);
  expect(new Set(told.map(({ Customer }) => Customer))).toEqual(new Set([store.get('Account', 102)!.AccountName]));
  expect(told.length).toBeLessThan(ReportData.length);
});
