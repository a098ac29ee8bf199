import { describe, expect, test } from 'vitest';
import { idOf, type Screen } from '../../core/constants/screens.ts';
import { RegDTO } from '../../core/records/report-layout.ts';
import { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';
import { columnsOf } from '../../shared/report/layout.ts';
import { meetPlaces, noPlaces, registerOf } from '../../shared/report/kinds.ts';
import { layouts } from '../../shared/report/layouts/index.ts';
import { tablesOf } from '../../shared/report/tables.ts';
import { painterOf } from './paint.ts';

const bank = 17;
const customers = 22;

test.each<[group: number, balance: number, color: string]>([
  [bank, -500, 'red'],
  [customers, -500, 'green'],
  [bank, 500, 'green'],
  [customers, 500, 'red'],
  [bank, 0, 'green'],
  [customers, 0, 'green'],
])('in a ledger of group %i a balance of %i is %s', (group, balance, color) => {
  const paint = painterOf(idOf('Ledger'), () => group)!;
  expect(paint({ field: 'Balance' }, { Balance: balance })).toEqual({ color });
});

test.each([
  ['Returned: Cheque Return 42', { color: 'red' }],
  ['Cheque Return 42', undefined],
])('a ledger line "%s"', (Description, look) => {
  const paint = painterOf(idOf('Ledger'), () => bank)!;
  expect(paint({ field: 'Description' }, { Description })).toEqual(look);
});

const group = { CreditAccountName: 'Sundry Creditors: 632.00', Credit: 0, Debit: 0 };
test.each<[told: string, field: string, row: Data, look: object | undefined]>([
  ['the name of a group', 'CreditAccountName', group, { bold: true, text: 'Sundry Creditors' }],
  ['its sum', 'Credit', group, { bold: true, text: '632.00' }],
  ['an amount', 'Credit', { CreditAccountName: 'Capital', CrAccountID: 4, Credit: 5 }, { background: 'YellowGreen' }],
  [
    'a profit among the groups',
    'CreditAccountName',
    { CreditAccountName: 'Net Profit', Credit: 5 },
    { bold: true, color: 'green' },
  ],
  ['no amount', 'Debit', group, undefined],
])('a balance sheet shows %s', (_, field, row, look) => {
  expect(painterOf(idOf('BalanceSheet'), () => 0)!({ field }, row)).toEqual(look);
});

/** The report that a reply brings on a screen: its register, and the ids of the layouts that show it. */
function shown(name: Screen, DTO: Data, rows: Data[], met = noPlaces()) {
  const screen = idOf(name);
  const parameters = { ...RptDTO(), ...DTO } as RptDTO;
  const RDTO = { ...RegDTO(), ...(name === 'SalesRegister' && { IsTradingRegister: 1 }) };
  const register = registerOf(screen, parameters, RDTO, {}, meetPlaces(met, rows));
  const all = { screen, title: '', DTO: parameters, RDTO, register, company: {}, user: {} };
  const fitting = layouts.filter(({ when }) => when(all));
  return { register, ids: fitting.map(({ id }) => id), columns: fitting.flatMap((layout) => columnsOf(layout, all)) };
}

test('once two companies were seen, a screen stays grouped by company', () => {
  const met = noPlaces();
  const run = (...companies: string[]) =>
    shown(
      'SalesRegister',
      { RegisterType: 'General Register' },
      companies.map((Company) => ({ Company })),
      met,
    ).register;
  expect(run('Marudham').ShowCompany).toBe(-1);
  expect(run('Marudham', 'Kurinji').ShowCompany).toBe(0);
  expect(run('Marudham').ShowCompany).toBe(0);
});

test('a jeweller reads balances in gold once there are any', () => {
  const [screen, company] = [idOf('TrialBalance'), { IsJewel: true, GoldStockAccountID: 5 }];
  const register = registerOf(screen, RptDTO(), RegDTO(), company, noPlaces());
  const all = { screen, title: '', DTO: RptDTO(), RDTO: RegDTO(), register, company, user: {} };
  const golden = (rows: Data[]) =>
    tablesOf(all, rows).flatMap(({ columns }) =>
      columns.filter(({ field, shown: visible }) => visible && /^Gold/.test(field)).map(({ field }) => field),
    );
  expect(golden([{ ClosingDr: 10, GoldClosingDr: 0 }])).toEqual([]);
  expect(golden([{ ClosingDr: 10 }, { GoldClosingDr: 2 }])).toEqual(['GoldClosingDr']);
});

describe('a report is shown in one way', () => {
  test.each<[Screen, Data, string]>([
    ['SalesRegister', { RegisterType: 'detailed register' }, 'trading register, lines'],
    ['DayBook', { ShowIndianStyle: true }, 'day book, two-sided'],
    ['StockRegister', { ReportView: 1 }, 'stock register by period'],
    ['TrialBalance', { Status_Sort: 'Summary' }, 'trial balance'],
    ['DebtorsList', { ShowIndianStyle: true }, 'trial balance, two-sided'],
    ['DebtorsList', { ReportType: 'Opening' }, 'trial balance'],
    ['DebtorsList', { ReportType: 'Closing', ShowTransactions: true }, 'trial balance'],
    ['BillsReceivable', { SummaryOn: 'Summary' }, 'open bills, summary'],
    ['GSTReports', { RegisterType: 'GSTR-1', Status_Sort: 'B2C (SMall) Invoices (7)' }, 'GST invoices'],
  ])('%s %j', (screen, DTO, id) => expect(shown(screen, DTO, [{}]).ids).toEqual([id]));

  test.each<[Screen, string]>([
    ['BillsReceivable', 'Dr'],
    ['BillsPayable', 'Cr'],
  ])('what is open in %s stands on the side %s', (screen, side) => {
    const { columns } = shown(screen, { SummaryOn: 'Detailed' }, [{}]);
    expect(columns.find(({ field }) => field === 'Balance')!.sides![0]).toBe(side);
  });

  test('a hidden column still groups', () => {
    const { columns } = shown('Ledger', { ShowMonthlyTotal: true, ShowDailyTotal: true }, [{}]);
    const levels = columns.filter(({ group }) => group !== undefined).map(({ field, group }) => [field, group]);
    expect(levels).toEqual([
      ['Month', 0],
      ['Day', 1],
    ]);
  });
});

test.each([
  ['PHARMACY', true],
  ['PHARMA & HEALTHCARE', true],
  ['GROCERY STORE', false],
])('whether a list of batches tells makers in the line of business "%s": %s', (BusinessVertical, isTold) => {
  const { columns } = shown('BatchList', { BusinessVertical }, []);
  expect(columns.find(({ field }) => field === 'MfrName')!.shown).toBe(isTold);
});

test.each<[several: boolean, locations: string[], level: number]>([
  [true, ['Theni'], 1],
  [true, [''], -1],
  [false, ['Theni'], -1],
  [false, ['Theni', 'Madurai'], 1],
])('whoever has several places (%s) reads of which one a report tells: %o', (HasSeveralLocations, locations, level) => {
  const places = meetPlaces(
    noPlaces(),
    locations.map((Location) => ({ Location })),
  );
  const RDTO = { ...RegDTO(), HasSeveralLocations };
  expect(registerOf(idOf('ExceptionsReport'), RptDTO(), RDTO, {}, places).ShowLocation).toBe(level);
});

test('lists of batches tell when goods expire, in any shop that keeps it', () => {
  const all = { screen: idOf('ExpiryStockList'), title: '', DTO: RptDTO(), RDTO: RegDTO(), company: {}, user: {} };
  const register = registerOf(all.screen, all.DTO, all.RDTO, {}, noPlaces());
  const shows = (row: Data) =>
    tablesOf({ ...all, register }, [row]).some(({ columns }) => columns.some(({ field }) => field === 'Expiry'));
  expect([shows({ Expiry: '2027-01-31' }), shows({ Expiry: '' })]).toEqual([true, false]);
});

test('sums of goods in several units have no column for a unit', () => {
  const DTO = { ...RptDTO(), Status_Sort: 'Summary' };
  const RDTO = { ...RegDTO(), IsTradingAnalysis: true };
  const all = { screen: idOf('AccountWiseNormal'), title: '', DTO, RDTO, company: {}, user: {} };
  const register = registerOf(all.screen, DTO, RDTO, {}, noPlaces());
  const shows = (UnitName: string) =>
    tablesOf({ ...all, register }, [{ UnitName }])[0].columns.some(({ field }) => field === 'UnitName');
  expect([shows('PCS'), shows('')]).toEqual([true, false]);
});

test.each<[Screen, Data, string[]]>([
  ['CreditorsList', { AccountName: 'Pothigai Fans', ClosingCr: 5 }, ['AccountName', 'ClosingCr']],
  ['DebtorsList', { AccountName: 'Thendral Lights', ClosingDr: 5 }, ['AccountName', 'ClosingDr']],
  ['BusinessSummary', { Month: 'Apr 2026', SalesValue: 3, Profit: 1 }, ['Month', 'SalesValue']],
  ['TradingHistory', { GroupName: 'Lamps', ProductName: 'Lamp', NetAmount: 3 }, ['ProductName', 'NetAmount']],
  ['PendingBills', { Location: 'Theni', ReferenceNo: '12', Balance: 5 }, ['ReferenceNo', 'Balance']],
  ['UserActionLog', { UserName: 'Mani', Remarks: 'Fan 3 became 1' }, ['UserName', 'Remarks']],
  ['StockRegister', { VouDate: '2026-12-25', OutQty: 4 }, ['VouDate', 'InwQty', 'OutQty', 'ClQty']],
  ['PendingSalesOrder', { DocNo: '2', DeliveryDueDate: '2026-12-25' }, ['DocNo', 'Amount']],
  [
    'PendingSalesOrder',
    { DocNo: '2', DeliveryDueDate: '2026-12-25T10:00' },
    ['DocNo', 'DeliveryDueDate', 'SalesPerson'],
  ],
])('phones show of %s first whom it names and what it is about', (screen, row, leading) => {
  const DTO = { ...RptDTO(), RegisterType: 'Voucher Wise Details' };
  const all = { screen: idOf(screen), title: '', DTO, RDTO: RegDTO(), company: {}, user: {} };
  const register = registerOf(all.screen, all.DTO, all.RDTO, {}, noPlaces());
  const [{ columns }] = tablesOf({ ...all, register }, [row]);
  expect(columns.filter(({ leads }) => leads).map(({ field }) => field)).toEqual(leading);
});

test('what somebody may not know leaves no empty column', () => {
  const all = { screen: idOf('VendorStockAndSales'), title: '', DTO: RptDTO(), RDTO: RegDTO(), company: {}, user: {} };
  const register = registerOf(all.screen, all.DTO, all.RDTO, {}, noPlaces());
  const told = (row: Data) =>
    tablesOf({ ...all, register }, [row])
      .flatMap(({ columns }) => columns.map(({ field }) => field))
      .filter((field) => ['PurchaseValue', 'SalesValue', 'Profit'].includes(field));
  expect(told({ PurchaseValue: 0, SalesValue: 4, Profit: 4 })).toEqual(['PurchaseValue', 'SalesValue', 'Profit']);
  expect(told({ SalesValue: 4 })).toEqual(['SalesValue']);
});

test.each<[Screen, Data, string[]]>([
  ['JournalRegister', { Debit: 5 }, ['Debit', 'Credit']],
  ['Ledger', { Debit: 5 }, ['Debit', 'Credit', 'Balance']],
  ['DebtorsList', { ClosingDr: 5 }, ['ClosingDr', 'ClosingCr']],
  ['BusinessSummary', { Month: 'Apr 2026', Profit: 5 }, ['Profit']],
  ['PaymentReminder', { Amount: 5, Balance: 5 }, ['Balance']],
  ['StockRegister', { ClQty: 5 }, ['ClQty']],
  ['DepreciationChart', { OpeningValue: 50, Depreciation: 5 }, ['Depreciation']],
])('what %s is about stays at the edge where its columns do not fit', (screen, row, held) => {
  const all = { screen: idOf(screen), title: '', DTO: RptDTO(), RDTO: RegDTO(), company: {}, user: {} };
  const register = registerOf(all.screen, all.DTO, all.RDTO, {}, noPlaces());
  const [{ columns }] = tablesOf({ ...all, register }, [row]);
  expect(columns.filter((column) => column.held).map(({ field }) => field)).toEqual(held);
});

test('a balance sheet keeps each amount beside its account, also on phones', () => {
  const all = { screen: idOf('BalanceSheet'), title: '', DTO: RptDTO(), RDTO: RegDTO(), company: {}, user: {} };
  const register = registerOf(all.screen, all.DTO, all.RDTO, {}, noPlaces());
  const [{ columns }] = tablesOf({ ...all, register }, [{ CreditAccountName: 'Capital', Credit: 0, Debit: 5 }]);
  const leading = columns.filter(({ leads }) => leads).map(({ field }) => field);
  expect(leading).toEqual(['CreditAccountName', 'Credit', 'DebitAccountName', 'Debit']);
  expect(columns.filter(({ held }) => held)).toEqual([]);
});
