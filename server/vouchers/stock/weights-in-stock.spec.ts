import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, one, open, stop, store, type } = await startClerk();
afterAll(stop);

const setting = store.get('Setting', 1)!;
store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)' } });
const { ProductID: _, ...known } = store.get('Product', 1)!;
const { ProductID } = store.put('Product', {
  ...known,
  ProductName: 'Ring',
  AliasName: 'RING',
  Barcode: '',
  ProductType: 'MANUAL TRACKING',
});
const lies = () =>
  ['GrossWeight', 'NetWeight'].map((field) =>
    one(`SELECT round(sum(${field} * sign(QtyIn - QtyOut)), 4) FROM movements WHERE ProductID = ${ProductID}`),
  );

/** Saves a voucher with one row of rings, and answers its id. */
async function save(series: string, party: number, rings: readonly Data[]): Promise<number> {
  const body = await type(series, party, { goods: [[ProductID, rings.length]] });
  const [{ BillingID }] = body.BDList;
  const BatchInwardJSON = rings.map((ring) => ({ ...ring, ProductID, BillingID, QueryWarehouseID: 1, Qty: 1 }));
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, BatchInwardJSON });
  expect(Message).toBe('');
  return Transaction.VouID;
}

/** Opens a voucher, changes what it says of its batches, and saves it. */
async function saveAgain(VouID: number, change: (batch: Data) => Data): Promise<void> {
  const { VVDTO, BDList } = await open(VouID);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO });
  const BatchInwardJSON = VMDTO.BIList.map((batch: Data) => ({ ...batch, ...change(batch) }));
  expect((await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON })).Message).toBe('');
}

test('rings that are weighed anew leave nothing behind when they have gone', async () => {
  const bought = await save('Purchase', 201, [
    { BatchName: 'R-1', GrossWeight: 5.25, NetWeight: 5 },
    { BatchName: 'R-2', GrossWeight: 4, NetWeight: 4 },
  ]);
  const [first, second] = ['R-1', 'R-2'].map((name) => store.find('Batch', name)!);
  const sold = await save('GST Invoice', 104, [first]);
  expect(lies()).toEqual([4, 4]);

  // One is corrected by itself, the other one with its purchase.
  const { BatchTable } = await ask('FillBatchMaster', { BatchID: first.BatchID });
  expect(await ask('SaveBatchMaster', { BatchDTO: { ...BatchTable, Weight: 5.2, NetWeight: 4.9 } })).toBe('');
  expect(lies()).toEqual([4, 4]);
  await saveAgain(bought, ({ BatchName }) => (BatchName === 'R-2' ? { GrossWeight: 4.1 } : {}));
  expect(lies()).toEqual([4.1, 4]);

  // A bill that is saved once more says still what it said, and takes no more from stock.
  await saveAgain(sold, () => ({}));
  expect(lies()).toEqual([4.1, 4]);
  await save('GST Invoice', 104, [second]);
  expect(lies()).toEqual([0, 0]);
});
