import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { today, yearOf } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, one, save, stop, store, type } = await startClerk();
afterAll(stop);

store.put('Company', { ...store.get('Company', 1), FirstYear: yearOf(today()) });
const [customer, vendor] = [104, 201];
const { ProductID: _, ...known } = store.get('Product', 1)!;
const shirt = { ...known, ProductName: 'Shirt', AliasName: 'SHIRT', Barcode: '', ProductType: 'MANUAL TRACKING' };
const { ProductID } = store.put('Product', shirt);

/** Saves a voucher with one batch of shirts, and answers the id of that. */
async function bring(series: string, party: number, BatchName: string, Qty: number, Rate: number): Promise<number> {
  const body = await type(series, party, { goods: [[ProductID, Qty, { Rate }]] });
  const [{ BillingID }] = body.BDList;
  const batch = { BillingID, ProductID, BatchName, Qty, QueryWarehouseID: 1, PurchaseRate: Rate, CostRate: Rate };
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON: [batch] })).Message).toBe('');
  return store.find('Batch', BatchName)!.BatchID;
}
const old = await bring('Opening Stock', 0, 'S / Red', 5, 310);
const bought = await bring('Purchase', vendor, 'M / Red', 4, 400);
const lies = (batch: number) => one(`SELECT sum(QtyIn - QtyOut) FROM movements WHERE BatchID = ${batch}`);

/** Chooses the shirts for a return, by their name or by the label of a batch. */
async function choose(series: string, party: number, batch: Data = {}, BDListJSON: Data[] = []) {
  const { VVDTO } = await type(series, party, {});
  const filling = { BDJSON: [{ SNo: 1, ProductID, ...batch }], VVDTO, BDListJSON };
  return ask('FillVoucherProductDetails', filling);
}

test('the label of a batch sends that one back, and no other that a bill knows', async () => {
  const labelled = await choose('Purchase Return', vendor, { BatchID: old, BatchName: 'S / Red' });
  expect(labelled.VVDTO).toMatchObject({ SoldLines: [], POSAlertMessage: expect.stringContaining('at its cost') });
  expect(labelled.BDDTO).toMatchObject({ Rate: 310, EnableBatchPopup: true });

  const known = await choose('Purchase Return', vendor, { BatchID: bought, BatchName: 'M / Red' });
  expect(known.VVDTO.SoldLines).toMatchObject([{ BatchID: bought, Pending: 4 }]);

  const sold = { BatchID: bought, BatchName: 'M / Red' };
  await save('GST Invoice', customer, { goods: [[ProductID, 1, sold]] });
  const told = async (batch: Data) => (await choose('Sales Return', customer, batch)).VVDTO.SoldLines.length;
  expect([await told({ BatchID: old }), await told(sold)]).toEqual([0, 1]);
});

test('for the name alone, batches from before the books stand beside those of the bills', async () => {
  const { VVDTO } = await choose('Purchase Return', vendor);
  const [ofBill, older, ...more] = VVDTO.SoldLines;
  expect([ofBill, older, more]).toMatchObject([{ BatchID: bought }, { BatchID: old, Pending: 5, Rate: 310 }, []]);

  const taken = async (ImportQty: number) =>
    ask('PendingItemsValidateAndProceed', { VVDTO, BDJSON: '[]', ListOfRData: [{ ...older, ImportQty }] });
  // Another row of the same return takes some already.
  const beside = [{ BillingID: 900, ProductID, BatchID: old, BatchName: 'S / Red', Qty: 2, Conversion: 1 }];
  expect((await choose('Purchase Return', vendor, {}, beside)).VVDTO.SoldLines[1]).toMatchObject({ Pending: 3 });
  expect((await taken(6)).Message).toMatch(/Only 5 of "Shirt" are in stock/);
  const { VVDTO: state, BDCombo, BatchCombo } = await taken(2);
  expect(BDCombo).toMatchObject([{ Qty: 2, Rate: 310, BatchName: 'S / Red' }]);
  state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: BDCombo, BatchInwardJSON: BatchCombo })).Message).toBe('');
  expect([lies(old), lies(bought)]).toEqual([3, 3]);
});
