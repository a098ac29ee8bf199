/*
 * Checks which rate the reports tell for goods: that of the batch or of the product, with or
 * without tax, per piece or per box. The tests share one server and its store, so they look up
 * their own product among the rows. Where a test changes the company settings for a while, it
 * registers the way back before the change, so that a failing expectation cannot leave them
 * changed for the next test.
 */
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { SalesPrices } from '../../../src/app/core/constants/vocabulary.ts';
import { later, today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startReader, type Step } from '../../testing/reader.ts';

const { article, ask, run, stop, store, type } = await startReader();
afterAll(stop);

test('each ring is worth its own price, not that of the article', async () => {
  // Without the ProductID the copy is stored as a product of its own, and the put answers the new
  // number that the rest of the test uses.
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const ring = { ...known, ProductName: 'Ring', AliasName: 'RING', Barcode: '', ProductType: 'MANUAL TRACKING' };
  const { ProductID } = store.put('Product', withRatesAt(store, ring, 1, { SalesRate: 400, MRP: 0 }));
  const body = await type('Purchase', 201, { goods: [[ProductID, 2, { Rate: 200 }]] });
  const [{ BillingID }] = body.BDList;
  // The last one has no price of its own.
  const BatchInwardJSON = [250, 0].map((SalesRate, index) => ({
    ...{ BillingID, ProductID, QueryWarehouseID: 1, Qty: 1, BatchName: `R-${index}`, PurchaseRate: 200, SalesRate },
  }));
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toBe('');

  const find = (rows: Awaited<ReturnType<typeof run>>) => rows.find((row) => row.ProductID === ProductID);
  // Two rings at a cost of 200 make 400. The first earns 250 - 200 = 50, the second falls back to
  // the 400 of the product and earns 200, together 250.
  expect(find(await run('StockAndSales'))).toMatchObject({ ClAmount: 400, ExpectedProfit: 250 });
  const bySalesRate = await run('StockSummary', { ValuationBy: 'Sales Rate' });
  // By sales rate they are worth 250 + 400 = 650, on average 325 each.
  expect(find(bySalesRate)).toMatchObject({ ClAmount: 650, ClRate: 325 });

  // Whoever looks at a ring is told what the counter asks for it.
  const told = async () => {
    // The reports name the batch in different fields, so the filter below takes BatchNo and falls
    // back to Batch. One row of each report and the answer of the lookup make the three rates
    // expected.
    const rows = [await run('BatchMovement'), await run('BarcodePrinting', { Status_Sort: 'In Stock' })].flat();
    const { Batch } = await ask('GetBatchDetailsByBatchName', { SearchString: 'R-0' });
    const first = rows.filter(({ Batch: name, BatchNo = name }) => BatchNo === 'R-0');
    return [...first, Batch].map(({ SalesRate }) => SalesRate);
  };
  expect(await told()).toEqual([250, 250, 250]);
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, ApplyRatesFromProductMaster: false } });
  // The batch still holds its 250. With the setting off that price is passed over, and all three
  // places tell the 400 of the product.
  expect(await told()).toEqual([400, 400, 400]);
});

test('a price that holds the tax earns as much in lists as in the purchase', async () => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, SalesPrices: SalesPrices.WithTax } });
  const goods = { CostRate: 100, SalesRate: 177, Rates: [], Units: [] };
  const ProductID = await article([['Purchase', 201, today(), 2, { Rate: 100 }]], goods);
  const told = async (report: Parameters<typeof run>[0], more = {}) =>
    (await run(report, more)).find((row) => row.ProductID === ProductID);
  // The expected numbers follow from a tax of 18%: 177 / 1.18 leaves 150, which is 50 more than
  // the cost of 100. That is 50% of the cost, but 33.33% of the price. Two pieces earn 100.
  const percents = { MarkupPercent: 50, ProfitPercent: 33.33 };
  expect(await told('ProductList', { RegisterType: 'Margin Setup' })).toMatchObject(percents);
  expect(await told('BatchMovement')).toMatchObject({ ...percents, ExpectedProfit: 100 });
  expect(await told('StockAndSales')).toMatchObject({ ExpectedProfit: 100 });
  // Whoever looks for what earns enough finds it by the same margin.
  for (const MarginFrom of [30, 40])
    for (const report of ['BatchMovement', 'TrackReport'] as const)
      expect([report, MarginFrom, !!(await told(report, { MarginFrom }))]).toEqual([
        report,
        MarginFrom,
        MarginFrom < 33,
      ]);
  expect(await told('BarcodePrinting', { Status_Sort: 'In Stock' })).toMatchObject({ MarkUp: 50, Margin: 33.33 });
});

test('goods to order again are told at what was paid for them, and begin with what somebody wants to lie there', async () => {
  // Cost and purchase rate are zero so that the list has to fall back to the latest purchase, at
  // 62 and not 60. Ten pieces lie there and 12 should, so 2 are missing, for 124.
  const bought = await article(
    [
      ['Purchase', 201, later(today(), -1), 5, { Rate: 60 }],
      ['Purchase', 201, today(), 5, { Rate: 62 }],
    ],
    { CostRate: 0, PurchaseRate: 0, Rates: [], Units: [], Details: [{ LocationID: 1, MinQty: 12 }] },
  );
  const asked = { ScreenID: idOf('ReorderStatus'), RptDTO: {} };
  const { RegDTO } = await ask('LoadReportComboValues', asked);
  // Takes the type that the screen preselects. By turnover the article would not be listed at all,
  // as none of it was sold.
  const RegisterType = RegDTO.RegisterTypeCombo[RegDTO.CmbRegisterTypeSelectedIndex];
  const rows = await run('ReorderStatus', { RegisterType });
  expect(rows.find(({ ProductID }) => ProductID === bought)).toMatchObject({ Shortage: 2, Rate: 62, Amount: 124 });
});

test('a rate is that of the unit in which the quantity beside it begins', async () => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, EnableMultipleUnit: true } });
  const [piece, box] = ['PCS', 'BOX'].map((name) => store.find('UnitName', name)!.ComboID);
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1 },
    { ProductUnitID: 2, UnitID: box, Unit: 48, Conversion: 48 },
  ];
  const steps: Step[] = [
    ['Purchase', 201, today(), 96, { Rate: 23.96 }],
    ['GST Invoice', 101, today(), 60],
  ];
  const soap = await article(steps, { UnitID: piece, Units });
  const rows = await run('StockSummary', { ShowGoodsInward: true });
  // The 96 pieces that came make 2 boxes of 48, so the rate beside them is 48 * 23.96 = 1150.08.
  // The 36 left do not fill a box and keep the rate of a piece.
  expect(rows.find(({ ProductID }) => ProductID === soap)).toMatchObject({
    ...{ InwSpl: '2 BOX', InwRate: 1150.08, InwAmount: 2300.16 },
    ...{ ClSpl: '36 PCS', ClRate: 23.96, ClAmount: 862.56 },
  });
});
