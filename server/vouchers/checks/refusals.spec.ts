import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today, yearOf } from '../../basics/time.ts';
import { type Goods, startClerk, type Typed } from '../../testing/clerk.ts';

const { ask, database, one, open, save, store, type, stop } = await startClerk();
afterAll(stop);

/** A sale of four bulbs to customer 103, changed in one way or another before it is sent. */
const refused: [what: string, reason: RegExp, change: (body: Data) => unknown, who?: string][] = [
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
  ['one in a row', /names a User/, ({ BDList }) => (BDList[0].SalesPersonUserID = 4711)],
  ['no date', /date is missing/, ({ VVDTO }) => (VVDTO.TDTO.VouDate = '0001-01-01T00:00:00')],
  [
    'no party',
    /Account is required/,
    ({ VVDTO }) => Object.assign(VVDTO, { AMDto: {}, TDTO: { ...VVDTO.TDTO, AccountID: 0 } }),
  ],
  [
    'a party that somebody has merged meanwhile',
    /Choose the account anew/,
    ({ VVDTO }) => Object.assign(VVDTO, { AMDto: {}, TDTO: { ...VVDTO.TDTO, AccountID: 9999 } }),
  ],
  ['no goods', /atleast one item/, (body) => (body.BDList = [{ SNo: 1 }])],
  ['goods without a quantity', /Qty is required/, ({ BDList }) => (BDList[0].Qty = 0)],
  ['an unknown product', /does not exist any more/, ({ BDList }) => (BDList[0].ProductID = 9999)],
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

const papers: [series: string, party: number, who?: 'customer'][] = [
  ['Opening Stock', 0],
  ['Stock Inward', 201],
  ['Stock Outward', 201],
  ['Stock Transfer', 0],
  ['Purchase', 201],
  ['Sales Order', 101, 'customer'],
];
test.each(papers)(
  '%s: nobody counts parts of a lamp, or means the code of an article by a figure',
  async (series, party, who) => {
    const lamp = {
      ...store.get('Product', 1),
      ProductID: 0,
      ProductName: `Lamp of ${series}`,
      AliasName: '',
      Barcode: '',
    };
    const { ProductID } = store.put('Product', { ...lamp, Decimals: 0 });
    const header = series === 'Opening Stock' && {
      VouDate: `${store.get('Company', 1)!.FirstYear}-04-01T06:00:00.000Z`,
    };
    const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
    const body = await type(series, party, { goods: [[ProductID, 2]], details, ...(header && { header }), who });
    const saving = async (change: Data) =>
      (await ask('SaveVoucher', { ...body, BDList: [{ ...body.BDList[0], ...change }] }, who)).Message;
    expect(await saving({ Qty: 1.1 })).toMatch(/is counted in whole numbers/);
    expect(await saving({ Qty: 8901234500028 })).toMatch(/^Row 1: "Lamp of .*" cannot have the quantity 8901234500028/);
    if (!who)
      expect(await saving({ Rate: 8902000000011 })).toMatch(/^Row 1: "Lamp of .*" cannot have the rate 8902000000011/);
    expect(await saving({})).toBe('');
  },
);

test.each(['Receipt', 'PDC Receipt', 'Payment'])(
  'a %s brings or takes money, whatever a request names',
  async (series) => {
    const [till, tea] = [1, store.put('Account', { AccountName: `Tea for a ${series}`, GroupID: 16 }).AccountID];
    const saved = async (ContraID: number, lists: Data = {}) => {
      const body = await type(series, 103, { header: { ContraID, Amount: 10 } });
      return (await ask('SaveVoucher', { ...body, ...lists })).Message;
    };
    expect(await saved(till)).toBe('');
    expect(await saved(tea)).toMatch(/^Choose a cash or bank account/);
    expect(await saved(till, { LedgerList: [{ SNo: 1, AccountID: tea, Amount: 10 }] })).toMatch(
      /^Choose a cash or bank/,
    );
  },
);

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
  expect(await sell({ goods: [[1, 2, { Rate: 1, IsRateTyped: true }]] })).toMatch(
    /cannot change the rate of "LED Bulb/,
  );
  const header = { VouDate: `${yearOf(today()) - 1}-04-01T06:00:00.000Z` };
  expect(await sell({ goods: [[1, 2]], header })).toMatch(/cannot change the date/);
  // A bill that was begun before midnight is still of its day.
  const ago = (days: number) => sell({ goods: [[1, 2]], header: { VouDate: later(today(), -days) } });
  expect([await ago(1), await ago(2)]).toEqual(['', 'You cannot change the date of a voucher.']);
  expect(await sell({ goods: [[1, 2, { DiscountRate: 5 }]] })).toBe('');
});

test('a clerk enters the rent of last week, which moves no goods', async () => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => void store.put('Role', clerk));
  store.put('Role', { ...clerk, Screens: [{ ScreenID: idOf('GSTInward'), CanView: true, CanAdd: true }], Special: {} });
  const header = { VouDate: later(today(), -7), GSTStatType: GSTStatTypes.ReverseCharge, ContraID: 12, DocNo: '7' };
  const { VVDTO } = await type('GST Inward', 201, { header });
  const row = { SNo: 1, TaxableAmount: 1000, ReferenceDetails: 'Rent' };
  expect((await ask('SaveVoucher', { VVDTO, BDList: [row] }, 'clerk')).Message).toBe('');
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
  expect(VMDTO.T).toMatchObject({ AccountID: 101, Amount: 850 });
  expect(VMDTO.BDList[0]).toMatchObject({ Qty: 10, Rate: product.SalesRate, DiscountAmount: 0 });
  expect(VMDTO.BDList[0].CostRate).toBeUndefined();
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

test('who opened a voucher before somebody else changed it does not undo that', async () => {
  const VouID = await save('GST Invoice', 103, { goods: [[1, 2]] });
  const [mine, theirs] = [await open(VouID), await open(VouID)];
  expect((await ask('SaveVoucher', mine)).Message).toBe('');
  expect((await ask('SaveVoucher', theirs)).Message).toMatch(/changed this voucher in the meantime/);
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

test('an order of a customer with a forged row is in the way of nobody', async () => {
  const next = Number(database.prepare("SELECT value FROM numbers WHERE name = 'BillingID'").get()!.value) + 5;
  for (const BillingID of [next, 1]) {
    const order = await type('Sales Order', 101, { goods: [[1, 1]], who: 'customer' });
    order.BDList[0].BillingID = BillingID;
    expect((await ask('SaveVoucher', order, 'customer')).Message).toBe('');
  }
  for (let n = 0; n < 5; n++) await save('GST Invoice', 103, { goods: [[1, 1]] });
});

test('an invoice whose rows can be below zero comes to no less than nothing', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  store.put('VoucherSettings', { VoucherTypeID, AllowNegativeQty: true });
  const { Message } = await ask('SaveVoucher', await type('GST Invoice', 103, { goods: [[1, -4]] }));
  expect(Message).toMatch(/less than nothing/);
  await save('GST Invoice', 103, {
    goods: [
      [1, -4],
      [2, 10],
    ],
  });
});
