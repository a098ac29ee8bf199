import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, goOn, store, type, stop } = await startClerk();
afterAll(stop);

// A business that says on its orders and notes what the way of the goods will cost.
const { Expenses } = store.find('VoucherType', 'GST Invoice')!;
for (const series of ['Sales Order', 'Delivery Note', 'Delivery Return', 'Purchase Order', 'Receipt Note'])
  store.put('VoucherType', { ...store.find('VoucherType', series), Expenses });

/** Somebody who has no other open documents, and trades as the account of this id does. */
const newParty = (like: number): number =>
  store.put('Account', { ...store.get('Account', like), AccountID: 0, AccountName: crypto.randomUUID() }).AccountID;

async function saved({ state, rows }: Data): Promise<number> {
  const asked = { VVDTO: state, BDListJSON: JSON.stringify(rows) };
  const { BDCombo } = await ask('ReCalculateAllDetails', asked);
  const Amount = Math.round(BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, freight({ state })));
  const VVDTO = { ...state, TDTO: { ...state.TDTO, Amount } };
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList: BDCombo });
  expect(Message).toBe('');
  return Transaction.VouID;
}

/** Saves a document of two rows that charges 100 for freight, unless another amount is told. */
async function withFreight(series: string, party: number, Amount = 100): Promise<number> {
  const { VVDTO, BDList } = await type(series, party, {
    goods: [
      [3, 10],
      [4, 10],
    ],
  });
  VVDTO.ExpensesCombo[0].Amount = Amount;
  return saved({ state: VVDTO, rows: BDList });
}

/** "Make Invoice", of which only the first row is kept. */
async function made(source: number, series: string): Promise<Data> {
  const { VVDTO, VMDTO, number } = await goOn(source, series);
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VVDTO.VT.VoucherTypeID };
  return { state: { ...VVDTO, TDTO, ExpensesCombo: VMDTO.ExpenseList }, rows: VMDTO.BDList.slice(0, 1) };
}

/** "Pending Details", of which one row after the other is taken into a bill that has `rows` already. */
async function chosen(series: string, party: number, before?: Data): Promise<Data> {
  const state = before?.state ?? (await type(series, party, {})).VVDTO;
  const rows = before?.rows ?? [];
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const taken = rows.map(({ RefBillingID }: Data) => RefBillingID);
  const line = ReportData.find(({ BillingID }: Data) => !taken.includes(BillingID));
  const asked = { VVDTO: state, ListOfRData: [{ ...line, ImportQty: line.Pending }], BDJSON: JSON.stringify(rows) };
  const { VVDTO, BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
  return { state: VVDTO, rows: BDCombo };
}

const freight = ({ state }: Data): number => state.ExpensesCombo[0]?.Amount ?? 0;

test.each([
  ['Sales Order', 'GST Invoice', 104],
  ['Delivery Note', 'GST Invoice', 104],
  ['Purchase Order', 'Purchase', 201],
  ['Receipt Note', 'Purchase', 201],
])('freight of a %s is billed once, whichever way it goes into the bills', async (source, series, like) => {
  const party = newParty(like);
  const first = await withFreight(source, party);
  const whole = await made(first, series);
  expect(freight(whole)).toBe(100);
  // The person leaves 40 of it to the next bill.
  whole.state.ExpensesCombo[0].Amount = 60;
  await saved(whole);
  expect(freight(await made(first, series))).toBe(40);
  const rest = await chosen(series, party);
  expect(freight(rest)).toBe(40);
  await saved(rest);

  const second = await withFreight(source, party);
  const part = await chosen(series, party);
  expect(freight(part)).toBe(100);
  // Another row of the same document brings nothing more, and one of another document its own.
  const both = await chosen(series, party, part);
  expect(freight(both)).toBe(100);
  await withFreight(source, party);
  expect(freight(await chosen(series, party, both))).toBe(200);
  await saved(part);
  expect(freight(await made(second, series))).toBe(0);
});

/** Takes so many rows into a bill, one after the other. */
async function several(party: number, count: number): Promise<Data> {
  let bill: Data | undefined;
  for (let row = 0; row < count; row++) bill = await chosen('GST Invoice', party, bill);
  return bill!;
}

test('each of two orders that meet in a bill brings its own freight, and once', async () => {
  const party = newParty(104);
  const first = await withFreight('Sales Order', party, 67);
  await withFreight('Sales Order', party, 113);
  const VouID = await saved(await several(party, 1));
  const both = await several(party, 3);
  expect(freight(both)).toBe(113);
  await saved(both);
  expect(await ask('CancelVoucher', { VouID })).toBe('');
  expect(freight(await made(first, 'GST Invoice'))).toBe(67);
  expect(freight(await several(party, 1))).toBe(67);
});

test('what a bill leaves of the freight of two orders waits for the next one', async () => {
  const party = newParty(104);
  const orders = [await withFreight('Sales Order', party), await withFreight('Sales Order', party)];
  const bill = await several(party, 3);
  expect(freight(bill)).toBe(200);
  bill.state.ExpensesCombo[0].Amount = 120;
  await saved(bill);
  expect(freight(await made(orders[1], 'GST Invoice'))).toBe(80);
});

test('freight of an order leaves a bill with its last row', async () => {
  const party = newParty(104);
  await withFreight('Sales Order', party);
  await withFreight('Sales Order', party);
  const { state, rows } = await several(party, 4);
  const without = async (index: number, Amount = freight({ state })) => {
    state.ExpensesCombo[0].Amount = Amount;
    const [row] = rows.splice(index, 1);
    const asked = { VVDTO: state, BDJSON: JSON.stringify([row]), BDListJSON: JSON.stringify(rows) };
    state.ExpensesCombo = (await ask('DeleteProductRow', asked)).ExpensesCombo;
    return freight({ state });
  };
  expect([await without(3), await without(2)]).toEqual([200, 100]);
  // What somebody has typed is no order's.
  expect([await without(1, 130), await without(0)]).toEqual([130, 130]);
});

test('goods of a note that came back leave its freight to the bill', async () => {
  const party = newParty(104);
  const note = await withFreight('Delivery Note', party);
  const back = await chosen('Delivery Return', party);
  expect(freight(back)).toBe(0);
  await saved(back);
  expect(freight(await made(note, 'GST Invoice'))).toBe(100);
});

test('freight of an order waits for the bills of its notes, where these have no charges', async () => {
  const party = newParty(104);
  await withFreight('Sales Order', party);
  const series = store.find('VoucherType', 'Delivery Note')!;
  store.put('VoucherType', { ...series, Expenses: [] });
  const first = await saved(await chosen('Delivery Note', party));
  const second = await saved(await chosen('Delivery Note', party));
  store.put('VoucherType', series);
  const both = await chosen('GST Invoice', party, await chosen('GST Invoice', party));
  expect(freight(both)).toBe(100);
  const bill = await made(first, 'GST Invoice');
  expect(freight(bill)).toBe(100);
  await saved(bill);
  expect(freight(await made(second, 'GST Invoice'))).toBe(0);
});
