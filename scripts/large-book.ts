import { mkdirSync } from 'node:fs';
import { startServer } from '../e2e/server.ts';
import { Books } from '../server/books.ts';
import { transaction } from '../server/basics/database.ts';
import { idOf, type Screen } from '../src/app/core/constants/screens.ts';
import { VVDTO } from '../src/app/core/records/voucher-state.ts';
import type { Data } from '../src/app/kit/data.ts';

const [productSets, accountSets, places, years] = [333, 125, 4, 10];

/**
 * Makes a data folder whose book holds the sample trade so many times over, as a business does that has grown for ten years:
 * 20,000 products, of which half lie in batches, 3,000 parties and four places. Each copy has its own batches.
 */
function makeLargeBook(folder: string, vouchers: number): void {
  mkdirSync(folder, { recursive: true });
  const books = new Books(folder);
  const { database, store } = books.open(books.names[0])!;
  const last = (column: string, table: string) =>
    Number(database.prepare(`SELECT max(${column}) AS last FROM ${table}`).get()!.last);
  const [voucher, row, products] = [
    last('VouID', 'vouchers'),
    last('BillingID', 'items'),
    store.list('Product').length,
  ];
  const parties = "SELECT id FROM records WHERE kind = 'Account' AND id > 100";

  // In all that follows, ?1 is the number of the copy.
  const product = `ProductID + ${products} * (?1 % ${productSets})`;
  const batch = (column: string) =>
    `CASE WHEN ProductID % 2 THEN ${products} * ?1 + ProductID + 100 ELSE ${column} END`;
  const party = (column: string) =>
    `CASE WHEN ${column} IN (${parties}) THEN ${column} + 1000 * (?1 % ${accountSets}) ELSE ${column} END`;
  const day = (column: string) => `date(${column}, '-' || (?1 % ${years}) || ' years')`;
  const shifted: Record<string, string> = {
    VouID: `VouID + ?1 * ${voucher}`,
    VouNo: `VouNo + ?1 * ${voucher}`,
    FullNo: "FullNo || '/' || CAST(?1 AS INTEGER)",
    LocationID: `1 + ?1 % ${places}`,
    FinYear: `FinYear - ?1 % ${years}`,
    VouDate: day('VouDate'),
    DueDate: day('DueDate'),
    LotDate: `coalesce(${day('LotDate')}, '')`,
    LotVouID: `CASE WHEN LotVouID THEN LotVouID + ?1 * ${voucher} ELSE 0 END`,
    LotRow: `CASE WHEN LotRow THEN LotRow + ?1 * ${row} ELSE 0 END`,
    AccountID: party('AccountID'),
    ContraID: party('ContraID'),
    ProductID: product,
    BatchID: batch('BatchID'),
    BillingID: `BillingID + ?1 * ${row}`,
    RefBillingID: `CASE WHEN RefBillingID THEN RefBillingID + ?1 * ${row} ELSE 0 END`,
    RefVouID: `RefVouID + ?1 * ${voucher}`,
    PostingID: 'NULL',
    MovementID: 'NULL',
    BillID: 'NULL',
  };
  const itemData = `json_set(data, '$.BillingID', BillingID + ?1 * ${row}, '$.ProductID', ${product},
    '$.BatchID', ${batch("data ->> '$.BatchID'")})`;
  const copies = ['vouchers', 'items', 'postings', 'movements', 'bills'].map((table) => {
    const columns = database.prepare('SELECT name FROM pragma_table_info(?)').all(table);
    const names = columns.map(({ name }) => String(name));
    const values = names.map((name) => (table === 'items' && name === 'data' ? itemData : (shifted[name] ?? name)));
    return database.prepare(
      `INSERT INTO ${table} (${names.join(', ')}) SELECT ${values.join(', ')} FROM ${table} WHERE VouID <= ${voucher}`,
    );
  });
  const company = store.get('Company', 1)!;
  const [goods, accounts] = [store.list('Product'), store.list('Account').filter(({ AccountID }) => AccountID > 100)];

  transaction(database, () => {
    store.put('Company', { ...company, FirstYear: company.FirstYear - years });
    for (const LocationID of [3, 4]) {
      store.put('Location', { ...store.get('Location', 2), LocationID, LocationName: `Branch ${LocationID}` });
      store.put('LocationCompany', { CompanyID: 1, LocationID, LocationCompanyName: `Branch ${LocationID}` });
    }
    for (let set = 1; set < productSets; set++)
      for (const { ProductID, ProductName, AliasName, ...rest } of goods)
        store.put('Product', {
          ...rest,
          ProductID: ProductID + products * set,
          ProductName: `${ProductName} ${set}`,
          AliasName: `${AliasName}-${set}`,
          Barcode: '',
        });
    for (let set = 1; set < accountSets; set++)
      for (const { AccountID, AccountName, ...rest } of accounts)
        store.put('Account', {
          ...rest,
          AccountID: AccountID + 1000 * set,
          AccountName: `${AccountName} ${set}`,
          Login: '',
        });
    for (let copy = 1; copy * voucher < vouchers; copy++) {
      for (const statement of copies) statement.run(copy);
      for (const { ProductID, CostRate, SalesRate } of goods.filter((own) => own.ProductID % 2))
        store.put('Batch', {
          BatchID: products * copy + ProductID + 100,
          BatchName: `${copy}`,
          ProductID: ProductID + products * (copy % productSets),
          PurchaseRate: CostRate,
          CostRate,
          SalesRate,
        });
    }
    database.prepare("UPDATE numbers SET value = (SELECT max(BillingID) FROM items) WHERE name = 'BillingID'").run();
    // What lay in batches when a year ended was sold by then, as with most goods.
    database.exec(`
      CREATE TEMP TABLE gone AS
        SELECT lying.*, max(VouID) AS VouID, max(VouDate) AS VouDate FROM lying
          JOIN movements USING (CompanyID, ProductID, BatchID, LocationID, WarehouseID)
          WHERE BatchID > 0 GROUP BY CompanyID, ProductID, BatchID, LocationID, WarehouseID;
      INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut, Owned)
        SELECT VouID, 0, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, max(0, -Qty), max(0, Qty), -Owned
          FROM gone WHERE VouDate < '${company.FirstYear}-04-01'`);
  });
  books.close();
}

/** A server with a large book, and what people do there; each answers the milliseconds that it took. */
export async function openLargeBook(vouchers: number) {
  const { address, people, memory, stop } = await startServer((folder) => makeLargeBook(folder, vouchers));
  const session: Data = { BookName: 'Marudham Traders', Company: { CompanyID: 1, LocationID: 1 } };
  const ask = async (operation: string, body: Data): Promise<any> => {
    const request = { method: 'POST', headers: { 'Content-Type': 'application/json' } };
    const reply = await fetch(`${address}/api/${operation}`, {
      ...request,
      body: JSON.stringify({ ...session, ...body }),
    });
    return reply.json();
  };
  const signIn = async ({ name, password }: { name: string; password: string }): Promise<string> =>
    (await ask('ValidateLogin', { UserName: name, Password: password })).UserSessionID;
  const customer = await signIn(people.customer);
  session.UserSessionID = await signIn(people.administrator);

  const { YearFrom, YearTo } = await ask('GetCompanyVariable', {});
  /** A report of the whole year, as its screen asks for it first: with the first entry of each of its lists. */
  const firstOf = async (screen: Screen) => {
    const ScreenID = idOf(screen);
    const { RDTO, RegDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
    const lists = { RegisterType: 'RegisterTypeCombo', Status_Sort: 'StatusCombo', SummaryOn: 'SummaryCombo' };
    const first = Object.entries(lists).map(([field, list]) => [field, RegDTO[list][0] ?? RDTO[field]]);
    return { ScreenID, RptDTO: { ...RDTO, ...Object.fromEntries(first), FromDate: YearFrom, ToDate: YearTo } };
  };
  const SalesRegister = await firstOf('SalesRegister');
  const register = async () => {
    const started = performance.now();
    const { ReportData } = await ask('report', SalesRegister);
    if (!(ReportData?.length > vouchers / 20 && ReportData[0].Amount)) throw new Error('The register is too short.');
    return performance.now() - started;
  };
  const timed = (operation: string, body: Data) => async () => {
    const started = performance.now();
    const reply = await ask(operation, body);
    if (reply.Message) throw new Error(reply.Message);
    return performance.now() - started;
  };
  const report = async (screen: Screen) => timed('report', await firstOf(screen));
  const state = { ...VVDTO(), VT: { VoucherTypeID: 1 }, TDTO: { VoucherTypeID: 1 }, AMDto: { AccountID: 1101 } };
  /** What people wait for, and what it should stay within, however old the book is. */
  const tasks: [what: string, aim: number, run: () => Promise<number>][] = [
    ['a voucher screen opens', 20, timed('LoadVoucherComboValues', { ScreenID: idOf('Sales'), VoucherType: 'Sale' })],
    ['a letter finds products', 20, timed('products', { RptDTO: { SearchValue: 'b', FirstHits: 60 } })],
    ['a party is picked', 20, timed('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' })],
    ['home page', 200, timed('GetDashboardCardSummary', {})],
    ['trial balance', 150, await report('TrialBalance')],
    ['form 3B', 100, await report('GSTForm3B')],
    ['profit and loss', 200, await report('ProfitLoss')],
    ['balance sheet', 200, await report('BalanceSheet')],
    ['stock summary', 2000, await report('StockSummary')],
    ['batch list', 2000, await report('BatchList')],
    ['stock ageing', 2000, await report('StockAgeingAnalysis')],
    ['bills receivable', 2000, await report('BillsReceivable')],
  ];
  const VouID = (await ask('GetPreviousNextEqualVouIDDetail', { VoucherTypeID: 1, VouNo: 1, Type: 'N' })) as number;
  /** Opens an invoice for editing and saves it again, beside whatever else the server is asked to do meanwhile. */
  const save = async (beside: () => Promise<unknown> = async () => undefined) => {
    const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
    const { BDList } = await ask('EditVoucher', { VouID });
    const opened = { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
    const other = beside();
    await new Promise((resolve) => setTimeout(resolve, 20));
    const started = performance.now();
    const { Message } = await ask('SaveVoucher', { VVDTO: opened, BDList });
    if (Message) throw new Error(Message);
    const time = performance.now() - started;
    await other;
    return time;
  };
  /** The largest requests of people who have not signed in, and of a customer: a picture with a long list. */
  const flood = async () => {
    const list = (records: number) => `"a":[${'{},'.repeat(records)}{}]}`;
    const bodies = [
      `{${list(10_000_000)}`,
      `{"BookName":"${session.BookName}","UserSessionID":"${customer}","b":"${'x'.repeat(30_000_000)}",${list(149_000)}`,
    ];
    const request = { method: 'POST', headers: { 'Content-Type': 'application/json' } };
    const send = async (body: string) => (await fetch(`${address}/api/GetUserVariable`, { ...request, body })).text();
    await Promise.all(Array.from({ length: 16 }, (_, at) => send(bodies[at % 2]!)));
  };
  return { save, register, flood, tasks, memory, stop };
}
