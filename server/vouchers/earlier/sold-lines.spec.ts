import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { sum } from '../record/sums-of-rows.ts';
import { startClerk, type Typed } from '../../testing/clerk.ts';

const { ask, bill, database, goOn, one, open, owed, save, stock, store, type, stop } = await startClerk();
afterAll(stop);

/** Goods that nobody has traded before, sold to somebody who is new as well. */
let count = 0;
function fresh(more: Data = {}): { ProductID: number; code: string; customer: number } {
  const code = `NEW-${++count}`;
  const own = { ProductID: 0, ProductName: `Kettle ${count}`, AliasName: code, ...more };
  const { ProductID } = store.put('Product', {
    ...withRatesAt(store, store.get('Product', 1)!, 1, { MRP: 0 }),
    ...own,
  });
  const { AccountID } = store.put('Account', { AccountName: `Customer ${count}`, GroupID: 22, IsBillwiseOn: true });
  return { ProductID, code, customer: AccountID };
}
const lineOf = (VouID: number) => one(`SELECT BillingID FROM items WHERE VouID = ${VouID}`);

/** Scans what somebody brings back; he says from which lines, where he is asked. */
async function scanBack(party: number, code: string, chosen: (lines: Data[]) => Data[] = () => []): Promise<Data> {
  const { VVDTO } = await type('Counter Sale', party, {});
  const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: code };
  const scanned = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
  const { SoldLines = [], ErrorMessage, POSAlertMessage } = scanned.VVDTO;
  const ListOfRData = chosen(SoldLines);
  const { BDCombo } = ListOfRData.length
    ? await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: [] })
    : scanned;
  return { state, rows: BDCombo, lines: SoldLines, problem: ErrorMessage, told: POSAlertMessage };
}

/** Pays back what was scanned. */
async function payBack({ state, rows }: Data): Promise<Data> {
  const Amount = Math.round(sum(rows, 'NetAmount'));
  return ask('SaveVoucher', { VVDTO: { ...state, TDTO: { ...state.TDTO, Amount } }, BDList: rows });
}
const worth = ({ rows }: Data) => sum(rows, 'NetAmount');

test.each<[what: string, series: string, typed: Omit<Typed, 'goods'>, row: Data, paid: number]>([
  ['the price of that day', 'Counter Sale', {}, { Rate: 50 }, 59],
  ['the discount of its row', 'GST Invoice', {}, { Rate: 100, DiscountRate: 20 }, 94.4],
  ['the discounts of the whole bill', 'GST Invoice', { bill: { CDRate: 10, SPDRate: 10 } }, { Rate: 100 }, 95.58],
  ['rates that held the tax', 'GST Invoice', { details: { Taxation: 1 } }, { Rate: 118 }, 118],
])('the counter pays back %s, and once', async (_, series, typed, row, paid) => {
  const { ProductID, code, customer } = fresh({ GSTClassID: 4 });
  const sold = await save(series, customer, { ...typed, goods: [[ProductID, 2, { ...row, IsRateTyped: true }]] });
  const back = await scanBack(customer, code);
  expect(back.rows).toMatchObject([{ Qty: -1, RefBillingID: lineOf(sold) }]);
  expect(worth(back)).toBeCloseTo(-paid, 1);
  // Whatever the new bill gives away is given on what it sells.
  const discount = { ...back.state, BMDTO: { ...back.state.BMDTO, CDRate: 10 } };
  const { BDCombo } = await ask('CheckCD', { VVDTO: discount, BDListJSON: back.rows });
  expect(worth({ rows: BDCombo })).toBe(worth(back));

  // Two cashiers pay back the same two pieces.
  const rows = [{ ...back.rows[0], Qty: -2 }];
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: rows, VVDTO: back.state });
  const both = { ...back, rows: [{ ...rows[0], ...BDDTO }] };
  expect([(await payBack(both)).Message, (await payBack(both)).Message]).toEqual([
    '',
    expect.stringMatching(/^Nothing of "Kettle.* taken it over/),
  ]);
  expect((await scanBack(customer, code)).told).toMatch(/has bought have come back\./);
  const { ReportData } = await ask('LoadVoucherAccountComboValues', {
    VVDTO: (await type('Sales Return', customer, {})).VVDTO,
    BDJSON: '[]',
  });
  expect(ReportData).toEqual([]);
  expect(await ask('CancelVoucher', { VouID: sold })).toMatch(/already used/);
  expect(stock(ProductID)).toBe(0);
});

test.each([0, 1])('what the foot took off lessens no tax that comes back, taxation %i', async (Taxation) => {
  const { ProductID, code, customer } = fresh({ GSTClassID: 4 });
  const Rate = Taxation ? 1180 : 1000;
  const sold = await type('Counter Sale', customer, { goods: [[ProductID, 2, { Rate }]], details: { Taxation } });
  sold.VVDTO.ExpensesCombo.find(({ AddLess }: Data) => AddLess === '-').Amount = 236;
  sold.VVDTO.TDTO.Amount -= 236;
  expect((await ask('SaveVoucher', sold)).Message).toBe('');
  const back = await scanBack(customer, code);
  expect(back.rows).toMatchObject([{ Tax1Amount: -90, Tax2Amount: -90, NetAmount: -1062 }]);
  const { Message, Transaction } = await payBack(back);
  expect(Message).toBe('');
  expect(one(`SELECT TaxableValue FROM items WHERE VouID = ${Transaction.VouID}`)).toBe(-1000);
  // Whoever corrects a remark there changes nothing.
  const opened = await open(Transaction.VouID);
  expect((await ask('SaveVoucher', opened)).Message).toBe('');
  expect(one(`SELECT TaxableValue FROM items WHERE VouID = ${Transaction.VouID}`)).toBe(-1000);
});

test('the tax that was charged is taken back, whatever it is today', async () => {
  const { ProductID, code, customer } = fresh({ GSTClassID: 4 });
  store.put('Account', { ...store.get('Account', customer), Addresses: [{ State: 'Kerala', Country: 'India' }] });
  await save('GST Invoice', customer, { goods: [[ProductID, 1, { Rate: 100 }]] });
  store.put('Account', { ...store.get('Account', customer), Addresses: [{ State: 'Tamil Nadu', Country: 'India' }] });
  store.put('Product', { ...store.get('Product', ProductID), GSTClassID: 2 });
  const back = await scanBack(customer, code);
  expect(back.rows).toMatchObject([{ IGSTAmount: -18, Tax1Amount: 0, NetAmount: -118 }]);
  expect((await payBack(back)).Message).toBe('');
  // Returns count it where it was sold.
  const days = { RegisterType: 'GSTR-1', FromDate: `${today().slice(0, 8)}01T00:00:00`, ToDate: `${today()}T00:00:00` };
  const read = async (more: Data): Promise<Data[]> =>
    (await ask('report', { ScreenID: idOf('GSTReports'), RptDTO: { ...days, ...more } })).ReportData;
  const small = await read({ Status_Sort: 'B2C (Small) Invoices (7)' });
  expect(small.find(({ PlaceOfSupply }) => PlaceOfSupply === 'Kerala')).toMatchObject({ TaxableAmount: 0, IGST: 0 });
  expect(await read({ RegisterType: 'Mismatch / Exceptions' })).not.toContainEqual(
    expect.objectContaining({ Description: expect.stringContaining('another state') }),
  );
});

test('of several bills and batches somebody says which comes back', async () => {
  const { ProductID, code, customer } = fresh({ ProductType: 'MANUAL TRACKING' });
  const bought = await type('Purchase', 201, { goods: [[ProductID, 3, { Rate: 50 }]] });
  const names = ['A', 'B', 'C'].map((letter) => `${letter} of ${code}`);
  const batches = (rows: Data[]) =>
    names.map((BatchName) => ({
      BillingID: rows[0].BillingID,
      ProductID,
      BatchID: store.find('Batch', BatchName)?.BatchID,
      BatchName,
      Qty: 1,
      QueryWarehouseID: 1,
    }));
  expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON: batches(bought.BDList) })).Message).toBe('');
  const sold = await type('GST Invoice', customer, { goods: [[ProductID, 3, { Rate: 100 }]] });
  expect((await ask('SaveVoucher', { ...sold, BatchInwardJSON: batches(sold.BDList) })).Message).toBe('');

  const dead = (lines: Data[]) => lines.filter(({ BatchName }) => BatchName === names[1]);
  const back = await scanBack(customer, code, (lines) => dead(lines).map((line) => ({ ...line, ImportQty: 1 })));
  expect([back.lines.length, back.rows[0].BatchName]).toEqual([3, names[1]]);
  expect((await payBack(back)).Message).toBe('');
  const lying = () =>
    database
      .prepare('SELECT BatchID FROM lying WHERE ProductID = ? AND Qty > 0')
      .all(ProductID)
      .map(({ BatchID }) => store.get('Batch', BatchID)!.BatchName);
  expect(lying()).toEqual([names[1]]);

  // At the desk the next one goes back in the same way.
  const { VVDTO } = await type('Sales Return', customer, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: Number(line.BatchName === names[2]) }));
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  taken.VVDTO.TDTO.Amount = Math.round(sum(taken.BDCombo, 'NetAmount'));
  const body = { VVDTO: taken.VVDTO, BDList: taken.BDCombo, BatchInwardJSON: taken.BatchCombo };
  expect([ReportData.length, (await ask('SaveVoucher', body)).Message]).toEqual([2, '']);
  expect(lying().sort()).toEqual([names[1], names[2]]);
});

test('a single piece finds its bill behind hundreds of later ones', async () => {
  const { ProductID, code } = fresh({ ProductType: 'MANUAL TRACKING' });
  const [first, later] = ['first', 'later'].map((name) => `${name} of ${code}`);
  /** Trades one piece of the first batch, or so many of the later ones in a row each. */
  const trade = async (series: string, party: number, BatchName: string, rows: number) => {
    const typed = await type(series, party, {
      goods: Array.from({ length: rows }, () => [ProductID, 1, { Rate: 50 }]),
    });
    const BatchInwardJSON = typed.BDList.map(({ BillingID }: Data) => ({
      BillingID,
      ProductID,
      BatchID: store.find('Batch', BatchName)?.BatchID,
      BatchName,
      Qty: 1,
      QueryWarehouseID: 1,
    }));
    expect((await ask('SaveVoucher', { ...typed, BatchInwardJSON })).Message).toBe('');
    return one('SELECT max(VouID) FROM vouchers');
  };
  await trade('Purchase', 201, first, 1);
  await trade('Purchase', 201, later, 201);
  const sold = await trade('GST Invoice', 1, first, 1);
  await trade('GST Invoice', 1, later, 201);
  const back = await scanBack(0, first);
  expect([back.problem, back.told, back.rows]).toMatchObject(['', '', [{ Qty: -1, RefBillingID: lineOf(sold) }]]);
});

test('what was never paid lowers the debt, and no money leaves the till', async () => {
  const { ProductID, code, customer } = fresh({ GSTClassID: 4 });
  const sold = await save('GST Invoice', customer, { goods: [[ProductID, 2, { Rate: 99.9 }]] });
  const till = () => one('SELECT round(sum(Debit - Credit), 2) FROM postings WHERE AccountID = 1');
  const open = () => one(`SELECT round(sum(Debit - Credit), 2) FROM bills WHERE RefVouID = ${sold}`);
  const [before, debt] = [till(), open()];
  expect((await payBack(await scanBack(customer, code))).Message).toBe('');
  expect([till() - before, debt - open()]).toEqual([0, 118]);
  expect((await payBack(await scanBack(customer, code))).Message).toBe('');
  expect([till() - before, open(), owed(customer)]).toEqual([0, 0, 0]);
});

test('a stranger gets what a stranger has paid, and the price of today for what was never sold', async () => {
  const { ProductID, code } = fresh({ Decimals: 0 });
  const unknown = await scanBack(0, code);
  expect([unknown.rows[0].RefBillingID ?? 0, unknown.told]).toEqual([0, expect.stringMatching(/price of today/)]);
  await save('Counter Sale', 0, { goods: [[ProductID, 1, { Rate: 100 }]] });
  await save('Counter Sale', 0, { goods: [[ProductID, 1, { Rate: 20 }]] });
  const back = await scanBack(0, code, (lines) => [{ ...lines.find(({ Rate }) => Rate === 100)!, ImportQty: 1 }]);
  expect([back.lines.length, back.rows[0].Rate]).toEqual([2, 100]);
  const half = { VVDTO: back.state, ListOfRData: [{ ...back.lines[0], ImportQty: 0.5 }], BDJSON: [] };
  expect((await ask('PendingItemsValidateAndProceed', half)).Message).toMatch(/in whole numbers/);
  expect((await payBack(unknown)).Message).toMatch(/stands on Sale/);

  // What left with a note has been paid by nobody.
  const noted = fresh();
  await save('Delivery Note', noted.customer, { goods: [[noted.ProductID, 1]] });
  expect((await scanBack(noted.customer, noted.code)).problem).toMatch(/left with the delivery note/);
});

test('of pieces that strangers have bought alike, that of the chosen seller comes back', async () => {
  const { ProductID, code } = fresh();
  const sellers = store.list('User').filter(({ IsSalesPerson }) => IsSalesPerson);
  const sold: number[] = [];
  for (const { UserID: SalesPersonUserID } of sellers)
    sold.push(await save('Counter Sale', 0, { header: { SalesPersonUserID }, goods: [[ProductID, 1]] }));
  expect(sold.length).toBeGreaterThan(1);
  const { VVDTO } = await type('Counter Sale', 0, { header: { SalesPersonUserID: sellers[0].UserID } });
  const asked = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: code };
  const { BDCombo } = await ask('POSSelectProduct', { VVDTO: asked, BDListJSON: [], BatchInwardJSON: [] });
  expect(BDCombo).toMatchObject([{ RefBillingID: lineOf(sold[0]), SalesPersonUserID: sellers[0].UserID }]);
});

test.each([
  ['GST Invoice', 'Sales Return'],
  ['Purchase', 'Purchase Return'],
])('a %s of which something went back keeps its price, and sells more at it', async (series, back) => {
  const { ProductID, customer } = fresh();
  const sold = await save(series, customer, { goods: [[ProductID, 3, { Rate: 100 }]] });
  await save(back, customer, { goods: [[ProductID, 1]] });
  const change = async (typed: Data) => {
    const { VVDTO, BDList } = await open(sold);
    const row = { ...BDList[0], ...typed };
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [row], VVDTO });
    VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
    return (await ask('SaveVoucher', { VVDTO, BDList: [{ ...row, ...BDDTO }] })).Message;
  };
  expect(await change({ Rate: 10 })).toMatch(/went back at the price/);
  expect(await change({ DiscountRate: 90, DiscountBy: 'DiscountRate' })).toMatch(/went back at the price/);
  expect(await change({ Qty: 7 })).toBe('');
});

test('of the telephones that were delivered somebody says which he bills', async () => {
  const { ProductID, customer } = fresh({ ProductType: 'IMEI TRACKING' });
  const phones = ['350000000000001', '350000000000002', '350000000000003'];
  const move = async (series: string, party: number): Promise<number> => {
    const typed = await type(series, party, { goods: [[ProductID, 3, { Rate: 100 }]] });
    const BatchInwardJSON = phones.map((BatchName) => ({
      ...{ BillingID: typed.BDList[0].BillingID, ProductID, BatchName, Qty: 1, QueryWarehouseID: 1 },
      BatchID: store.find('Batch', BatchName)?.BatchID,
    }));
    const { Message, Transaction } = await ask('SaveVoucher', { ...typed, BatchInwardJSON });
    expect(Message).toBe('');
    return Transaction.VouID;
  };
  await move('Purchase', 201);
  const note = await move('Delivery Note', customer);
  expect((await bill(await goOn(note, 'GST Invoice'), 1)).Message).toMatch(/^Which "Kettle/);

  const { VVDTO } = await type('GST Invoice', customer, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: Number(line.BatchName === phones[1]) }));
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  taken.VVDTO.TDTO.Amount = Math.round(sum(taken.BDCombo, 'NetAmount'));
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: taken.VVDTO, BDList: taken.BDCombo });
  expect(Message).toBe('');
  const { BatchName } = (await open(Transaction.VouID)).BDList[0];
  expect(BatchName).toBe(phones[1]);
});

test('the copy of a return takes back what is still out', async () => {
  const { ProductID, customer } = fresh();
  const sold = await save('GST Invoice', customer, { goods: [[ProductID, 3, { Rate: 100 }]] });
  const VouID = await save('Sales Return', customer, { goods: [[ProductID, 2]] });
  const { VVDTO } = await type('Sales Return', customer, {});
  const copying = { ...VVDTO, ImportMode: true, CopyMode: true, TDTO: { VouID } };
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: copying });
  expect(VMDTO.BDList).toMatchObject([{ Qty: 1, RefBillingID: lineOf(sold) }]);
});

test('of a customer with thousands of lines the latest are listed, and an article finds its older ones', async () => {
  const [old, daily] = [fresh(), fresh()];
  const { customer } = old;
  const first = await save('GST Invoice', customer, { goods: [[old.ProductID, 1]] });
  const last = await save('GST Invoice', customer, { goods: [[daily.ProductID, 1]] });
  const columns = database.prepare("SELECT name FROM pragma_table_info('items') WHERE name <> 'BillingID'").all();
  const names = columns.map(({ name }) => name).join();
  const lines = `WITH RECURSIVE more (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM more WHERE n < 1000)
    INSERT INTO items (BillingID, ${names}) SELECT 900000 + n, ${names} FROM items, more WHERE VouID = ${last}`;
  const listed = async () => {
    const { VVDTO } = await type('Sales Return', customer, {});
    const { ReportData, HasOlderLines } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    return { VVDTO, found: [ReportData.length, HasOlderLines, ReportData.at(-1).BillingID === lineOf(first)] };
  };
  expect((await listed()).found).toEqual([2, false, true]);
  database.exec(lines);
  const { VVDTO, found } = await listed();
  expect(found).toEqual([1000, true, false]);
  const BDJSON = JSON.stringify([{ SNo: 1, ProductID: old.ProductID }]);
  const typed = await ask('FillVoucherProductDetails', { BDJSON, VVDTO, BDListJSON: '[]' });
  expect(typed.VVDTO.SoldLines).toMatchObject([{ BillingID: lineOf(first) }]);
});

test('what was sold without a name comes back from its bill, also when the business has another till by now', async () => {
  const { ProductID, code } = fresh({ GSTClassID: 4 });
  const sold = await save('Counter Sale', 0, { goods: [[ProductID, 2, { Rate: 50, IsRateTyped: true }]] });
  const settings = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', settings));
  const { AccountID: CashAccountID } = store.put('Account', {
    ...store.get('Account', 1),
    AccountID: 0,
    AccountName: 'Drawer',
  });
  store.put('Setting', { ...settings, Ledgers: { ...settings.Ledgers, CashAccountID } });
  for (let piece = 0; piece < 2; piece++) {
    const back = await scanBack(0, code);
    expect(back.rows).toMatchObject([{ RefBillingID: lineOf(sold), Rate: 50 }]);
    expect((await payBack(back)).Message).toBe('');
  }
  expect(owed(CashAccountID)).toBe(-118);
  expect((await scanBack(0, code)).told).toMatch(/sold without a name have come back/);
});
