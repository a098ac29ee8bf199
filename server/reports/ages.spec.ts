import { afterAll, expect, test, vi } from 'vitest';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startReader, type Step } from './test-reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { run, save, store, stop, article } = await startReader();
afterAll(stop);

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

test('what came last week has had no time to be sold', async () => {
  const sold: Step[] = [
    ['Purchase', first, '2026-04-10', 10],
    ['GST Invoice', 102, '2026-05-02', 10],
  ];
  const [fresh, old] = [
    await article([...sold, ['Purchase', second, '2026-12-20', 5]]),
    await article([...sold, ['Purchase', second, '2026-11-20', 5]]),
  ];
  const still = await run('NonMovingProducts', { ProductIDs: `${fresh},${old}` });
  expect(still.map(({ ProductID }) => ProductID)).toEqual([old]);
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

test('the worth of goods is that of the pieces that are owned, also of those out on a note', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', first, '2026-04-10', 7],
      [voucherKinds['Sale Challan'].series, 102, '2026-05-02', 6],
    ]),
  );
  const worth = { ClQty: 1, ClRate: 100, ClAmount: 700 };
  for (const ShowGrouped of [false, true])
    expect(await run('StockSummary', { ProductIDs, ShowGrouped, RegisterType: 'Closing Stock Summary' })).toMatchObject(
      [worth],
    );
  expect(await run('NonMovingProducts', { ProductIDs })).toMatchObject([{ Stock: 1, Rate: 100, Amount: 700 }]);
});
