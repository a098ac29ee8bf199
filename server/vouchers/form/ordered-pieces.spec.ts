import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';
import { sum } from '../record/sums-of-rows.ts';

const { ask, save, stock, stop, store, type } = await startClerk();
afterAll(stop);

let count = 0;
/** Rings that lie in stock, each with its label or so many under one, and somebody who has ordered some of them at a price. */
async function ordered(pieces: number, Rate: number, lying: number, Qty = 1, Free = 0) {
  const name = `Ring ${++count}`;
  const known = { ...store.get('Product', 1), ProductID: 0, Barcode: '', ProductType: 'MANUAL TRACKING' };
  const { ProductID } = store.put('Product', { ...known, ProductName: name, AliasName: name });
  const { AccountID } = store.put('Account', { AccountName: `Bride ${count}`, GroupID: 22, IsBillwiseOn: true });
  const labels = Array.from({ length: lying }, (_, n) => `${name}-${n + 1}`);
  const bought = await type('Purchase', 201, { goods: [[ProductID, lying * Qty, { Rate: 100 }]] });
  const [{ BillingID }] = bought.BDList;
  const BatchInwardJSON = labels.map((BatchName, n) => ({
    ...{ BillingID, ProductID, BatchName, Qty, QueryWarehouseID: 1, PurchaseRate: 100, SalesRate: 1000 * (n + 1) },
  }));
  expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON })).Message).toBe('');
  await save('Sales Order', AccountID, { goods: [[ProductID, pieces, { Rate, IsRateTyped: true, Free }]] });

  const { VVDTO } = await type('Counter Sale', AccountID, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: line.Pending }));
  let bill = await ask('PendingItemsValidateAndProceed', { VVDTO, BDJSON: '[]', ListOfRData });
  const scan = async (TxtProductCodeText: string, TxtRateText = '') => {
    const body = { BDListJSON: bill.BDCombo, BatchInwardJSON: bill.BatchCombo };
    bill = await ask('POSSelectProduct', { VVDTO: { ...bill.VVDTO, TxtProductCodeText, TxtRateText }, ...body });
    return [bill.VVDTO.ErrorMessage, bill.VVDTO.POSAlertMessage];
  };
  const rows = () => bill.BDCombo.map((row: Data) => [row.BatchName, row.Qty, row.Rate]);
  const pay = async () => {
    bill.VVDTO.TDTO.Amount = Math.round(sum(bill.BDCombo, 'NetAmount'));
    const body = { VVDTO: bill.VVDTO, BDList: bill.BDCombo, BatchInwardJSON: bill.BatchCombo };
    return [(await ask('SaveVoucher', body)).Message, stock(ProductID)];
  };
  return { labels, scan, rows, pay };
}

test('the labels of pieces that were ordered fill the rows of their order', async () => {
  const { labels, scan, rows, pay } = await ordered(2, 900, 3);
  expect(await scan(labels[2])).toEqual(['', '']);
  expect(rows()).toEqual([
    [labels[2], 1, 900],
    ['', 1, 900],
  ]);
  await scan(labels[0]);
  expect(rows()).toEqual([
    [labels[2], 1, 900],
    [labels[0], 1, 900],
  ]);
  // One more was not ordered, and has its own price.
  await scan(labels[1]);
  expect(rows()[2]).toEqual([labels[1], 1, 2000]);
  expect(await pay()).toEqual(['', 0]);
});

test('the only piece that lies here is on the bill before it is scanned', async () => {
  const { labels, scan, rows, pay } = await ordered(1, 900, 1);
  expect(await scan(labels[0])).toEqual(['', `"${labels[0]}" was ordered, and is on the bill.`]);
  expect(rows()).toEqual([[labels[0], 1, 900]]);
  // With a rate it is scanned for that.
  await scan(labels[0], '950');
  expect(rows()).toEqual([[labels[0], 1, 950]]);
  expect(await pay()).toEqual(['', 0]);
  // That is for one of them, and five stay at what was agreed.
  const five = await ordered(5, 900, 1, 5);
  await five.scan(five.labels[0], '800');
  expect(five.rows()).toEqual([[five.labels[0], 5, 900]]);
});

test('a piece that is free with an order is on the bill before it is scanned', async () => {
  for (const series of ['Sales Order', 'Counter Sale']) {
    const { VoucherTypeID } = store.find('VoucherType', series)!;
    store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
  }
  const { labels, scan } = await ordered(0, 900, 1, 1, 1);
  expect(await scan(labels[0])).toEqual(['', `"${labels[0]}" was ordered, and is on the bill.`]);
});
