import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';
import { price } from '../prices/price-of-a-row.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;
/** LED bulbs at 72 rupees. */
const bulb = 1;

const begin = (series: string, more: Data = {}): Data => {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
  return { ...VVDTO(), VT, TDTO, AMDto: { AccountID: 103 }, ...more };
};
const calculate = async (state: Data, row: Data): Promise<Data> => {
  const asked = { BDJSON: JSON.stringify([row]), VVDTO: state };
  return { ...row, ...(await ask('CalculateAllValues', asked)).BDDTO };
};
const fill = async (state: Data, typed: Data): Promise<Data> => {
  const row = { SNo: 1, ProductID: bulb, Qty: 4 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  return calculate(state, { ...row, ...BDDTO, ...typed });
};
const save = async (state: Data, BDList: Data[], role?: string): Promise<Data> => {
  const Amount = Math.round(BDList.reduce((total, row) => total + row.NetAmount, 0));
  return ask('SaveVoucher', { VVDTO: { ...state, TDTO: { ...state.TDTO, Amount } }, BDList }, role);
};
const lineOf = (VouID: number) =>
  database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(VouID)!.BillingID as number;
const take = async (state: Data, BillingID: number, ImportQty: number): Promise<Data> =>
  ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData: [{ BillingID, ImportQty }], BDJSON: '[]' });

test('who may not change rates takes back what was sold with a discount of the whole bill', async () => {
  const sold = begin('GST Invoice', { BMDTO: { CDRate: 5, SPDRate: 3 } });
  sold.TDTO.SalesPersonUserID = 2;
  const { Transaction } = await save(sold, [await fill(sold, {})]);
  const clerk = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => void store.put('Role', clerk));
  const Screens = [...clerk.Screens, { ScreenID: idOf('SalesReturn'), CanView: true, CanAdd: true }];
  store.put('Role', { ...clerk, Screens, Special: { ...clerk.Special, AllowRateChangeWhileBilling: false } });
  const back = await take(begin('Sales Return'), lineOf(Transaction.VouID), 2);
  expect((await save(back.VVDTO, back.BDCombo, 'clerk')).Message).toBe('');
  expect(back.VVDTO.TDTO.SalesPersonUserID).toBe(2);
  const [row] = back.BDCombo;
  expect(
    (await save(back.VVDTO, [await calculate(back.VVDTO, { ...row, Rate: row.Rate + 1 })], 'clerk')).Message,
  ).toMatch(/cannot change the rate/);
});

test('thousands of pieces that come back are credited with what was paid for them', async () => {
  const sold = begin('GST Invoice', { BMDTO: { CDRate: 3.5 } });
  const typed = await fill(sold, { Qty: 7000, Rate: 0.37 });
  const { Transaction } = await save(sold, [typed]);
  const { BDCombo } = await take(begin('Sales Return'), lineOf(Transaction.VouID), 7000);
  expect([typed.TaxableAmount, BDCombo[0].TaxableAmount]).toEqual([2499.35, 2499.35]);
});

test('goods that come back do not bring the tax on their freight along', async () => {
  const ExpensesCombo = [{ OtherCharges: 'Freight', AccountID: 8, AddLess: '+', Amount: 80 }];
  const sold = begin('GST Invoice', { BMDTO: { CDRate: 5 }, BMDDTO: { Taxation: 1 }, ExpensesCombo });
  const row = await fill(sold, { Rate: 100, ExpenseAmount: 80 });
  expect(row.NetAmount).toBeCloseTo(380 + 80 * 0.18, 1);
  sold.TDTO.Amount = 474;
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: sold, BDList: [row] });
  expect(Message).toBe('');
  const { BDCombo } = await take(begin('Sales Return'), lineOf(Transaction.VouID), 1);
  expect(BDCombo[0].NetAmount).toBeCloseTo(95, 1);
});

test('free pieces are given once, and the last part brings what is left of them', async () => {
  const order = begin('Sales Order');
  store.put('VoucherSettings', { VoucherTypeID: order.VT.VoucherTypeID, FreeQtyRequired: true });
  const id = lineOf((await save(order, [await fill(order, { Qty: 10, Free: 3 })])).Transaction.VouID);
  const given: number[] = [];
  for (const quantity of [4, 4, 2]) {
    const { VVDTO: state, BDCombo } = await take(begin('GST Invoice'), id, quantity);
    given.push(BDCombo[0].Free);
    expect((await save(state, BDCombo)).Message).toBe('');
  }
  expect(given).toEqual([1, 1, 1]);
});

test('a discount on all pieces of an order is shared when some of them are billed', async () => {
  const order = begin('Sales Order');
  const typed = await fill(order, { DiscountAmount: 40, DiscountBy: 'DiscountAmount' });
  const id = lineOf((await save(order, [typed])).Transaction.VouID);
  const { VVDTO: state, BDCombo } = await take(begin('GST Invoice'), id, 4);
  expect(BDCombo[0].DiscountAmount).toBe(40);
  expect((await calculate(state, { ...BDCombo[0], Qty: 2 })).DiscountAmount).toBe(20);
});

test('a product gives the discounts that its voucher has columns for', async () => {
  const product = { ...store.get('Product', bulb), ProductID: 0, ProductName: 'Lantern', AliasName: 'LAN' };
  const Details = [{ LocationID: 1, DiscountRate: 10, SchemeRate: 5 }];
  const { ProductID } = store.put('Product', { ...product, Details });
  const state = begin('GST Invoice');
  const { VoucherTypeID } = state.VT;
  onTestFinished(() => void store.remove('VoucherSettings', VoucherTypeID));
  const given: number[][] = [];
  for (const [ApplyProductWiseDiscount, ApplyProductWiseDiscount2] of [
    [true, false],
    [false, true],
  ]) {
    store.put('VoucherSettings', { VoucherTypeID, ApplyProductWiseDiscount, ApplyProductWiseDiscount2 });
    const asked = { BDJSON: [{ SNo: 1, ProductID, Qty: 1 }], VVDTO: state };
    const { DiscountRate, SchemeRate } = (await ask('FillVoucherProductDetails', asked)).BDDTO;
    given.push([DiscountRate, SchemeRate]);
  }
  expect(given).toEqual([
    [10, 0],
    [0, 5],
  ]);
});

test('goods that are brought back are worth what they were sold for', () => {
  const terms = { interstate: false, cashDiscount: 3, specialDiscount: 0, taxed: true };
  for (const inclusive of [false, true])
    for (const Rate of [5.5, 72.5, 99.99]) {
      const worth = (Qty: number) =>
        price({ Qty, Rate, GSTRate: 18, DiscountRate: 5 }, { ...terms, inclusive }).NetAmount;
      expect(worth(-1)).toBe(-worth(1)!);
    }
});

test('a scanned article does not join those that left with a delivery note', async () => {
  const note = begin('Delivery Note');
  const id = lineOf((await save(note, [await fill(note, { Qty: 2 })])).Transaction.VouID);
  const { VVDTO: state, BDCombo } = await take(begin('Counter Sale'), id, 2);
  const VVDTO = { ...state, TxtProductCodeText: store.get('Product', bulb)!.AliasName };
  const scanned = await ask('POSSelectProduct', { VVDTO, BDListJSON: JSON.stringify(BDCombo), BatchInwardJSON: '[]' });
  expect(scanned.BDCombo).toMatchObject([{ Qty: 2, RefBillingID: id }, { Qty: 1 }]);
  const again = { VVDTO, BDListJSON: JSON.stringify(scanned.BDCombo), BatchInwardJSON: '[]' };
  expect((await ask('POSSelectProduct', again)).BDCombo.map(({ Qty }: Data) => Qty)).toEqual([2, 2]);
});

test('a copy of a counter bill has what was brought back on it', async () => {
  const state = begin('Counter Sale', { IsPOSMode: true, AMDto: { AccountID: 111 } });
  const article = { ...store.get('Product', bulb), ProductID: 0, ProductName: 'Torch', AliasName: 'TORCH' };
  const { ProductID } = store.put('Product', article);
  expect((await save(state, [await fill(state, { ProductID, Qty: 2 })])).Message).toBe('');
  const back = { ...state, CmbTypeText: 'RETURN', TxtProductCodeText: 'TORCH' };
  const BDListJSON = [await fill(state, {})];
  const { BDCombo: rows } = await ask('POSSelectProduct', { VVDTO: back, BDListJSON, BatchInwardJSON: [] });
  const { Message, Transaction } = await save(state, rows);
  expect(Message).toBe('');
  const copy = { ...begin('Counter Sale'), ImportMode: true, CopyMode: true, TDTO: { VouID: Transaction.VouID } };
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: copy });
  expect(VMDTO.BDList.map((row: Data) => row.Qty)).toEqual([4, -1]);
});
