import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startReader } from '../../testing/reader.ts';

const { article, ask, goTo, run, save, stop } = await startReader();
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

test('what goods are worth less that did not go is told beside the worth of those that went', async () => {
  const id = await article([['Purchase', 201, later(today(), -1), 10]]);
  goTo(2);
  await save('Purchase', 201, { goods: [[id, 10, { Rate: 300, IsRateTyped: true }]] });
  goTo(1);
  await save('GST Invoice', 102, { goods: [[id, 5]] });
  const namesIn = async (RegisterType: string) =>
    (await run('StockSummary', { ProductIDs: String(id), RegisterType })).map(({ ProductName }) => ProductName);
  expect(await namesIn('Detailed Stock Summary')).toContain('Revaluation');
  expect(await namesIn('Closing Stock Summary')).not.toContain('Revaluation');
  // An analysis of pieces has nothing to tell of it.
  const { Matrix1Text } = await ask('report', { ScreenID: idOf('SmartStockSummaryAnalysis'), RptDTO: {} });
  expect(JSON.parse(Matrix1Text).filter(({ ProductGroup }: Data) => !ProductGroup)).toEqual([]);
});
