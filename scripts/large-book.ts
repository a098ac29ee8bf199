import { mkdirSync } from 'node:fs';
import { startServer } from '../e2e/server.ts';
import { Books } from '../server/books.ts';
import { transaction } from '../server/database.ts';
import { idOf } from '../src/app/core/constants/screens.ts';
import { VVDTO } from '../src/app/core/records/voucher-state.ts';
import type { Data } from '../src/app/kit/data.ts';

/** Makes a data folder whose book holds the sample trade so many times over. */
function makeLargeBook(folder: string, vouchers: number): void {
  mkdirSync(folder, { recursive: true });
  const books = new Books(folder);
  const { database } = books.open(books.names[0])!;
  const last = (column: string, table: string) =>
    Number(database.prepare(`SELECT max(${column}) AS last FROM ${table}`).get()!.last);
  const [voucher, row] = [last('VouID', 'vouchers'), last('BillingID', 'items')];
  const columnsOf = (table: string) =>
    database
      .prepare('SELECT name FROM pragma_table_info(?)')
      .all(table)
      .map(({ name }) => String(name));

  /** What is different in each copy: its ids and its number. All other columns are copied as they are. */
  const changed: Record<string, string> = {
    VouID: `VouID + ?1 * ${voucher}`,
    VouNo: `VouNo + ?1 * ${voucher}`,
    BillingID: `BillingID + ?1 * ${row}`,
    RefVouID: `RefVouID + ?1 * ${voucher}`,
    PostingID: 'NULL',
    MovementID: 'NULL',
    BillID: 'NULL',
  };
  const copies = ['vouchers', 'items', 'postings', 'movements', 'bills'].map((table) => {
    const columns = columnsOf(table);
    const values = columns.map((name) =>
      table === 'items' && name === 'data'
        ? `json_set(data, '$.BillingID', BillingID + ?1 * ${row})`
        : (changed[name] ?? name),
    );
    return database.prepare(
      `INSERT INTO ${table} (${columns.join(', ')}) SELECT ${values.join(', ')} FROM ${table} WHERE VouID <= ${voucher} AND ?1 > 0`,
    );
  });
  transaction(database, () => {
    for (let copy = 1; copy * voucher < vouchers; copy++) for (const statement of copies) statement.run(copy);
    database.prepare("UPDATE numbers SET value = (SELECT max(BillingID) FROM items) WHERE name = 'BillingID'").run();
  });
  books.close();
}

/** A server with a large book, and what people do there; each answers the milliseconds that it took. */
export async function openLargeBook(vouchers: number) {
  const { address, people, stop } = await startServer((folder) => makeLargeBook(folder, vouchers));
  const session: Data = { BookName: 'Marudham Traders', Company: { CompanyID: 1, LocationID: 1 } };
  const ask = async (operation: string, body: Data): Promise<any> => {
    const request = { method: 'POST', headers: { 'Content-Type': 'application/json' } };
    const reply = await fetch(`${address}/api/${operation}`, {
      ...request,
      body: JSON.stringify({ ...session, ...body }),
    });
    return reply.json();
  };
  const { name, password } = people.administrator;
  session.UserSessionID = (await ask('ValidateLogin', { UserName: name, Password: password })).UserSessionID;

  const { YearFrom, YearTo } = await ask('GetCompanyVariable', {});
  const SalesRegister = { ScreenID: idOf('SalesRegister') };
  const { RDTO } = await ask('LoadReportComboValues', { ...SalesRegister, RptDTO: {} });
  const register = async () => {
    const started = performance.now();
    const { ReportData } = await ask('report', {
      ...SalesRegister,
      RptDTO: { ...RDTO, FromDate: YearFrom, ToDate: YearTo },
    });
    if (!(ReportData?.length > 10_000)) throw new Error('The register is too short.');
    return performance.now() - started;
  };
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
  return { save, register, stop };
}
