import { afterAll, expect, test } from 'vitest';
import { today } from '../../basics/time.ts';
import { startReader } from '../../testing/reader.ts';

const { article, run, save, stop } = await startReader();
afterAll(stop);

test('goods that only changed their warehouse have neither come nor gone', async () => {
  const id = await article([['Purchase', 201, today(), 50]]);
  const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
  await save('Stock Transfer', 0, { goods: [[id, 30]], details });
  await save('GST Invoice', 102, { goods: [[id, 4]] });
  const told = { ProductIDs: String(id) };
  expect(await run('StockAndSales', told)).toMatchObject([
    { PurchaseQty: 50, InwQty: 50, InwAmount: 5000, SalesQty: 4, CostValue: 400, ClQty: 46 },
  ]);
  // Whoever asks for one warehouse reads what came there.
  expect(await run('StockAndSales', { ...told, WarehouseIDs: '2' })).toMatchObject([{ InwQty: 30, ClQty: 30 }]);
});
