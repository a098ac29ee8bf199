import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { ask, bill, goOn, open, save, store, type, stop } = await startClerk();
afterAll(stop);
const [bulb, fan, customer] = [1, store.find('Product', 'Ceiling Fan 1200 mm Ivory')!.ProductID, 103];

/** The clerk becomes a cashier, who sells at the rates of the business. */
beforeAll(() => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  const right = { CanView: true, CanAdd: true, CanEdit: true };
  const Screens = (
    ['POS', 'Sales', 'SalesOrder', 'SalesChallan', 'StockOutward', 'Customer', 'GSTOutward'] as const
  ).map(idOf);
  store.put('Role', {
    ...clerk,
    Special: { CanAllowRefundInPOS: true },
    Screens: Screens.map((ScreenID) => ({ ScreenID, ...right })),
  });
});

const charge = (body: Data, name: string, Amount: number) => {
  const line = body.VVDTO.ExpensesCombo.find(({ OtherCharges }: Data) => OtherCharges === name);
  line.Amount = Amount;
  body.VVDTO.TDTO.Amount += line.AddLess === '-' ? -Amount : Amount;
};
const change = (body: Data, row: Data) => Object.assign(body.BDList[0], row);

test.each<[what: string, forge: (body: Data) => unknown, refusal: RegExp]>([
  ['a charge below zero', (body) => charge(body, 'Freight', -60), /"Freight" cannot be below zero/],
  ['a minus line', (body) => charge(body, 'Scheme Claim', 60), /cannot take anything off a bill by "Scheme Claim"/],
  ['free pieces that the series does not have', (body) => change(body, { Free: 5 }), /have no free pieces/],
  ['free pieces below zero', (body) => change(body, { Free: -20 }), /cannot be below zero/],
  ['goods that are said to come back', (body) => change(body, { IsReturn: true }), /comes back in this row/],
  ['five rupees rounded off', ({ VVDTO }) => (VVDTO.TDTO.Amount -= 4), /"Round Off" goes to the nearest rupee/],
  ['rates that are said to hold the tax', ({ VVDTO }) => (VVDTO.BMDDTO.Taxation = 1), /rates do not hold the tax/],
  ['a special discount', ({ VVDTO }) => (VVDTO.BMDTO.SPDRate = 90), /no special discount/],
  ['a discount below zero, to hide another', (body) => change(body, { DiscountAmount: -20 }), /discount below zero/],
  [
    'cash from the till for a card that pays more',
    (body) => {
      const [card, cash] = ['Card', 'Cash'].map((name) => store.find('ModeOfPayment', name)!.ModeOfPaymentID);
      const { Amount } = body.VVDTO.TDTO;
      body.ListOfBMPDTO = [
        { ModeOfPaymentID: card, Amount: Amount + 5000 },
        { ModeOfPaymentID: cash, Amount: -5000 },
      ];
    },
    /Nobody pays and gets money back by one bill/,
  ],
  [
    'goods worth what their figures do not say',
    (body) => {
      change(body, { TaxableAmount: 1, Tax1Amount: 0, Tax2Amount: 0 });
      body.VVDTO.TDTO.Amount = 1;
    },
    /not calculated/,
  ],
  [
    'a discount that its row does not tell',
    (body) => change(body, { DiscountAmount: 0, DiscountBy: 'DiscountRate' }),
    /not calculated/,
  ],
])('a cashier gives away nothing by %s', async (_, forge, refusal) => {
  const body = await type('Counter Sale', customer, { goods: [[bulb, 4, { DiscountRate: 10 }]], who: 'clerk' });
  forge(body);
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toMatch(refusal);
});

test.each<[what: string, series: string, goods: Goods, refusal: RegExp]>([
  ['a rate below zero', 'GST Invoice', [bulb, 4, { Rate: -100 }], /rate .* cannot be below zero/],
  ['a discount that is added', 'Counter Sale', [bulb, -1, { IsReturn: true, DiscountRate: -500 }], /not .* dearer/],
  ['the same by a return', 'Sales Return', [bulb, 1, { DiscountRate: -500 }], /not .* dearer/],
])('nobody gives money away by %s', async (_, series, goods, refusal) => {
  const party = series === 'Counter Sale' ? 0 : customer;
  const body = await type(series, party, { goods: [goods], bill: { BillType: 'CASH' } });
  expect((await ask('SaveVoucher', body)).Message).toMatch(refusal);
});

test('a cashier sells no dear article at the rate of a cheap one that stood in its row or order', async () => {
  const order = await save('Sales Order', customer, { goods: [[bulb, 1]] });
  const sources = [{ RefBillingID: Number((await rowOf(order)).BillingID) }, {}];
  const bill = await save('GST Invoice', customer, { goods: [[bulb, 1]] });
  for (const source of sources) {
    const body = await type('GST Invoice', customer, {
      goods: [[fan, 1, { Rate: 72, IsRateTyped: true }]],
      who: 'clerk',
    });
    change(body, source);
    if (!source.RefBillingID) {
      const { BillingID } = await rowOf(bill);
      change(body, { BillingID, OldBillingID: BillingID });
      Object.assign(body.VVDTO.TDTO, { VouID: bill });
    }
    expect((await ask('SaveVoucher', body, 'clerk')).Message).toMatch(/cannot (change the rate|go on with)/);
  }
});

test('a special discount stays with the customer of a bill, and goes to no other', async () => {
  const bill = { SPDRate: 10 };
  for (const [party, refusal] of [
    [customer, /^$/],
    [104, /no special discount/],
  ] as const) {
    const VouID = await save('GST Invoice', party, { goods: [[bulb, 1]], bill });
    const { BillingID } = await rowOf(VouID);
    const own = { BillingID, OldBillingID: BillingID };
    const body = await type('GST Invoice', customer, { goods: [[bulb, 1, own]], bill, who: 'clerk' });
    Object.assign(body.VVDTO.TDTO, { VouID });
    expect((await ask('SaveVoucher', body, 'clerk')).Message).toMatch(refusal);
  }
});

test('an agreed rate holds for the pieces that were ordered at it, and for what is weighed beyond them', async () => {
  const product = store.get('Product', bulb)!;
  onTestFinished(() => void store.put('Product', product));
  store.put('Product', { ...product, Decimals: 3 });
  const agreed = { Rate: 10, IsRateTyped: true };
  const order = await save('Sales Order', customer, { goods: [[bulb, 2, agreed]] });
  const RefBillingID = Number((await rowOf(order)).BillingID);
  const sell = async (pieces: number, ...more: Goods[]) => {
    const goods: Goods[] = [[bulb, pieces, { ...agreed, RefBillingID }], ...more];
    return type('GST Invoice', customer, { goods, who: 'clerk' });
  };
  const refusal = /^The rate of ".*" was agreed for 2\. What goes beyond has a row of its own\.$/;
  expect((await ask('SaveVoucher', await sell(100), 'clerk')).Message).toMatch(refusal);
  expect((await ask('SaveVoucher', await sell(2, [bulb, 1, { ...agreed, RefBillingID }]), 'clerk')).Message).toMatch(
    refusal,
  );
  const { Message, Transaction } = await ask('SaveVoucher', await sell(2.4, [bulb, 98]), 'clerk');
  expect(Message).toBe('');

  // Nor does the rate of a saved row hold for what is added to it later.
  const { VVDTO: state, BDList } = await open(Transaction.VouID);
  const row = { ...BDList[0], Qty: 50 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const more = { VVDTO: state, BDList: [{ ...row, ...BDDTO }, BDList[1]] };
  expect((await ask('SaveVoucher', more, 'clerk')).Message).toMatch(/was agreed for 2/);

  // The usual price of its day does, whatever the goods cost since.
  store.put('Product', withRatesAt(store, product, 1, { SalesRate: 80 }));
  const { BDDTO: usual } = await ask('CalculateAllValues', {
    BDJSON: JSON.stringify([{ ...BDList[1], Qty: 120 }]),
    VVDTO: state,
  });
  const corrected = [BDList[0], { ...BDList[1], Qty: 120, ...usual }];
  state.TDTO.Amount = Math.round(corrected.reduce((total, { NetAmount }) => total + NetAmount, 0));
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: corrected }, 'clerk')).Message).toBe('');
});

test('a cashier takes no dear batch at the price of a cheap one', async () => {
  const { ProductID: _, AliasName: __, Units: ___, Rates: ____, ...known } = store.get('Product', bulb)!;
  const { ProductID } = store.put('Product', { ...known, ProductName: 'Lamp', ProductType: 'MANUAL TRACKING' });
  const [cheap, dear] = [100, 500].map((SalesRate): Data =>
    store.put('Batch', { BatchName: SalesRate, ProductID, SalesRate }),
  );
  for (const { BatchID, BatchName } of [cheap, dear])
    await save('Purchase', 201, { goods: [[ProductID, 10, { Rate: 50, BatchID, BatchName }]] });
  const sell = async (Rate: number) => {
    const { BatchID, BatchName } = cheap;
    const more = { Rate, IsRateTyped: true, BatchID, BatchName };
    const body = await type('Counter Sale', 0, { goods: [[ProductID, 2, more]], who: 'clerk' });
    const [{ BillingID }] = body.BDList;
    const BatchInwardJSON = [{ BillingID, ProductID, BatchID: dear.BatchID, BatchName: dear.BatchName, Qty: 2 }];
    return (await ask('SaveVoucher', { ...body, BatchInwardJSON }, 'clerk')).Message;
  };
  // Nor at that of the article, which each batch has replaced.
  const refusal = 'You cannot change the rate of "Lamp".';
  expect([await sell(100), await sell(72), await sell(500)]).toEqual([refusal, refusal, '']);

  // What a bill said of a cheap one is no price for a dear one that takes its place.
  const own = { Rate: 100, BatchID: cheap.BatchID, BatchName: cheap.BatchName };
  const VouID = await save('Counter Sale', 0, { goods: [[ProductID, 2, own]] });
  const { BillingID } = await rowOf(VouID);
  const body = await type('Counter Sale', 0, {
    goods: [[ProductID, 2, { ...own, BatchID: dear.BatchID }]],
    who: 'clerk',
  });
  change(body, { BillingID, OldBillingID: BillingID });
  Object.assign(body.VVDTO.TDTO, { VouID });
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toBe(refusal);
});

test('a cashier chooses no price list, neither for a bill nor against that of its customer', async () => {
  const before = store.get('Account', customer)!;
  onTestFinished(() => void store.put('Account', before));
  const list = async (PricelistName: string, Rate1: number) => {
    const PLMasterDTO = { PricelistName, AliasName: PricelistName, PricelistVoucherType: 'Sale' };
    const rows = [{ ApplicableOn: 'SALES RATE', Method: 'RATE', ProductID: bulb, Rate1 }];
    expect(await ask('SavePriceList', { PLMasterDTO, ListOfPLDetailsDTO: rows, ListOfDeletedIDs: [] })).toBe('');
    return store.find('PriceList', PricelistName)!.PricelistID;
  };
  const [cheap, dear] = [await list('Friends', 10), await list('Abroad', 90)];
  store.put('Account', { ...before, PricelistID: dear });
  const bill = async (PricelistID: number, Rate: number) => {
    const body = await type('GST Invoice', customer, { goods: [[bulb, 1, { Rate }]], who: 'clerk' });
    body.VVDTO.BMDDTO.PricelistID = PricelistID;
    return ask('SaveVoucher', body, 'clerk');
  };
  const refusal = expect.stringMatching(/^"LED Bulb.*" has another price now\./);
  expect([(await bill(cheap, 10)).Message, (await bill(0, 72)).Message]).toEqual([refusal, refusal]);
  const { Transaction } = await bill(cheap, 90);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: Transaction.VouID } } });
  expect([VMDTO.BMD.PricelistID, VMDTO.BDList[0].PricelistID]).toEqual([dear, dear]);
});

const rowOf = async (VouID: number): Promise<Data> => {
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } });
  return VMDTO.BDList[0];
};

test('terms of a customer are set by who may change rates, and kept by all others', async () => {
  const account = (more: Data, own: Data = {}) => ({
    ScreenID: idOf('Customer'),
    SaveAll: true,
    AMDTO: { AccountName: 'Friend', PrintName: 'Friend', GroupID: 22, AccountType: 'GENERAL', ...own },
    ADDTO: more,
  });
  const refusal = 'You cannot change the discounts, prices and credit of a customer or vendor.';
  expect((await ask('SaveAccountMaster', account({ CDRate: 95 }), 'clerk')).Message).toBe(refusal);
  const { AMDTO } = await ask('SaveAccountMaster', account({ CDRate: 5 }));
  expect((await ask('SaveAccountMaster', account({ CDRate: 5, PANNo: 'X' }, AMDTO), 'clerk')).Message).toBe('');
  const next = { ...AMDTO, Revision: AMDTO.Revision + 1 };
  expect((await ask('SaveAccountMaster', account({ CDRate: 6 }, next), 'clerk')).Message).toBe(refusal);
});

test.each([
  ['an SEZ', { RegistrationType: 'SEZ' }, {}],
  ['somebody abroad', {}, { Country: 'Nepal' }],
])(
  'a cashier who enters a customer as %s bills him with tax, until the business says otherwise',
  async (who, own, AADTO) => {
    const account = { AccountName: who, PrintName: who, GroupID: 22, AccountType: 'GENERAL' };
    const entered = { ScreenID: idOf('Customer'), SaveAll: true, AMDTO: account, ADDTO: own, AADTO };
    const { AMDTO } = await ask('SaveAccountMaster', entered, 'clerk');
    const typed = { goods: [[fan, 1]] as Goods[], who: 'clerk', details: { Taxation: underLut } };
    const bill = () => type('GST Invoice', AMDTO.AccountID, typed);
    expect((await ask('SaveVoucher', await bill(), 'clerk')).Message).toMatch(/without tax only if "Taxation"/);
    const stored = store.get('Account', AMDTO.AccountID)!;
    store.put('Account', { ...stored, Detail: { ...stored.Detail, Taxation: underLut } });
    expect((await ask('SaveVoucher', await bill(), 'clerk')).Message).toBe('');
  },
);

test('goods that come back without their bill stand among the references that are missing', async () => {
  const { AccountID: regular } = store.put('Account', { AccountName: 'Regular', GroupID: 22 });
  const order = await rowOf(await save('Sales Order', regular, { goods: [[fan, 1]], who: 'clerk' }));
  const forged = { IsReturn: true, RefBillingID: order.BillingID };
  const body = await type('Counter Sale', regular, { goods: [[fan, -1, forged]], who: 'clerk' });
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toBe('A Sale cannot go on with a Sale Order.');

  const back = await save('Counter Sale', 0, {
    goods: [
      [bulb, -2, { IsReturn: true }],
      [fan, 1],
    ],
    who: 'clerk',
  });
  const { AccountID: stranger } = store.put('Account', { AccountName: 'Bought elsewhere', GroupID: 22 });
  const unnamed = await save('Sales Return', stranger, { goods: [[bulb, 1]] });
  const { BillingID } = await rowOf(await save('GST Invoice', customer, { goods: [[bulb, 1]] }));
  const named = await save('Sales Return', customer, { goods: [[bulb, 1, { RefBillingID: BillingID }]] });
  const RptDTO = { RegisterType: 'Unadjusted Voucher References', FromDate: today(), ToDate: today() };
  const { ReportData } = await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO });
  const told = ReportData.filter(({ VouID }: Data) => [back, unnamed, named].includes(VouID));
  expect(told.map(({ VouID, Amount, UserName }: Data) => [VouID, Amount, UserName])).toEqual([
    [back, -169.92, 'Arun Selvam'],
    [unnamed, -84.96, 'Meenakshi'],
  ]);
});

test('an owner reads who gave money back for a service, and who made a paid bill smaller', async () => {
  const service = {
    ...store.get('Product', fan),
    ProductID: 0,
    ProductName: 'Haircut',
    AliasName: 'H',
    NoInventory: true,
  };
  const { ProductID } = store.put('Product', service);
  const refund = await save('Counter Sale', 0, { goods: [[ProductID, -1, { IsReturn: true }]], who: 'cashier' });
  const paid = await save('Counter Sale', 0, { goods: [[bulb, 3]], who: 'cashier' });
  const { BillingID } = await rowOf(paid);
  const body = await type('Counter Sale', 0, {
    goods: [[bulb, 1, { BillingID, OldBillingID: BillingID }]],
    who: 'cashier',
  });
  Object.assign(body.VVDTO.TDTO, { VouID: paid });
  expect((await ask('SaveVoucher', body, 'cashier')).Message).toBe('');

  const order = async (Advance: number, more: Data = {}) => {
    const row: BDDTO = more.VouID && { BillingID: more.BillingID, OldBillingID: more.BillingID };
    const ordered = await type('Sales Order', customer, {
      goods: [[bulb, 5, row]],
      details: { Advance },
      who: 'clerk',
    });
    Object.assign(ordered.VVDTO.TDTO, more);
    const reply = await ask(
      'SaveVoucher',
      { ...ordered, ListOfBMPDTO: [{ ModeOfPaymentID: 1, Amount: Advance }] },
      'clerk',
    );
    expect(reply.Message).toBe('');
    return reply.Transaction.VouID;
  };
  const VouID = await order(200);
  await order(50, { VouID, BillingID: (await rowOf(VouID)).BillingID });

  const told = async (RegisterType: string, id: number) => {
    const RptDTO = { RegisterType, FromDate: today(), ToDate: today() };
    const { ReportData } = await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO });
    return ReportData.filter(({ VouID }: Data) => VouID === id);
  };
  expect(await told('Refunds, Reductions And New Names', VouID)).toMatchObject([
    { UserName: 'Arun Selvam', Remarks: 'advance 200.00 became 50.00' },
  ]);
  expect(await told('Unadjusted Voucher References', refund)).toMatchObject([{ UserName: 'Farida Begum' }]);
  expect(await told('Refunds, Reductions And New Names', paid)).toMatchObject([
    {
      UserName: 'Farida Begum',
      Remarks: expect.stringMatching(/^Cash 255.00 became 85.00, LED .* 3 became 1$/),
    },
  ]);
});

test('free pieces and what the foot takes off count for the limit of a product, and stand in the reports', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  const product = store.get('Product', fan)!;
  onTestFinished(() => (store.remove('VoucherSettings', VoucherTypeID), void store.put('Product', product)));
  store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
  const goods: Goods[] = [[fan, 3, { Free: 1 }]];
  const limited = (MaxDiscountRate: number) =>
    void store.put('Product', { ...product, Details: [{ LocationID: 1, MaxDiscountRate }] });
  const told = async (RegisterType: string, SearchValue: number) => {
    const RptDTO = { RegisterType, SearchValue, FromDate: today(), ToDate: today() };
    const { ReportData } = await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO });
    return ReportData.filter(({ VouID }: Data) => VouID === id).map(({ DiscountPercent }: Data) => DiscountPercent);
  };
  limited(24);
  expect((await ask('SaveVoucher', await type('GST Invoice', customer, { goods }))).Message).toMatch(/24 % discount/);
  limited(25);
  const id = await save('GST Invoice', customer, { goods });
  expect([await told('Bill Discount More Than', 24), await told('Product Discount More Than', 24)]).toEqual([
    [25],
    [25],
  ]);
  expect(await told('Bill Discount More Than', 25)).toEqual([]);
});

test('goods that left with a note are billed as what they are', async () => {
  const note = await rowOf(await save('Delivery Note', customer, { goods: [[fan, 1]] }));
  const body = await type('GST Invoice', customer, { goods: [[bulb, 1]], who: 'clerk' });
  change(body, { RefBillingID: note.BillingID });
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toMatch(/Ceiling Fan/);
});

test('a service is billed under GST outward, and corrected there, also by who may not change rates', async () => {
  const header = { ContraID: 12, Amount: 118, GSTStatType: GSTStatTypes.GSTOutward_Service };
  const { VVDTO } = await type('GST Outward', customer, { header, who: 'clerk' });
  const BDList = [{ SNo: 1, TaxableAmount: 100, GSTClassID: 4, Tax1Amount: 9, Tax2Amount: 9 }];
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList }, 'clerk');
  expect(Message).toBe('');
  expect(await ask('SaveVoucher', await open(Transaction.VouID), 'clerk')).toMatchObject({ Message: '' });
});

test('a bill in boxes is corrected by who may not change rates, also after its product has lost that unit', async () => {
  const product = store.get('Product', bulb)!;
  onTestFinished(() => void store.put('Product', product));
  const box = store.put('UnitName', { ComboName: 'CRATE' }).ComboID;
  const [piece] = product.Units ?? [{ ProductUnitID: 1, UnitID: product.UnitID }];
  store.put('Product', { ...product, Units: [piece, { ProductUnitID: 2, UnitID: box, Conversion: 12 }] });
  const Rate = 12 * product.Rates[0].SalesRate;
  const VouID = await save('GST Invoice', customer, {
    goods: [[bulb, 1, { UnitID: box, Conversion: 12, Rate }]],
    who: 'clerk',
  });
  store.put('Product', { ...store.get('Product', bulb), Units: [piece] });
  expect(await ask('SaveVoucher', await open(VouID), 'clerk')).toMatchObject({ Message: '' });
});

test('goods that nobody has priced leave for nothing only where somebody has said so', async () => {
  const { ProductID: _, ...known } = withRatesAt(store, store.get('Product', bulb)!, 1, { SalesRate: 0, MRP: 0 });
  const repair = { ProductName: 'Motor Rewinding', AliasName: 'REWIND', Barcode: '' };
  const { ProductID } = store.put('Product', { ...known, ...repair });
  const bill = (row: BDDTO, who?: string, series = 'Counter Sale') =>
    type(series, customer, {
      goods: [
        [bulb, 1],
        [ProductID, 1, row],
      ],
      who,
    });
  const said = async (body: Data, who?: string): Promise<Data> => ask('SaveVoucher', body, who);
  const unpriced = '"Motor Rewinding" has no rate. ';

  expect(await said(await bill({}))).toMatchObject({ Message: `${unpriced}Type it, or 0 for a gift.`, UnpricedRow: 2 });
  const { Message } = await said(await bill({}, 'clerk'), 'clerk');
  expect(Message).toBe(`${unpriced}It can be entered by Meenakshi.`);
  // What a repair costs is open when the machine comes, and is told when it goes.
  const job = await said(await bill({}, undefined, 'Job Card'));
  expect(job.Message).toBe('');
  const gift = await said(await bill({ IsRateTyped: true }));
  expect(gift.Message).toBe('');
  const { VVDTO, BDList } = await open(gift.Transaction.VouID);
  expect((await said({ VVDTO, BDList })).Message).toBe('');

  const { VoucherTypeID } = store.find('VoucherType', 'Counter Sale')!;
  store.put('VoucherSettings', { VoucherTypeID, AllowZeroValueInVoucher: true });
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  expect((await said(await bill({}))).Message).toBe('');
});

test('who may not change rates sends half-finished goods to a job worker, and their bill asks for the rate', async () => {
  const { ProductID } = store.put('Product', { ProductName: 'Table Top', UnitID: 1 });
  const goods: Goods[] = [[ProductID, 5]];
  await save('Stock Outward', customer, { goods, who: 'clerk' });
  const note = await save('Delivery Note', customer, { goods, who: 'clerk' });
  expect((await bill(await goOn(note, 'GST Invoice'), 5)).Message).toMatch(/^"Table Top" has no rate/);
});

test('a spare part that is changed under warranty stands alone in its bill, once somebody has said so', async () => {
  const { ProductID } = store.put('Product', {
    ...withRatesAt(store, store.get('Product', 1)!, 1, { SalesRate: 0, PurchaseRate: 0, MRP: 0 }),
    ...{ ProductID: 0, ProductName: 'Fan Regulator', AliasName: 'FR', Barcode: '', ProductType: 'NO INVENTORY' },
  });
  const one = async (series: string, party: number, row: BDDTO) =>
    (await ask('SaveVoucher', await type(series, party, { goods: [[ProductID, 1, row]] }))).Message;
  for (const [series, party] of [
    ['GST Invoice', 102],
    ['Counter Sale', 102],
    ['Sales Order', 102],
    ['Delivery Note', 102],
    ['Purchase', 201],
  ] as const) {
    expect([series, await one(series, party, {})]).toEqual([
      series,
      expect.stringMatching(/, or 0 (for a gift|where they cost nothing)\.$/),
    ]);
    expect([series, await one(series, party, { Rate: 0, IsRateTyped: true })]).toEqual([series, '']);
    const { VoucherTypeID } = store.find('VoucherType', series)!;
    store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
    onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
    expect([series, await one(series, party, { Qty: 0, Free: 1, Rate: 90, IsRateTyped: true })]).toEqual([series, '']);
  }
  expect(await one('Job Card', 102, {})).toBe('');
});

test.each<[what: string, change: () => unknown]>([
  [
    'an article',
    () => {
      const before = store.get('Product', bulb)!;
      onTestFinished(() => void store.put('Product', before));
      store.put('Product', withRatesAt(store, before, 1, { SalesRate: 90 }));
    },
  ],
  [
    'a price list that begins',
    async () => {
      const PLMasterDTO = { PricelistName: 'Happy hours', AliasName: 'Happy', PricelistVoucherType: 'Sale' };
      const rows = [{ ApplicableOn: 'SALES RATE', Method: 'RATE', ProductID: bulb, Rate1: 50 }];
      expect(await ask('SavePriceList', { PLMasterDTO, ListOfPLDetailsDTO: rows, ListOfDeletedIDs: [] })).toBe('');
      const { PricelistID } = store.find('PriceList', 'Happy hours')!;
      const before = store.get('Account', customer)!;
      onTestFinished(() => void store.put('Account', before));
      store.put('Account', { ...before, PricelistID });
    },
  ],
])('a cashier whose bill was open while the price of %s changed goes on at the new one', async (_, change) => {
  const typed = await type('GST Invoice', customer, {
    goods: [
      [bulb, 2],
      [fan, 1],
    ],
    who: 'clerk',
  });
  const [{ Rate }, other] = typed.BDList;
  await change();
  const { Message, ArePricesOld } = await ask('SaveVoucher', typed, 'clerk');
  expect([Message, ArePricesOld]).toEqual([
    expect.stringMatching(/has another price now\. This bill was calculated/),
    true,
  ]);
  // A screen always has a row for the next article.
  const BDListJSON = JSON.stringify([...typed.BDList, { SNo: 3 }]);
  const asked = { VVDTO: typed.VVDTO, BDListJSON, ArePricesOld };
  const { VVDTO: state, BDCombo } = await ask('ReCalculateAllDetails', asked, 'clerk');
  BDCombo.pop();
  state.TDTO.Amount = Math.round(BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
  expect(BDCombo[0].Rate).not.toBe(Rate);
  expect(BDCombo[1].Rate).toBe(other.Rate);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: BDCombo }, 'clerk')).Message).toBe('');
});
