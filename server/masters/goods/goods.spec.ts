import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { printLabels } from '../../print/labels.ts';
import { today } from '../../basics/time.ts';
import { labelLayout, labelsOf } from '../../reports/labels.ts';
import { startTestServer } from '../../testing/server.ts';
import { findCode } from '../../vouchers/batches/scanned-codes.ts';
import { batchRates } from './batches.ts';
import { labelOf } from './label-codes.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const session = await signIn('administrator');
const ask = (operation: string, body: Data): Promise<any> =>
  call(operation, { Company: { CompanyID: 1, LocationID: 1 }, ...body, ...session });
const [first, second] = store.list('Product');

test('two products may have a batch of one name, and each label finds its own', async () => {
  const save = ({ ProductID }: Data) =>
    ask('SaveBatchMaster', { BatchDTO: { ProductID, BatchName: 'Z-77', SalesRate: 90, Markup: 20, Matrix6: 'Red' } });
  expect(await save(first)).toBe('');
  expect(await save(first)).toBe(`"${first.ProductName}" has a batch "Z-77" already.`);
  expect(await save(second)).toBe('');
  const batches = [first, second].map(({ ProductID }) =>
    store.list('Batch', 'Z-77').find((batch) => batch.ProductID === ProductID)!,
  );
  expect(batches).toMatchObject([{ MarkUp: 20, Matrix6: 'Red' }, { MarkUp: 20 }]);
  const print = (BatchIDs: unknown) =>
    ask('BarcodeReport', { RptDTO: { BatchIDs } }).then(({ ReportData }) =>
      ask('PrintBarcodes', { BarcodeList: ReportData }),
    );
  // A name of many letters fits on no label, and its code does.
  const long = { ...batches[0], BatchName: 'Z-77 in red, with long sleeves and a high collar' };
  store.put('Batch', long);
  for (const { BatchID } of batches) expect((await print(String(BatchID))).Message).toBe('');

  const context = { ...book, place: { CompanyID: 1, LocationID: 1 } } as unknown as Parameters<typeof findCode>[0];
  const codes = batches.map(({ BatchID }) => labelOf(context, BatchID)!);
  const found = () => codes.map((code) => findCode(context, code.toLowerCase()));
  expect(found()).toMatchObject(batches.map(({ BatchID }) => ({ batch: { BatchID } })));
  const taken = { PMDTO: { ...second, ProductID: 0, ProductName: 'Newest', AliasName: codes[0] }, PUJSON: '[]' };
  expect((await ask('SaveProduct', taken)).Message).toContain(`stands on labels of "${first.ProductName}"`);

  // What is not sold any more does not become something else.
  store.put('Batch', { ...long, IsInactive: true });
  expect(found()).toMatchObject([{ problem: expect.stringContaining('inactive') }, { batch: { BatchName: 'Z-77' } }]);
});

test.each([
  ['Rate', { PurchaseRate: 200, Discount: 10, Markup: 50 }, { CostRate: 180, SalesRate: 270 }],
  ['AddCost1', { PurchaseRate: 100, AdditionalCost1: 20, Markup: 10 }, { CostRate: 120, SalesRate: 132 }],
  ['CostRate', { PurchaseRate: 100, CostRate: 80, Markup: 25 }, { CostRate: 80, SalesRate: 100 }],
  ['SalesRate', { CostRate: 150, SalesRate: 225, Markup: 10 }, { CostRate: 150, SalesRate: 225, Markup: 50 }],
  ['Rate', { PurchaseRate: 118, Markup: 10 }, { CostRate: 100, SalesRate: 129.8 }, 1.18],
  ['SalesRate', { CostRate: 100, SalesRate: 177 }, { CostRate: 100, Markup: 50 }, 1.18],
])('a typed %s of %j makes %j', (typed, batch, rates, tax = 1) =>
  expect(batchRates(batch, typed, { bought: tax, sold: tax })).toMatchObject(rates),
);

test('a changed price counts from the next voucher on', async () => {
  const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID: first.ProductID });
  const changed = { PULDTO: { ...PULDTO, SalesRate: 123.5 }, PLDetailsDT: [] };
  expect(await ask('SaveChangeRates', changed)).toMatchObject({ Message: '' });
  expect(await ask('GetPDTO', { ProductID: first.ProductID, TDTO: {} })).toMatchObject({ SalesRate: 123.5 });
  expect(await ask('SaveChangeRates', { ...changed, PULDTO: { ...PULDTO, SalesRate: -1 } })).toMatchObject({
    Message: 'Rates cannot be negative.',
  });
});

test('a discount that is typed beside the rates is that of new rows here, and stands in the master', async () => {
  const { ProductID } = first;
  const opened = async () => (await ask('LoadChangeRatesComboValues', { ProductID })).PULDTO;
  const save = async (Discount: number) =>
    (await ask('SaveChangeRates', { PULDTO: { ...(await opened()), Discount } })).Message;
  expect([await save(5), (await opened()).Discount]).toEqual(['', 5]);
  const { PDetailsCombo } = await ask('FillProductDetails', { ProductID });
  const discounts = PDetailsCombo.map(({ LocationID, DiscountRate = 0 }: Data) => [LocationID, DiscountRate]);
  expect(Object.fromEntries(discounts)).toMatchObject({ 1: 5, 2: 0 });
  const VVDTO = { VT: store.find('VoucherType', 'GST Invoice'), TDTO: { VouDate: today() } };
  const { BDDTO } = await ask('FillVoucherProductDetails', { VVDTO, BDJSON: JSON.stringify([{ ProductID, Qty: 10 }]) });
  expect(BDDTO.TaxableAmount).toBeCloseTo(BDDTO.Rate * 9.5, 2);
  expect([await save(0), await save(101)]).toEqual(['', 'A discount cannot be above 100 %.']);
});

test('an article gets labels whether it has batches or not, found by its code', async () => {
  const { OptionData } = await ask('GetMultiSelectDataForOptions', { SearchString: 'Article', RptDTO: {} });
  const products = store.list('Product');
  const batches = store.list('Batch');
  const plain = products.find(({ ProductID }) => !batches.some((batch) => batch.ProductID === ProductID))!;
  const found = [plain, products.find(({ ProductID }) => ProductID === batches[0].ProductID)!].map(
    ({ AliasName }) => OptionData.find(({ Description }: Data) => Description.endsWith(AliasName)).ID,
  );
  const { ReportData } = await ask('BarcodeReport', { RptDTO: { BatchIDs: found.join(',') } });
  expect(ReportData).toMatchObject([
    { ProductID: plain.ProductID, BatchID: 0 },
    { ProductID: batches[0].ProductID, BatchID: found[1] },
  ]);
});

test('a code that fits on no label keeps nobody from printing the others', async () => {
  const AliasName = 'SCARF-OF-CASHMERE-WITH-EMBROIDERY-2026';
  const { ProductID: _, ...scarf } = first;
  const { ProductID } = store.put('Product', { ...scarf, ProductName: 'Scarf', AliasName, Barcode: '' });
  const [long, other] = [ProductID, second.ProductID].map((id) => ({ ProductID: id, BatchID: 0, PrintCopies: 1 }));
  const tooLong = `The code "${AliasName}" is too long for a label of 70 mm.`;
  expect(await ask('PrintBarcodes', { BarcodeList: [long, other] })).toMatchObject({ Message: '', LeftOut: [tooLong] });
  expect((await ask('PrintBarcodes', { BarcodeList: [long] })).Message).toBe(tooLong);
});

test.each([
  ['Plus Tax', 0, ['Price', 145.74]],
  ['With Tax', 0, ['Price', 123.5]],
  ['Plus Tax', 150, ['MRP', 150]],
])('a label says what is paid: prices %s, MRP %d', (SalesPrices, MRP, [caption, price]) => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, SalesPrices } });
  const { ProductID: _, Rates: __, ...bulb } = first;
  const rates = { SalesRate: 123.5, MRP, GSTRate: 18, GSTClassID: 0 };
  const { ProductID } = store.put('Product', { ...bulb, ProductName: `Bulb ${SalesPrices} ${MRP}`, ...rates });
  const context = { ...book, isAdmin: true, place: { CompanyID: 1, LocationID: 1 } } as unknown as Parameters<
    typeof labelsOf
  >[0];
  expect(labelsOf(context, [{ ProductID, PrintCopies: 1 }])).toMatchObject([{ caption, price }]);
  store.put('Setting', settings);
});

test('a thousand labels are printed, 24 on a sheet', async () => {
  const { RDTO } = await ask('LoadBarcodePrintingComboValues', {});
  const { ReportData } = await ask('BarcodeReport', { RptDTO: { ...RDTO, Status_Sort: 'All Products' } });
  const labels = ReportData.slice(0, 10).map(({ ProductName, ProductCode, MRP }: Data) => ({
    name: ProductName,
    code: ProductCode,
    caption: 'MRP',
    price: MRP,
    copies: 100,
  }));
  const file = await printLabels(labels, labelLayout(store));
  expect(file.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(42);
  expect((await ask('PrintBarcodes', { BarcodeList: ReportData.slice(0, 3) })).Message).toBe('');
  const many = { BarcodeList: [{ ...ReportData[0], PrintCopies: 10_001 }] };
  expect((await ask('PrintBarcodes', many)).Message).toContain('10000 at most');
});
