import { afterAll, expect, test, vi } from 'vitest';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startReader, type Step } from '../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { run, save, store, stop, article, goTo } = await startReader();
afterAll(stop);

const [first, second] = [201, 202];

test.each<[what: string, steps: Step[], told: Data, days: number]>([
  [
    'what came first is sold',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 10],
      ['Purchase', second, '2026-12-20', 5],
    ],
    { AccountName: 'Vel Lamps And Fittings', Age1Qty: 5, Age1Amount: 500 },
    4,
  ],
  [
    'some of the first are left',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 7],
      ['Purchase', second, '2026-12-20', 5],
    ],
    { AccountName: 'Amaravathi Cable Industries', Age1Qty: 5, Age1Amount: 500, Age5Qty: 3, Age5Amount: 300 },
    258,
  ],
  [
    'what a customer brought back is no younger',
    [
      ['Purchase', first, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-05-02', 7],
      ['Sales Return', 102, '2026-12-22', 2],
    ],
    { Age5Qty: 5 },
    258,
  ],
])('goods are as old as the pieces that lie there: %s', async (_, steps, told, days) => {
  const ProductIDs = String(await article(steps));
  expect(await run('StockAgeingAnalysis', { ProductIDs })).toMatchObject([{ ...told, OD: days }]);
  expect(await run('BatchMovement', { ProductIDs, Status_Sort: 'All' })).toMatchObject([{ ...told, Days: days }]);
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

test('in a period that still runs goods are as old as today, and those that are yet to come have no age', async () => {
  const old = await article([['Purchase', first, '2026-04-10', 10]]);
  const coming = await article([['Purchase', first, '2026-12-30', 10]]);
  const asked = { ProductIDs: `${old},${coming}`, ToDate: '2027-03-31', Status_Sort: 'All' };
  for (const screen of ['StockAgeingAnalysis', 'BatchMovement', 'TrackReport'] as const)
    expect((await run(screen, asked)).map(({ OD, Days = OD }) => Days)).toEqual([258, 0]);
  const sold = await article([
    ['Purchase', first, '2026-04-10', 10],
    ['GST Invoice', 102, '2026-12-20', 2],
  ]);
  expect(await run('NonMovingProducts', { ...asked, ProductIDs: `${sold},${coming}` })).toEqual([]);
  expect(await run('NoSalesCustomers', { ...asked, AccountIDs: '102' })).toEqual([]);
});

test('goods in several warehouses of a place name each of them', async () => {
  const { WarehouseID: ToWarehouseID } = store.put('Warehouse', { WarehouseName: 'Loft', LocationID: 1 });
  const ProductID = await article([['Purchase', first, '2026-04-10', 10]]);
  await save('Stock Transfer', 0, {
    goods: [[ProductID, 4]],
    details: { FromWarehouseID: 1, ToWarehouseID },
  });
  expect(await run('BatchMovement', { ProductIDs: String(ProductID), Status_Sort: 'All' })).toMatchObject([
    { Warehouse: 'Main Store, Loft', ClQty: 10, Days: 258 },
  ]);
});

test('the worth of goods is that of the pieces that are owned, also of those out on a note', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', first, '2026-04-10', 7],
      [voucherKinds['Sale Challan'].series, 102, '2026-05-02', 6],
    ]),
  );
  const worth = { Stock: 1, ClRate: 100, ClAmount: 700 };
  for (const ShowGrouped of [false, true])
    expect(await run('StockSummary', { ProductIDs, ShowGrouped, RegisterType: 'Closing Stock Summary' })).toMatchObject(
      [worth],
    );
  expect(await run('NonMovingProducts', { ProductIDs })).toMatchObject([{ Stock: 1, Rate: 100, Amount: 700 }]);
});

test('goods run out, and services never do, however many were ordered', async () => {
  const { ProductID } = store.put('Product', {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Wiring of a room',
    NoInventory: true,
  });
  const lamp = await article([
    ['Purchase', first, '2026-04-10', 10],
    ['GST Invoice', 102, '2026-05-02', 10],
  ]);
  await save('Sales Order', 102, {
    goods: [
      [ProductID, 1],
      [lamp, 1],
    ],
  });
  const lacking = async (screen: Screen, RegisterType: string) =>
    (await run(screen, { ProductIDs: `${ProductID},${lamp}`, RegisterType }))
      .filter(({ Shortage }) => Shortage !== 0)
      .map(({ ProductID }) => ProductID);
  expect(await lacking('StockSummary', 'Nil Stock Summary')).toEqual([lamp]);
  expect(await lacking('PendingSalesOrder', 'Product Summary')).toEqual([lamp]);
  expect(await lacking('ReorderStatus', 'On Minimum Qty')).toEqual([lamp]);
});

test('no piece lies there for two customers', async () => {
  const lamp = await article([['Purchase', first, '2026-04-10', 39]]);
  for (const customer of [102, 103]) await save('Sales Order', customer, { goods: [[lamp, 30]] });
  const missing = async (more: Data = {}) => {
    const asked = { ProductIDs: String(lamp), RegisterType: 'Product Summary', ...more };
    return (await run('PendingSalesOrder', asked)).map(({ Stock, Shortage }) => [Stock, Shortage]);
  };
  const [early, late] = [
    [39, 0],
    [39, 21],
  ];
  expect([await missing(), await missing({ AccountIDs: '103' })]).toEqual([[early, late], [late]]);
  // What lies at the branch is not there for either.
  goTo(2);
  await save('Purchase', first, { goods: [[lamp, 50]] });
  goTo(1);
  expect(await missing()).toEqual([early, late]);
});

test('nobody is late with a bill that is paid, and it is not among those that are late', async () => {
  const asked = { SummaryOn: 'Detailed', ShowClearedInvoices: true };
  const bills = await run('BillsReceivable', asked);
  const [paid, open] = [true, false].map((isPaid) => bills.filter(({ Balance }) => !Balance === isPaid));
  expect([...new Set(paid.map(({ OD }) => OD))]).toEqual([0]);
  const late = await run('BillsReceivable', { ...asked, ShowODBillsOnly: true });
  expect(late.length).toBeGreaterThan(0);
  expect(open.map(({ VouID }) => VouID)).toEqual(expect.arrayContaining(late.map(({ VouID }) => VouID)));
  // The last weeks are short, and have nothing that was paid long ago.
  const recent = await run('BillsReceivable', { ...asked, ShowODOnDueDate: true, ShowODLessThanDays: 60 });
  const settled = recent.filter(({ Balance }) => !Balance).map(({ DueDate }) => DueDate);
  expect(settled.length).toBeGreaterThan(0);
  expect(settled.toSorted()[0] > '2026-10-25').toBe(true);
});

test('interest is asked of customers, and not of vendors who owe for goods that went back', async () => {
  await article([
    ['Purchase Return', first, '2026-05-02', 10],
    ['GST Invoice', 102, '2026-05-02', 10],
  ]);
  const owes = await run('PendingBills', { AccountIDs: String(first), SummaryOn: 'Detailed' });
  expect(owes.some(({ Balance }) => Balance > 0)).toBe(true);
  const charged = await run('InterestCalculation', { AccountIDs: `${first},102`, SearchValue: '18' });
  expect([...new Set(charged.map(({ AccountID }) => AccountID))]).toEqual([102]);
});
