import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startReader } from '../../testing/reader.ts';
import { add } from '../shared/request.ts';

const { article, ask, goTo, run, save, stop, store } = await startReader();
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

const intoGodown = { details: { FromWarehouseID: 1, ToWarehouseID: 2 } };

test('what is put into another warehouse comes there for what it is worth, and can be left out', async () => {
  const id = await article([['Purchase', 201, later(today(), -1), 10]]);
  await save('Stock Transfer', 0, { goods: [[id, 4]], ...intoGodown });
  const asked = { ProductIDs: String(id), RegisterType: 'Detailed Stock Summary' };
  const left = { InwQty: 10, InwRate: 100, InwAmount: 1000, OutQty: 0, OutAmount: 0, ClAmount: 1000 };
  expect(await run('StockSummary', { ...asked, ExcludeStockTransferEntries: true })).toMatchObject([left]);
  // A note has brought some of them, and others cost more later.
  const noted = await article([['Receipt Note', 201, later(today(), -3), 5]]);
  await save('Purchase', 201, { goods: [[noted, 10, { Rate: 100, IsRateTyped: true }]] });
  await save('Stock Transfer', 0, { goods: [[noted, 2]], ...intoGodown });
  await save('Purchase', 201, { goods: [[noted, 10, { Rate: 300, IsRateTyped: true }]] });
  const rows = await run('StockSummary', { ...asked, ProductIDs: String(noted), WithWarehouse: true });
  expect(rows.map(({ InwQty, InwAmount }) => [InwQty, InwAmount])).toEqual([
    [25, 4000],
    [2, 200],
  ]);
});

test('what came back is taken off the profits beside the stock', async () => {
  const id = await article([
    ['Purchase', 201, later(today(), -2), 10],
    ['GST Invoice', 102, later(today(), -1), 4, { Rate: 200 }],
    ['Sales Return', 102, today(), 3, { Rate: 200 }],
  ]);
  await save('Stock Transfer', 0, { goods: [[id, 2]], ...intoGodown });
  const asked = { ProductIDs: String(id), ShowProfits: true };
  for (const ExcludeStockTransferEntries of [false, true])
    expect(await run('StockSummary', { ...asked, ExcludeStockTransferEntries })).toMatchObject([
      { Stock: 9, SalesValue: 200, CostValue: 100, Profit: 100 },
    ]);
});

test.each([1, 2, ...freshNumbers])('each place earns what its bills say (%d)', async (seed) => {
  const dice = startDice(seed);
  const id = await article([]);
  const branches = store.list('LocationCompany');
  const there = [0, 0, 0];
  const done: string[] = [];
  for (let step = 0; step < 16; step++) {
    const [place, Rate] = [1 + dice(2), 50 + dice(100)];
    const series = there[place] ? ['Purchase', 'GST Invoice', 'GST Invoice', 'Location Outward'][dice(4)] : 'Purchase';
    const comes = series === 'Purchase';
    const pieces = 1 + dice(comes ? 40 : there[place]);
    const isSent = series === 'Location Outward';
    const { LocationCompanyID } = branches.find(({ LocationID }) => LocationID === 3 - place)!;
    goTo(place);
    await save(series, isSent ? 0 : comes ? 201 : 102, {
      header: { VouDate: `${later(today(), step - 20)}T06:30:00.000Z` },
      goods: [[id, pieces, { Rate, IsRateTyped: true }]],
      ...(isSent && { bill: { LocationTransferID: LocationCompanyID } }),
    });
    there[place] += comes ? pieces : -pieces;
    if (isSent) there[3 - place] += pieces;
    done.push(`${series} of ${pieces} at ${place} for ${Rate}`);
  }
  goTo(1);
  const asked = { ProductIDs: String(id) };
  for (const place of ['1', '2']) {
    const profits = (screen: Screen) =>
      run(screen, { ...asked, LocationIDs: place }).then((rows) => add(rows, 'Profit'));
    expect(await profits('StockAndSales'), `${place}: ${done.join(', ')}`).toBe(await profits('AccountWiseNormal'));
  }
});
