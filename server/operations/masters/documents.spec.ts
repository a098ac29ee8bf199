import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../../testing/server.ts';

const { ask, stop, book } = await startTestServer();
afterAll(stop);

const { store } = book;
const [batch] = store.list('Batch');
const product = store.get('Product', batch.ProductID)!;
const label = `${product.AliasName} ${batch.BatchName}`;
const look = (SearchString: string, role?: string) => ask('GetBatchDetailsByBatchName', { SearchString }, role);
const still = Buffer.from('\xff\xd8\xff\xe0 a photograph', 'latin1').toString('base64');
const save = (more: object, role?: string) =>
  ask(
    'SaveDocument',
    { DocDTO: { DocumentType: 'Batch', IDFieldValue: batch.BatchID, Remarks: still, ...more } },
    role,
  );

test('a photograph stays with its batch, once, however often it is sent', async () => {
  expect(await look(` ${label} `, 'cashier')).toMatchObject({
    Message: '',
    PDTO: { ProductName: product.ProductName },
    Batch: { BatchID: batch.BatchID, SalesRate: batch.SalesRate },
    IsProductUnitExist: 0,
  });
  const photograph = { SaveKey: 'a photograph' };
  expect([await save(photograph, 'cashier'), await save(photograph, 'cashier')]).toEqual(['', '']);
  expect(store.list('Document')).toMatchObject([{ Picture: `data:image/jpeg;base64,${still}` }]);
  expect(await look(label)).toMatchObject({ IsProductUnitExist: 1 });
});

test('goods without batches show the rates of their product', async () => {
  const plain = store.list('Product').find(({ ProductType }) => ProductType === 'GENERAL')!;
  expect(await look(plain.AliasName)).toMatchObject({ Batch: { BatchID: 0, SalesRate: plain.SalesRate } });
  expect(await look('no such code')).toEqual({ Message: 'No product has the code "no such code".' });
});

test.each([
  [{ Remarks: `data:image/png;base64,${Buffer.from('%PDF-1.7').toString('base64')}` }, 'Only images are supported.'],
  [{ Remarks: `data:image/svg+xml;base64,${Buffer.from('<svg/>').toString('base64')}` }, 'Only images are supported.'],
  [{ Remarks: undefined }, 'Only images are supported.'],
  [{ IDFieldValue: 0 }, 'This batch does not exist.'],
  [{}, 'Permission denied.', 'customer'],
])('%j is refused: %s', async (more, reason, role = 'administrator') => {
  const before = store.list('Document').length;
  expect(await save(more, role)).toBe(reason);
  expect(store.list('Document')).toHaveLength(before);
});
