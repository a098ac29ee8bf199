import { afterAll, expect, test } from 'vitest';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startReader } from '../../testing/reader.ts';

const { ask, run, stop, store, type } = await startReader();
afterAll(stop);

test('each ring is worth its own price, not that of the article', async () => {
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const ring = { ...known, ProductName: 'Ring', AliasName: 'RING', Barcode: '', ProductType: 'MANUAL TRACKING' };
  const { ProductID } = store.put('Product', withRatesAt(store, ring, 1, { SalesRate: 400 }));
  const body = await type('Purchase', 201, { goods: [[ProductID, 2, { Rate: 200 }]] });
  const [{ BillingID }] = body.BDList;
  // The last one has no price of its own.
  const BatchInwardJSON = [250, 0].map((SalesRate, index) => ({
    ...{ BillingID, ProductID, QueryWarehouseID: 1, Qty: 1, BatchName: `R-${index}`, PurchaseRate: 200, SalesRate },
  }));
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toBe('');

  const find = (rows: Awaited<ReturnType<typeof run>>) => rows.find((row) => row.ProductID === ProductID);
  expect(find(await run('StockAndSales'))).toMatchObject({ ClAmount: 400, ExpectedProfit: 250 });
  const bySalesRate = await run('StockSummary', { ValuationBy: 'Sales Rate' });
  expect(find(bySalesRate)).toMatchObject({ ClAmount: 650, ClRate: 325 });
});
