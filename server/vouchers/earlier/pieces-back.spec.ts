import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { sum } from '../record/sums-of-rows.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, goTo, open, save, store, stock, type, stop } = await startClerk();
afterAll(stop);

/** An article in batches A, B and C, and somebody who is new. */
let count = 0;
function fresh(ProductType = 'MANUAL TRACKING') {
  const own = { ProductID: 0, ProductName: `Syrup ${++count}`, AliasName: '', ProductType };
  const { ProductID } = store.put('Product', {
    ...withRatesAt(store, store.get('Product', 1)!, 1, { MRP: 0 }),
    ...own,
  });
  const { AccountID: party } = store.put('Account', { AccountName: `Customer ${count}`, GroupID: 22 });
  const [A, B, C] = ['A', 'B', 'C'].map((letter) => `${letter}${count}`);
  const splits = (row: Data, batches: string[], Qty = 1, QueryWarehouseID = 1, Free = 0) =>
    batches.map((BatchName) => ({
      ...{ BillingID: row.BillingID, ProductID, BatchName, Qty, Free, QueryWarehouseID },
      BatchID: store.find('Batch', BatchName)?.BatchID,
    }));
  /** Trades so many of each of some batches in one row, and so many more for nothing. */
  const trade = async (series: string, account: number, batches: string[], each: number, free = 0): Promise<number> => {
    const row = { Rate: 100, Free: free * batches.length };
    const typed = await type(series, account, { goods: [[ProductID, each * batches.length, row]] });
    const BatchInwardJSON = splits(typed.BDList[0], batches, each, 1, free);
    const { Message, Transaction } = await ask('SaveVoucher', { ...typed, BatchInwardJSON });
    expect(Message).toBe('');
    return Transaction.VouID;
  };
  const offered = async (series: string): Promise<{ VVDTO: Data; lines: Data[] }> => {
    const { VVDTO } = await type(series, party, {});
    return { VVDTO, lines: (await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' })).ReportData };
  };
  /** Takes so many of one batch from the list, and lays them into a warehouse if one is named. */
  const take = async (series: string, batch: string, ImportQty: number, warehouse?: number): Promise<string> => {
    const { VVDTO, lines } = await offered(series);
    const ListOfRData = lines.filter(({ BatchName }) => BatchName === batch).map((line) => ({ ...line, ImportQty }));
    const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
    const { VVDTO: state, BDCombo: BDList, BatchCombo } = taken;
    state.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
    const BatchInwardJSON = warehouse ? splits(BDList[0], [batch], ImportQty, warehouse) : BatchCombo;
    return (await ask('SaveVoucher', { VVDTO: state, BDList, BatchInwardJSON })).Message;
  };
  /** Opens a saved voucher, and says that its row was about other batches. */
  const correct = async (VouID: number, batches: string[]): Promise<string> => {
    const { VVDTO, BDList } = await open(VouID);
    const row = { ...BDList[0], BatchID: 0, BatchName: batches.join(', ') };
    return (await ask('SaveVoucher', { VVDTO, BDList: [row], BatchInwardJSON: splits(row, batches) })).Message;
  };
  const lying = () =>
    database
      .prepare('SELECT BatchID, sum(Qty) AS Qty FROM lying WHERE ProductID = ? GROUP BY BatchID HAVING sum(Qty) <> 0')
      .all(ProductID)
      .map(({ BatchID, Qty }) => `${Qty} ${store.get('Batch', BatchID)!.BatchName}`)
      .sort();
  return { party, batches: [A, B, C], trade, offered, take, correct, lying };
}

test.each([
  ['warehouse', 1, 2],
  ['place', 2, undefined],
])('what came back to another %s is back, and only the other batch is still out', async (_, place, warehouse) => {
  const { party, batches, trade, offered, take, lying } = fresh();
  const [A, B] = batches;
  await trade('Purchase', 201, [A, B], 20);
  await trade('GST Invoice', party, [A, B], 3);
  goTo(place);
  expect(await take('Sales Return', A, 3, warehouse)).toBe('');
  goTo(1);
  expect((await offered('Sales Return')).lines).toMatchObject([{ BatchName: B, Pending: 3 }]);
  expect(await take('Sales Return', B, 3)).toBe('');
  expect(lying()).toEqual([`20 ${A}`, `20 ${B}`]);
});

test('of delivered pieces those are left that were neither billed nor came back', async () => {
  const { party, batches, trade, offered, take, lying } = fresh();
  const [A, B] = batches;
  await trade('Purchase', 201, [A, B], 10);
  await trade('Delivery Note', party, [A, B], 3);
  expect(await take('GST Invoice', A, 2)).toBe('');
  expect(await take('Delivery Return', A, 1)).toBe('');
  expect((await offered('Delivery Return')).lines).toMatchObject([{ BatchName: B, Pending: 3 }]);
  expect(await take('Delivery Return', B, 3)).toBe('');
  expect(lying()).toEqual([`10 ${B}`, `8 ${A}`]);
});

test('no row of a bill takes the delivered pieces of another one', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'Delivery Note')!;
  const settings = store.get('VoucherSettings', VoucherTypeID);
  store.put('VoucherSettings', { ...settings, VoucherTypeID, FreeQtyRequired: true });
  const { party, batches, trade, offered } = fresh();
  const [A, B] = batches;
  await trade('Purchase', 201, batches, 10);
  await trade('Delivery Note', party, batches, 2, 1);
  const { VVDTO, lines } = await offered('GST Invoice');
  const ListOfRData = lines.map((line) => ({ ...line, ImportQty: line.BatchName === A ? 1 : line.Pending }));
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  const { VVDTO: state, BDCombo: BDList } = taken;
  // Two free pieces come along.
  expect(sum(BDList, 'Qty') + sum(BDList, 'Free')).toBe(6);
  state.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  const { Transaction } = await ask('SaveVoucher', { VVDTO: state, BDList });
  const billed = database.prepare('SELECT BatchID, -sum(Owned) AS pieces FROM movements WHERE VouID = ? GROUP BY 1');
  const names = billed.all(Transaction.VouID).map((own) => [store.get('Batch', own.BatchID)!.BatchName, own.pieces]);
  expect(names).toEqual([
    [A, 3],
    [B, 3],
  ]);
});

test.each([
  ['GST Invoice', 'Sales Return'],
  ['Purchase', 'Purchase Return'],
  ['Delivery Note', 'GST Invoice'],
  ['Receipt Note', 'Purchase'],
])('the piece of a %s that a %s has taken stays there, others can be corrected', async (series, next) => {
  const { party, batches, trade, take, correct, lying } = fresh();
  const [A, B, C] = batches;
  const isSale = next !== 'Purchase' && series !== 'Purchase';
  if (isSale) await trade('Purchase', 201, batches, 1);
  const first = await trade(series, party, [A, B], 1);
  expect(await take(next, A, 1)).toBe('');
  const before = lying();
  expect(await correct(first, [B, C])).toMatch(`1 of "Syrup ${count}", ${A}, are already imported`);
  expect(lying()).toEqual(before);
  expect(await correct(first, [A, C])).toBe('');
});

test('free pieces that came back stay on their bill', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  store.put('VoucherSettings', {
    ...store.get('VoucherSettings', VoucherTypeID),
    VoucherTypeID,
    FreeQtyRequired: true,
  });
  const before = stock(1);
  const sold = await save('GST Invoice', 104, { goods: [[1, 10, { Free: 2 }]] });
  await save('Sales Return', 104, { goods: [[1, 5]] });
  const { VVDTO, BDList } = await open(sold);
  const change = async (Free: number) =>
    (await ask('SaveVoucher', { VVDTO, BDList: [{ ...BDList[0], Free }] })).Message;
  expect([await change(0), await change(1)]).toEqual([expect.stringMatching(/^1 free pieces of/), '']);
  const rest = await type('Sales Return', 104, { goods: [[1, 5]] });
  rest.BDList[0].Free = 2;
  expect((await ask('SaveVoucher', rest)).Message).toMatch(/^Only 0 free pieces of .* are open/);
  await save('Sales Return', 104, { goods: [[1, 5]] });
  expect(stock(1)).toBe(before);
});

test('a telephone leads to whoever bought it last, whoever brings it', async () => {
  const { party, batches, trade, take } = fresh('IMEI TRACKING');
  const [A, B, C] = batches;
  await trade('Purchase', 201, batches, 1);
  await trade('GST Invoice', party, [A], 1);
  await trade('Delivery Note', party, [B], 1);
  await trade('Counter Sale', 0, [C], 1);
  const scan = async (account: number, TxtProductCodeText: string) => {
    const { VVDTO } = await type('Counter Sale', account, {});
    const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText };
    const reply = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
    return reply.VVDTO.ErrorMessage || reply.BDCombo[0].RefBillingID;
  };
  const other = fresh().party;
  for (const account of [0, other])
    expect([await scan(account, A), await scan(account, B)]).toEqual([
      expect.stringMatching(/was sold by .* to "Customer/),
      expect.stringMatching(/left with the delivery note/),
    ]);
  expect([await scan(other, C), await scan(0, C)]).toEqual([
    expect.stringMatching(/without a name/),
    expect.any(Number),
  ]);
  expect(await scan(party, A)).toEqual(expect.any(Number));
  // Once it is back, it goes to the next one.
  expect(await take('Sales Return', A, 1)).toBe('');
  await trade('GST Invoice', other, [A], 1);
  expect([await scan(party, A), await scan(other, A)]).toEqual([
    expect.stringMatching(/was sold by .* to "Customer/),
    expect.any(Number),
  ]);
});
