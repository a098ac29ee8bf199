import { afterAll, expect, test, vi } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Goods } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';
import { add } from '../shared/request.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { ask, article, database, one, run, save, store, stop, type } = await startReader();
afterAll(stop);

const september = { FromDate: '2026-09-01', ToDate: '2026-09-30' };
const screens = ['PurchaseVsSales', 'VendorPerformance', 'VendorStockAndSales'] as const;

test.each(screens)('%s counts all sales of a month, whenever their goods were bought', async (screen) => {
  const sold = add(await run('BusinessSummary', september), 'SalesValue');
  expect(sold).toBeGreaterThan(100_000);
  expect(add(await run(screen, september), 'SalesValue')).toBeCloseTo(sold, 0);
});

test('vendors of one article share its sales, whoever of them is asked for', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', 201, '2026-08-10', 30],
      ['GST Invoice', 102, '2026-08-20', 20],
      ['Purchase', 202, '2026-09-02', 30],
      ['GST Invoice', 102, '2026-09-20', 12, { Rate: 150 }],
    ]),
  );
  const told = async (more: Data) =>
    (await run('VendorStockAndSales', { ...september, ProductIDs, ...more })).map(
      ({ AccountID, PurchaseQty, OpQty, SalesQty, SalesValue, ClQty }) =>
        [AccountID, PurchaseQty, OpQty, SalesQty, SalesValue, ClQty] as const,
    );
  // Ten of the first vendor lay there still, and were sold first.
  const [first, second] = [
    [201, 0, 10, 10, 1500, 0],
    [202, 30, 0, 2, 300, 28],
  ];
  expect((await told({})).sort()).toEqual([first, second]);
  expect(await told({ AccountIDs: '201' })).toEqual([first]);
  expect(await told({ AccountIDs: '202' })).toEqual([second]);
});

test('each vendor has what his own batches have brought', async () => {
  const phone = { ...store.get('Product', 1), ProductID: 0, ProductName: 'Phone', AliasName: 'PHONE', Barcode: '' };
  const { ProductID } = store.put('Product', { ...phone, ProductType: 'MANUAL TRACKING' });
  const move = async (series: string, party: number, names: string[], Rate: number) => {
    const goods: Goods[] = [[ProductID, names.length, { Rate, IsRateTyped: true }]];
    const body = await type(series, party, { header: { VouDate: '2026-09-05' }, goods });
    const batches = names.map((BatchName) => {
      const own = { BatchName, BatchID: store.find('Batch', BatchName)?.BatchID };
      return { ...body.BDList[0], ...own, QueryWarehouseID: 1, Qty: 1, PurchaseRate: Rate };
    });
    expect((await ask('SaveVoucher', { ...body, BatchInwardJSON: batches })).Message).toBe('');
  };
  await move('Purchase', 201, ['Small'], 5000);
  await move('Purchase', 202, ['Large'], 50_000);
  await move('GST Invoice', 102, ['Small'], 6000);
  await move('GST Invoice', 102, ['Large'], 60_000);
  // One row can sell pieces of several batches.
  await move('Purchase', 201, ['Mini', 'Micro'], 5000);
  await move('GST Invoice', 102, ['Mini', 'Micro'], 6000);
  const rows = await run('VendorPerformance', { ...september, ProductIDs: String(ProductID) });
  expect(rows.map(({ AccountID, SalesValue, Profit }) => [AccountID, SalesValue, Profit]).sort()).toEqual([
    [201, 18_000, 3000],
    [202, 60_000, 10_000],
  ]);
});

test('what came with a note is its vendor’s before the bill comes, and once', async () => {
  const told = async (ProductIDs: number) =>
    (await run('VendorStockAndSales', { ...september, ProductIDs }))
      .map((row) => [row.AccountID, row.PurchaseQty, row.OpQty, row.SalesQty, row.ClQty])
      .sort();
  const shared = await article([
    ['Receipt Note', 201, '2026-08-20', 10],
    ['Purchase', 202, '2026-09-01', 5],
    ['GST Invoice', 102, '2026-09-10', 12],
  ]);
  expect(await told(shared)).toEqual([
    [201, 0, 10, 10, 0],
    [202, 5, 0, 2, 3],
  ]);
  const title = await article([
    ['Receipt Note', 201, '2026-08-20', 10],
    ['GST Invoice', 102, '2026-09-10', 2],
  ]);
  expect(await told(title)).toEqual([[201, 0, 10, 2, 8]]);
  const RefBillingID = one(`SELECT min(BillingID) FROM items WHERE ProductID = ${title}`);
  for (const [day, pieces] of [
    ['2026-09-28', 4],
    ['2026-10-05', 6],
  ] as const) {
    const header = { VouDate: `${day}T06:30:00.000Z` };
    await save('Purchase', 201, { header, goods: [[title, pieces, { RefBillingID }]] });
    expect(await told(title)).toEqual([[201, 4, 10, 2, 8]]);
  }
});

test.each(['Vendor Summary', 'City Summary'])(
  'behind goods that came from nobody stand these: %s',
  async (RegisterType) => {
    await article([['GST Invoice', 102, '2026-09-20', 3, { Rate: 150 }]]);
    const RptDTO = { ...september, RegisterType, ColumnName: 'SalesValue' };
    const RData = (await run('VendorPerformance', RptDTO)).find((row) => !row.AccountID && !row.City)!;
    expect(RData.SalesValue).toBeGreaterThanOrEqual(450);
    const { RDTO } = await ask('DrillDown', { ScreenID: idOf('VendorPerformance'), RptDTO, RData });
    expect(add(await run('VendorPerformance', RDTO), 'SalesValue')).toBe(RData.SalesValue);
  },
);

test('vendors share the sales of an article in whole pieces, also where some went another way', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', 201, '2026-09-01', 5],
      ['Purchase', 202, '2026-09-02', 5],
      ['Stock Outward', 102, '2026-09-05', 3],
      ['GST Invoice', 102, '2026-09-20', 4, { Rate: 150 }],
    ]),
  );
  const rows = await run('VendorStockAndSales', { ...september, ProductIDs });
  expect(rows.map(({ SalesQty, SalesValue }) => [SalesQty, SalesValue]).sort()).toEqual([
    [1, 150],
    [3, 450],
  ]);
});

test.each([
  ['some', 4, 6],
  ['all', 10, 0],
])('what lay there of a vendor was his, also where %s of it went back to him since', async (_, back, left) => {
  const ProductIDs = String(
    await article([
      ['Purchase', 201, '2026-08-10', 10],
      ['Purchase', 202, '2026-08-12', 10],
      ['Purchase Return', 202, '2026-09-12', back],
    ]),
  );
  const rows = await run('VendorStockAndSales', { ...september, ProductIDs });
  expect(rows.map((row) => [row.AccountID, row.OpQty, row.PurchaseReturnQty, row.SalesQty, row.ClQty]).sort()).toEqual([
    [201, 10, 0, 0, 10],
    [202, 10, back, 0, left],
  ]);
});

test('what lies at a place came from whoever delivered there, and from others only what was brought from elsewhere', async () => {
  const lamp = await article([]);
  /** Something of 1 September or later that happened at a place. */
  const at = async (LocationID: number, day: number, series: string, party: number, pieces: number) => {
    const header = { VouDate: `2026-09-${day}T06:30:00.000Z` };
    const VouID = await save(series, party, { header, goods: [[lamp, pieces, { Rate: 100, IsRateTyped: true }]] });
    for (const table of ['vouchers', 'movements'])
      database.prepare(`UPDATE ${table} SET LocationID = ? WHERE VouID = ?`).run(LocationID, VouID);
    return VouID;
  };
  const left = async (LocationIDs: string, more: Data = {}) =>
    (await run('VendorPerformance', { ...september, ...more, ProductIDs: String(lamp), LocationIDs }))
      .map(({ AccountID, ClQty }) => [AccountID, ClQty])
      .sort();
  await at(1, 10, 'Purchase', 201, 182);
  await at(2, 12, 'Purchase', 202, 50);
  expect([await left('1'), await left('2'), await left('')]).toEqual([
    [[201, 182]],
    [[202, 50]],
    [
      [201, 182],
      [202, 50],
    ],
  ]);
  // 20 of those in Dindigul are brought to Madurai.
  const moved = await at(2, 16, 'Stock Outward', 102, 20);
  database.prepare('UPDATE movements SET Owned = 0 WHERE VouID = ?').run(moved);
  database
    .prepare(
      `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut, Owned)
       SELECT VouID, BillingID, VouDate, CompanyID, 1, WarehouseID, ProductID, BatchID, QtyOut, 0, 0 FROM movements WHERE VouID = ?`,
    )
    .run(moved);
  const both = [
    [201, 182],
    [202, 20],
  ];
  expect([await left('1'), await left('2')]).toEqual([both, [[202, 30]]]);
  const october = { FromDate: '2026-10-01', ToDate: '2026-10-31' };
  expect(await left('1', october)).toEqual(both);
});

test('a month tells what came back by itself: pieces and worth of its trade are no less for it', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', 201, '2026-09-02', 30],
      ['Purchase Return', 201, '2026-09-03', 5],
      ['GST Invoice', 102, '2026-09-05', 20],
      ['Sales Return', 102, '2026-09-09', 4],
    ]),
  );
  const [month] = await run('BusinessSummary', { ...september, ProductIDs });
  expect(month).toMatchObject({ SalesQty: 20, SalesValue: 2000, SalesReturnValue: 400 });
  expect(month).toMatchObject({ PurchaseQty: 30, PurchaseValue: 3000, PurchaseReturnValue: 500 });
});
