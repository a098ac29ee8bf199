import { afterAll, expect, test, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { openBranch } from '../../testing/branches.ts';
import type { Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';
import { stockWorth, worthOn } from './worth.ts';

// The shop buys, its branch in Kerala sells. Between them goods travel with invoices, at prices that nobody has earned.

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-04-02T12:00:00+05:30') });
const reader = await startReader();
const { article, ask, database, dated, open, run, save, stock, stop, store } = reader;
afterAll(stop);
const { asSupplier, bill, enter, rowOf, sendBack, takeBack, there } = openBranch(reader);

const on = (day: string) => ({ header: { VouDate: `2026-12-${day}T06:30:00.000Z` } });
const at = (Rate: number, more: Data = {}) => ({ Rate, IsRateTyped: true, ...more });
/** 110 bulbs that cost 100 each. */
const bulbs = () => article([['Purchase', 201, '2026-12-01', 110]]);
const worthNow = () => stockWorth(database, 1, ['2027-04-02'])[0];
const profit = async (year = 2026) => {
  const rows = await run('ProfitLoss', { FromDate: `${year}-04-01`, ToDate: `${year + 1}-03-31` });
  return rows.find((row) => row.DebitDescription === 'Gross Profit')!.Debit as number;
};

test('goods billed to the own branch are worth what they cost, whatever the invoice says, and nobody earns by it', async () => {
  const bulb = await bulbs();
  const before = [worthNow(), await profit()];
  const now = async () => [worthNow(), await profit()];
  const invoice = await bill({ ...on('10'), goods: [[bulb, 110, at(150)]] });
  const bought = await enter(invoice, { ...on('10'), goods: [[bulb, 110, at(150)]] });
  expect(await now()).toEqual(before);
  // Both returns tell of it as of any other sale.
  const told = database.prepare('SELECT GSTTrade, Amount FROM vouchers WHERE VouID IN (?, ?)').all(invoice, bought);
  expect(told).toEqual([
    { GSTTrade: 'Sale', Amount: 19470 },
    { GSTTrade: 'Purchase', Amount: 19470 },
  ]);
  const [{ Profit, CostValue }] = await run('StockAndSales', {
    FromDate: '2026-04-01',
    ToDate: '2027-03-31',
    ProductIDs: `${bulb}`,
    LocationIDs: '1',
  });
  expect([Profit, CostValue]).toEqual([0, 0]);

  await sendBack({ ...on('12'), goods: [[bulb, 10, at(150, { RefBillingID: rowOf(bought) })]] });
  await takeBack({ ...on('12'), goods: [[bulb, 10, at(150, { RefBillingID: rowOf(invoice) })]] });
  expect([stock(bulb), ...(await now())]).toEqual([110, ...before]);
  await there(() => save('GST Invoice', 103, { ...on('15'), goods: [[bulb, 100, at(200)]] }));
  expect(await now()).toEqual([before[0] - 10_000, before[1] + 10_000]);
});

test('on their way goods are worth what they cost, in whatever order both papers are written, changed and deleted', async () => {
  const bulb = await bulbs();
  const december = [9, 10, 11, 12, 13].map((day) => `2026-12-${String(day).padStart(2, '0')}`);
  const days = () => worthOn(database, 1, december, [bulb]).get(bulb);
  /** What the ledger of purchases tells of a voucher, by day. */
  const spentOn = (id: number) => {
    const rows = database
      .prepare(
        'SELECT VouDate, sum(Debit - Credit) AS amount FROM postings WHERE VouID = ? AND AccountID = 3 GROUP BY 1',
      )
      .all(id);
    return Object.fromEntries(rows.map(({ VouDate, amount }) => [VouDate, amount]));
  };
  const invoice = await bill({ ...on('10'), goods: [[bulb, 110, at(150)]] });
  expect(days()).toEqual([11_000, 0, 0, 0, 0]);
  const bought = await enter(invoice, { ...on('12'), goods: [[bulb, 110, at(150)]] });
  expect(days()).toEqual([11_000, 11_000, 11_000, 11_000, 11_000]);
  const { VVDTO, BDList, references } = await open(invoice);
  VVDTO.TDTO.VouDate = '2026-12-11T06:30:00.000Z';
  expect(spentOn(bought)).toEqual({ '2026-12-10': 16_500 });
  expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect(days()).toEqual([11_000, 11_000, 11_000, 11_000, 11_000]);
  expect(spentOn(bought)).toEqual({ '2026-12-11': 16_500 });
  await there(() => ask('DeleteVoucher', { VouID: bought }));
  expect(days()).toEqual([11_000, 11_000, 0, 0, 0]);
});

test('goods that get another batch name at the branch bring the cost of what left, also when that is corrected', async () => {
  const ProductID = await article([], { ProductType: 'MANUAL TRACKING', AliasName: 'Ply' });
  const inBatch = (BatchName: string, PurchaseRate?: number) => (row: Data) => ({
    ...{ BillingID: row.BillingID, ProductID, UnitID: row.UnitID, QueryWarehouseID: 1, Qty: row.Qty },
    ...{ BatchName, BatchID: store.find('Batch', BatchName)?.BatchID, PurchaseRate },
  });
  const write = async (series: string, party: number, rate: number, batch: string, header: Data = {}) => {
    const body = await reader.type(series, party, { goods: [[ProductID, 10, at(rate)]], header });
    const { Message, Transaction } = await ask('SaveVoucher', {
      ...body,
      BatchInwardJSON: body.BDList.map(inBatch(batch, rate)),
    });
    expect(Message).toBe('');
    return Transaction;
  };
  const before = worthNow();
  const first = await write('Purchase', 201, 100, 'Ply A');
  const { QueryVouNo: DocNo } = await write(
    'GST Invoice',
    store.find('Account', 'Our branch')!.AccountID,
    150,
    'Ply A',
  );
  await there(() => write('Purchase', asSupplier, 150, 'Ply B', { DocNo }));
  expect(worthNow() - before).toBe(1000);
  const { VVDTO, BDList } = await open(first.VouID);
  const { BDCombo } = await ask('ReCalculateAllDetails', {
    VVDTO,
    BDListJSON: JSON.stringify([{ ...BDList[0], Rate: 120 }]),
  });
  VVDTO.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  const again = { VVDTO, BDList: BDCombo, BatchInwardJSON: BDCombo.map(inBatch('Ply A', 120)) };
  expect((await ask('SaveVoucher', again)).Message).toBe('');
  expect(worthNow() - before).toBe(1200);
});

test('goods that come back from the branch are known, whether or not the return names its invoice', async () => {
  const bulb = await bulbs();
  const invoice = await bill({ ...on('10'), goods: [[bulb, 110, at(150)]] });
  const bought = await enter(invoice, { ...on('10'), goods: [[bulb, 110, at(150)]] });
  const back = (pieces: number) =>
    sendBack({ ...on('12'), goods: [[bulb, pieces, at(150, { RefBillingID: rowOf(bought) })]] });
  const sent = [await back(10), await back(4)];
  const taken = [
    await takeBack({ ...on('14'), goods: [[bulb, 10, at(150)]] }),
    await takeBack({ ...on('14'), goods: [[bulb, 4, at(150, { RefBillingID: rowOf(invoice) })]] }),
  ];
  const named = taken.map(
    (id) => database.prepare('SELECT SentVouID FROM vouchers WHERE VouID = ?').get(id)!.SentVouID,
  );
  expect(named).toEqual(sent);
});

test('a purchase finds its invoice among those that bear the same number in several years', async () => {
  const bulb = await article([['Purchase', 201, '2027-03-01', 30]]);
  const goods: Typed['goods'] = [[bulb, 10, at(150)]];
  const dated = (day: string) => ({ header: { VouDate: `${day}T06:30:00.000Z` }, goods });
  const [old, young] = [await bill(dated('2027-03-31')), await bill(dated('2027-04-01'))];
  database.prepare("UPDATE vouchers SET FullNo = 'K-1' WHERE VouID IN (?, ?)").run(old, young);
  const sentBy = (id: number) => database.prepare('SELECT SentVouID FROM vouchers WHERE VouID = ?').get(id)!.SentVouID;
  const second = await enter(young, { header: { VouDate: '2027-04-02T06:30:00.000Z' }, goods });
  const first = await enter(old, { header: { VouDate: '2027-03-31T06:30:00.000Z' }, goods });
  expect([sentBy(second), sentBy(first)]).toEqual([young, old]);
  const { VVDTO, BDList, references } = await open(young);
  VVDTO.TDTO.Remarks = 'seen';
  expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect([sentBy(second), sentBy(first)]).toEqual([young, old]);
});

test('an invoice that moves to another year, and gets its number there, stays the one that its purchase names', async () => {
  const bulb = await article([['Purchase', 201, '2027-03-01', 110]]);
  const goods: Typed['goods'] = [[bulb, 110, at(150)]];
  const invoice = await bill({ header: { VouDate: '2027-03-31T06:30:00.000Z' }, goods });
  const bought = await enter(invoice, { header: { VouDate: '2027-04-02T06:30:00.000Z' }, goods });
  const numbers = new Set<string>();
  for (const day of ['2027-04-01', '2027-03-30']) {
    const { references, ...opened } = await open(invoice);
    const moved = await dated(opened, `${day}T06:30:00.000Z`);
    expect((await ask('SaveVoucher', { ...moved, ListOfOutstandingsDTO: references })).Message).toBe('');
    const { FullNo } = database.prepare('SELECT FullNo FROM vouchers WHERE VouID = ?').get(invoice)!;
    numbers.add(String(FullNo));
    const { TDTO, BMDTO } = (await there(() => open(bought))).VVDTO;
    expect([TDTO.DocNo, BMDTO.InvoiceDate]).toEqual([FullNo, `${day}T00:00:00`]);
    expect(worthOn(database, 1, [day, '2027-04-02'], [bulb]).get(bulb)).toEqual([11_000, 11_000]);
  }
  expect(numbers.size).toBe(2);
});

test('a return that is saved again keeps the goods that it has taken back', async () => {
  const bulb = await bulbs();
  const invoice = await bill({ ...on('10'), goods: [[bulb, 110, at(150)]] });
  const bought = await enter(invoice, { ...on('10'), goods: [[bulb, 110, at(150)]] });
  const back = (day: string) => sendBack({ ...on(day), goods: [[bulb, 10, at(150, { RefBillingID: rowOf(bought) })]] });
  const first = await back('12');
  const taken = await takeBack({ ...on('14'), goods: [[bulb, 10, at(150)]] });
  await back('13');
  const { VVDTO, BDList, references } = await open(taken);
  VVDTO.TDTO.Remarks = 'seen';
  expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect(database.prepare('SELECT SentVouID FROM vouchers WHERE VouID = ?').get(taken)).toEqual({ SentVouID: first });
});

test('a year end names the goods that were sent in March, and waits until the branch has entered them', async () => {
  const bulb = await article([['Purchase', 201, '2027-03-01', 110]]);
  const earned = [await profit(), await profit(2027)];
  const year = { CompanyID: 1, LocationID: 1, YearFrom: '2026-04-01T00:00:00' };
  const invoice = await bill({ header: { VouDate: '2027-03-31T06:30:00.000Z' }, goods: [[bulb, 110, at(150)]] });
  const close = async () => {
    const { AMDTO, TradingAccountCombo } = await ask('LoadYearEndComboValues', { Company: year });
    return ask('ProceedYearEnd', { Company: year, AMDTO, BDJSON: JSON.stringify(TradingAccountCombo) });
  };
  const { Message, AsksFirst } = await close();
  expect([Message, AsksFirst]).toEqual([expect.stringMatching(/GST Invoice .* of 31-03-2027 to Our branch/), true]);
  await enter(invoice, { header: { VouDate: '2027-04-02T06:30:00.000Z' }, goods: [[bulb, 110, at(150)]] });
  expect(worthOn(database, 1, ['2027-03-31'], [bulb]).get(bulb)).toEqual([11_000]);
  // The invoice counts in March, and what was entered in April for the same goods takes nothing from the new year.
  expect([await profit(), await profit(2027)]).toEqual(earned);
  expect((await close()).Message).not.toMatch(/2027/);
});

test('the ledger and the open bills owe the shop the same on each day, whenever its invoice is entered', async () => {
  const bulb = await bulbs();
  const invoice = await bill({ ...on('10'), goods: [[bulb, 100, at(150)]] });
  const bought = await enter(invoice, { ...on('12'), goods: [[bulb, 100, at(150)]] });
  const owed = (table: string, day: string) =>
    database
      .prepare(
        `SELECT VouDate, sum(Credit - Debit) AS amount FROM ${table} WHERE VouID = ? AND AccountID = ? AND VouDate <= ? GROUP BY VouDate`,
      )
      .all(bought, asSupplier, day);
  for (const day of ['2026-12-09', '2026-12-10', '2026-12-11', '2026-12-12'])
    expect(owed('bills', day)).toEqual(owed('postings', day));
  const payable = async (ToDate: string) =>
    (await run('BillsPayable', { ToDate })).flatMap(({ VouID, Amount, AdjustedAmount, Balance }) =>
      VouID === bought ? [[Amount, AdjustedAmount, Balance].map(Math.abs)] : [],
    );
  expect([await payable('2026-12-11'), await payable('2026-12-12')]).toEqual([
    [[15_000, 0, 15_000]],
    [[17_700, 0, 17_700]],
  ]);
  const { VVDTO, BDList, references } = await open(invoice);
  VVDTO.TDTO.VouDate = '2026-12-11T06:30:00.000Z';
  expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect(owed('bills', '2026-12-31')).toEqual(owed('postings', '2026-12-31'));
  expect(owed('bills', '2026-12-31').map(({ VouDate }) => VouDate)).toEqual(['2026-12-11', '2026-12-12']);
});
