import { afterAll, expect, onTestFinished, test } from 'vitest';
import { MVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;
const session = await signIn('administrator');
const ask = (operation: string, body: Data) =>
  call(operation, { ...session, Company: { CompanyID: 1, LocationID: 1 }, ...body });

const [bank, customer] = [9, 103];
const { ServiceCharges } = defaultLedgers(store);

async function mode(ModeOfPaymentName: string, ModeOfPaymentType: string, more: Data = {}): Promise<number> {
  const MOPDto = { ModeOfPaymentName, ModeOfPaymentType, AccountID: bank, ...more };
  expect(await ask('SaveModeOfPayment', { MOPDto })).toBe('');
  return store.find('ModeOfPayment', ModeOfPaymentName)!.ModeOfPaymentID;
}

/** A bill over ten bulbs, 850 altogether, that is paid in several ways. */
async function bill(series: string, AccountID = customer): Promise<Data> {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, Amount: 850 };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO, BMDTO: { BillType: 'OTHERS' } } });
  const asked = { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: '[]' };
  const chosen = AccountID ? (await ask('LoadVoucherAccountComboValues', asked)).VVDTO : asked.VVDTO;
  return { ...chosen, AMDto: { AccountID } };
}
const offer = async (state: Data, paid: Data[] = []) =>
  (await ask('LoadInitialMOPValues', { MVDTO: MVDTO(), VVDTO: state, BMPListJSON: JSON.stringify(paid) })).BMPCombo;
const proceed = (state: Data, rows: Data[]) =>
  ask('SaveMOPDetails', { MVDTO: { ...MVDTO(), TxtAmountText: 850 }, VVDTO: state, BMPListJSON: JSON.stringify(rows) });

async function save(state: Data, ListOfBMPDTO: Data[]): Promise<Data> {
  const row = { SNo: 1, ProductID: 1, Qty: 10 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const BDJSON = JSON.stringify([{ ...row, ...BDDTO, Qty: 10 }]);
  const priced = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 });
  const BDList = [{ ...row, ...BDDTO, Qty: 10, ...priced.BDDTO }];
  return ask('SaveVoucher', { VVDTO: state, BDList, ListOfBMPDTO });
}
const posted = (VouID: number, AccountID: number) =>
  database
    .prepare('SELECT round(sum(Debit - Credit), 2) AS amount FROM postings WHERE VouID = ? AND AccountID = ?')
    .get(VouID, AccountID)!.amount;

test('who pays only a part reads how the rest can stay owed', async () => {
  const { ModeOfPaymentID } = store.find('ModeOfPayment', 'Cash')!;
  const [known, stranger] = [await bill('Counter Sale'), await bill('Counter Sale', 0)];
  const part = [{ ModeOfPaymentID, Amount: 100 }];
  expect((await proceed(known, part)).Message).toMatch(/750.00 is left. What the customer is to owe .* "Credit"/);
  const credit = store.find('ModeOfPayment', 'Credit')!;
  onTestFinished(() => void store.put('ModeOfPayment', credit));
  store.put('ModeOfPayment', { ...credit, IsInactive: true });
  expect((await proceed(known, part)).Message).toMatch(/750.00 is left. To let the customer owe it, add a mode/);
  expect((await proceed(stranger, part)).Message).toMatch(/750.00 is left.$/);
});

test('modes are offered in their order, unless they are given up or the series does not take them', async () => {
  const first = await mode('Wallet', 'Cash', { SortOrder: -1 });
  const old = await mode('Old Coupon', 'Coupon', { IsInactive: true });
  const state = await bill('GST Invoice');
  const ids = async (paid?: Data[]) => (await offer(state, paid)).map((row: Data) => row.ModeOfPaymentID);
  expect(await ids()).toEqual([first, ...(await ids()).slice(1)]);
  expect(await ids()).not.toContain(old);
  expect(await ids([{ ModeOfPaymentID: old, Amount: 5 }])).toContain(old);
  const { VoucherTypeID } = state.VT;
  store.put('VoucherSettings', {
    ...store.get('VoucherSettings', VoucherTypeID),
    VoucherTypeID,
    BlockCashModeOfPayments: true,
  });
  expect(await ids()).not.toContain(first);
  store.put('VoucherSettings', { ...store.get('VoucherSettings', VoucherTypeID), BlockCashModeOfPayments: false });
});

test.each([
  ['Cheque 2', { IsDocNoRequired: true }, {}, /"Cheque 2" requires the document number/],
  ['Draft', { IsDocNoRequired: true, IsBankNameRequired: true }, { Remarks: ' ' }, /the bank and the document number/],
  ['Draft 2', { IsBankNameRequired: true }, { Remarks: 'State Bank' }, undefined],
  ['Account', { IsCustomerNameRequired: true }, {}, /Choose the customer/, 0],
  ['On Account', { ModeOfPaymentType: 'Credit', AccountID: 0 }, {}, /Choose the customer/, 0],
])('%s is paid by only with what it asks for', async (name, more, typed, refusal, party = customer) => {
  const ModeOfPaymentID = await mode(name, 'Cheque', more);
  const { Message } = await proceed(await bill('Counter Sale', party), [{ ModeOfPaymentID, Amount: 850, ...typed }]);
  expect(Message).toMatch(refusal ?? /^$/);
});

test('money goes to the account of its mode with the charge on top, and credit stays owed', async () => {
  const card = await mode('Credit Card', 'Card', { ServiceCharge: 2 });
  const credit = await mode('Later', 'Credit', { AccountID: 0 });
  const state = await bill('GST Invoice');
  const rows = [
    // A client does not decide where money goes, and what that costs.
    { ModeOfPaymentID: card, Amount: 500, AccountID: 201, SCAmount: 99 },
    { ModeOfPaymentID: credit, Amount: 350 },
  ];
  const { BMPCombo } = await proceed(state, rows);
  expect(BMPCombo).toMatchObject([
    { Amount: 510, SCAmount: 10 },
    { Amount: 350, SCAmount: 0 },
  ]);
  const { Message, Transaction } = await save(
    state,
    BMPCombo.map((row: Data) => ({ ...row, AccountID: 201 })),
  );
  expect(Message).toBe('');
  const sides = [bank, customer, ServiceCharges, 201].map((account) => posted(Transaction.VouID, account));
  expect(sides).toEqual([510, 350, -10, null]);
});

test('a card costs who buys, and nobody who gets his money back', async () => {
  const card = await mode('Debit Card', 'Card', { ServiceCharge: 2 });
  const charged = async (series: string) =>
    (await offer(await bill(series))).find((row: Data) => row.ModeOfPaymentID === card).SCRate;
  expect([await charged('GST Invoice'), await charged('Sales Return')]).toEqual([2, 0]);
});

test('the till keeps what is due, and only cash is given back', async () => {
  const state = { ...(await bill('Counter Sale')), IsPOSMode: true };
  const { ModeOfPaymentID: cash } = store.find('ModeOfPayment', 'Cash')!;
  const { ModeOfPaymentID: upi } = store.find('ModeOfPayment', 'UPI')!;
  const pay = (...amounts: [number, number][]) =>
    proceed(
      state,
      amounts.map(([ModeOfPaymentID, Amount]) => ({ ModeOfPaymentID, Amount })),
    );
  const { BMPCombo, VVDTO: told } = await pay([cash, 1000], [upi, 250]);
  expect(BMPCombo.map(({ Amount }: Data) => Amount)).toEqual([600, 250]);
  expect(told.BMDTO).toMatchObject({ AmountReceived: 1250, AmountRefund: 400 });
  expect((await pay([cash, 100], [upi, 1000])).Message).toMatch(
    /^Only cash can be given back, and 250.00.*otherwise\.$/,
  );
  // Whoever makes a paid bill smaller reads how cash goes out so that the books know it.
  const paid = { ...state, TDTO: { VouID: 1 } };
  expect((await proceed(paid, [{ ModeOfPaymentID: upi, Amount: 1000 }])).Message).toMatch(/type "RETURN"/);
  expect((await pay([cash, -150], [upi, 1000])).Message).toBe('');
});
