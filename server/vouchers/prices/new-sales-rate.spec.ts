import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, open, stop, store, type } = await startClerk();
afterAll(stop);

let count = 0;
const article = (ProductType: string, SalesRate: number): number => {
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const name = `Article ${(count += 1)}`;
  const own = { ...known, ProductName: name, AliasName: name, Barcode: '', ProductType };
  return store.put('Product', withRatesAt(store, own, 1, { SalesRate, MRP: 0 })).ProductID;
};

/** Buys so much of some batches, each with what the dialog says of it. The bill may have come later than others. */
async function buy(ProductID: number, batches: readonly Data[], day = today()): Promise<number> {
  const header = { VouDate: `${day}T06:00:00.000Z` };
  const body = await type('Purchase', 201, { header, goods: [[ProductID, batches.length, { Rate: 50 }]] });
  const [{ BillingID }] = body.BDList;
  const own = { BillingID, ProductID, Qty: 1, QueryWarehouseID: 1, PurchaseRate: 50, CostRate: 50 };
  const { Message, Transaction } = await ask('SaveVoucher', {
    ...body,
    BatchInwardJSON: batches.map((batch) => ({ ...own, ...batch })),
  });
  expect(Message).toBe('');
  return Transaction.VouID;
}
/** Somebody corrects what a purchase says of its batches. */
async function correct(VouID: number, SalesRate: number): Promise<void> {
  const { VVDTO, BDList } = await open(VouID);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO });
  const BatchInwardJSON = VMDTO.BIList.map((own: Data) => ({ ...own, SalesRate }));
  expect((await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON })).Message).toBe('');
}
const batch = (BatchName: string): Data => store.find('Batch', BatchName)!;

async function change(ProductID: number, SalesRate: number): Promise<Data> {
  const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID });
  return (await ask('SaveChangeRates', { PULDTO: { ...PULDTO, SalesRate } })).LeftBehind;
}

test('what was sold at the price of its product comes back to that of the day', async () => {
  const ProductID = article('MANUAL TRACKING', 10620);
  const names = ['Own', 'Sold', 'Printed', 'Here'].map((name) => `${name} phone`);
  const prices = [{ SalesRate: 9000 }, { SalesRate: 10620 }, { SalesRate: 10620, MRP: 13000 }, { SalesRate: 10620 }];
  await buy(
    ProductID,
    names.map((BatchName, index) => ({ BatchName, ...prices[index] })),
  );
  for (const name of names.slice(0, 3)) {
    const { BatchID, BatchName } = batch(name);
    const body = await type('GST Invoice', 104, { goods: [[ProductID, 1]] });
    const split = { BillingID: body.BDList[0].BillingID, ProductID, BatchID, BatchName, Qty: 1, QueryWarehouseID: 1 };
    expect((await ask('SaveVoucher', { ...body, BatchInwardJSON: [split] })).Message).toBe('');
  }
  const ratesNow = () => names.map((name) => batch(name).SalesRate);
  const { Question } = await change(ProductID, 11800);
  expect(Question).toContain('Here phone at 10,620.00. Shall');
  // Nobody pays more than what is printed, with the tax.
  const highest = expect.closeTo(13000 / 1.18, 2);
  expect(ratesNow()).toEqual([9000, 11800, highest, 10620]);
  await change(ProductID, 11000);
  expect(ratesNow()).toEqual([9000, 11000, 11000, 10620]);
});

test('a purchase that leaves the books takes along only what it had said itself', async () => {
  const ProductID = article('MANUAL TRACKING', 100);
  await buy(ProductID, [{ BatchName: 'Raised', SalesRate: 100, Expiry: '2030-01-31' }]);
  const { BatchTable } = await ask('FillBatchMaster', { BatchID: batch('Raised').BatchID });
  expect(await ask('SaveBatchMaster', { BatchDTO: { ...BatchTable, SalesRate: 120, Expiry: '2031-01-31' } })).toBe('');
  const said = ['SalesRate', 'Expiry'].map((field) => batch('Raised')[field]);
  const now = () => ['SalesRate', 'Expiry'].map((field) => batch('Raised')[field]);
  const remove = async (VouID: number) => expect(await ask('DeleteVoucher', { VouID })).toMatch(/Deleted/);

  const again = { BatchName: 'Raised', SalesRate: 120, Expiry: '2031-01-31' };
  await remove(await buy(ProductID, [again]));
  expect(now()).toEqual(said);
  const dearer = await buy(ProductID, [{ ...again, SalesRate: 150 }]);
  const repeated = await buy(ProductID, [{ ...again, SalesRate: 150 }]);
  await remove(repeated);
  expect(now()).toEqual([150, said[1]]);
  await remove(dearer);
  expect(now()).toEqual(said);
});

test.each([1, 2, 3, 4, ...freshNumbers])(
  'a purchase that is deleted again leaves the price as it was (%i)',
  async (number) => {
    const dice = startDice(number);
    const ProductID = article('MANUAL TRACKING', 100);
    const BatchName = `Course ${ProductID}`;
    const bought = (SalesRate: number) => buy(ProductID, [{ BatchName, SalesRate }], later(today(), -dice(20)));
    const saved = [await bought(100)];
    const now = () => batch(BatchName).SalesRate;
    for (let step = 0; step < 8; step += 1) {
      const before = now();
      const SalesRate = dice(2) ? before : 100 + dice(5);
      expect(await ask('DeleteVoucher', { VouID: await bought(SalesRate) })).toMatch(/Deleted/);
      expect(now(), `step ${step}, ${SalesRate} after ${before}`).toBe(before);
      const [isBought, isTyped] = [dice(3) === 0, dice(3) === 0];
      if (isBought) saved.push(await bought(dice(2) ? now() : 100 + dice(5)));
      if (isTyped) {
        const { BatchTable } = await ask('FillBatchMaster', { BatchID: batch(BatchName).BatchID });
        expect(await ask('SaveBatchMaster', { BatchDTO: { ...BatchTable, SalesRate: 100 + dice(5) } })).toBe('');
      }
      if (dice(3) === 0) await correct(saved[dice(saved.length)], 100 + dice(5));
      if (saved.length > 1 && !dice(4)) await ask('DeleteVoucher', { VouID: saved.splice(dice(saved.length), 1)[0] });
    }
  },
);
