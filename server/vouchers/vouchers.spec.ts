import { afterAll, describe, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { ratesOn } from '../masters/gst.ts';
import { defaultLedgers, seriesAtID } from '../settings.ts';
import { startTestServer } from '../test-server.ts';
import { later, today, yearOf } from '../time.ts';
import { ledgers } from './ledgers.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const sessions = {
  administrator: await signIn('administrator'),
  clerk: await signIn('clerk'),
  customer: await signIn('customer'),
};
type Person = keyof typeof sessions;

const ask = (operation: string, body: Data, who: Person = 'administrator') =>
  call(operation, { ...sessions[who], Company: { CompanyID: 1, LocationID: 1 }, ...body });
const one = (sql: string): number => Number(Object.values(database.prepare(sql).get()!)[0]) + 0;

type Goods = [ProductID: number, Qty: number, more?: Data];
interface Typed {
  goods?: Goods[];
  who?: Person;
  header?: Data;
  bill?: Data;
  details?: Data;
}

/** Types a voucher as a screen does: number, party, products, quantities. Answers what would be saved. */
async function type(series: string, AccountID: number, typed: Typed): Promise<Data> {
  const { goods = [], who, header, bill, details } = typed;
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID };
  let state: Data = { ...VVDTO(), VT, TDTO: { ...TDTO, ...header }, BMDTO: { ...bill }, BMDDTO: { ...details } };
  state = await ask('GetMaximumVouNo', { VVDTO: state }, who);
  state.AMDto = { AccountID };
  if (AccountID) ({ VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' }, who));
  const BDList: Data[] = [];
  for (const [ProductID, Qty, more] of goods) {
    const row = { SNo: BDList.length + 1, ProductID };
    const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state }, who);
    const BDJSON = JSON.stringify([{ ...row, ...BDDTO, Qty, ...more }]);
    const reply = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 }, who);
    BDList.push({ ...row, ...BDDTO, Qty, ...more, ...reply.BDDTO });
  }
  const total = BDList.reduce((sum, row) => sum + row.NetAmount, 0);
  state.TDTO.Amount ||= Math.round(total);
  return { VVDTO: state, BDList };
}

async function save(series: string, AccountID: number, typed: Typed): Promise<number> {
  const reply = await ask('SaveVoucher', await type(series, AccountID, typed), typed.who);
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}

/** Opens a saved voucher for editing, as a screen holds it then. */
async function open(VouID: number): Promise<Data> {
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  const { Message, BDList } = await ask('EditVoucher', { VouID });
  expect(Message).toBe('');
  const opened = { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  return { VVDTO: opened, BDList, references: VMDTO.OutstandingList };
}

const stock = (product: number) =>
  one(`SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements WHERE ProductID = ${product}`);
const owed = (account: number) =>
  one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM postings WHERE AccountID = ${account}`);
const openBills = (account: number) =>
  one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM bills WHERE AccountID = ${account}`);

describe('whatever is saved, edited, cancelled and deleted', () => {
  const effects: Record<string, { stock: 1 | -1 | 0; owed: 1 | -1 | 0; party: number }> = {
    'GST Invoice': { stock: -1, owed: 1, party: 102 },
    'Sales Return': { stock: 1, owed: -1, party: 102 },
    Purchase: { stock: 1, owed: -1, party: 201 },
    'Purchase Return': { stock: -1, owed: 1, party: 201 },
    'Delivery Note': { stock: -1, owed: 0, party: 102 },
    'Sales Order': { stock: 0, owed: 0, party: 102 },
    Receipt: { stock: 0, owed: -1, party: 102 },
    Payment: { stock: 0, owed: 1, party: 201 },
  };
  const products = [1, 2, 3];

  test.each([1, 2, 3])('the books balance, and stock and debts are what the vouchers say: run %i', async (seed) => {
    const roll = (sides: number) => (seed = (seed * 48271) % 2147483647) % sides;
    const before = { stock: products.map(stock), owed: [102, 201].map(owed) };
    const alive = new Map<number, { series: string; product: number; quantity: number }>();
    const amountOf = (id: number) => one(`SELECT Amount FROM vouchers WHERE VouID = ${id}`);

    for (let step = 0; step < 25; step++) {
      const ids = [...alive.keys()];
      const id = ids[roll(ids.length || 1)];
      const action = id ? roll(6) : 5;
      const [product, quantity] = [products[roll(3)], 1 + roll(20)];
      if (action === 0) {
        expect(await ask('DeleteVoucher', { VouID: id })).toBe('Voucher Deleted Successfully.');
        alive.delete(id);
      } else if (action === 1) {
        expect(await ask('CancelVoucher', { VouID: id })).toBe('');
        alive.delete(id);
      } else if (action === 2 && !/Receipt|Payment/.test(alive.get(id)!.series)) {
        const { VVDTO: state, BDList } = await open(id);
        const fresh = await type(alive.get(id)!.series, state.TDTO.AccountID, { goods: [[product, quantity]] });
        const { BillingID, OldBillingID } = BDList[0];
        state.TDTO.Amount = fresh.VVDTO.TDTO.Amount;
        const row = { ...fresh.BDList[0], BillingID, OldBillingID };
        expect((await ask('SaveVoucher', { VVDTO: state, BDList: [row] })).Message).toBe('');
        alive.set(id, { ...alive.get(id)!, product, quantity });
      } else {
        const series = Object.keys(effects)[roll(8)];
        const money = series === 'Receipt' || series === 'Payment';
        const typed = money
          ? { header: { ContraID: 9, Amount: 100 + roll(9000) } }
          : { goods: [[product, quantity]] as Goods[] };
        alive.set(await save(series, effects[series].party, typed), { series, product, quantity });
      }

      const told = [...alive].map(([voucher, { series, ...line }]) => ({
        ...line,
        ...effects[series],
        amount: amountOf(voucher),
      }));
      const sum = (values: number[]) => Math.round(values.reduce((total, value) => total + value, 0) * 100) / 100;
      expect(products.map(stock)).toEqual(
        products.map((own, at) =>
          sum([
            before.stock[at],
            ...told.filter(({ product }) => product === own).map((line) => line.stock * line.quantity),
          ]),
        ),
      );
      expect([102, 201].map(owed)).toEqual(
        [102, 201].map((own, at) =>
          sum([before.owed[at], ...told.filter(({ party }) => party === own).map((line) => line.owed * line.amount)]),
        ),
      );
      // Both parties' bills are followed one by one: together they are the balance.
      expect([102, 201].map(openBills)).toEqual([102, 201].map(owed));
      expect(one('SELECT round(sum(Debit - Credit), 2) FROM postings')).toBe(0);
    }
    expect(new Set(await stockValues()).size).toBe(1);
  });

  /** What the goods are worth in each of the reports that say so. */
  async function stockValues(): Promise<number[]> {
    const run = async (screen: Screen, more: Data = {}): Promise<Data[]> => {
      const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf(screen), RptDTO: {} });
      return (await ask('report', { ScreenID: idOf(screen), RptDTO: { ...RDTO, ...more } })).ReportData;
    };
    const total = (rows: Data[], field: string) =>
      rows.reduce((sum, row) => Math.round((sum + (Number(row[field]) || 0)) * 100) / 100, 0);
    const [register, trial] = [await run('StockRegister', { ShowAmount: true }), await run('TrialBalance')];
    expect(total(trial, 'ClosingDr')).toBe(total(trial, 'ClosingCr'));
    return [
      total(await run('StockSummary', { RegisterType: 'Closing Stock Summary' }), 'ClAmount'),
      Math.round((total(register, 'InwAmount') - total(register, 'OutAmount')) * 100) / 100,
      (await run('BalanceSheet')).find((row) => row.DebitDescription === 'Closing Stock')!.Debit,
      (await run('ProfitLoss')).find((row) => row.CreditDescription === 'Closing Stock')!.Credit,
    ];
  }
});

/** A sale of four bulbs to customer 103, changed in one way or another before it is sent. */
const refused: [what: string, reason: RegExp, change: (body: Data) => unknown, who?: Person][] = [
  ['an amount that the rows do not give', /does not match/, ({ VVDTO }) => (VVDTO.TDTO.Amount += 20)],
  ['a row that was not calculated', /not calculated/, ({ BDList }) => (BDList[0].Rate *= 1.2)],
  [
    'a tax left out',
    /does not match|not calculated/,
    ({ BDList }) => Object.assign(BDList[0], { Tax1Amount: 0, NetAmount: 0 }),
  ],
  ['a date outside the books', /outside the books/, ({ VVDTO }) => (VVDTO.TDTO.VouDate = '2040-05-01T06:00:00.000Z')],
  [
    'a day that does not exist',
    /no such day/,
    ({ VVDTO }) => (VVDTO.TDTO.VouDate = `${yearOf(today())}-06-31T00:00:00`),
  ],
  [
    'goods that "went along" with a purchase',
    /A Sale cannot go on with a Purchase/,
    ({ BDList }) =>
      (BDList[0].RefBillingID = one(
        "SELECT min(BillingID) FROM items JOIN vouchers USING (VouID) WHERE VoucherType = 'Purchase'",
      )),
  ],
  ['a sales person whom nobody knows', /names a User/, ({ VVDTO }) => (VVDTO.TDTO.SalesPersonUserID = 4711)],
  ['no date', /date is missing/, ({ VVDTO }) => (VVDTO.TDTO.VouDate = '0001-01-01T00:00:00')],
  [
    'no party',
    /Account is required/,
    ({ VVDTO }) => Object.assign(VVDTO, { AMDto: {}, TDTO: { ...VVDTO.TDTO, AccountID: 0 } }),
  ],
  ['no goods', /atleast one item/, (body) => (body.BDList = [{ SNo: 1 }])],
  ['goods without a quantity', /Qty is required/, ({ BDList }) => (BDList[0].Qty = 0)],
  ['an unknown product', /product does not exist/, ({ BDList }) => (BDList[0].ProductID = 9999)],
  [
    'a bill that is paid already',
    /settled by somebody else/,
    (body) => {
      const { Amount } = body.VVDTO.TDTO;
      body.VVDTO.BMDTO.BillType = 'OTHERS';
      body.ListOfBMPDTO = [{ ModeOfPaymentID: 5, Amount }];
      body.ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: 1, Amount }];
    },
  ],
  ['a customer who sells', /Permission denied/, () => 0, 'customer'],
  ['no company', /Choose a company/, (body) => (body.Company = {})],
  [
    'goods sold at another tax rate than their own',
    /taxed at 18%/,
    ({ VVDTO, BDList: [row] }) => {
      Object.assign(row, { GSTRate: 0, Tax1Amount: 0, Tax2Amount: 0, NetAmount: row.TaxableAmount });
      VVDTO.TDTO.Amount = row.NetAmount;
    },
  ],
  [
    'a charge on an account that does not exist',
    /account of this voucher does not exist/,
    ({ VVDTO }) => (VVDTO.ExpensesCombo = [{ AccountID: 9999, AddLess: '+', Amount: 1 }]),
  ],
  [
    'a batch that was never bought',
    /Batch "X" does not exist/,
    (body) => (body.BatchInwardJSON = [{ BillingID: body.BDList[0].BillingID, ProductID: 1, BatchName: 'X', Qty: 4 }]),
  ],
  [
    'more or less than its warehouses give',
    /not divided/,
    (body) => (body.WarehouseInwardJSON = [{ BillingID: body.BDList[0].BillingID, WarehouseID: 1, Qty: 3 }]),
  ],
];

test.each(refused)('refuses %s, and stores nothing', async (_, reason, change, who) => {
  const body = await type('GST Invoice', 103, { goods: [[1, 4]] });
  change(body);
  const before = one('SELECT count(*) FROM vouchers');
  expect((await ask('SaveVoucher', body, who)).Message).toMatch(reason);
  expect(one('SELECT count(*) FROM vouchers')).toBe(before);
});

test('who may sell may not therefore cancel, delete or receive money', async () => {
  const VouID = await save('GST Invoice', 103, { goods: [[1, 1]], who: 'clerk' });
  const shown = async (who: 'clerk' | 'administrator') => {
    const { VVDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } }, who);
    return ['Print', 'New', 'Cancel', 'Delete'].filter((command) => VVDTO[`Cmd${command}Visible`]);
  };
  expect(await shown('clerk')).toEqual(['Print', 'New']);
  expect(await shown('administrator')).toEqual(['Print', 'New', 'Cancel', 'Delete']);
  const receipt = await type('Receipt', 103, { header: { ContraID: 1, Amount: 10 } });
  expect(
    await Promise.all([
      ask('CancelVoucher', { VouID }, 'clerk'),
      ask('DeleteVoucher', { VouID }, 'clerk').then((reply) => reply.Message),
      ask('SaveVoucher', receipt, 'clerk').then((reply) => reply.Message),
      ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } }, 'customer').then((reply) => reply.Message),
    ]),
  ).toEqual(['Permission denied.', 'Permission denied.', 'Permission denied.', 'This voucher does not exist.']);
});

test('without the rights to it, a clerk changes neither rates nor dates', async () => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => void store.put('Role', clerk));
  store.put('Role', { ...clerk, Special: { TradingVoucherEditingDays: 0 } });
  const sell = async (typed: Typed) =>
    (await ask('SaveVoucher', await type('GST Invoice', 103, typed), 'clerk')).Message;
  expect(await sell({ goods: [[1, 2, { Rate: 1 }]] })).toMatch(/cannot change the rate of "LED Bulb/);
  const header = { VouDate: `${yearOf(today()) - 1}-04-01T06:00:00.000Z` };
  expect(await sell({ goods: [[1, 2]], header })).toMatch(/cannot change the date/);
  expect(await sell({ goods: [[1, 2, { DiscountRate: 5 }]] })).toBe('');
});

test.each([
  [3, ''],
  [4, 'You can change vouchers of the last 3 days only.'],
])('with three editing days, what is %i days old is changed and taken back: %j', async (ago, refusal) => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => void store.put('Role', clerk));
  const Screens = [
    { ScreenID: idOf('Sales'), CanView: true, CanAdd: true, CanEdit: true, CanCancel: true, CanDelete: true },
  ];
  store.put('Role', { ...clerk, Screens, Special: { TradingVoucherEditingDays: 3 } });
  const header = { VouDate: `${later(today(), -ago)}T06:00:00.000Z` };
  const typed: Typed = { goods: [[1, 2]], header };
  const [first, second] = [await save('GST Invoice', 103, typed), await save('GST Invoice', 103, typed)];
  const said = [
    (await ask('SaveVoucher', await open(first), 'clerk')).Message,
    await ask('CancelVoucher', { VouID: first }, 'clerk'),
    await ask('DeleteVoucher', { VouID: second }, 'clerk'),
  ].map((reply) => reply.Message ?? reply);
  expect(said).toEqual(refusal ? [refusal, refusal, refusal] : ['', '', 'Voucher Deleted Successfully.']);
});

test('a printed invoice keeps its number: it is cancelled, not deleted', async () => {
  const VouID = await save('GST Invoice', 103, { goods: [[1, 1]] });
  await ask('PrintReport', { VouID, ListOfCopies: [] });
  expect((await ask('DeleteVoucher', { VouID })).Message).toMatch(/cancelled, not deleted/);
  expect(await ask('CancelVoucher', { VouID })).toBe('');
  expect((await ask('DeleteVoucher', { VouID })).Message).toMatch(/cancelled, not deleted/);
});

test("a customer's order is his own, at the rates of the business, and tells no costs", async () => {
  const body = await type('Sales Order', 103, {
    goods: [[1, 10, { Rate: 0.01, DiscountRate: 99 }]],
    who: 'customer',
    bill: { CDRate: 90 },
    details: { Taxation: 1 },
  });
  body.VVDTO.ExpensesCombo = [{ AccountID: 16, AddLess: '-', Amount: 500 }];
  const VouID = (await ask('SaveVoucher', body, 'customer')).Transaction.VouID;
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } }, 'customer');
  const product = store.get('Product', 1)!;
  expect(VMDTO.T).toMatchObject({ AccountID: 101, Amount: 849.6 });
  expect(VMDTO.BDList[0]).toMatchObject({ Qty: 10, Rate: product.SalesRate, DiscountAmount: 0 });
  expect(VMDTO.BDList[0].CostRate).toBeUndefined();
});

/** Goes on with a voucher as the next screen does, and answers the rows that it gets. */
async function goOn(VouID: number, series: string): Promise<Data> {
  const { Message } = await ask('MakeInvoice', { VouID });
  if (Message) return { Message };
  const { VVDTO: state } = await type(series, 0, {});
  const reply = await ask('FillVoucherDetails', {
    VVDTO: { ...state, ImportMode: true, TDTO: { ...state.TDTO, VouID } },
  });
  return { ...reply, BDList: reply.VMDTO?.BDList, number: state.TDTO.VouNo };
}

async function bill(source: Data, quantity: number): Promise<Data> {
  const { VVDTO: state, VMDTO, BDList, number } = source;
  const header = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID };
  const [row] = BDList;
  const { BDDTO } = await ask('CalculateAllValues', {
    BDJSON: JSON.stringify([{ ...row, Qty: quantity }]),
    VVDTO: state,
  });
  const sold = { ...row, Qty: quantity, ...BDDTO };
  return ask('SaveVoucher', {
    VVDTO: { ...state, TDTO: { ...header, Amount: Math.round(sold.NetAmount) } },
    BDList: [sold],
  });
}

test('a party brings its own sales person and transporter along', async () => {
  const { TransportID } = store.put('Transport', { TransportName: 'Own Lorry', TransportGSTNo: '33L' });
  const account = store.get('Account', 104)!;
  const Addresses = [{ ...account.Addresses[0], TransportName: 'Own Lorry' }];
  store.put('Account', { ...account, SalesPersonUserID: 2, Addresses });
  const { VVDTO: state } = await type('GST Invoice', 104, {});
  expect(state.TDTO.SalesPersonUserID).toBe(2);
  expect(state.BMDDTO).toMatchObject({ TransportID, TransportGST: '33L' });
  state.AMDto = { AccountID: 105 };
  const { VVDTO: next } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  expect(next.TDTO.SalesPersonUserID).toBe(0);
});

test.each<[what: string, details: Data, days: number]>([
  ['the credit days', { DueDays: 30 }, 30],
  ['a day that was typed', { DueDays: 30, DueDate: `${later(today(), 10)}T00:00:00` }, 10],
  ['the credit days, where an order brought its own day', { DueDays: 30, DueDate: `${today()}T00:00:00` }, 30],
])('a bill is due by %s', async (_, details, days) => {
  const VouID = await save('GST Invoice', 102, { goods: [[1, 1]], details });
  const bill = database.prepare('SELECT DueDate FROM bills WHERE VouID = ?').get(VouID);
  expect(bill).toEqual({ DueDate: later(today(), days) });
});

test('an order goes into invoices until nothing is left of it', async () => {
  const order = await save('Sales Order', 104, { goods: [[2, 10]] });
  const first = await goOn(order, 'GST Invoice');
  expect(first.BDList[0].Qty).toBe(10);
  expect((await bill(first, 4)).Message).toBe('');
  const second = await goOn(order, 'GST Invoice');
  expect(second.BDList[0].Qty).toBe(6);
  expect((await bill(second, 6)).Message).toBe('');
  expect((await goOn(order, 'GST Invoice')).Message).toMatch(/taken over already/);
  expect((await ask('DeleteVoucher', { VouID: order })).Message).toMatch(/already used in Sale/);
});

test('goods come back once, at the rate and tax at which they were sold', async () => {
  const [party, product] = [107, 4];
  const sold = await save('GST Invoice', party, {
    goods: [[product, 10, { Rate: 150, DiscountRate: 10 }]],
    bill: { CDRate: 5 },
  });
  const start = await type('Sales Return', party, {});
  const offered = async () =>
    (await ask('LoadVoucherAccountComboValues', { VVDTO: start.VVDTO, BDJSON: '[]' })).ReportData as Data[];
  const [line] = await offered();
  expect(line).toMatchObject({ ProductID: product, Pending: 10 });
  const take = async (ImportQty: number) => {
    const ListOfRData = [{ ...line, ImportQty }];
    const { BDCombo } = await ask('PendingItemsValidateAndProceed', { VVDTO: start.VVDTO, ListOfRData, BDJSON: '[]' });
    const state = await ask('GetMaximumVouNo', { VVDTO: start.VVDTO });
    state.TDTO = { ...state.TDTO, AccountID: party, Amount: Math.round(BDCombo[0].NetAmount) };
    return { VVDTO: state, BDList: BDCombo as Data[] };
  };
  // 150 less 10 % and 5 % are 128.25 a piece.
  const back = await take(4);
  expect(back.BDList[0]).toMatchObject({ Qty: 4, TaxableAmount: 513, NetAmount: 605.34 });
  expect((await ask('SaveVoucher', back)).Message).toBe('');
  expect((await offered())[0]).toMatchObject({ Pending: 6 });
  const more = await take(6);
  const row = { ...more.BDList[0], Qty: 7 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: more.VVDTO });
  more.VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
  expect((await ask('SaveVoucher', { ...more, BDList: [{ ...row, ...BDDTO }] })).Message).toMatch(/^Only 6 of/);
  expect((await ask('DeleteVoucher', { VouID: sold })).Message).toMatch(/already used in Sale Return/);
});

test('of people who open one order at once, one bills it', async () => {
  const order = await save('Sales Order', 104, { goods: [[3, 3]] });
  const [first, second] = [await goOn(order, 'GST Invoice'), await goOn(order, 'GST Invoice')];
  // More than was ordered may be sold.
  const { Message, Transaction } = await bill(first, 5);
  expect(Message).toBe('');
  expect((await bill(second, 3)).Message).toMatch(/^Nothing of .* is open any more/);
  const { VVDTO: state, BDList } = await open(Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
});

test('goods that have left with a note can only be billed', async () => {
  const note = await save('Delivery Note', 104, { goods: [[3, 7]] });
  expect(await ask('MakeInvoice', { VouID: note })).toMatchObject({ ScreenID: idOf('Sales'), IsUsed: true });
  const order = await goOn(note, 'Sales Order');
  expect((await bill(order, 7)).Message).toBe('A Sale Order cannot go on with a Sale Challan.');
});

test.each([
  ['administrator', 'GST Invoice', 5001, /^A voucher has 5,000 rows at most/],
  ['customer', 'Sales Order', 1001, /^A voucher has 1,000 rows at most/],
] as const)('the %s keeps nobody waiting with a %s of %i rows', async (who, series, length, refusal) => {
  const body = await type(series, 102, { goods: [[3, 1]] });
  const BDList = Array.from({ length }, () => body.BDList[0]);
  expect((await ask('SaveVoucher', { ...body, BDList }, who)).Message).toMatch(refusal);
  expect((await ask('ReCalculateAllDetails', { ...body, BDListJSON: BDList }, who)).Message).toMatch(refusal);
});

test('a cancelled invoice can be copied, with what came free', async () => {
  const cancelled = await save('GST Invoice', 102, { goods: [[3, 4, { Free: 1 }]] });
  expect(await ask('CancelVoucher', { VouID: cancelled, CancelledRemarks: 'Wrong party' })).toBe('');
  const { VVDTO: state } = await type('GST Invoice', 102, {});
  const asked = { ...state, ImportMode: true, CopyMode: true, TDTO: { VouID: cancelled } };
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: asked });
  expect(VMDTO.BDList).toMatchObject([{ ProductID: 3, Qty: 4, Free: 1, RefBillingID: 0 }]);
  expect(VMDTO.T).toMatchObject({ IsCancelled: false });
  expect(VMDTO.T).not.toHaveProperty('CancelledRemarks');
});

test('charges on a sale bear the tax of its goods', async () => {
  const body = await type('GST Invoice', 103, { goods: [[1, 10, { Rate: 100 }]] });
  const [charge] = body.VVDTO.ExpensesCombo;
  Object.assign(charge, { AddLess: '+', Amount: 100 });
  body.VVDTO.TDTO.Amount = 1280;
  expect((await ask('SaveVoucher', body)).Message).toMatch(/charges are not shared/);
  const row = { ...body.BDList[0], ExpenseAmount: 100 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: body.VVDTO });
  expect(BDDTO).toMatchObject({ TaxableAmount: 1000, Tax1Amount: 99, Tax2Amount: 99 });
  body.VVDTO.TDTO.Amount = 1298;
  const saved = await ask('SaveVoucher', { ...body, BDList: [{ ...row, ...BDDTO }] });
  expect(saved.Message).toBe('');
  const { VouID } = saved.Transaction;
  expect(one(`SELECT TaxableValue FROM items WHERE VouID = ${VouID}`)).toBe(1100);

  const shares = (rows: Data[]) => rows.map(({ ExpenseAmount }) => ExpenseAmount);
  const copying = { ...body.VVDTO, ImportMode: true, CopyMode: true, TDTO: { VouID } };
  const copy = await ask('FillVoucherDetails', { VVDTO: copying });
  expect(shares(copy.VMDTO.BDList)).toEqual([100]);
  // One more row bears its part at once, and goods that come back bring none along.
  const rows = [row, { ...row, BillingID: 0, Qty: 30 }];
  const joined = await ask('ReCalculateAllDetails', { VVDTO: copy.VVDTO, BDListJSON: JSON.stringify(rows) });
  expect(shares(joined.BDCombo)).toEqual([25, 75]);
  const { VVDTO: state } = await type('Sales Return', 103, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const ListOfRData = [{ ...ReportData.find((line: Data) => line.BillingID), ImportQty: 1 }];
  const back = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
  expect(shares(back.BDCombo)).toEqual([0]);
});

test('freight that goes to the ledgers of bought goods bears no tax with them', async () => {
  const settings = store.get('Setting', 1)!;
  const { VoucherTypeID } = store.find('VoucherType', 'Purchase')!;
  const own = store.get('VoucherSettings', VoucherTypeID);
  onTestFinished(() => {
    store.put('Setting', settings);
    if (own) store.put('VoucherSettings', own);
    else store.remove('VoucherSettings', VoucherTypeID);
  });
  const Company = { ...settings.Company, EnableMultipleTrading: true, PostPurchaseExpensesToTradingAccount: true };
  store.put('Setting', { ...settings, Company });
  store.put('VoucherSettings', { ...own, VoucherTypeID, EnableTaxOnExpenses: true });
  const body = await type('Purchase', 201, { goods: [[1, 10, { Rate: 100 }]] });
  Object.assign(body.VVDTO.ExpensesCombo[0], { AddLess: '+', Amount: 100 });
  body.VVDTO.TDTO.Amount = 1280;
  expect((await ask('SaveVoucher', body)).Message).toBe('');
});

test('a row in boxes costs and moves what the boxes hold', async () => {
  const unit = (name: string) =>
    (store.find('UnitName', name) ?? store.put('UnitName', { ComboName: name, PrintName: name })).ComboID;
  const [piece, box, carton] = ['PCS', 'BOX', 'CARTON'].map(unit);
  const PMDTO = { ...store.get('Product', 1), ProductID: 0, AliasName: '', ProductName: 'Cable Tie', UnitID: piece };
  const rates = { PurchaseRate: 1, CostRate: 1, SalesRate: 2, MRP: 3 };
  const PUJSON = JSON.stringify([
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1, ...rates },
    { UnitID: carton, ParentUnitID: box, Unit: 10 },
    { UnitID: box, ParentUnitID: piece, Unit: 100, SalesRate: 180 },
  ]);
  const PULJSON = JSON.stringify([{ LocationID: 1, ProductUnitID: 1, ...rates }]);
  expect(await ask('SaveProduct', { PMDTO, PUJSON, PULJSON, PDJSON: '[]' })).toMatchObject({ Message: '' });
  const { ProductID } = store.find('Product', 'Cable Tie')!;

  const { VVDTO: state, BDList } = await type('GST Invoice', 103, { goods: [[ProductID, 2]] });
  const choose = async (UnitID: number) => {
    const BDJSON = JSON.stringify([{ ...BDList[0], UnitID }]);
    return ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: state.ColUnitID });
  };
  expect(BDList[0].Units.map((row: Data) => row.ComboName)).toEqual(['PCS', 'CARTON', 'BOX']);
  expect((await choose(carton)).BDDTO).toMatchObject({ Rate: 2000, Amount: 4000, Conversion: 1000 });
  expect((await choose(unit('COIL'))).Message).toBe('COIL is no unit of "Cable Tie".');
  const { BDDTO } = await choose(box);
  expect(BDDTO).toMatchObject({ Rate: 180, Amount: 360, Conversion: 100 });

  state.TDTO.Amount = Math.round(BDDTO.NetAmount);
  const row = { ...BDList[0], UnitID: box, ...BDDTO };
  const saved = await ask('SaveVoucher', { VVDTO: state, BDList: [row] });
  expect(saved.Message).toBe('');
  expect(stock(ProductID)).toBe(-200);
  const RptDTO = { RegisterType: 'GSTR-1', Status_Sort: 'HSN Code Summary', FromDate: today(), ToDate: today() };
  const counted = async () =>
    (await ask('report', { ScreenID: idOf('GSTReports'), RptDTO })).ReportData.find(
      (goods: Data) => goods.HSNCode === row.HSNCode && goods.UnitName === 'PCS',
    ).Qty;
  const before = await counted();
  await ask('DeleteVoucher', { VouID: saved.Transaction.VouID });
  expect(before - ((await counted().catch(() => 0)) as number)).toBe(200);
});

test('the home page counts what is still to come of an order', async () => {
  const pending = async () => (await ask('GetDashboardCardSummary', {})).PendingSOrder;
  const before = await pending();
  const order = await save('Sales Order', 102, { goods: [[2, 4]] });
  const whole = (await pending()) - before;
  expect((await bill(await goOn(order, 'GST Invoice'), 3)).Message).toBe('');
  expect((await pending()) - before).toBeCloseTo(whole / 4, 2);
});

test('a cash sale stands against sales and cash in the ledger of its party', async () => {
  const id = await save('GST Invoice', 102, { goods: [[1, 5]], bill: { BillType: 'CASH' } });
  const sides = database
    .prepare('SELECT ContraID FROM postings WHERE VouID = ? AND AccountID = 102 ORDER BY Credit')
    .all(id);
  expect(sides.map(({ ContraID }) => ContraID)).toEqual([ledgers.sales, defaultLedgers(store).Cash]);
});

test('the head of a voucher says who wrote it, or that it is cancelled', async () => {
  const [valid, cancelled] = [
    await save('GST Invoice', 102, { goods: [[1, 1]] }),
    await save('GST Invoice', 102, { goods: [[1, 1]] }),
  ];
  await ask('CancelVoucher', { VouID: cancelled });
  const fill = (VouID: number, before: Data) => ask('FillVoucherDetails', { VVDTO: { ...before, TDTO: { VouID } } });
  const { VVDTO: state } = await fill(cancelled, VVDTO());
  expect(state.HText).toBe('Cancelled');
  expect((await fill(valid, state)).VVDTO.HText).toMatch(/^Entered by Meenakshi on \d\d-\d\d-\d{4} \d\d:\d\d [AP]M$/);
});

test('goods of a challan leave once, and are billed once', async () => {
  const before = stock(3);
  const challan = await save('Delivery Note', 104, { goods: [[3, 10]] });
  const [mine, theirs] = [await goOn(challan, 'GST Invoice'), await goOn(challan, 'GST Invoice')];
  expect((await bill(mine, 8)).Message).toBe('');
  expect((await bill({ ...theirs, number: theirs.number + 1 }, 8)).Message).toMatch(/^Only 2 of/);
  expect(stock(3)).toBe(before - 10);
  // The challan can be changed, but not below what was billed.
  const { VVDTO: state, BDList } = await open(challan);
  const less = { ...BDList[0], Qty: 7 };
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: [less] })).Message).toMatch(/^8 of .* already imported/);
});

test('goods that came by a stock inward are billed by a purchase, where the business works so', async () => {
  const settings = store.get('Setting', 1)!;
  const before = stock(3);
  const inward = async () =>
    one(`SELECT BillingID FROM items WHERE VouID = ${await save('Stock Inward', 201, { goods: [[3, 10]] })}`);
  const owned = await inward();
  store.put('Setting', { ...settings, Company: { ...settings.Company, LinkStockInwardWithPurchase: true } });
  const linked = await inward();
  const state = { ...(await type('Purchase', 201, {})).VVDTO, AMDto: { AccountID: 201 } };
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const lines: Data[] = ReportData.filter(({ BillingID }: Data) => [owned, linked].includes(BillingID));
  expect(lines).toMatchObject([{ BillingID: linked, Pending: 10 }]);
  const asked = { VVDTO: state, ListOfRData: [{ ...lines[0], ImportQty: 10 }], BDJSON: '[]' };
  const { BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
  state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  const bill = (row: Data) => ask('SaveVoucher', { VVDTO: state, BDList: [{ ...BDCombo[0], ...row }] });
  expect((await bill({ RefBillingID: owned })).Message).toMatch(/cannot go on with a Stock Inward/);
  const { Message, Transaction } = await bill({});
  expect(Message).toBe('');
  expect(stock(3)).toBe(before + 20);
  expect(one(`SELECT sum(Owned) FROM movements WHERE VouID = ${Transaction.VouID}`)).toBe(10);
  store.put('Setting', settings);
});

test.each([
  ['Delivery Note', 'Delivery Return', 'GST Invoice', 104, -1],
  ['Receipt Note', 'Receipt Note Return', 'Purchase', 201, 1],
])('what came back from a %s is not billed', async (note, back, invoice, party, sign) => {
  const before = stock(3);
  const id = await save(note, party, { goods: [[3, 4]] });
  const open = async (series: string) => {
    const state = { ...(await type(series, party, {})).VVDTO, AMDto: { AccountID: party } };
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
    const [line] = ReportData.filter(
      (row: Data) => row.BillingID === one(`SELECT BillingID FROM items WHERE VouID = ${id}`),
    );
    return { state, line };
  };
  const take = async (series: string, ImportQty: number) => {
    const { state, line } = await open(series);
    const asked = { VVDTO: state, ListOfRData: [{ ...line, ImportQty }], BDJSON: '[]' };
    const { BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
    state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
    return (await ask('SaveVoucher', { VVDTO: state, BDList: BDCombo })).Message;
  };
  expect(await take(back, 1)).toBe('');
  expect([stock(3) - before, (await open(invoice)).line.Pending]).toEqual([3 * sign, 3]);
  expect(await take(invoice, 3)).toBe('');
  expect([stock(3) - before, (await open(invoice)).line]).toEqual([3 * sign, undefined]);
  expect(one(`SELECT sum(Owned) FROM movements WHERE VouID = (SELECT max(VouID) FROM vouchers)`)).toBe(3 * sign);
});

test('money stays with the customer when the bill that it paid is deleted', async () => {
  const VouID = await save('GST Invoice', 105, { goods: [[1, 10]] });
  const AVDTO = { AccountID: 105, TxtAmountEditValue: -300, VType: 'Receipt', LedgerSNo: '1' };
  const { OutstandingCombo, AVDTO: state } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  const rows = OutstandingCombo.map((row: Data) => ({ ...row, AdjustedAmount: row.RefID === VouID ? 300 : 0 }));
  const chosen = await ask('SaveAdjustmentDetails', { AVDTO: state, OutstandingListJSON: JSON.stringify(rows) });
  const receipt = await type('Receipt', 105, { header: { ContraID: 1, Amount: 300 } });
  const saved = await ask('SaveVoucher', { ...receipt, ListOfOutstandingsDTO: chosen.OutstandingCombo });
  expect(saved.Message).toBe('');
  const pending = one(`SELECT round(sum(Debit - Credit), 2) FROM bills WHERE RefVouID = ${VouID}`);
  expect(pending).toBe(one(`SELECT Amount FROM vouchers WHERE VouID = ${VouID}`) - 300);
  await ask('DeleteVoucher', { VouID });
  const { VVDTO: opened, references } = await open(saved.Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: opened, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect(openBills(105)).toBe(owed(105));
  expect(one('SELECT count(*) FROM bills WHERE RefVouID NOT IN (SELECT VouID FROM vouchers)')).toBe(0);
});

test('goods that are exchanged stand to the credit of their customer, and nothing is paid out', async () => {
  const settings = store.get('Setting', 1)!;
  const { AccountID } = store.put('Account', { AccountName: 'Exchange', GroupID: 25 });
  const returned = async (party: number) => {
    const [owes, till] = [owed(party), owed(1)];
    await save('Sales Return', party, { goods: [[1, 1]], bill: { BillType: 'CASH' } });
    return [owed(party) < owes, owed(1) < till];
  };
  const set = (Company: Data) =>
    store.put('Setting', { ...settings, Company: { ...settings.Company, ExchangeAccountID: AccountID, ...Company } });
  set({});
  expect([await returned(103), await returned(AccountID)]).toEqual([
    [false, true],
    [true, false],
  ]);
  set({ MaintainSalesReturnWithExchangeAccount: true });
  expect(await returned(103)).toEqual([true, false]);
  store.put('Setting', settings);
});

test('a bill that is no longer paid in parts is owed whole', async () => {
  const pay = (Amount: number) => ({ ListOfBMPDTO: [{ ModeOfPaymentID: 3, AccountID: 9, Amount }] });
  const before = owed(103);
  const body = await type('GST Invoice', 103, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  expect((await ask('SaveVoucher', { ...body, ...pay(1) })).Message).toMatch(/add up/);
  const { Transaction } = await ask('SaveVoucher', { ...body, ...pay(850) });
  expect(owed(103)).toBe(before);
  const { VVDTO: state, BDList } = await open(Transaction.VouID);
  state.BMDTO.BillType = 'CREDIT';
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ...pay(850) })).Message).toBe('');
  expect(owed(103)).toBe(before + 850);

  // Unless every bill says how it was paid.
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, ShowProductGroupTaxSummaryInDayGlance: true } });
  const again = await open(Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: again.VVDTO, BDList: again.BDList, ...pay(850) })).Message).toBe('');
  expect(owed(103)).toBe(before);
  store.put('Setting', settings);
});

test('credit notes pay what they are worth, and are free again when the bill is owed whole', async () => {
  const [party, notes] = [109, 5];
  const note = await save('Sales Return', party, { goods: [[1, 2]] });
  const unused = () => one(`SELECT round(sum(Credit - Debit), 2) FROM bills WHERE RefVouID = ${note}`);
  const worth = unused();
  const body = await type('GST Invoice', party, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  const { Amount } = body.VVDTO.TDTO;
  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: note, Amount: worth }];
  const pay = (byNotes: number) => ({
    ListOfOutstandingsDTO,
    ListOfBMPDTO: [
      { ModeOfPaymentID: notes, Amount: byNotes },
      ...(byNotes < Amount ? [{ ModeOfPaymentID: 1, Amount: Amount - byNotes }] : []),
    ],
  });
  expect((await ask('SaveVoucher', { ...body, ...pay(Amount) })).Message).toMatch(
    /^The chosen credit notes pay 170.00/,
  );
  const saved = await ask('SaveVoucher', { ...body, ...pay(worth) });
  expect([saved.Message, unused()]).toEqual(['', 0]);
  const { VVDTO: state, BDList } = await open(saved.Transaction.VouID);
  state.BMDTO.BillType = 'CREDIT';
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ...pay(worth) })).Message).toBe('');
  expect([unused(), openBills(party)]).toEqual([worth, owed(party)]);
});

test('who opened a voucher before somebody else changed it does not undo that', async () => {
  const VouID = await save('GST Invoice', 103, { goods: [[1, 2]] });
  const [mine, theirs] = [await open(VouID), await open(VouID)];
  expect((await ask('SaveVoucher', mine)).Message).toBe('');
  expect((await ask('SaveVoucher', theirs)).Message).toMatch(/changed this voucher in the meantime/);
});

test('a journal settles the bills of the parties that it names', async () => {
  const [Debit, Credit] = [250, 250];
  const bill = await save('GST Invoice', 105, { goods: [[1, 10]] });
  const LedgerList = [
    { SNo: 1, DrCr: 'Dr', AccountID: 201, Debit },
    { SNo: 2, DrCr: 'Cr', AccountID: 105, Credit },
  ];
  const ListOfOutstandingsDTO = [{ RefType: 'AR', LedgerSNo: '2', RefVouID: bill, Amount: -250 }];
  const journal = { ...(await type('Journal', 0, { header: { Amount: 250 } })), LedgerList, ListOfOutstandingsDTO };
  expect((await ask('SaveVoucher', journal)).Message).toBe('');
  const left = one(`SELECT sum(Debit - Credit) FROM bills WHERE RefVouID = ${bill}`);
  expect(left).toBe(one(`SELECT Amount FROM vouchers WHERE VouID = ${bill}`) - 250);
  expect([105, 201].map(openBills)).toEqual([105, 201].map(owed));
});

test('cess is charged, posted and told in the returns once a class names it', async () => {
  const rate = ratesOn(store).get(store.get('Product', 56)!.GSTClassID)!;
  store.put('GSTRate', { ...rate, Tax3Rate: 12 });
  const VouID = await save('GST Invoice', 103, { goods: [[56, 1, { BatchID: 1 }]] });
  // Who may not charge it is no reason to refuse the goods.
  const supplier = store.put('Account', { AccountName: 'Village potter', GroupID: store.get('Account', 201)!.GroupID });
  await save('Purchase', supplier.AccountID, { goods: [[56, 1, { BatchID: 1 }]] });
  store.put('GSTRate', rate);
  const cess = 0.12 * store.get('Product', 56)!.SalesRate;
  expect(one(`SELECT Credit FROM postings WHERE VouID = ${VouID} AND AccountID = ${defaultLedgers(store).Cess}`)).toBe(
    cess,
  );
  const RptDTO = { RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' };
  const { ReportData } = await ask('report', { ScreenID: idOf('GSTReports'), RptDTO });
  expect(ReportData.reduce((all: number, row: Data) => all + row.Cess, 0)).toBe(cess);
});

test.each([
  ['GST Invoice', 950],
  ['Sales Return', 950],
  ['Purchase', 700],
  ['Purchase Return', 700],
])('%s: the rate of a row comes from its batch', async (series, Rate) => {
  const { VVDTO: state, BDList } = await type(series, 103, { goods: [[56, 2]] });
  const { BillingID } = BDList[0];
  const known = store.get('Batch', 1)!;
  onTestFinished(() => void store.put('Batch', known));
  const batch = { ...store.put('Batch', { ...known, SalesRate: 950 }), BillingID, Qty: 2, PurchaseRate: 700 };
  // What goes back to a supplier is worth what it cost, also where other rows keep their rate.
  const VVDTO = { ...state, DontUpdateRates: series === 'Purchase Return' };
  const body = { VVDTO, BDJSON: JSON.stringify(BDList), BatchInwardJSON: JSON.stringify([batch]) };
  expect((await ask('BatchAfterUpdateBehaviourWise', body)).BDDTO).toMatchObject({ Qty: 2, Rate, Amount: 2 * Rate });
});

test.each(['MANUAL TRACKING', 'MATERIAL', 'MATERIAL MANUAL TRACKING', 'METAL'])(
  'goods of the kind %s name their batch, and a new one is sold at the rates of its product',
  async (ProductType) => {
    const product = store.get('Product', 1)!;
    onTestFinished(() => void store.put('Product', product));
    store.put('Product', { ...product, ProductType });
    const body = await type('Purchase', 201, { goods: [[1, 2]] });
    expect((await ask('SaveVoucher', body)).Message).toMatch(/Choose the batch/);
    const typed = { ProductID: 1, BatchName: `New ${ProductType}` };
    const call = { VVDTO: body.VVDTO, BVDTO: { CurrentCol: 1, ColBatchName: 1 } };
    const named = async (batch: Data) =>
      (await ask('BatchCellValueChanged', { ...call, BatchInwardJSON: JSON.stringify([batch]) })).BatchDTO;
    const { SalesRate, MRP } = product;
    expect(await named(typed)).toMatchObject({ SalesRate, MRP });
    expect(await named({ ...typed, SalesRate: 99 })).toMatchObject({ SalesRate: 99, MRP });
  },
);

test('batches keep their names on the way to another place', async () => {
  const [BatchID, product] = [Number(store.list('Batch')[0].BatchID), 56];
  const at = (LocationID: number, WarehouseID: number) =>
    one(`SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements
         WHERE BatchID = ${BatchID} AND LocationID = ${LocationID} AND WarehouseID = ${WarehouseID}`);
  const send = async (series: string, Qty: number) => {
    const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
    const body = await type(series, 0, { goods: [[product, Qty]], bill: { LocationTransferID: 2 }, details });
    const [{ BillingID, EnableBatchPopup }] = body.BDList;
    expect(EnableBatchPopup).toBe(true);
    body.BatchInwardJSON = [{ BillingID, ProductID: product, BatchID, QueryWarehouseID: 1, Qty }];
    expect((await ask('SaveVoucher', body)).Message).toBe('');
  };
  const before = at(1, 1);
  await send('Stock Transfer', 3);
  await send('Location Outward', 2);
  expect([at(1, 1), at(1, 2), at(2, 2)]).toEqual([before - 5, 3, 2]);
  // Over there people read who has sent them.
  expect(
    one("SELECT data ->> '$.BMDTO.LocationTransferID' FROM vouchers WHERE LocationID = 2 ORDER BY VouID DESC"),
  ).toBe(1);
  // Nobody sells what somebody else has taken in the meantime.
  const body = await type('GST Invoice', 103, { goods: [[product, before]] });
  const [{ BillingID }] = body.BDList;
  body.BatchInwardJSON = [{ BillingID, ProductID: product, BatchID, QueryWarehouseID: 1, Qty: before }];
  expect((await ask('SaveVoucher', body)).Message).toMatch(`Only ${before - 5} of batch`);
});

test('a right on a screen is a right on the vouchers that it opens, and on no others', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => void store.put('Role', role));
  const rights = { CanView: true, CanAdd: true };
  const savedWith = async (screen: Screen, series: string) => {
    store.put('Role', { ...role, Screens: [{ ScreenID: idOf(screen), ...rights }] });
    const goods: Goods[] = [[1, 1]];
    return (await ask('SaveVoucher', await type(series, 103, { goods }), 'clerk')).Message;
  };
  expect(await savedWith('POS', 'Counter Sale')).toBe('');
  expect(await savedWith('POS', 'GST Invoice')).toBe('Permission denied.');
  expect(await savedWith('SalesOrder', 'Counter Sale')).toBe('Permission denied.');
  expect(await savedWith('Sales', 'Counter Sale')).toBe('');
});

test('a series of an unknown kind is refused, not taken for a sale', async () => {
  const series = store.put('VoucherType', { VoucherName: 'Gate Pass', VoucherType: 'Gate Pass' });
  onTestFinished(() => store.remove('VoucherType', series.VoucherTypeID));
  const body = await type('GST Invoice', 103, { goods: [[1, 1]] });
  Object.assign(body.VVDTO, { VT: series, TDTO: { ...body.VVDTO.TDTO, VoucherTypeID: series.VoucherTypeID } });
  expect((await ask('SaveVoucher', body)).Message).toMatch(/not known/);
});

test.each([
  ['Receipts', 'Receipt', {}, ['Receipt']],
  ['PDCReceipt', 'Receipt', { PDCMode: true }, ['PDC Receipt']],
  ['GSTOutward', 'Journal', { IsPOS: true }, ['GST Outward']],
  ['Sales', 'Sale', {}, ['GST Invoice', 'Counter Sale']],
  ['POS', 'Sale', { IsPOS: true }, ['Counter Sale']],
] as const)('%s offers its own series', async (screen, VoucherType, more, names) => {
  const { VoucherTypeCombo } = await ask('LoadVoucherComboValues', { ScreenID: idOf(screen), VoucherType, ...more });
  expect(VoucherTypeCombo.map((series: Data) => series.VoucherName)).toEqual(names);
});

test('the whole number stands in the register and on paper', async () => {
  const VoucherTypeLocationID = seriesAtID(store.find('VoucherType', 'GST Invoice')!.VoucherTypeID, 1);
  onTestFinished(() => store.remove('VoucherTypeLocation', VoucherTypeLocationID));
  const VTPrefixSuffixList = [{ ApplicableFrom: '', Prefix: 'EXP/' }];
  store.put('VoucherTypeLocation', { VoucherTypeLocationID, StartingNo: 101, Length: 5, VTPrefixSuffixList });
  const VouID = await save('GST Invoice', 103, { goods: [[1, 1]] });
  const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf('SalesRegister'), RptDTO: {} });
  const RptDTO = { ...RDTO, RegisterType: 'General Register', FromDate: today(), ToDate: today() };
  const { ReportData } = await ask('report', { ScreenID: idOf('SalesRegister'), RptDTO });
  expect(ReportData).toContainEqual(expect.objectContaining({ VouID, InvoiceNo: 'EXP/00101' }));
  expect(await ask('PrintReport', { VouID, ListOfCopies: [] })).toMatch(/-Sale-EXP-00101\.pdf$/);
});

test('an order of a customer with a forged row is in the way of nobody', async () => {
  const next = Number(database.prepare("SELECT value FROM numbers WHERE name = 'BillingID'").get()!.value) + 5;
  for (const BillingID of [next, 1]) {
    const order = await type('Sales Order', 101, { goods: [[1, 1]], who: 'customer' });
    order.BDList[0].BillingID = BillingID;
    expect((await ask('SaveVoucher', order, 'customer')).Message).toBe('');
  }
  for (let n = 0; n < 5; n++) await save('GST Invoice', 103, { goods: [[1, 1]] });
});

test('what the business has set is what vouchers do from then on', async () => {
  const settings = store.get('Setting', 1)!;
  const sale = store.find('VoucherType', 'GST Invoice')!.VoucherTypeID;
  const habits = { VoucherTypeLocationID: seriesAtID(sale, 1), DefaultBillType: 'CASH' };
  onTestFinished(() => {
    store.put('Setting', settings);
    for (const [kind, id] of [
      ['VoucherTypeLocation', habits.VoucherTypeLocationID],
      ['VoucherSettings', sale],
    ] as const)
      store.remove(kind, id);
  });
  store.put('Setting', { ...settings, Ledgers: { ...settings.Ledgers, CGSTAccountID: 16 } });
  store.put('VoucherTypeLocation', habits);
  store.put('VoucherSettings', { VoucherTypeID: sale, SalesPersonRequired: true });
  store.put('VoucherTypePrint', { PrintFormatName: 'Roll', VoucherTypeID: sale, LocationCompanyID: 1 });

  const body = await type('GST Invoice', 103, { goods: [[1, 1]] });
  body.VVDTO.TDTO.SalesPersonUserID = store.list('User').find((user) => user.IsSalesPerson)!.UserID;
  expect(body.VVDTO).toMatchObject({ VTLoc: { DefaultBillType: 'CASH' }, VSets: { SalesPersonRequired: true } });
  const { VouID } = (await ask('SaveVoucher', body)).Transaction;
  expect(one(`SELECT Credit FROM postings WHERE VouID = ${VouID} AND AccountID = 16`)).toBe(body.BDList[0].Tax1Amount);
  expect((await ask('PrintVoucher', { VouID })).VTPCombo).toMatchObject([{ PrintFormatName: 'Roll' }]);
});

const trading = Object.values(voucherKinds).filter(
  ({ rows, behaviour, name }) => rows === 'items' && behaviour && name !== 'Location Inward',
);

test.each(trading.map((kind) => [kind.series, kind] as const))('%s: saved, edited and deleted', async (name, kind) => {
  const party = kind.internal ? 0 : kind.trade === 'buys' ? 202 : 106;
  const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
  const at = () =>
    database
      .prepare(
        'SELECT LocationID, WarehouseID, sum(QtyIn - QtyOut) AS stock FROM movements WHERE ProductID = 5 GROUP BY 1, 2',
      )
      .all();
  const before = at();
  const typed: Typed = { goods: [[5, 3]], bill: { LocationTransferID: 2 }, details };
  if (name === 'Opening Stock') {
    expect((await ask('SaveVoucher', await type(name, party, typed))).Message).toMatch(/only in .* Begin Year/);
    typed.header = { VouDate: store.get('Company', 1)!.FirstYear + '-04-01T06:00:00.000Z' };
  }
  const VouID = await save(name, party, typed);
  const { VVDTO: state, BDList } = await open(VouID);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
  const moved =
    at().reduce((sum, row) => sum + Number(row.stock), 0) - before.reduce((sum, row) => sum + Number(row.stock), 0);
  const stays = name === 'Stock Transfer' || name === 'Location Outward';
  expect(moved).toBe(kind.stock && !stays ? -3 * kind.behaviour : 0);
  expect(at().length > before.length).toBe(stays);
  expect(await ask('DeleteVoucher', { VouID })).toBe('Voucher Deleted Successfully.');
  expect(at()).toEqual(before);
});
