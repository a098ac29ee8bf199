/*
 * Buys, sells and brings back goods that exist only once, telephones with an IMEI and a ring in a
 * batch of its own, and checks the server's reply together with the stock left. The steps within a
 * test build on each other, so their order matters. `save` turns lists of device numbers into a
 * voucher with its batches for the telephones; the ring goes through a small helper of its own.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, stop, stock, store, type } = await startClerk();
afterAll(stop);

const [vendor, customer] = [201, 104];
/**
 * Without its id, the copied product is stored as a new one each time.
 */
const { ProductID: _, ...known } = withRatesAt(store, store.get('Product', 1)!, 1, { SalesRate: 18000, MRP: 0 });
const phone = {
  ProductName: 'Telephone',
  AliasName: 'TEL',
  Barcode: '',
  ProductType: 'IMEI TRACKING',
};
const { ProductID } = store.put('Product', { ...known, ...phone });
/**
 * A second article of the same kind shows whether a number is compared within one article or
 * across all of them.
 */
const { ProductID: white } = store.put('Product', {
  ...known,
  ...phone,
  ProductName: 'White telephone',
  AliasName: 'TEL-W',
});
const [one, other] = ['356938035643809', '490154203237518'];

/** Saves a voucher with a row for each list of numbers, and answers what was said. */
async function save(
  series: string,
  ...rows: (readonly [imei: string, pieces?: number, article?: number])[][]
): Promise<string> {
  const party = series.startsWith('Purchase') ? vendor : customer;
  // The quantity of a row is the sum of its pieces, so that row and batches agree even where one
  // number is given twice.
  const goods = rows.map((own): [number, number] => [
    own[0][2] ?? ProductID,
    own.reduce((sum, [, pieces = 1]) => sum + pieces, 0),
  ]);
  const body = await type(series, party, { goods });
  const BatchInwardJSON: Data[] = rows.flatMap((own, index) =>
    own.map(([BatchName, Qty = 1, article = ProductID]) => {
      // A number already known for this very article keeps its batch; otherwise 0 is sent, also
      // when another article has the same number.
      const BatchID = store.namesakes('Batch', BatchName).find((batch) => batch.ProductID === article)?.BatchID ?? 0;
      const { BillingID } = body.BDList[index];
      return { BillingID, ProductID: article, BatchID, BatchName, QueryWarehouseID: 1, Qty };
    }),
  );
  return (await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message;
}

test('each telephone is bought, sold and brought back once', async () => {
  const twice = `Only one device has the IMEI "${one}".`;
  const there = `The device with the IMEI "${one}" is in stock already.`;
  // `left` counts the first article only: the last purchase that succeeds brings one "SN-1" of
  // each article and raises it from 2 to 3. After a refusal it must stay as it was, which shows
  // that nothing of the refused voucher remains, even where the check runs after storing.
  const told: [series: string, rows: Parameters<typeof save>[1][], reply: string, left: number][] = [
    ['Purchase', [[[one, 2]]], twice, 0],
    ['Purchase', [[[one], [one]]], twice, 0],
    ['Purchase', [[[one]], [[one]]], twice, 0],
    ['Purchase', [[[one]], [[one, 1, white]]], twice, 0],
    ['Purchase', [[[one], [other]]], '', 2],
    ['Purchase', [[[one]]], there, 2],
    ['Purchase', [[[one, 1, white]]], there, 2],
    ['Sales Return', [[[one]]], there, 2],
    ['GST Invoice', [[[one]]], '', 1],
    ['Sales Return', [[[one]]], '', 2],
    // Two makers count their devices each for himself.
    ['Purchase', [[['SN-1']], [['SN-1', 1, white]]], '', 3],
    ['Purchase', [[['SN-1']]], 'The device with the IMEI "SN-1" is in stock already.', 3],
  ];
  for (const [series, rows, reply, left] of told)
    expect([series, await save(series, ...rows), stock(ProductID)]).toEqual([series, reply, left]);

  // Whoever has the telephone in his hand finds where it came from, and who had it.
  const { ReportData } = await ask('report', { ScreenID: idOf('SearchEngine'), RptDTO: { SearchValue: one } });
  // Only vouchers that were really stored are found, one of each kind; the refused attempts with
  // the same number leave no trace.
  expect(ReportData.map(({ VoucherType }: Data) => VoucherType).sort()).toEqual(['Purchase', 'Sale', 'Sale Return']);
});

test('a ring that lies in stock was not sold, and comes back no second time', async () => {
  const { ProductID } = store.put('Product', {
    ...known,
    ProductName: 'Ring',
    AliasName: 'RING',
    ProductType: 'MANUAL TRACKING',
  });
  const bought = await type('Purchase', vendor, { goods: [[ProductID, 1, { Rate: 100 }]] });
  const [{ BillingID }] = bought.BDList;
  const BatchInwardJSON = [{ BillingID, ProductID, BatchName: 'R-17', Qty: 1, QueryWarehouseID: 1 }];
  expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON })).Message).toBe('');
  const { BatchID, BatchName } = store.find('Batch', 'R-17')!;
  const sell = async (Qty: number, more: Data = {}) => {
    // A negative quantity marks the row as a return, and `more` comes last so that it can replace
    // the batch.
    const row = { BatchID, BatchName, IsReturn: Qty < 0, ...more };
    return (await ask('SaveVoucher', await type('Counter Sale', 0, { goods: [[ProductID, Qty, row]] }))).Message;
  };
  const there = '"R-17" of "Ring" lies in stock: it was not sold.';
  // The ring was bought and never sold, so a return would make two of it where only one ever came
  // in.
  expect([await sell(-1), await sell(-1, { BatchID: -1 })]).toEqual([there, 'Choose the batch of "Ring".']);
  // Once it is sold, a return would bring the stock back to one, and the reply asks about the sale
  // instead.
  expect([await sell(1), await sell(-1)]).toEqual(['', expect.stringMatching(/^"Ring" stands on Sale/)]);
  // The latest row of the ring is that of its sale, to which the return has to refer.
  const { RefBillingID } = database
    .prepare('SELECT max(BillingID) AS RefBillingID FROM items WHERE ProductID = ?')
    .get(ProductID)!;
  const again = () => sell(-1, { RefBillingID });
  // A row that names its sale is passed over by the look at the stock; the second return fails
  // because nothing of that sale is open any more.
  expect([await again(), await again(), stock(ProductID)]).toEqual([
    '',
    expect.stringMatching(/^Nothing of "Ring" is open/),
    1,
  ]);
  expect(await sell(-1)).toBe(
    'All "Ring" (R-17) that were sold without a name have come back. Choose the customer who bought it.',
  );
});
