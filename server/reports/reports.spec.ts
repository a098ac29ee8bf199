/*
 * Asks a test server for its reports as people with different rights, and holds the answers
 * against each other, against the database and against printed papers. All tests share one
 * database, and a number of them cancel, delete, rewrite or enter something that is not put back.
 * Hence their order matters, as some look for traces that an earlier one has left. Many
 * expectations are no fixed numbers but sums that two reports must share.
 */
import { join } from 'node:path';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Search } from '../../src/app/kit/grid/report-rows.ts';
import { daysBetween, dayText, today, yearOf } from '../basics/time.ts';
import { number } from '../basics/values.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { textOf } from '../testing/pages.ts';
import { startTestServer } from '../testing/server.ts';
import { round } from './shared/request.ts';

// In the first days of a year the sample has too little to tell.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { book, call, data, signIn, stop } = await startTestServer();
afterAll(stop);
const Company = { CompanyID: 1, LocationID: 1 };
const people = {
  administrator: await signIn('administrator'),
  clerk: await signIn('clerk'),
  customer: await signIn('customer'),
};
type Person = keyof typeof people;

/**
 * The session and Company come after the body, so that a body cannot put another person or company
 * in their place.
 */
const ask = (operation: string, body: Data, person: Person = 'administrator') =>
  call(operation, { ...body, ...people[person], Company });

/** Runs a report as its screen does: with the parameters that the server begins with, and some changed. */
async function run(screen: Screen, changes: Data = {}, person: Person = 'administrator'): Promise<any> {
  // If the first call is refused, its message is the whole answer and the report is not asked for.
  // Tests of rights read this Message; others would find ReportData missing. The changes are
  // spread over RDTO, so they win over what the server suggests.
  const ScreenID = idOf(screen);
  const { RDTO, Message } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} }, person);
  if (Message) return { Message };
  return ask('report', { ScreenID, RptDTO: { ...RDTO, ...changes } }, person);
}
/**
 * Rounding after the addition removes the noise of binary fractions, without which toBe could fail
 * on sums that are equal on paper.
 */
const sum = (rows: Data[], field: string) => round(rows.reduce((total, row) => total + number(row[field]), 0));

const sale = () =>
  book.database
    .prepare(`SELECT VouID, Amount FROM vouchers WHERE VoucherType = 'Sale' AND NOT IsCancelled ORDER BY VouID DESC`)
    .get() as Data;

// The three rounds build on each other: the second cancels the invoice with the highest VouID, the
// third deletes the next one that is not cancelled, and the books must balance after each. The
// changes are functions, so that they run inside their test and not while the table is read.
describe.each([
  ['a year of trade', async () => undefined],
  ['a cancelled invoice', async () => expect(await ask('CancelVoucher', { VouID: sale().VouID })).toBe('')],
  ['a deleted invoice', async () => expect(await ask('DeleteVoucher', { VouID: sale().VouID })).toMatch(/Deleted/)],
])('after %s', (_, change) => {
  test('every book balances, and agrees with the others', async () => {
    await change();
    const trial = (await run('TrialBalance', { Status_Sort: 'Detailed' })).ReportData;
    // A sum above zero keeps an empty report from passing, since nothing equals nothing.
    expect(sum(trial, 'ClosingDr')).toBeGreaterThan(0);
    expect(sum(trial, 'ClosingDr')).toBe(sum(trial, 'ClosingCr'));

    const sheet = (await run('BalanceSheet')).ReportData;
    expect(sum(sheet, 'Debit')).toBe(sum(sheet, 'Credit'));
    const profit = (rows: Data[]) => rows.find((row) => row.DebitDescription === 'Net Profit')?.Debit;
    const liability = sheet.find((row: Data) => row.CreditAccountName === 'Net Profit');
    expect(liability.Credit).toBe(profit((await run('ProfitLoss')).ReportData));

    const days = Map.groupBy((await run('DayBook')).ReportData as Data[], (row) => row.VouDate);
    for (const [day, rows] of days) expect([day, sum(rows, 'Debit')]).toEqual([day, sum(rows, 'Credit')]);

    const receivable = (await run('BillsReceivable', { SummaryOn: 'Summary' })).ReportData;
    const debtors = (await run('DebtorsList', { Status_Sort: 'Detailed' })).ReportData;
    // Credit balances of debtors are taken off: 500 owed by one and 100 held for another leave 400
    // receivable.
    expect(sum(receivable, 'Balance')).toBe(round(sum(debtors, 'ClosingDr') - sum(debtors, 'ClosingCr')));

    const stock = (await run('StockSummary', { RegisterType: 'Detailed Stock Summary' })).ReportData;
    const moved = book.database.prepare('SELECT round(sum(QtyIn - QtyOut), 2) AS stock FROM movements').get()!;
    expect(sum(stock, 'Stock')).toBe(moved.stock);

    // One worth of the goods in all books, and every piece of it explained by what came and went.
    const closing = sheet.find((row: Data) => row.DebitAccountName === 'Closing Stock').Debit;
    expect(closing).toBeGreaterThan(0);
    const register = (await run('StockRegister')).ReportData;
    expect([sum(stock, 'ClAmount'), round(sum(register, 'InwAmount') - sum(register, 'OutAmount'))]).toEqual([
      closing,
      closing,
    ]);
    expect(sum(register, 'OutAmount')).toBe(sum(stock, 'OutAmount'));
    const supplied = (await run('PurchaseVsSales')).ReportData;
    expect(sum(supplied, 'ClAmount')).toBe(closing);
  });
});

test('an analysis takes all figures of what came back off the sales', async () => {
  const lines: Data[] = JSON.parse((await run('SmartSalesAnalysis')).Matrix1Text);
  // Without a negative line the sums below would say nothing of what came back.
  expect(lines.some(({ Quantity }) => Quantity < 0)).toBe(true);
  // In the sample nothing else is let off, and each piece weighs one.
  expect(sum(lines, 'DiscountAmount')).toBe(sum(lines, 'TotalDiscount'));
  expect(sum(lines, 'NetWeight')).toBe(sum(lines, 'Quantity'));
});

test('open orders amount to the same by voucher and by product', async () => {
  const amounts = ['Voucher Wise Details', 'Product Summary'].map(async (RegisterType) =>
    sum((await run('PendingSalesOrder', { RegisterType })).ReportData, 'Amount'),
  );
  const [byVoucher, byProduct] = await Promise.all(amounts);
  expect(byVoucher).toBeGreaterThan(0);
  expect(byProduct).toBe(byVoucher);
});

test('goods that left on a delivery note make those that remain no dearer', async () => {
  const pending = (await run('PendingSalesChallan', { RegisterType: 'Product Wise Details' })).ReportData;
  const batches: Data[] = (await run('BatchMovement', { Status_Sort: 'All' })).ReportData;
  const left = batches.filter(({ ProductID }) => pending.some((line: Data) => line.ProductID === ProductID));
  expect(left).not.toEqual([]);
  // The sample buys all goods at one price.
  expect(left.map(({ CostRate }) => CostRate)).toEqual(left.map(({ PurchaseRate }) => PurchaseRate));
});

test.each(['BillsReceivable', 'BillsPayable'] as const)('%s tells how old its open bills are', async (screen) => {
  const { ReportData, OutstandingChartData: ages } = await run(screen, { SummaryOn: 'Summary', Age1: 20 });
  // Age1 moves the end of the first band to 20 and the start of the next to 21, while the later
  // bounds stay as the server gives them. Each open bill has to fall into one band, or the sum of
  // the ages would differ from that of the balances.
  expect(ages.map(({ Name }: Data) => Name)).toEqual(['0-20', '21-60', '61-90', '91-120', '>120']);
  expect(sum(ages, 'Amount')).toBe(sum(ReportData, 'Balance'));
  expect(sum(ages, 'Amount')).toBeGreaterThan(0);
});

test('a customer prints the own ledger, and no report of the business', async () => {
  const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf('Ledger'), RptDTO: {} }, 'customer');
  const print = (screen: Screen) => ask('PrintReportDetails', { ScreenID: idOf(screen), RptDTO: RDTO }, 'customer');
  expect(await print('Ledger')).toMatchObject({ Message: '', ColumnName: expect.stringMatching(/Ledger.*\.pdf$/) });
  expect(await print('BillsReceivable')).toEqual({ Message: 'Permission denied.' });
});

const sort = { field: 'DocNo', down: true };
// Each row holds a screen, a search, the same condition as a function of a row, and the column by
// which rows are found on paper. That column must not repeat a value among the rows that are left,
// since the order read from the paper has no doubles. An empty string in a list asks for rows
// without a value.
test.each<[Screen, Partial<Search>, (row: Data) => boolean, name: string]>([
  ['Ledger', { texts: [['Debit', '> 5000']], sort }, ({ Debit }) => Debit > 5000, 'DocNo'],
  ['DayBook', { lists: [['VoucherType', ['Receipt']]], sort }, ({ VoucherType }) => VoucherType === 'Receipt', 'DocNo'],
  ['TrialBalance', { texts: [['AccountName', 'gst']] }, ({ AccountName }) => /GST/.test(AccountName), 'AccountName'],
  ['TrialBalance', { lists: [['City', ['']]] }, ({ City }) => !City, 'AccountName'],
])('%s is printed with the rows that its filters leave, in their order', async (screen, search, isLeft, name) => {
  const [AccountIDs, ShowCityName] = [screen === 'Ledger' ? '1' : '', screen === 'TrialBalance'];
  const RptDTO = { AccountIDs, ShowCityName, Status_Sort: 'Detailed' };
  const asked = { ScreenID: idOf(screen), RptDTO };
  const print = (more: Partial<Search>) =>
    ask('PrintReportDetails', { ...asked, ListOfSearches: [{ texts: [], lists: [], ...more }] });
  const { ReportData } = await ask('report', asked);
  const left: string[] = ReportData.filter(isLeft).map((row: Data) => row[name]);
  expect(left.length).toBeGreaterThan(1);
  const paper = (await textOf(join(data, 'files', (await print(search)).ColumnName))).join(' ');
  // Whoever finds the paper later reads what was left out.
  for (const [, wanted] of [...(search.texts ?? []), ...(search.lists ?? [])])
    expect(paper).toContain(`: ${String(wanted) || '(Blanks)'} `);
  // The spaces keep a number from being found inside a longer one, as 12 in 123. A text that is
  // not on the paper gives -1, and told leaves it out.
  const placeOf = (text: string) => paper.indexOf(` ${text} `);
  const told: string[] = ReportData.map((row: Data) => row[name]).filter((text: string) => text && placeOf(text) >= 0);
  // Doubles are dropped because indexOf finds the first place alone; sorting by place then gives
  // the order on paper. A row that was printed although the search excludes it would show up here,
  // too.
  const inOrder = [...new Set(told)].sort((one, other) => placeOf(one) - placeOf(other));
  expect(inOrder).toEqual(search.sort ? left.sort().reverse() : left);
  expect(await print({ texts: [[name, 'nobody']] })).toEqual({ Message: 'No Records Found' });
});

test('who cancelled or deleted a voucher is told', async () => {
  // Both rows come from the rounds at the top, which cancelled one invoice and then deleted
  // another. The deleted one has 0 for its VouID, as no voucher is left to open, and the list must
  // have these two rows and no more.
  const { ReportData } = await run('ExceptionsReport', { RegisterType: 'Cancelled Vouchers' });
  const entry = { UserName: 'Meenakshi', CancelledDate: expect.any(String), AccountName: expect.stringMatching(/./) };
  expect(ReportData).toMatchObject([
    { ...entry, VouID: 0, CancelledReason: 'Deleted' },
    { ...entry, VouID: expect.any(Number) },
  ]);
  const log: Data[] = (await run('UserActionLog')).ReportData;
  expect(log.slice(0, 2).map(({ Type }) => Type)).toEqual(['Deleted', 'Cancelled']);
});

test.each<Screen>(['TrialBalance', 'DebtorsList'])('%s tells opening balances in two columns, too', async (screen) => {
  const asked = { FromDate: dayText(today()), ReportType: 'Opening', Status_Sort: 'Detailed' };
  const openings: Data[] = (await run(screen, asked)).ReportData;
  const beside: Data[] = (await run(screen, { ...asked, ShowIndianStyle: true })).ReportData;
  // Rows without a debit are left out on both sides, for in two columns a row may have a credit
  // alone. What remains must match in its order, too.
  const debits = openings.filter(({ OpeningDr }) => OpeningDr).map((row) => [row.AccountID, row.OpeningDr]);
  expect(beside.filter(({ Debit }) => Debit).map((row) => [row.DrAccountID, row.Debit])).toEqual(debits);
});

test('a ledger ends with the balance that the trial balance shows', async () => {
  const trial: Data[] = (await run('TrialBalance', { Status_Sort: 'Detailed' })).ReportData;
  const { AccountID, NetClosing } = trial.find((row) => row.GroupID === accountGroups.customers)!;
  // The ledger starts today, so what was entered on earlier days is packed into its first row, and
  // the last balance still has to be that of all entries.
  const ledger = (await run('Ledger', { AccountIDs: String(AccountID), FromDate: dayText(today()) })).ReportData;
  expect([ledger[0].Description, ledger.at(-1).Balance]).toEqual(['Opening Balance', NetClosing]);
});

test.each<[Screen, Data, string[]]>([
  ['Ledger', { AccountIDs: '104' }, ['Debit Entries Only', 'Credit Entries Only']],
  ['StockRegister', { ProductIDs: '35' }, ['Inward Vouchers Only', 'Outward Vouchers Only']],
])('%s tells the true balance beside each entry, also where it shows some of them', async (screen, what, choices) => {
  const balances = async (Vouchers: string) =>
    ((await run(screen, { ...what, Vouchers })).ReportData as Data[]).map(
      ({ DocNo, VNo, Balance, ClQty }) => `${DocNo ?? VNo}: ${Balance ?? ClQty}`,
    );
  const all = await balances('All Vouchers');
  for (const choice of choices) {
    const some = await balances(choice);
    expect(some.length).toBeLessThan(all.length);
    // A balance counted over the shown rows alone would differ: after a debit of 100 and a credit
    // of 40 the credit has to show 60, whether or not the debit is listed. Each text joins number
    // and balance, so both must match.
    expect(all).toEqual(expect.arrayContaining(some));
  }
});

test('open bills stand in one order where nothing groups them', async () => {
  const options = { SummaryOn: 'Detailed', Status_Sort: 'Date Wise', ShowGrouped: false };
  const rows: Data[] = (await run('BillsReceivable', options)).ReportData;
  const days = rows.map(({ VouDate }) => VouDate);
  expect(days).toEqual(days.toSorted());
  // The last row proves numbering and running total at once: its number is the count of rows, and
  // its total has taken in each balance.
  expect(rows.at(-1)).toMatchObject({ SNo: rows.length, RunTotal: sum(rows, 'Balance') });
});

test('a cheque that was entered twice stands beside the first one', async () => {
  const cheques = book.database
    .prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Receipt' ORDER BY VouDate DESC, VouID DESC LIMIT 3")
    .all()
    .map(({ VouID }) => Number(VouID));
  const write = book.database.prepare(
    "UPDATE vouchers SET data = json_set(data, '$.TDTO.ChequeNo', ?, '$.TDTO.BankName', ?) WHERE VouID = ?",
  );
  // The first two names differ in capitals alone and must count as one bank; the third shows that
  // the same number at another bank is no double.
  const banks = ['Ponni Bank', 'PONNI BANK', 'Vaigai Bank'];
  cheques.forEach((VouID, n) => write.run('118119', banks[n], VouID));
  const { ReportData } = await run('ExceptionsReport', { RegisterType: 'Duplicate Cheque Nos' });
  expect(ReportData.map(({ VouID }: Data) => VouID).sort()).toEqual(cheques.slice(0, 2).sort());
});

test('sales of a warehouse are those of the goods that left it', async () => {
  const { VouID } = sale();
  // This bill becomes the one sale out of warehouse 2, so the report for 2 must equal its items,
  // and 1 and 2 together must give what no choice of warehouse gives.
  book.database.prepare('UPDATE movements SET WarehouseID = 2 WHERE VouID = ?').run(VouID);
  const sold = book.database.prepare('SELECT sum(TaxableAmount) AS amount FROM items WHERE VouID = ?').get(VouID)!;
  const there = async (WarehouseIDs: string) =>
    sum((await run('StockAndSales', { WarehouseIDs })).ReportData, 'SalesValue');
  expect(await there('2')).toBe(sold.amount);
  expect(round((await there('1')) + (await there('2')))).toBe(await there(''));
});

test.each([
  ['Vendor Summary', 'VendorPerformance'],
  ['Vendor (Bill Wise)', 'VendorPerformance'],
  ['Product Summary', 'StockRegister'],
  ['City (Product Wise)', 'StockRegister'],
  ['City Summary', 'VendorPerformance'],
] as const)('a line of "%s" leads to what it is about: %s', async (RegisterType, screen) => {
  // DrillDown gets the parameters that the report answered along with its row, because the same
  // screen leads to different ones by RegisterType.
  const { ReportData, RDTO } = await run('VendorPerformance', { RegisterType });
  const { ScreenID } = await ask('DrillDown', {
    ScreenID: idOf('VendorPerformance'),
    RptDTO: RDTO,
    RData: ReportData[0],
  });
  expect(ScreenID).toBe(idOf(screen));
});

test('the other views of a register add up to what it shows', async () => {
  // The goods of this bill had left before, with a delivery note.
  book.database.prepare('DELETE FROM movements WHERE VouID = ?').run(sale().VouID);
  // It charged more than its goods.
  book.database
    .prepare(
      "UPDATE vouchers SET Amount = Amount + 80, data = json_set(data, '$.ExpensesCombo', json(?)) WHERE VouID = ?",
    )
    .run(JSON.stringify([{ AddLess: '+', Amount: 80 }]), sale().VouID);
  const ScreenID = idOf('SalesRegister');
  const { RDTO, RegDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: { VoucherType: 'Sale' } });
  const register = (await run('SalesRegister', { ...RDTO, RegisterType: 'Detailed Register' })).ReportData;
  const bills = (await run('SalesRegister', { ...RDTO, RegisterType: 'General Register' })).ReportData;
  // The expense belongs to the bill and not to a line: a register that repeated it for each item
  // would show 160 for a bill of two.
  expect([sum(bills, 'Expenses'), sum(register, 'Expenses')]).toEqual([80, 80]);
  expect(sum(bills, 'Amount')).toBe(sum(register, 'Amount'));
  const views = RegDTO.SummaryButtonCombo.map(({ ComboName }: Data) => ComboName).filter(
    (view: string) => !/Ledger|Sales Person|e-Way/.test(view),
  );
  for (const SummaryType of views) {
    const { ReportData } = await ask('GetSummaryReport', { RptDTO: { ...RDTO, SummaryType, ScreenID } });
    expect([SummaryType, sum(ReportData, 'Total')]).toEqual([SummaryType, sum(register, 'Amount')]);
  }
});

test('an account counts, whatever group was chosen before it', async () => {
  const { ReportData } = await run('Ledger', { AccountIDs: '9', AccountGroupIDs: String(accountGroups.customers) });
  expect(ReportData.length).toBeGreaterThan(0);
});

test('taxes of the return, of form 3B and of the register are the same', async () => {
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`) };
  const register = async (screen: Screen) =>
    (await run(screen, { ...since, RegisterType: 'General Register' })).ReportData;
  const [sales, returns] = [await register('SalesRegister'), await register('SalesReturnRegister')];
  const section = { ...since, RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' };
  const summary = (await run('GSTReports', section)).ReportData;
  const form = (await run('GSTForm3B', since)).ReportData;
  for (const tax of ['CGST', 'SGST', 'IGST']) {
    // Returns are taken off for each tax by itself: 900 on sales and 100 on returns leave 800,
    // which both the summary and the form have to show.
    const due = round(sum(sales, tax) - sum(returns, tax));
    expect(sum(summary, tax)).toBe(due);
    expect(form[0][tax]).toBe(due);
  }
});

test('a list that holds sales and returns adds up to what was kept', async () => {
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`) };
  const register = async (more: Data, screen: Screen = 'SalesRegister'): Promise<Data[]> =>
    (await run(screen, { ...since, ...more })).ReportData;
  for (const [RegisterType, fields] of [
    ['General Register', ['Amount', 'TaxableAmount']],
    ['Detailed Register', ['Amount', 'Qty']],
    ['Columnar (Tender Summary)', ['Amount']],
  ] as const) {
    // In the joint list returns count with a minus, so sales of 1000 and returns of 200 make 800.
    // That there are returns is checked first, as without them the sums would agree by themselves.
    const [sales, returns, both] = [
      await register({ RegisterType }),
      await register({ RegisterType }, 'SalesReturnRegister'),
      await register({ RegisterType, ShowIncludeReturns: true }),
    ];
    expect(returns.length).toBeGreaterThan(0);
    for (const field of fields) expect(sum(both, field)).toBe(round(sum(sales, field) - sum(returns, field)));
  }
  // By themselves returns are what they are, in their summaries too.
  const returned = {
    ...since,
    SummaryType: 'Tax Summary',
    ScreenID: idOf('SalesReturnRegister'),
  };
  const { ReportData: taxes } = await ask('GetSummaryReport', { RptDTO: returned });
  const back = await register({ RegisterType: 'Detailed Register' }, 'SalesReturnRegister');
  expect(sum(taxes, 'Total')).toBe(sum(back, 'Amount'));
  // Of a bill of which only some goods are wanted, these alone count.
  const [bills, lines] = await Promise.all(
    ['General Register', 'Detailed Register'].map((RegisterType) => register({ RegisterType, ProductIDs: '1' })),
  );
  // If a bill with other goods beside product 1 counted in full, the first sum would be larger
  // than the second.
  expect(sum(bills, 'Amount')).toBe(sum(lines, 'Amount'));
});

describe('what somebody may see', () => {
  test.each<[Person, Screen, string | undefined]>([
    ['clerk', 'Ledger', ''],
    ['clerk', 'TrialBalance', 'Permission denied.'],
    ['customer', 'Ledger', ''],
    ['customer', 'SalesRegister', 'Permission denied.'],
  ])('a %s: %s', async (person, screen, message) => {
    expect((await run(screen, { AccountIDs: '102' }, person)).Message).toBe(message);
  });

  test('an account holder gets no ledger but his own, whatever he asks for', async () => {
    // The account that was asked for gives way to the customer's own, 101, and no error is told.
    const { ReportData } = await run('Ledger', { AccountIDs: '102' }, 'customer');
    expect(new Set(ReportData.map((row: Data) => row.AccountID))).toEqual(new Set([101]));
  });

  test('costs are left out for those who may not know them', async () => {
    const { ReportData } = await run('StockSummary', { RegisterType: 'Closing Stock Summary' }, 'clerk');
    expect(ReportData[0]).toHaveProperty('Stock');
    // The field must be missing altogether; one that is there but zero or empty would fail as
    // well.
    expect(ReportData[0]).not.toHaveProperty('ClRate');
  });
});

test('unused masters are deleted from their list; used ones stop it', async () => {
  const { ReportData } = await run('AccountList', { RegisterType: 'Unused Accounts' });
  const [unused] = ReportData.map((row: Data) => row.AccountID);
  const remove = (...ListOfDeletedIDs: number[]) =>
    ask('UpdateReportDetails', { ScreenID: idOf('AccountList'), ListOfDeletedIDs, ListOfRData: [], RptDTO: {} });
  // One account in use stops the whole list: the unused one beside 101 has to survive, too, and
  // goes once it is asked for alone.
  expect((await remove(unused, 101)).Message).toMatch(/in use/);
  expect(book.store.get('Account', unused)).toBeDefined();
  expect((await remove(unused)).Message).toBe('');
  expect(book.store.get('Account', unused)).toBeUndefined();
});

test('depreciation is entered once for a period, and the books still balance', async () => {
  const { store } = book;
  const van = store.put('Account', { AccountName: 'Delivery Van', GroupID: 1, Detail: { DepreciationRate: 15 } });
  const payment = book.database
    .prepare("SELECT VouID, VouDate, Amount FROM vouchers WHERE VoucherType = 'Payment' ORDER BY VouID DESC")
    .get()!;
  // The debit of a payment is turned to the van, which makes it the purchase of an asset. Its
  // amount stays, so debit and credit still match.
  book.database
    .prepare('UPDATE postings SET AccountID = ? WHERE VouID = ? AND Debit > 0')
    .run(van.AccountID, payment.VouID);
  const ScreenID = idOf('DepreciationChart');
  const { RDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
  // LastEntryDate is set aside, as the entry may change it; the other fields are kept to be
  // compared with the chart after the entry.
  const [{ LastEntryDate: _, ...shown }] = (await run('DepreciationChart')).ReportData;
  const { Depreciation } = shown;
  // It was bought in the course of the period.
  const days = daysBetween(String(payment.VouDate), today()) + 1;
  // The first and the last day both count, hence the 1 in days: what was bought on the 20th has 4
  // days on the 23rd. At 15 percent 10,000 then lose 10,000 * 0.15 * 4 / 365 = 16.44.
  expect(Depreciation).toBeCloseTo((Number(payment.Amount) * 0.15 * days) / 365, 2);
  const enter = (person: Person) =>
    ask('UpdateReportDetails', { ScreenID, RptDTO: RDTO, ListOfDeletedIDs: [van.AccountID], ListOfRData: [] }, person);

  // The clerk has to come first: had his attempt left an entry, the administrator would be told
  // that there is one already.
  expect((await enter('clerk')).Message).toBe('Permission denied.');
  expect((await enter('administrator')).Message).toBe('');
  expect((await enter('administrator')).Message).toMatch(/already/);
  // The chart must leave its own entry out of account, so that the same figures stand there before
  // and after.
  expect((await run('DepreciationChart')).ReportData, 'after it was entered').toMatchObject([shown]);
  const trial: Data[] = (await run('TrialBalance', { Status_Sort: 'Detailed' })).ReportData;
  expect(trial.find((row) => row.AccountName === 'Depreciation')!.ClosingDr).toBe(Depreciation);
  expect(sum(trial, 'ClosingDr')).toBe(sum(trial, 'ClosingCr'));
});

test('interest is due on what was paid too late, and on what is still open', async () => {
  // A payment is a row of bills whose RefVouID names another voucher. Joined with that voucher's
  // own row for the same account, it tells both the day on which the bill was due and the day on
  // which it was paid.
  const late = book.database
    .prepare(
      `SELECT paid.VouDate AS day, own.DueDate AS due, paid.Credit AS Amount, own.VouID, vouchers.FullNo
       FROM bills AS paid JOIN bills AS own ON own.VouID = paid.RefVouID AND own.AccountID = paid.AccountID
       JOIN vouchers ON vouchers.VouID = own.VouID
       WHERE paid.VouID <> paid.RefVouID AND paid.Credit > 0 AND paid.VouDate > own.DueDate ORDER BY paid.VouDate DESC`,
    )
    .get()!;
  const rows: Data[] = (await run('InterestCalculation', { SearchValue: '18' })).ReportData;
  const days = daysBetween(String(late.due), String(late.day));
  const row = rows.find(
    ({ DocNo, ClearedDate }) => DocNo === late.FullNo && ClearedDate === dayText(String(late.day)),
  )!;
  expect(row).toMatchObject({ Amount: late.Amount, Days: days });
  // At 18 percent a year 1000 paid 10 days late cost 1000 * 18 * 10 / 36,500 = 4.93, where 36,500
  // is 365 days times 100 for the percent.
  expect(row.Interest).toBeCloseTo((Number(late.Amount) * 18 * days) / 36_500, 2);
  expect(rows.filter(({ ClearedDate }) => !ClearedDate).every(({ Amount, Days }) => Amount > 0 && Days > 0)).toBe(true);
});

describe('options keep a register to some vouchers', () => {
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`), RegisterType: 'General Register' };
  test.each<[string, Data, (row: Data) => boolean]>([
    ['city', { SelectedCityNames: 'Theni, Madurai' }, ({ City }) => ['Theni', 'Madurai'].includes(City)],
    ['account group', { AccountGroupIDs: '1' }, ({ GroupID }) => GroupID === accountGroups.customers],
    ['numbers', { BillsFrom: 3, BillsTo: 5 }, ({ InvoiceNo }) => InvoiceNo >= 3 && InvoiceNo <= 5],
    ['product', { ProductIDs: '1' }, ({ TotalQty }) => TotalQty > 0],
  ])('by %s', async (_, options, fits) => {
    const rows: Data[] = (await run('SalesRegister', { ...since, ...options })).ReportData;
    expect(rows.length).toBeGreaterThan(0);
    // Looking for rows that do not fit makes a failure show the wrong ones. The check before it is
    // needed, as an empty register would pass here.
    expect(rows.filter((row) => !fits(row))).toEqual([]);
  });

  test('by a brand that nothing has', async () => {
    const options = { SelectedProductBrandNames: 'Nobody' };
    // A name that no goods have must leave nothing, and not count as if no brand was chosen.
    expect((await run('SalesRegister', { ...since, ...options })).ReportData).toEqual([]);
  });
});

test('batch reports opened from a purchase show all goods that it brought, new ones or more of the old', async () => {
  const { database } = book;
  const [last, earlier] = database
    .prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Purchase' ORDER BY VouDate DESC, VouID DESC LIMIT 2")
    .all()
    .map(({ VouID }) => Number(VouID));
  // One movement of the last purchase is turned to a product that the earlier one brought, so the
  // last one now has goods that had been bought before.
  database
    .prepare(
      `UPDATE movements SET ProductID = (SELECT min(ProductID) FROM movements WHERE VouID = ?)
       WHERE MovementID = (SELECT min(MovementID) FROM movements WHERE VouID = ?)`,
    )
    .run(earlier, last);
  const brought = database.prepare('SELECT DISTINCT ProductID FROM movements WHERE VouID = ?').all(last);
  const { ReportData } = await run('BatchMovement', { Status_Sort: 'All', VouIDs: `${last},0` });
  expect(ReportData.map((row: Data) => row.ProductID).sort()).toEqual(brought.map(({ ProductID }) => ProductID).sort());
});

test('stock summary and stock register weigh the goods alike', async () => {
  const settings = book.store.get('Setting', 1)!;
  book.store.put('Setting', { ...settings, Company: { ...settings.Company, GrossWeightRequired: true } });
  const summary = (await run('StockSummary', { RegisterType: 'Detailed Stock Summary' })).ReportData;
  const register = (await run('StockRegister')).ReportData;
  // The sign of the quantities gives the direction, 1 for goods that come and -1 for goods that
  // go: a weight of 12 in and 4 out leaves 8.
  const lies = book.database
    .prepare('SELECT sum(GrossWeight * sign(QtyIn - QtyOut)) AS weight FROM movements WHERE CompanyID = 1')
    .get()!;
  expect(sum(summary, 'ClGWgt')).toBe(round(number(lies.weight)));
  expect(round(sum(register, 'InGWgt') - sum(register, 'OutGWgt'))).toBe(sum(summary, 'ClGWgt'));
  expect(sum(summary, 'ClGWgt')).toBeGreaterThan(0);
});

test('"Account Name" finds the customer who paid and the account to which his money went, in every form', async () => {
  const receipt = book.database
    .prepare("SELECT AccountID, ContraID FROM vouchers WHERE VoucherType = 'Receipt' AND NOT IsCancelled")
    .get()!;
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`) };
  for (const RegisterType of ['All Entries', 'Account Summary', 'Detailed'])
    for (const ContraID of [receipt.AccountID, receipt.ContraID]) {
      // A receipt names two accounts, in AccountID and in ContraID, and the one option ContraID
      // must find it by either.
      const { ReportData } = await run('ReceiptRegister', { ...since, RegisterType, ContraID });
      expect([RegisterType, ReportData.length > 0]).toEqual([RegisterType, true]);
    }
});

test('a voucher that is not saved yet has no summary, and no batches', async () => {
  const RptDTO = { VouIDs: '0', SummaryType: 'Tax Summary' };
  // A 0 must be taken as a choice that no voucher fits. Taken for no choice at all, it would bring
  // the figures of other vouchers.
  expect(await ask('GetSummaryReport', { RptDTO })).toEqual({ Message: '', ReportData: [] });
  expect((await run('BatchList', { VouIDs: '0' })).ReportData).toEqual([]);
});

test('the batches of a purchase are those of its receipt note, too', async () => {
  const [bill, note] = book.database
    .prepare("SELECT BillingID, VouID FROM items JOIN vouchers USING (VouID) WHERE VoucherType = 'Purchase' LIMIT 2")
    .all();
  book.database.prepare('DELETE FROM movements WHERE BillingID = ?').run(bill.BillingID);
  book.database.prepare('UPDATE items SET VouID = 1 WHERE BillingID = ?').run(bill.BillingID);
  book.database.prepare('UPDATE items SET RefBillingID = ? WHERE BillingID = ?').run(note.BillingID, bill.BillingID);
  // The line of the bill now belongs to voucher 1 and has no movement of its own. Its goods can be
  // reached through RefBillingID alone, which names the line of another purchase that plays the
  // receipt note here.
  const { ReportData } = await run('BatchMovement', { Status_Sort: 'All', VouIDs: '1' });
  expect(ReportData.length).toBeGreaterThan(0);
});

test('columns by code go to the largest codes, and the last one has the rest', async () => {
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`) };
  const lines: Data[] = (await run('SalesRegister', { ...since, RegisterType: 'Detailed Register' })).ReportData;
  const codes = [...Map.groupBy(lines, ({ HSNCode }): string => HSNCode)]
    .map(([code, own]) => ({ code, amount: sum(own, 'TaxableAmount') }))
    .sort((one, other) => other.amount - one.amount);
  // With 20 codes or fewer the last column would hold one code at most, and prove nothing about a
  // sum.
  expect(codes.length).toBeGreaterThan(20);
  const { ReportData, RDTO } = await run('SalesRegister', { ...since, RegisterType: 'Columnar (HSN Code Wise)' });
  const captions = Array.from({ length: 20 }, (_, n) => RDTO[`Pivot${n + 1}Caption`]);
  const largest = codes.slice(0, 19).map(({ code }) => code);
  // The amount decides which codes get a column, but the code decides where it stands. Of 25 codes
  // the 19 with the largest amounts would stand in the order of their codes, and column 20 would
  // have the other 6 together.
  expect(captions).toEqual([...largest.sort(), 'Others']);
  expect(sum(ReportData, 'Pivot20')).toBe(sum(codes.slice(19), 'amount'));
});

test('a sum of goods in several units names none of these', async () => {
  const since = { FromDate: dayText(`${yearOf(today())}-04-01`), VoucherType: 'Sale' };
  const units = async (screen: Screen) =>
    new Set((await run(screen, { ...since, Status_Sort: 'Summary' })).ReportData.map(({ UnitName }: Data) => UnitName));
  // The rows of account groups add up goods of several units and so carry an empty UnitName; a row
  // of one product must name its unit.
  expect(await units('AccountGroupWiseNormal')).toEqual(new Set(['']));
  expect((await units('ProductWiseNormal')).has('')).toBe(false);
});
