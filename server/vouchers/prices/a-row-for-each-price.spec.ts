import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, open, stop, store, type } = await startClerk();
afterAll(stop);

const [vendor, customer] = [201, 104];
const { ProductID: _, ...known } = withRatesAt(store, store.get('Product', 1)!, 1, { SalesRate: 100, MRP: 0 });
const { ProductID }: Data = store.put('Product', {
  ...known,
  ...{ ProductName: 'Tablets', AliasName: 'TAB', Barcode: '', ProductType: 'MANUAL TRACKING' },
});

/** A row whose goods somebody has chosen by their batches, and the rows that come of it. */
async function divide(series: string, batches: Data[], more: Data = {}): Promise<{ state: Data } & Data> {
  const { VVDTO: state, BDList } = await type(series, series.startsWith('Purchase') ? vendor : customer, {
    goods: [[ProductID, 0]],
  });
  const [row] = BDList;
  const BatchInwardJSON = batches.map((batch) => ({
    ProductID,
    QueryWarehouseID: 1,
    ...batch,
    BillingID: row.BillingID,
  }));
  const reply = await ask('BatchAfterUpdateBehaviourWise', {
    VVDTO: state,
    BDJSON: [{ ...row, ...more }],
    BatchInwardJSON,
  });
  return { state, rows: [reply.BDDTO, ...reply.BDCombo], batches: reply.BatchCombo };
}

async function saveDivided({ state, rows, batches }: Data): Promise<number> {
  state.TDTO.Amount = Math.round(rows.reduce((total: number, row: Data) => total + row.NetAmount, 0));
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: state, BDList: rows, BatchInwardJSON: batches });
  expect(Message).toBe('');
  return Transaction.VouID;
}

const figures = (rows: Data[], ...fields: string[]) => rows.map((row) => fields.map((field) => row[field]));

test('goods of two prices are two rows, bought and sold', async () => {
  const bought = await divide('Purchase', [
    { BatchName: 'A', Qty: 6000, PurchaseRate: 1.21, SalesRate: 118, MRP: 118 },
    { BatchName: 'B', Qty: 4000, PurchaseRate: 1.22, SalesRate: 120, MRP: 120 },
  ]);
  expect(figures(bought.rows, 'BatchName', 'Qty', 'Amount')).toEqual([
    ['A', 6000, 7260],
    ['B', 4000, 4880],
  ]);
  await saveDivided(bought);
  const [a, b] = ['A', 'B'].map((name) => store.list('Batch').find((batch) => batch.BatchName === name)!);

  const taken = [
    { ...b, Qty: 1 },
    { ...a, Qty: 2 },
  ];
  const sold = await divide('GST Invoice', taken, { DiscountBy: 'DiscountAmount', DiscountAmount: 35.6 });
  expect(figures(sold.rows, 'BatchID', 'Qty', 'Rate', 'MRP', 'DiscountAmount', 'TaxableAmount')).toEqual([
    [b.BatchID, 1, 120, 120, 12, 108],
    [a.BatchID, 2, 118, 118, 23.6, 212.4],
  ]);
  // One that costs the same stands in the row of the other, and what is free goes along.
  const same = store.put('Batch', { ...a, BatchID: 0, BatchName: 'C' });
  expect(figures((await divide('GST Invoice', [...taken, { ...same, Free: 1 }])).rows, 'Qty', 'Free')).toEqual([
    [1, 1],
    [2, 0],
  ]);
  expect(figures((await divide('GST Invoice', [...taken, { ...same, Qty: 1 }])).rows, 'BatchName')).toEqual([
    ['B'],
    ['A, C'],
  ]);
  // They still cost what their batches do when the whole bill is priced anew.
  const { state, rows } = await divide('GST Invoice', [
    { ...a, Qty: 1 },
    { ...same, Qty: 1 },
  ]);
  const anew = { VVDTO: state, BDListJSON: JSON.stringify(rows.map((row: Data) => ({ ...row, PricelistID: 7 }))) };
  expect(figures((await ask('ReCalculateAllDetails', anew)).BDCombo, 'BatchID', 'Rate')).toEqual([[0, 118]]);
  // An order was made at one price, and so is what somebody typed for all.
  const ordered = await divide('GST Invoice', taken, { RefBillingID: 9, Rate: 110 });
  expect(figures(ordered.rows, 'Qty', 'Rate')).toEqual([[3, 110]]);
  const unpriced = await divide('GST Invoice', taken, { RefBillingID: 9, Rate: 0 });
  expect(figures(unpriced.rows, 'Qty', 'Rate')).toEqual([
    [1, 120],
    [2, 118],
  ]);

  const VouID = await saveDivided(sold);
  const left = database.prepare('SELECT BatchID, QtyOut FROM movements WHERE VouID = ? ORDER BY BatchID').all(VouID);
  expect(left.map((row) => Object.values(row))).toEqual([
    [a.BatchID, 2],
    [b.BatchID, 1],
  ]);
});

test('a purchase with two prices of one batch leaves the last one, however often it is saved', async () => {
  const twice = [150, 165].map((SalesRate) => ({
    BatchName: 'Twice',
    Qty: 5,
    PurchaseRate: SalesRate - 50,
    SalesRate,
  }));
  await saveDivided(await divide('Purchase', twice.slice(0, 1)));
  const { BatchID } = store.find('Batch', 'Twice')!;
  const VouID = await saveDivided(
    await divide(
      'Purchase',
      twice.map((batch) => ({ ...batch, BatchID })),
    ),
  );
  expect(store.get('Batch', BatchID)!.SalesRate).toBe(165);

  const { VVDTO: state, BDList: rows } = await open(VouID);
  const saved = database.prepare("SELECT data ->> '$.BIList' AS list FROM vouchers WHERE VouID = ?").get(VouID)!;
  await saveDivided({ state, rows, batches: JSON.parse(String(saved.list)) });
  expect(store.get('Batch', BatchID)!.SalesRate).toBe(165);
});

test('a purchase from before, with several rates in one row, leaves each batch its own', async () => {
  const { VVDTO: state, BDList } = await type('Purchase', vendor, { goods: [[ProductID, 4, { Rate: 175 }]] });
  const { BillingID } = BDList[0];
  const batches = [100, 200].map((PurchaseRate, index) => ({
    ...{ BillingID, ProductID, BatchName: `Old ${index}`, Qty: 1 + 2 * index, PurchaseRate },
  }));
  await saveDivided({ state, rows: BDList, batches });
  const stored = batches.map(({ BatchName }) => store.find('Batch', BatchName)!);
  expect(stored.map(({ PurchaseRate }) => PurchaseRate)).toEqual([100, 200]);
  const back = await divide(
    'Purchase Return',
    stored.map((batch) => ({ ...batch, Qty: 1 })),
  );
  expect(figures(back.rows, 'Rate')).toEqual([[100], [200]]);
});

test.each([
  { BusinessVertical: 'JEWELLERY (RETAIL)' },
  { BusinessVertical: 'FASHION JEWELLERY', GrossWeightRequired: true },
])('of rings that were sold together each comes back with its own weight: $BusinessVertical', async (shop) => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, ...shop } });
  const rings = [5, 8, 5].map((GrossWeight, index) => ({
    ...{
      BatchName: `Ring ${index} ${shop.BusinessVertical}`,
      Qty: 1,
      PurchaseRate: 900,
      SalesRate: 1000,
      GrossWeight,
      NetWeight: GrossWeight,
    },
  }));
  await saveDivided(await divide('Purchase', rings));
  const stored = rings.map(({ BatchName }) => ({ ...store.find('Batch', BatchName), Qty: 1 }));
  const sold = await divide('GST Invoice', stored);
  expect(figures(sold.rows, 'Qty', 'GrossWeight')).toEqual([[3, 18]]);
  const VouID = await saveDivided(sold);
  const weights = database.prepare('SELECT GrossWeight FROM movements WHERE VouID = ? ORDER BY BatchID').all(VouID);
  expect(weights.map(({ GrossWeight }) => GrossWeight)).toEqual([5, 8, 5]);
  // They are gone, and the list of what was sold tells their weight still.
  const RptDTO = { ProductIDs: String(ProductID), Status_Sort: 'All' };
  const { ReportData } = await ask('report', { ScreenID: idOf('BatchMovement'), RptDTO });
  const listed = ReportData.filter(({ Batch }: Data) => Batch.endsWith(shop.BusinessVertical));
  expect(figures(listed, 'ClQty', 'GrossWeight')).toEqual([5, 8, 5].map((weight) => [0, weight]));

  const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(VouID)!;
  for (const weight of [5, 8, 5]) {
    const { VVDTO: state } = await type('Sales Return', customer, {});
    const asked = { VVDTO: state, ListOfRData: [{ BillingID, ImportQty: 1 }], BDJSON: [] };
    const { BDCombo: rows, BatchCombo: batches } = await ask('PendingItemsValidateAndProceed', asked);
    expect(rows[0].GrossWeight).toBe(weight);
    await saveDivided({ state, rows, batches });
  }
});

test('rings without a price get a row each, so that each comes back at its own', async () => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)' } });
  const rings = [10, 3].map((GrossWeight) => ({
    ...{ BatchName: `Unpriced ${GrossWeight}`, Qty: 1, PurchaseRate: 900, GrossWeight, NetWeight: GrossWeight },
  }));
  await saveDivided(await divide('Purchase', rings));
  for (const { BatchName } of rings) store.put('Batch', { ...store.find('Batch', BatchName)!, SalesRate: 0 });
  const sold = await divide(
    'GST Invoice',
    rings.map(({ BatchName }) => ({ ...store.find('Batch', BatchName), Qty: 1 })),
  );
  expect(figures(sold.rows, 'Qty', 'GrossWeight')).toEqual([
    [1, 10],
    [1, 3],
  ]);
});
