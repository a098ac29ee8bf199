import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { type Goods, startClerk } from '../vouchers/test-clerk.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { ask, save, store, stop } = await startClerk();
afterAll(stop);

const run = async (screen: Screen, more: Data): Promise<Data[]> =>
  (await ask('report', { ScreenID: idOf(screen), RptDTO: { ToDate: '2026-12-24T06:30:00.000Z', ...more } })).ReportData;

type Step = [series: string, party: number, day: string, pieces: number, more?: Goods[2]];

/** A new article with all that happened to it. */
async function article(steps: readonly Step[]): Promise<number> {
  const name = `Torch ${store.list('Product').length}`;
  const { ProductID } = store.put('Product', { ...store.get('Product', 1), ProductID: 0, ProductName: name });
  for (const [series, party, day, pieces, more] of steps)
    await save(series, party, {
      header: { VouDate: `${day}T06:30:00.000Z` },
      goods: [[ProductID, pieces, { Rate: 100, IsRateTyped: true, ...more }]],
    });
  return ProductID;
}

const [first, second] = [201, 202];

test.each<[what: string, steps: Step[], told: Data]>([
  [
    'what came first is sold',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 10],
      ['Purchase', second, '2026-12-20', 5],
    ],
    { Days: 4, AccountName: 'Vel Lamps And Fittings', Age1Qty: 5, Age1Amount: 500 },
  ],
  [
    'some of the first are left',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 7],
      ['Purchase', second, '2026-12-20', 5],
    ],
    { Days: 258, AccountName: 'Amaravathi Cable Industries', Age1Qty: 5, Age1Amount: 500, Age5Qty: 3, Age5Amount: 300 },
  ],
  [
    'what a customer brought back is no younger',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 7],
      ['Sales Return', 102, '2026-12-22', 2],
    ],
    { Days: 258, Age5Qty: 5 },
  ],
])('goods are as old as the pieces that lie there: %s', async (_, steps, told) => {
  const ProductIDs = String(await article(steps));
  for (const screen of ['StockAgeingAnalysis', 'BatchMovement'] as const)
    expect([screen, await run(screen, { ProductIDs, Status_Sort: 'All' })]).toEqual([
      screen,
      [expect.objectContaining(told)],
    ]);
});

test('goods in several warehouses of a place name each of them', async () => {
  const { WarehouseID: ToWarehouseID } = store.put('Warehouse', { WarehouseName: 'Loft', LocationID: 1 });
  const ProductID = await article([['Purchase', first, '2026-04-10', 10]]);
  await save('Stock Transfer', 0, {
    goods: [[ProductID, 4]],
    details: { FromWarehouseID: 1, ToWarehouseID },
  });
  expect(await run('BatchMovement', { ProductIDs: String(ProductID), Status_Sort: 'All' })).toMatchObject([
    { Warehouse: 'Main Store, Loft', Stock: 10, Days: 258 },
  ]);
});
