import { afterAll, expect, test, vi } from 'vitest';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText, later, today, yearOf } from '../basics/time.ts';
import { startTestServer } from '../testing/server.ts';
import { vary } from '../testing/varied-book.ts';
import { add, round } from './shared/request.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { call, signIn, stop, book } = await startTestServer();
afterAll(stop);
vary(book);
const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };
const begins = { FromDate: dayText(`${yearOf(today())}-04-01`), VoucherType: 'Sale', Status_Sort: 'Summary' };
const nameOf = (id: number) =>
  Object.entries(ScreenIDs)
    .find(([, own]) => own === id)?.[0]
    .replace('ID_Button', '') as Screen;

async function run(screen: Screen, more: Data): Promise<{ rows: Data[]; DTO: Data }> {
  const { ReportData, RDTO } = await call('report', { ...session, ScreenID: idOf(screen), RptDTO: more });
  return { rows: ReportData, DTO: RDTO };
}
/** The report that a double click on a row opens, run as its screen does. */
async function behind(screen: Screen, DTO: Data, row: Data) {
  const { ScreenID, RDTO } = await call('DrillDown', { ...session, ScreenID: idOf(screen), RptDTO: DTO, RData: row });
  const next = nameOf(ScreenID);
  return { next, ...(await run(next, RDTO)) };
}

test.each<[Screen, Data]>([
  ['CityWiseNormal', { SelectedProductGroupNames: 'Appliances' }],
  ['ZoneWiseNormal', { CompanyIDs: '2', SelectedCompanyNames: 'Kurinji Traders' }],
  ['AreaWiseNormal', {}],
  ['SalesPersonWiseNormal', { SelectedProductCategoryNames: 'Light' }],
  ['AccountGroupWiseNormal', { LocationIDs: '2', SelectedLocationNames: 'Dindigul Branch' }],
  ['ProductGroupWiseNormal', { SelectedCityNames: 'Madurai' }],
  ['ProductBrandWiseNormal', { SelectedRemarks: 'Urgent' }],
  ['AccountWiseNormal', {}],
  ['ProductWiseNormal', {}],
  ['CityWiseWithProduct', {}],
  ['AccountWiseWithProductGroup', {}],
  ['ProductCategoryWiseWithSalesPerson', {}],
])('behind each line of %s stand the vouchers that make it up: %j', async (screen, filter) => {
  const { rows, DTO } = await run(screen, { ...begins, ...filter });
  expect(rows.length).toBeGreaterThan(0);
  for (const row of rows) {
    const { rows: vouchers, DTO: asked } = await behind(screen, DTO, row);
    expect([row.F1, add(vouchers, 'NetAmount')]).toEqual([row.F1, row.NetAmount]);
    expect(asked).toMatchObject(filter);
  }
});

test('a group of accounts that were chosen one by one leads to those of them that it holds', async () => {
  const accounts = (await run('AccountWiseNormal', begins)).rows;
  const AccountIDs = [...new Set(accounts.map(({ AccountID }) => AccountID))].join();
  const { rows, DTO } = await run('AccountGroupWiseNormal', { ...begins, AccountIDs });
  expect(new Set(rows.map(({ F1 }) => F1)).size).toBeGreaterThan(1);
  for (const row of rows)
    expect(add((await behind('AccountGroupWiseNormal', DTO, row)).rows, 'NetAmount')).toBe(row.NetAmount);
});

test.each(['Customers', 'Products', 'Product Groups', 'Cities'])(
  'behind each line of the top %s stand the vouchers that make it up',
  async (RegisterType) => {
    const { rows, DTO } = await run('TopNReports', { ...begins, RegisterType, Status_Sort: 'Top', TopBottomValue: 3 });
    for (const row of rows) {
      const { rows: vouchers } = await behind('TopNReports', DTO, row);
      expect([row.Name, add(vouchers, 'NetAmount')]).toEqual([row.Name, row.Amount]);
    }
  },
);

test('a creditor of the second company stays one', async () => {
  const { rows, DTO } = await run('BillsPayable', { CompanyIDs: '1,2', SummaryOn: 'Summary' });
  for (const row of rows) {
    const { next, rows: bills } = await behind('BillsPayable', DTO, row);
    expect([next, add(bills, 'Balance')]).toEqual(['PendingBills', -row.Balance]);
  }
});

test.each(['City Wise', 'SubGroup Wise', 'Alphabetical'])(
  'the trial balance by "%s" leads to the accounts of a line',
  async (Grouping) => {
    const { rows, DTO } = await run('TrialBalance', { ...begins, Grouping });
    for (const row of rows) {
      const { rows: accounts } = await behind('TrialBalance', DTO, row);
      expect([row.AccountName, add(accounts, 'NetClosing')]).toEqual([row.AccountName, row.NetClosing]);
    }
  },
);

test('a month of the register leads to its bills', async () => {
  const { rows, DTO } = await run('SalesRegister', { ...begins, RegisterType: 'Monthly Payment Summary' });
  for (const row of rows) {
    const { rows: bills } = await behind('SalesRegister', DTO, row);
    expect(add(bills, 'Amount')).toBe(row.Amount);
  }
});

const totals = ['TotalSale', 'TotalPurchase', 'TotalReceipt', 'CashReceipt', 'TotalPayment', 'CashPayment'];
test.each<[Screen, Data]>([
  ['TradingMonthlyAnalysis', begins],
  ['TradingMonthlyAnalysis', { FromDate: dayText('2026-06-10'), ToDate: dayText('2026-10-12') }],
  ['TradingMonthlyAnalysis', { FromDate: dayText('2026-01-24') }],
  ['AccountingMonthlyAnalysis', { FromDate: dayText('2025-04-01') }],
  ['TradingMonthlyAnalysis', { ...begins, CompanyIDs: '1,2' }],
  ['AccountingMonthlyAnalysis', begins],
  ['BusinessSummary', begins],
])('behind each month of %s stand its vouchers: %j', async (screen, asked) => {
  const { rows, DTO } = await run(screen, { ToDate: dayText(today()), ...asked });
  for (const row of rows)
    for (const ColumnName of ['April', 'June', 'October', 'December', 'Total', ...totals]) {
      if (!row[ColumnName]) continue;
      const { rows: vouchers } = await behind(screen, { ...DTO, ColumnName }, row);
      const sum = add(vouchers, 'NetAmount') || add(vouchers, 'Amount');
      expect([row.Description, ColumnName, sum]).toEqual([row.Description, ColumnName, row[ColumnName]]);
    }
});

test.each<[Screen, type: string, field: string, summed?: string]>([
  ['ReceiptRegister', 'Account Summary', 'Amount'],
  ['PaymentRegister', 'Account Summary', 'Amount'],
  ['CreditNotesRegister', 'Account Summary', 'Amount'],
  ['DebitNotesRegister', 'Account Summary', 'Amount'],
  ['PendingSalesOrder', 'Product Summary', 'Qty', 'PendingQty'],
  ['PendingPurchaseOrder', 'Product Summary', 'Qty', 'PendingQty'],
])(
  'behind each line of %s by "%s" stand the vouchers that make it up',
  async (screen, RegisterType, field, summed = field) => {
    const { rows, DTO } = await run(screen, { ...begins, RegisterType });
    expect(rows).not.toEqual([]);
    for (const row of rows) {
      const { next, rows: vouchers } = await behind(screen, DTO, row);
      expect([next, row.AccountName, add(vouchers, summed)]).toEqual([screen, row.AccountName, row[field]]);
    }
  },
);

test.each<[Screen, Data, string]>([
  ['StockSummary', { RegisterType: 'Closing Stock Summary' }, 'ClQty'],
  ['StockAndSales', {}, 'ClQty'],
  ['ReorderStatus', { RegisterType: 'On Minimum Qty' }, 'Stock'],
  ['ExceptionsReport', { RegisterType: 'Negative Stock Products' }, 'Stock'],
])('behind the stock of a place in %s stands what happened there: %j', async (screen, asked, field) => {
  const { rows, DTO } = await run(screen, { ...begins, ...asked });
  expect(new Set(rows.map(({ Location }) => Location)).size).toBe(2);
  for (const row of rows.filter((row) => row[field])) {
    const { rows: moves } = await behind(screen, DTO, row);
    expect([row.ProductName, row.Location, moves.at(-1)?.ClQty]).toEqual([row.ProductName, row.Location, row[field]]);
  }
});

test.each<[Screen, text: string]>([
  ['ProfitLoss', 'Opening Stock'],
  ['ProfitLoss', 'Closing Stock'],
  ['BalanceSheet', 'Closing Stock'],
  ['BalanceSheet', 'Net Profit'],
])('in %s, "%s" leads to what makes it up', async (screen, text) => {
  const asked = { ...begins, FromDate: dayText(later(today(), -30)), ToDate: dayText(today()) };
  const { rows, DTO } = await run(screen, asked);
  const row = rows.find((own) => Object.values(own).includes(text))!;
  const ColumnName = /^(Credit|Debit)/.exec(Object.keys(row).find((key) => row[key] === text)!)![0];
  const { next, rows: lines } = await behind(screen, { ...DTO, ColumnName }, row);
  if (text === 'Net Profit')
    return expect([next, lines.some((line) => line.DebitDescription === text)]).toEqual(['ProfitLoss', true]);
  expect([next, round(add(lines, 'ClAmount'))]).toEqual(['StockSummary', row[ColumnName]]);
});

test('behind incomes and expenses of a month stands its statement, and behind those of a place its accounts', async () => {
  const asked = { ...begins, ToDate: dayText(today()) };
  const earned = ({ Incomes, Expenses }: Data) => round(Incomes - Expenses);
  const { rows, DTO } = await run('BusinessSummary', asked);
  for (const row of rows.filter(({ Incomes }) => Incomes)) {
    const { rows: lines } = await behind('BusinessSummary', { ...DTO, ColumnName: 'Incomes' }, row);
    const left = (side: string) =>
      add(
        lines.filter((line) => !/ (Profit|Loss|Stock)$/.test(line[`${side}Description`])),
        side,
      );
    expect([row.Month, round(left('Credit') - left('Debit'))]).toEqual([row.Month, earned(row)]);
  }
  const there = await run('BusinessSummary', { ...asked, LocationIDs: '2', SelectedLocationNames: 'Dindigul Branch' });
  for (const row of there.rows.filter(({ Incomes }) => Incomes)) {
    const { rows: accounts } = await behind('BusinessSummary', { ...there.DTO, ColumnName: 'Incomes' }, row);
    expect(round(add(accounts, 'AmountCr') - add(accounts, 'AmountDr'))).toBe(row.Incomes);
  }
});

test.each<[Screen, RegisterType: string, column: string, field: string]>([
  ['VendorPerformance', 'Vendor Summary', 'PurchaseValue', 'TaxableAmount'],
  ['VendorPerformance', 'City Summary', 'PurchaseValue', 'TaxableAmount'],
  ['VendorPerformance', 'Vendor Summary', 'SalesValue', 'SalesValue'],
  ['VendorPerformance', 'City Summary', 'ClAmount', 'ClAmount'],
  ['VendorPerformance', 'Vendor (Product Wise)', 'PurchaseValue', 'TaxableAmount'],
  ['VendorStockAndSales', '', 'PurchaseValue', 'TaxableAmount'],
  ['PurchaseVsSales', '', 'SalesValue', 'TaxableAmount'],
])('behind a figure of %s by "%s" stands what makes it up: %s', async (screen, RegisterType, ColumnName, field) => {
  const { rows, DTO } = await run(screen, { ...begins, RegisterType });
  const named = rows.filter((row) => row[ColumnName] && (row.City || row.AccountID || row.ProductID));
  expect(named).not.toEqual([]);
  for (const row of named.slice(0, 12)) {
    const { rows: parts } = await behind(screen, { ...DTO, ColumnName }, row);
    const returned = field === 'TaxableAmount' && ColumnName === 'PurchaseValue' ? (row.PurchaseReturnValue ?? 0) : 0;
    expect([row.AccountName, row.ProductName, round(add(parts, field) + returned)]).toEqual([
      row.AccountName,
      row.ProductName,
      round(row[ColumnName]),
    ]);
  }
});

test('behind what a sales person earns stand his vouchers', async () => {
  book.database.exec(`UPDATE vouchers SET data = replace(data, '"CommissionRate":0', '"CommissionRate":1.37')`);
  const { rows, DTO } = await run('SalesPersonIncentives', begins);
  expect(rows.filter(({ Incentive }) => Incentive).length).toBeGreaterThan(1);
  for (const row of rows) {
    const { rows: vouchers } = await behind('SalesPersonIncentives', DTO, row);
    expect([row.SalesPerson, add(vouchers, 'Incentive')]).toEqual([row.SalesPerson, row.Incentive]);
  }
});

test('accounts in two subgroups stand behind their own line alone', async () => {
  const Subgroups = ['Retail', 'Contractors'].map((name) => ({
    SubgroupID: book.store.find('Subgroup', name)!.ComboID,
  }));
  book.store.put('Account', { ...book.store.get('Account', 102)!, Subgroups });
  for (const screen of ['AccountSubgroupWiseNormal', 'TrialBalance'] as const) {
    const { rows, DTO } = await run(screen, { ...begins, Grouping: 'SubGroup Wise' });
    const field = screen === 'TrialBalance' ? 'NetClosing' : 'NetAmount';
    for (const row of rows)
      expect([row.F1, row.AccountName, add((await behind(screen, DTO, row)).rows, field)]).toEqual([
        row.F1,
        row.AccountName,
        row[field],
      ]);
  }
});

test('an account opens on the screen on which one may see it', async () => {
  const { store } = book;
  const user = store.find('User', 'Arun Selvam')!;
  const may = (...screens: Screen[]) =>
    store.put('Role', {
      ...store.get('Role', user.RoleID),
      Screens: screens.map((name) => ({ ScreenID: idOf(name), CanView: true, CanDrill: true })),
    });
  const clerk = { ...session, ...(await signIn('clerk')) };
  const { AccountID } = store.accountsNamed('kanchana')[0];
  const asked = { ScreenID: idOf('AccountList'), RptDTO: {}, RData: { AccountID } };
  const opened = async (who: Data) => nameOf((await call('DrillDown', { ...who, ...asked })).ScreenID);
  may('AccountList', 'Customer');
  expect(await opened(clerk)).toBe('Customer');
  may('AccountList');
  expect([await opened(clerk), await opened(session)]).toEqual(['AccountMaster', 'AccountMaster']);
});
