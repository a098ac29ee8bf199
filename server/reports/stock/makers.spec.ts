import { afterAll, expect, test } from 'vitest';
import type { Goods } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';

const { run, save, stop, store } = await startReader();
afterAll(stop);

test('two batches of a medicine name their own makers and packings, and one that names none those of the product', async () => {
  const entry = (kind: string, ComboName: string) => store.put(kind, { ComboName }).ComboID;
  const product = {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Fever tablets',
    AliasName: '',
    Barcode: '',
  };
  const { ProductID } = store.put('Product', { ...product, Mfr: 'Asha', Packing: '10s' });
  const own = { MfrID: entry('Mfr', 'Bala'), PackingID: entry('Packing', '15s') };
  const batches = [
    store.put('Batch', { ProductID, BatchName: 'A', ...own }),
    store.put('Batch', { ProductID, BatchName: 'B' }),
  ];
  const goods = batches.map(({ BatchID, BatchName }): Goods => [ProductID, 5, { BatchID, BatchName }]);
  await save('Purchase', 201, { goods });
  const told = async (screen: 'BatchList' | 'PurchaseRegister', more = {}) =>
    (await run(screen, more))
      .filter((row) => row.ProductName === product.ProductName)
      .map(({ Batch, MfrName, Packing }) => [Batch, MfrName, Packing]);
  const both = [
    ['A', 'Bala', '15s'],
    ['B', 'Asha', '10s'],
  ];
  expect(await told('BatchList')).toEqual(both);
  // The register has no column for packings.
  const lines = await told('PurchaseRegister', { RegisterType: 'Detailed Register', VoucherType: 'Purchase' });
  expect(lines.map(([batch, maker]) => [batch, maker])).toEqual(both.map(([batch, maker]) => [batch, maker]));
});
