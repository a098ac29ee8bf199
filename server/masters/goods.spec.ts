/*
 * Checks batches, rates and labels against one test server that starts before the tests and stops
 * after them. Requests go through `ask` with an administrator's session, while `store` reads the
 * same book directly, so a test can compare an answer with what was stored. What one test saves,
 * such as batches or a changed price, is still there for those after it.
 */
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { printLabels } from '../print/labels.ts';
import { labelLayout } from '../reports/labels.ts';
import { startTestServer } from '../test-server.ts';
import { findCode, labelOf } from '../vouchers/codes.ts';
import { batchRates } from './batches.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const session = await signIn('administrator');
/**
 * The body comes after the default place and can replace it; the session comes last, so no body
 * can override it.
 */
const ask = (operation: string, body: Data): Promise<any> =>
  call(operation, { Company: { CompanyID: 1, LocationID: 1 }, ...body, ...session });
const [first, second] = store.list('Product');

test('two products may have a batch of one name, and each label finds its own', async () => {
  const save = ({ ProductID }: Data) =>
    ask('SaveBatchMaster', { BatchDTO: { ProductID, BatchName: 'Z-77', SalesRate: 90, Markup: 20, Matrix6: 'Red' } });
  expect(await save(first)).toBe('');
  // An empty answer means saved, a text says why not. The name is taken per product, so the second
  // product may still use it below.
  expect(await save(first)).toBe(`"${first.ProductName}" has a batch "Z-77" already.`);
  expect(await save(second)).toBe('');
  const place = { CompanyID: 1, LocationID: 1 };
  // Only these two fields exist behind the cast: anything else read from the context would be
  // undefined.
  const context = { store, place } as Parameters<typeof findCode>[0];
  for (const product of [first, second]) {
    const batch = store.list('Batch', 'Z-77').find(({ ProductID }) => ProductID === product.ProductID)!;
    expect(batch).toMatchObject({ MarkUp: 20, Matrix6: 'Red' });
    expect(findCode(context, labelOf(context, product, batch))).toMatchObject({ batch: { BatchID: batch.BatchID } });
  }
});

// The typed field decides what is derived. 200 less 10% costs 180, and 50% on top gives 270; a
// typed sales rate of 225 over a cost of 150 turns the markup of 10 into 50.
test.each([
  ['Rate', { PurchaseRate: 200, Discount: 10, Markup: 50 }, { CostRate: 180, SalesRate: 270 }],
  ['AddCost1', { PurchaseRate: 100, AdditionalCost1: 20, Markup: 10 }, { CostRate: 120, SalesRate: 132 }],
  ['CostRate', { PurchaseRate: 100, CostRate: 80, Markup: 25 }, { CostRate: 80, SalesRate: 100 }],
  ['SalesRate', { CostRate: 150, SalesRate: 225, Markup: 10 }, { CostRate: 150, SalesRate: 225, Markup: 50 }],
])('a typed %s of %j makes %j', (typed, batch, rates) => expect(batchRates(batch, typed)).toMatchObject(rates));

test('a changed price counts from the next voucher on', async () => {
  const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID: first.ProductID });
  const changed = { PULDTO: { ...PULDTO, SalesRate: 123.5 }, PLDetailsDT: [] };
  expect(await ask('SaveChangeRates', changed)).toBe('');
  expect(await ask('GetPDTO', { ProductID: first.ProductID, TDTO: {} })).toMatchObject({ SalesRate: 123.5 });
  expect(await ask('SaveChangeRates', { ...changed, PULDTO: { ...PULDTO, SalesRate: -1 } })).toBe(
    'Rates cannot be negative.',
  );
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
  // Ten products with 100 copies each make 1000 labels, and 1000 / 24 rounds up to 42 sheets. The
  // `\b` keeps `/Pages` from being counted.
  expect(file.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(42);
  expect((await ask('PrintBarcodes', { BarcodeList: ReportData.slice(0, 3) })).Message).toBe('');
  // One copy more than the limit.
  const many = { BarcodeList: [{ ...ReportData[0], PrintCopies: 10_001 }] };
  expect((await ask('PrintBarcodes', many)).Message).toContain('10000 at most');
});
