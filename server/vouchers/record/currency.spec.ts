import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;

const dollar = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 83 }).CurrencyID;
/** A lamp at 72 rupees. */
const lamp = store.find('Product', 'LED Bulb 9 W B22 Cool White')!;
/** In the state of the business: 9 % and 9 %. */
const local = 103;
const abroad = store.put('Account', {
  ...store.get('Account', local),
  AccountID: 0,
  AccountName: 'Ceylon Lights',
  Detail: { CurrencyID: dollar },
}).AccountID;

const begin = async (AccountID: number, series: string, header: Data = {}): Promise<Data> => {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, ...header };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } });
  const asked = { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: '[]' };
  return (await ask('LoadVoucherAccountComboValues', asked)).VVDTO;
};
const choose = async (state: Data, typed: Data = {}): Promise<Data> => {
  const row = { SNo: 1, ProductID: lamp.ProductID, Qty: 1 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const filled = { ...row, ...BDDTO, ...typed };
  const asked = { BDJSON: JSON.stringify([filled]), VVDTO: state, StartsFromSpecificColum: state.ColRate };
  return { ...filled, ...(await ask('CalculateAllValues', asked)).BDDTO };
};
const save = (state: Data, row: Data, more: Data = {}) =>
  ask('SaveVoucher', { VVDTO: { ...state, TDTO: { ...state.TDTO, Amount: row.NetAmount } }, BDList: [row], ...more });
const open = (VouID: number, how: Data = {}) =>
  ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), ...how, TDTO: { VouID } } });
const sides = (VouID: number): Data =>
  Object.fromEntries(
    database
      .prepare(
        'SELECT AccountID, round(sum(Debit - Credit), 2) AS amount FROM postings WHERE VouID = ? GROUP BY AccountID',
      )
      .all(VouID)
      .map(({ AccountID, amount }) => [store.get('Account', AccountID)!.AccountName, amount]),
  );

const inDollars = { CurrencyID: dollar, ForexRate: 83 };

test('118 dollars at 83 are 9,794 rupees in every book, and 118 dollars to whoever opens the invoice', async () => {
  const state = await begin(local, 'GST Invoice', inDollars);
  const row = await choose(state, { Qty: 10, Rate: 10 });
  const { Message, Transaction } = await save(state, row);
  expect(Message).toBe('');
  const { VouID } = Transaction;
  const { AccountName } = store.get('Account', local)!;
  expect(sides(VouID)).toEqual({ [AccountName]: 9794, 'GST Sales': -8300, CGST: -747, SGST: -747 });
  expect(database.prepare('SELECT Debit FROM bills WHERE VouID = ?').get(VouID)).toEqual({ Debit: 9794 });

  const told = async (screen: Screen, more: Data) => {
    const RptDTO = { FromDate: dayText(today()), ToDate: dayText(today()), AccountIDs: String(local), ...more };
    const { ReportData } = await ask('report', { ScreenID: idOf(screen), RptDTO });
    return ReportData.find((row: Data) => row.VouID === VouID);
  };
  const foreign = { Currency: '$', ForexAmount: 118 };
  expect(await told('Ledger', { ShowForexColumns: true })).toMatchObject({ Debit: 9794, ForexRate: 83, ...foreign });
  expect(await told('BillsReceivable', { SummaryOn: 'Detailed' })).toMatchObject({ Balance: 9794, ...foreign });
  expect(await told('TradingHistory', {})).toMatchObject({ Rate: 830, NetAmount: 9794, ForexRate: 83 });

  const opened = await open(VouID);
  expect(opened.VMDTO.T).toMatchObject({ Amount: 118, ...inDollars });
  expect(opened.VMDTO.BDList).toMatchObject([{ Rate: 10, TaxableAmount: 100, NetAmount: 118 }]);
  // Whoever takes the goods back in rupees reads what they cost in rupees.
  const VT = store.find('VoucherType', 'Sales Return')!;
  const back = { VT, TDTO: { VoucherTypeID: VT.VoucherTypeID, VouID: 0 }, AMDto: { AccountID: local } };
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: { ...VVDTO(), ...back }, BDJSON: '[]' });
  expect(ReportData[0]).toMatchObject({ ProductID: lamp.ProductID, Rate: 830 });

  // Saved again as it stands, it is worth the same.
  const again = { ...opened.VVDTO, TDTO: opened.VMDTO.T, BMDTO: opened.VMDTO.BM, BMDDTO: opened.VMDTO.BMD };
  expect((await save(again, opened.VMDTO.BDList[0])).Message).toBe('');
  expect(sides(VouID)).toMatchObject({ [AccountName]: 9794 });
});

test('goods that were bought in dollars lie in stock at what they cost in rupees', async () => {
  const vendor = store.find('Account', 'Vel Lamps And Fittings')!.AccountID;
  const state = await begin(vendor, 'Purchase', inDollars);
  const row = await choose(state, { Qty: 10, Rate: 0.5 });
  const { Message, Transaction } = await save(state, row);
  expect(Message).toBe('');
  expect(database.prepare('SELECT Cost FROM movements WHERE VouID = ?').get(Transaction.VouID)).toEqual({ Cost: 415 });
});

test('a new batch that was bought in dollars costs and sells in rupees', async () => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, DefaultMargin: 50 } });
  const vendor = store.find('Account', 'Vel Lamps And Fittings')!.AccountID;
  const state = await begin(vendor, 'Purchase', inDollars);
  const typed = { ProductID: 56, BatchName: 'Abroad', Qty: 2, PurchaseRate: 1 };
  const BVDTO = { IsOutward: false, CurrentCol: 3, ColRate: 3, ColBatchName: 4, ColCostRate: 5, ColMarkUp: 6 };
  const asked = { VVDTO: state, BVDTO, BatchInwardJSON: JSON.stringify([typed]) };
  expect((await ask('BatchCellValueChanged', asked)).BatchDTO).toMatchObject({
    PurchaseRate: 1,
    CostRate: 83,
    SalesRate: 124.5,
  });
  // Nobody may ask more than what is printed on it.
  const printed = { ...asked, BatchInwardJSON: JSON.stringify([{ ...typed, MRP: 110 }]) };
  expect((await ask('BatchCellValueChanged', printed)).BatchDTO.SalesRate).toBe(110);
  // A batch that is known already is told in the currency of the voucher.
  const again = {
    ...asked,
    BVDTO: { ...BVDTO, CurrentCol: 4 },
    BatchInwardJSON: JSON.stringify([{ ...typed, BatchName: '2026-A' }]),
  };
  expect((await ask('BatchCellValueChanged', again)).BatchDTO).toMatchObject({ PurchaseRate: 130.12, CostRate: 10800 });
});

test('what was typed for batches is worth the same when the purchase turns out to be in dollars', async () => {
  const vendor = store.find('Account', 'Vel Lamps And Fittings')!.AccountID;
  const state = await begin(vendor, 'Purchase');
  const row = { BillingID: 1, ProductID: 56, PricelistID: 0 };
  const typed = { BillingID: 1, ProductID: 56, BatchName: 'At last', Qty: 2, PurchaseRate: 8300, CostRate: 8300 };
  const BDJSON = JSON.stringify([typed]);
  const { BatchCombo } = await ask('BatchValidateAndProceed', { VVDTO: state, BVDTO: { IsOutward: false }, BDJSON });
  const BatchInwardJSON = JSON.stringify(BatchCombo);
  const filling = { VVDTO: state, BDJSON: JSON.stringify([row]), BatchInwardJSON };
  const { BDDTO } = await ask('BatchAfterUpdateBehaviourWise', filling);
  expect(BDDTO.Rate).toBe(8300);

  const VVDTO = { ...state, TDTO: { ...state.TDTO, ...inDollars } };
  const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify([BDDTO]) });
  expect(BDCombo[0]).toMatchObject({ Rate: 100, Amount: 200 });
  const opened = await ask('LoadInitialBatchValues', { ...filling, VVDTO, BVDTO: {} });
  expect(opened.BatchCombo).toMatchObject([{ PurchaseRate: 100, CostRate: 8300 }]);
});

test('a party brings its currency, prices follow, and an order goes on in it', async () => {
  const order = await begin(abroad, 'Sales Order');
  expect(order.TDTO).toMatchObject(inDollars);
  const row = await choose(order, { Qty: 100 });
  expect(row.Rate).toBe(0.87);
  const { Transaction } = await save(order, row);
  const VT = store.find('VoucherType', 'GST Invoice')!;
  const invoice = await open(Transaction.VouID, { VT, ImportMode: true });
  expect(invoice.VMDTO.T).toMatchObject(inDollars);
  expect(invoice.VMDTO.BDList).toMatchObject([{ Rate: 0.87, Qty: 100 }]);

  // Back in rupees, rows from a document are exchanged; others cost what they do here.
  const TDTO = { ...invoice.VMDTO.T, CurrencyID: 1, ForexRate: 1 };
  const rows = [invoice.VMDTO.BDList[0], { ...row, RefBillingID: 0, IsRateTyped: false }];
  const asked = { VVDTO: { ...invoice.VVDTO, TDTO }, BDListJSON: JSON.stringify(rows) };
  const { BDCombo } = await ask('ReCalculateAllDetails', asked);
  expect(BDCombo.map(({ Rate }: Data) => Rate)).toEqual([72.21, 72]);
  // A rate that was taken out and is not typed yet takes no price away.
  const unknown = { ...asked.VVDTO, TDTO: { ...inDollars, ForexRate: 0 } };
  const kept = await ask('ReCalculateAllDetails', { VVDTO: unknown, BDListJSON: JSON.stringify(BDCombo) });
  expect(kept.BDCombo.map(({ Rate }: Data) => Rate)).toEqual([72.21, 72]);
});

test.each([
  ['This currency does not exist any more.', { CurrencyID: 99, ForexRate: 2 }],
  ['Enter the forex rate: what is one US Dollar worth?', { CurrencyID: dollar, ForexRate: 0 }],
])('%s', async (message, header) => {
  const state = await begin(local, 'GST Invoice', inDollars);
  const row = await choose(state, { Qty: 10, Rate: 10 });
  expect((await save({ ...state, TDTO: { ...state.TDTO, ...header } }, row)).Message).toBe(message);
});

test('whole rupees are rupees: a bill in dollars keeps its cents', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  store.put('VoucherSettings', { VoucherTypeID, RoundedTaxableAmountAndTax: true });
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  const state = await begin(local, 'GST Invoice', inDollars);
  const { Message, Transaction } = await save(state, await choose(state, { Rate: 1.25 }));
  expect(Message).toBe('');
  const { AccountName } = store.get('Account', local)!;
  expect(sides(Transaction.VouID)).toMatchObject({ [AccountName]: 122.01, CGST: -9.13, SGST: -9.13 });
});

test('a credit note in rupees pays its worth of a bill in dollars', async () => {
  const { AccountID: buyer } = store.put('Account', {
    ...store.get('Account', local),
    AccountID: 0,
    AccountName: 'Has bought elsewhere',
  });
  const back = await begin(buyer, 'Sales Return');
  const note = (await save(back, await choose(back, { Qty: 10, Rate: 83 }))).Transaction.VouID;
  const state = await begin(buyer, 'GST Invoice', inDollars);
  state.BMDTO = { ...state.BMDTO, BillType: 'OTHERS' };
  const row = await choose(state, { Qty: 10, Rate: 1 });
  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: note, Amount: 979.4 }];
  const pay = (Amount: number) => ({ ListOfOutstandingsDTO, ListOfBMPDTO: [{ ModeOfPaymentID: 5, Amount }] });
  expect((await save(state, row, pay(11.8))).Message).toBe('');
});

test('what was typed in rupees is worth the same when the customer turns out to pay in dollars', async () => {
  const state = await begin(local, 'GST Invoice');
  const row = { ...(await choose(state, { Rate: 166, Qty: 2 })), IsRateTyped: true };
  state.ExpensesCombo[0].Amount = 83;
  const change = async (VVDTO: Data, rows: Data[], AccountID: number) =>
    ask('LoadVoucherAccountComboValues', { VVDTO: { ...VVDTO, AMDto: { AccountID } }, BDJSON: JSON.stringify(rows) });
  const foreign = await change(state, [row], abroad);
  expect([foreign.BDCombo[0].Rate, foreign.VVDTO.ExpensesCombo[0].Amount]).toEqual([2, 1]);
  const back = await change(foreign.VVDTO, foreign.BDCombo, local);
  expect([back.BDCombo[0].Rate, back.VVDTO.ExpensesCombo[0].Amount]).toEqual([166, 83]);
});

test('goods come back at the rate of their bill, by a return for each rate', async () => {
  const { AccountID } = store.put('Account', {
    ...store.get('Account', abroad),
    AccountID: 0,
    AccountName: 'Two rates',
  });
  for (const ForexRate of [80, 90]) {
    const state = await begin(AccountID, 'GST Invoice', { CurrencyID: dollar, ForexRate });
    expect((await save(state, await choose(state, { Qty: 10, Rate: 10 }))).Message).toBe('');
  }
  const state = await begin(AccountID, 'Sales Return');
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const lines = ReportData.map((line: Data) => ({ ...line, ImportQty: 10 }));
  const take = (ListOfRData: Data[]) =>
    ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
  expect((await take(lines)).Message).toMatch(/at 80, and this return at 90/);
  for (const line of lines) {
    const { VVDTO: back, BDCombo } = await take([line]);
    expect((await save(back, BDCombo[0])).Message).toBe('');
  }
  const owed = database.prepare('SELECT round(sum(Debit - Credit), 2) AS owed FROM postings WHERE AccountID = ?');
  expect(owed.get(AccountID)).toEqual({ owed: 0 });
});
