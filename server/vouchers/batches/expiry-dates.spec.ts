/*
 * Checks against a test server which expiry date a batch ends up with when several papers, a merge
 * or its own screen say something of it. Each test makes a medicine of its own, so batches with
 * the same name in other tests do not interfere. The body of a paper comes from bringing(), goes
 * out through ask(), and expiries() then reads the store itself. An empty Message means that the
 * paper was saved, while AsksFirst marks a question that has to be agreed to before the same paper
 * is sent again.
 */
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, open, save, stop, store, type } = await startClerk();
afterAll(stop);

const [soon, late] = [later(today(), 30), later(today(), 500)];

/** Another medicine that is kept in batches. */
const medicine = (): number =>
  store.put('Product', {
    ...withRatesAt(store, store.get('Product', 1)!, 1, { MRP: 0 }),
    ProductID: 0,
    ProductName: `Tablets ${store.list('Product').length}`,
    ProductType: 'MANUAL TRACKING',
  }).ProductID;

/**
 * A lot without a name goes into batch "001", so two such lots of one medicine meet in the same
 * batch.
 */
type Lot = [pieces: number, Expiry: string, BatchName?: string];

/** A purchase, or another paper that brings goods, with a row for each lot. */
async function bringing(ProductID: number, lots: readonly Lot[], series = 'Purchase'): Promise<Data> {
  const goods = lots.map(([pieces]): [number, number] => [ProductID, pieces]);
  const { VVDTO, BDList } = await type(series, 201, { goods });
  const BatchInwardJSON = lots.map(([Qty, Expiry, BatchName = '001'], index) => {
    // Row and lot are joined by this number alone: the first pair gets -1, the second -2. It
    // relies on BDList keeping the order of the goods.
    BDList[index].BillingID = -1 - index;
    return { BillingID: -1 - index, ProductID, BatchName, Expiry, Qty, PurchaseRate: 10 };
  });
  return { VVDTO, BDList, BatchInwardJSON };
}

const expiries = (ProductID: number) => store.batchesOf(ProductID).map(({ BatchName, Expiry }) => [BatchName, Expiry]);

test.each(['Purchase', 'Receipt Note', 'Stock Inward'])(
  'a %s asks before goods that lie here get the expiry date of others',
  async (series) => {
    const ProductID = medicine();
    expect((await ask('SaveVoucher', await bringing(ProductID, [[10, soon]]))).Message).toBe('');
    // Whoever types no date, or the same, says nothing new.
    for (const same of ['', soon])
      expect((await ask('SaveVoucher', await bringing(ProductID, [[1, same]], series))).Message).toBe('');
    // Kept whole, because the same paper is sent once more below, then with the consent.
    const other = await bringing(ProductID, [[5, late]], series);
    const { Message, AsksFirst } = await ask('SaveVoucher', other);
    expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/^Batch "001" of "Tablets \d+" expires on /)]);
    // The question has stored nothing: the batch still has its first date.
    expect(expiries(ProductID)).toEqual([['001', soon]]);

    const named = await bringing(ProductID, [[5, late, '001-2']], series);
    expect((await ask('SaveVoucher', named)).Message).toBe('');
    expect(expiries(ProductID)).toEqual([
      ['001', soon],
      ['001-2', late],
    ]);
    // Consent is the very text of the question, sent back in Agreed.
    expect((await ask('SaveVoucher', { ...other, Agreed: [Message] })).Message).toBe('');
    expect(expiries(ProductID)[0]).toEqual(['001', late]);
  },
);

test('two medicines do not become one while a batch of both expires on two days', async () => {
  const products = [medicine(), medicine()];
  for (const [index, Expiry] of [soon, late].entries())
    expect((await ask('SaveVoucher', await bringing(products[index], [[10, Expiry]]))).Message).toBe('');
  const [MergeFromID, MergeToID] = products;
  // A function, as the same merge is tried before and after the batch is renamed.
  const merge = () => ask('MergeEntries', { MergeFromID, MergeToID, ComboType: 'Product' });
  expect((await merge()).Message).toMatch(/Both have a batch "001", but with other expiry dates/);
  const [batch] = store.batchesOf(MergeFromID);
  // Under another name the batch no longer meets its namesake, so both move over and the medicine
  // that stays has two.
  await ask('SaveBatchMaster', { BatchDTO: { ...batch, BatchName: '001-2' } });
  expect((await merge()).Message).toBe('');
  expect(expiries(MergeToID)).toHaveLength(2);
});

test('two rows of one purchase cannot say two dates of a batch unasked', async () => {
  // Neither lot has a name, so both rows speak of "001" within one paper, before anything of it is
  // in the store.
  const both = await bringing(medicine(), [
    [10, soon],
    [5, late],
  ]);
  expect(await ask('SaveVoucher', both)).toMatchObject({ AsksFirst: true });
});

test('a mistyped date is corrected unasked in the purchase that brought all of the batch, also when some is sold', async () => {
  const ProductID = medicine();
  const { Message, Transaction } = await ask('SaveVoucher', await bringing(ProductID, [[10, soon]]));
  expect(Message).toBe('');
  const { BatchID, BatchName } = store.batchesOf(ProductID)[0];
  await save('GST Invoice', 104, { goods: [[ProductID, 3, { BatchID, BatchName }]] });
  const { VouID } = Transaction;
  const opened = await open(VouID);
  // The lot names its BatchID this time, and all 10 pieces, though 3 of them are sold by now.
  const BatchInwardJSON = opened.BDList.map(({ BillingID }: Data) => ({
    ...{ BillingID, ProductID, BatchID, BatchName, Expiry: late, Qty: 10, PurchaseRate: 10 },
  }));
  expect(await ask('SaveVoucher', { ...opened, BatchInwardJSON })).toMatchObject({ Message: '' });
  expect(expiries(ProductID)).toEqual([['001', late]]);
});

test('a date that is emptied in the screen of the batch is gone', async () => {
  const ProductID = medicine();
  expect((await ask('SaveVoucher', await bringing(ProductID, [[10, soon]]))).Message).toBe('');
  const { BatchID } = store.batchesOf(ProductID)[0];
  // Read anew for each change, so that the second one starts from what the first has saved.
  const shown = async () => (await ask('FillBatchMaster', { BatchID })).BatchTable;
  const change = async (Expiry: string | null) =>
    expect(await ask('SaveBatchMaster', { BatchDTO: { ...(await shown()), Expiry } })).toBe('');
  // The screen first sets a date of its own. Emptying it must then bring back neither that one nor
  // the date of the purchase.
  await change(late);
  await change(null);
  expect((await shown()).Expiry || '').toBe('');
  const { VVDTO, BDList } = await type('GST Invoice', 104, { goods: [[ProductID, 1]] });
  // What is offered for a sale has to agree with the screen: no date there either.
  const { BatchCombo } = await ask('LoadInitialBatchValues', {
    ...{ VVDTO, BVDTO: {}, BatchInwardJSON: '[]', BDJSON: BDList },
  });
  expect(BatchCombo[0].Expiry || '').toBe('');
});
