import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { adjustWith, startClerk, type Typed } from '../../testing/clerk.ts';
import { howPaid } from './how-paid.ts';

const { ask, bill, database, goOn, one, open, save, store, type, stop } = await startClerk();
afterAll(stop);

const mode = (name: string): number => store.find('ModeOfPayment', name)!.ModeOfPaymentID;
const goods: Typed['goods'] = [[1, 10]];
const others = { bill: { BillType: 'OTHERS' as const } };

const party = (more: Data = {}): number =>
  store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName: `Buyer ${Math.random()}`, ...more })
    .AccountID;

/** A customer without terms of his own, whose bills are followed one by one or not. */
const buyer = (IsBillwiseOn: boolean): number =>
  store.put('Account', { AccountName: `Buyer ${Math.random()}`, GroupID: 22, IsBillwiseOn }).AccountID;

/** Saves a bill that is paid by these modes. */
async function paid(series: string, account: number, ways: Record<string, number>, typed: Typed = {}): Promise<number> {
  const body = await type(series, account, { goods, ...others, ...typed });
  const ListOfBMPDTO = Object.entries(ways).map(([name, Amount]) => ({ ModeOfPaymentID: mode(name), Amount }));
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO });
  expect(Message).toBe('');
  return Transaction.VouID;
}

/** An order of 850 with 300 in advance, and its invoice. */
async function billedOrder(account: number, typed: Data): Promise<number> {
  const order = await paid('Sales Order', account, { Cash: 300 }, { details: { Advance: 300 } });
  expect(told(order)).toMatchObject({ modes: { Cash: 300 }, credit: 0 });
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(order, 'GST Invoice');
  const header = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, Amount: 850 };
  const body = { VVDTO: { ...state, TDTO: header, BMDTO: { BillType: typed.BillType } }, BDList };
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO: typed.payments });
  expect(Message).toBe('');
  return Transaction.VouID;
}

/** What is told of a bill, without what is nothing. */
function told(VouID: number): Data {
  const { modes, ways: _, open, ...parts } = howPaid(database, [VouID]).get(VouID)!;
  return { modes: Object.fromEntries(modes.map(({ name, amount }) => [name, amount])), ...parts, open };
}
const parts = (modes: Data, more: Data = {}): Data => ({
  modes,
  advance: 0,
  exchanged: 0,
  credit: 0,
  open: 0,
  ...more,
});

test('a bill tells what it brought into the till and each bank, whatever its type says', async () => {
  const known = party({ IsBillwiseOn: true });
  const cases: [VouID: number, expected: Data][] = [
    [await save('GST Invoice', known, { goods, bill: { BillType: 'CASH' } }), parts({ Cash: 850 })],
    [await save('Sales Return', known, { goods: [[1, 1]], bill: { BillType: 'CASH' } }), parts({ Cash: -85 })],
    // An account that is the till itself owes nothing, though the bill was written on credit.
    [await save('GST Invoice', 1, { goods, bill: { BillType: 'CREDIT' } }), parts({ Cash: 850 })],
    [await paid('GST Invoice', known, { Card: 500, UPI: 250, Cash: 100 }), parts({ Card: 500, UPI: 250, Cash: 100 })],
    [await paid('GST Invoice', known, { Cash: 50, Credit: 800 }), parts({ Cash: 50 }, { credit: 800, open: 800 })],
    [await save('Purchase', 201, { goods: [[1, 1]], bill: { BillType: 'CASH' } }), parts({ Cash: expect.any(Number) })],
  ];
  for (const [VouID, expected] of cases) expect(told(VouID)).toEqual(expected);
  expect(told(cases.at(-1)![0]).modes.Cash).toBeLessThan(0);
  const all = howPaid(
    database,
    cases.map(([VouID]) => VouID),
  );
  const till = one(`SELECT sum(Debit - Credit) FROM postings WHERE AccountID = 1 AND VouID IN (${[...all.keys()]})`);
  const inTill = [...all.values()].flatMap(({ modes }) => modes.filter(({ AccountID }) => AccountID === 1));
  expect(inTill.reduce((sum, { amount }) => sum + amount, 0)).toBe(till);
});

test.each<[what: string, changed: Data]>([
  ['adds another one for cash', { ModeOfPaymentID: 0, ModeOfPaymentName: 'At The Door' }],
  [
    'has its cash go to another till',
    { AccountID: store.put('Account', { AccountName: 'Till', GroupID: 18 }).AccountID },
  ],
])('cash bills keep their mode when the business %s', async (_, changed) => {
  const VouID = await save('GST Invoice', 1, { goods });
  const cash = store.find('ModeOfPayment', 'Cash')!;
  const { ModeOfPaymentID } = store.put('ModeOfPayment', { ...cash, ...changed });
  onTestFinished(() => {
    if (ModeOfPaymentID !== cash.ModeOfPaymentID) store.remove('ModeOfPayment', ModeOfPaymentID);
    store.put('ModeOfPayment', cash);
  });
  const { modes } = howPaid(database, [VouID]).get(VouID)!;
  expect(modes).toMatchObject([{ ModeOfPaymentID: cash.ModeOfPaymentID, name: 'Cash' }]);
});

test.each([true, false])(
  'an advance is no money of the day on which its order is billed (followed: %s)',
  async (on) => {
    const known = () => party({ IsBillwiseOn: on });
    expect(told(await billedOrder(known(), { BillType: 'CASH' }))).toEqual(parts({ Cash: 550 }, { advance: 300 }));
    const payments = [{ ModeOfPaymentID: mode('UPI'), Amount: 550 }];
    expect(told(await billedOrder(known(), { BillType: 'OTHERS', payments }))).toEqual(
      parts({ UPI: 550 }, { advance: 300 }),
    );
    const owed = { advance: 300, credit: 550, open: 550 };
    expect(told(await billedOrder(known(), { BillType: 'CREDIT' }))).toEqual(parts({}, owed));
  },
);

test.each([true, false])(
  'money in advance that has become free leaves the till as it was when a remark is mended (followed: %s)',
  async (IsBillwiseOn) => {
    const order = await paid('Sales Order', party({ IsBillwiseOn }), { Cash: 300 }, { details: { Advance: 300 } });
    const billed = async (pieces: number): Promise<number> => {
      const source = await goOn(order, 'Counter Sale');
      source.VVDTO.BMDTO = { BillType: 'CASH' };
      const { Message, Transaction } = await bill(source, pieces);
      expect(Message).toBe('');
      return Transaction.VouID;
    };
    const [first, second] = [await billed(3), await billed(7)];
    expect([told(first), told(second)]).toEqual([parts({}, { advance: 255 }), parts({ Cash: 550 }, { advance: 45 })]);
    await ask('DeleteVoucher', { VouID: first });
    /** Saves it with another remark, and as it was paid. */
    const mend = async (BillType: string, ways: Record<string, number> = {}) => {
      const { VVDTO: state, BDList } = await open(second);
      const VVDTO = { ...state, TDTO: { ...state.TDTO, Remarks: 'Fetched by the son' }, BMDTO: { BillType } };
      const ListOfBMPDTO = Object.entries(ways).map(([name, Amount]) => ({ ModeOfPaymentID: mode(name), Amount }));
      expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfBMPDTO })).Message).toBe('');
    };
    await mend('CASH');
    expect(told(second)).toEqual(parts({ Cash: 550 }, { advance: 45 }));
    // What was to stay owed, the free money pays. That is no reason to refuse the next remark.
    for (let times = 0; times < 3; times++) await mend('OTHERS', { UPI: 400, Credit: 150 });
    expect(told(second)).toEqual(parts({ UPI: 400 }, { advance: 195 }));
  },
);

test.each([true, false])(
  'goods that come back leave the rest of the advance to the rest of the order (followed: %s)',
  async (IsBillwiseOn) => {
    const account = buyer(IsBillwiseOn);
    const order = await paid('Sales Order', account, { Cash: 850 }, { details: { Advance: 850 } });
    const fetched = async (pieces: number): Promise<number> =>
      (await bill(await goOn(order, 'Counter Sale'), pieces)).Transaction.VouID;
    const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${await fetched(2)}`);
    const back = await save('Sales Return', account, { goods: [[1, 1, { RefBillingID }]], bill: { BillType: 'CASH' } });
    expect(told(back)).toEqual(parts({ Cash: -85 }));
    const exchange = await save('Counter Sale', account, {
      goods: [
        [1, -1, { RefBillingID, IsReturn: true }],
        [1, 3],
      ],
      bill: { BillType: 'CREDIT' },
    });
    expect(told(exchange)).toMatchObject({ modes: {}, advance: 0 });
    expect(told(await fetched(8))).toMatchObject({ modes: {}, advance: 680 });
  },
);

test.each([true, false])(
  'what a customer pays later changes no bill by which he brought goods back (followed: %s)',
  async (IsBillwiseOn) => {
    const account = buyer(IsBillwiseOn);
    const unpaid = await save('GST Invoice', account, { goods: [[1, 2]], bill: { BillType: 'CREDIT' } });
    const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${unpaid}`);
    const back = await save('Counter Sale', account, { goods: [[1, -1, { RefBillingID, IsReturn: true }]] });
    const before = told(back);
    expect(before).toMatchObject({ modes: {}, credit: -85 });
    await save('Receipt', account, { header: { ContraID: 1, Amount: 85 } });
    const { VVDTO: state, BDList } = await open(back);
    const VVDTO = { ...state, TDTO: { ...state.TDTO, Remarks: 'Broken' } };
    expect((await ask('SaveVoucher', { VVDTO, BDList })).Message).toBe('');
    expect(told(back)).toEqual(before);
  },
);

test('a bill that an advance has paid is not open because of another one', async () => {
  const account = party({ IsBillwiseOn: true });
  await save('GST Invoice', account, { goods, bill: { BillType: 'CREDIT' } });
  expect(told(await billedOrder(account, { BillType: 'CASH' }))).toEqual(parts({ Cash: 550 }, { advance: 300 }));
});

test.each([true, false])('what is open today knows later receipts and returns (followed: %s)', async (IsBillwiseOn) => {
  const account = buyer(IsBillwiseOn);
  const VouID = await save('GST Invoice', account, { goods, bill: { BillType: 'CREDIT' } });
  expect(told(VouID)).toEqual(parts({}, { credit: 850, open: 850 }));
  const receipt = await type('Receipt', account, { header: { ContraID: 1, Amount: 300 } });
  const ListOfOutstandingsDTO = IsBillwiseOn ? await adjustWith(ask)(account, -300, 'Receipt') : [];
  expect((await ask('SaveVoucher', { ...receipt, ListOfOutstandingsDTO })).Message).toBe('');
  expect(told(VouID)).toEqual(parts({}, { credit: 850, open: 550 }));
  const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${VouID}`);
  await save('Sales Return', account, { goods: [[1, 1, { RefBillingID }]], bill: { BillType: 'CREDIT' } });
  expect(told(VouID).open).toBe(465);
});

test('goods that are exchanged bring no money, and pay for others', async () => {
  const settings = store.get('Setting', 1)!;
  const { AccountID: ExchangeAccountID } = store.put('Account', { AccountName: 'Exchange', GroupID: 25 });
  const Company = { ...settings.Company, ExchangeAccountID, MaintainSalesReturnWithExchangeAccount: true };
  store.put('Setting', { ...settings, Company });
  const account = party({ IsBillwiseOn: true });
  const back = await save('Sales Return', account, { goods: [[1, 1]], bill: { BillType: 'CASH' } });
  store.put('Setting', settings);
  expect(told(back)).toEqual(parts({}, { exchanged: -85, open: -85 }));

  const body = await type('GST Invoice', account, { goods, ...others });
  const ListOfBMPDTO = [
    { ModeOfPaymentID: mode('Credit Note'), Amount: 85 },
    { ModeOfPaymentID: mode('Cash'), Amount: 765 },
  ];
  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: back, Amount: 85 }];
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO, ListOfOutstandingsDTO });
  expect(Message).toBe('');
  expect([told(Transaction.VouID), told(back).open]).toEqual([parts({ Cash: 765 }, { exchanged: 85 }), 0]);
});

const Exchange = (): number => store.put('Account', { AccountName: 'Exchange', GroupID: 25 }).AccountID;
const cashBack = () => save('Sales Return', 104, { goods: [[1, 1]], bill: { BillType: 'CASH' } });
test.each<[what: string, then: () => Data, since: Data, writes: () => Promise<number>]>([
  [
    'cash that was given back',
    () => ({}),
    { ExchangeAccountID: Exchange(), MaintainSalesReturnWithExchangeAccount: true },
    cashBack,
  ],
  [
    'an exchange',
    () => ({ ExchangeAccountID: Exchange(), MaintainSalesReturnWithExchangeAccount: true }),
    { MaintainSalesReturnWithExchangeAccount: false },
    cashBack,
  ],
  [
    'a cash bill that was paid by telephone',
    () => ({ EnableMOPOptionsForAllBillTypes: true }),
    { EnableMOPOptionsForAllBillTypes: false },
    () => paid('GST Invoice', 104, { UPI: 850 }, { bill: { BillType: 'CASH' } }),
  ],
])('%s stays that when a remark is mended, whatever the business has decided since', async (_, then, since, writes) => {
  const settings = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', settings));
  const decide = (more: Data) => store.put('Setting', { ...settings, Company: { ...settings.Company, ...more } });
  decide(then());
  const VouID = await writes();
  const before = told(VouID);
  decide(since);
  const { VVDTO: state, BDList } = await open(VouID);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: state });
  const TDTO = { ...state.TDTO, Remarks: 'By the back door' };
  const { Message } = await ask('SaveVoucher', { VVDTO: { ...state, TDTO }, BDList, ListOfBMPDTO: VMDTO.BMPList });
  expect([Message, told(VouID)]).toEqual(['', before]);
});
