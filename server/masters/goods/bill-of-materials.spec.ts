import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startTestServer } from '../../testing/server.ts';
import { billOfMaterials } from './bill-of-materials.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;
const session = await signIn('administrator');
const ask = (operation: string, body: Data) =>
  call(operation, { Company: { CompanyID: 1, LocationID: 1 }, ...body, ...session });
const [board, frame, lamp, scrap] = store.list('Product');

const save = (product: Data, materials: [Data, number][], more: Data = {}) =>
  ask('SaveBillOfMaterials', {
    BOMDTO: {
      ProductID: product.ProductID,
      Qty: 2,
      Materials: [...materials.map(([{ ProductID }, Qty]) => ({ ProductID, Qty })), { SNo: 9 }],
      ...more,
    },
  });

test('a bill is kept, changed and deleted, and no product contains itself', async () => {
  const ByProducts = [{ ProductID: scrap.ProductID, Qty: 0.2 }];
  const Materials = [{ ProductID: frame.ProductID, Qty: 16, Expenses: 30 }];
  expect(await save(board, [], { Materials, ByProducts })).toBe('');
  expect(billOfMaterials(database, board.ProductID)).toEqual({
    qty: 2,
    materials: [{ ProductID: frame.ProductID, Qty: 16, Expenses: 30 }],
    byProducts: [{ ProductID: scrap.ProductID, Qty: 0.2, Expenses: 0 }],
  });
  const made = { ProductID: board.ProductID, Qty: 5 };
  const { BDCombo }: any = await ask('GetProductionParts', { BDJSON: [made] });
  expect(BDCombo).toMatchObject([
    { ListName: 'Consumption List', ProductID: frame.ProductID, Qty: 40, Expenses: 75 },
    { ListName: 'By Product List', ProductID: scrap.ProductID, Qty: 0.5 },
  ]);
  expect(await save(frame, [[lamp, 1]])).toBe('');

  const [name, other] = [`"${board.ProductName}"`, `"${lamp.ProductName}"`];
  expect(await save(lamp, [[board, 1]])).toBe(`${other} cannot be made of ${name}, which is made of it.`);
  expect(await save(lamp, [[lamp, 1]])).toBe(`${other} cannot be made of itself.`);
  expect(await save(board, [[lamp, 1]])).toBe(`${name} has a bill of materials already.`);
  expect(await save(lamp, [[scrap, 0]])).toBe(`The quantity of "${scrap.ProductName}" must be above zero.`);
  expect(await save(lamp, [[scrap, 1]], { Qty: 0 })).toBe('Output Qty must be above zero.');

  const { BOMID } = store.list('BOM').find(({ ProductID }) => ProductID === board.ProductID)!;
  const { Rates: _, ...priced } = frame;
  store.put('Product', { ...priced, CostRate: 0, PurchaseRate: 45 });
  const shown: any = await ask('FillBillOfMaterials', { BOMID });
  const { ProductName, UnitID } = frame;
  expect(shown.Materials).toMatchObject([{ ProductName, UnitID, CostRate: 45, Expenses: 30 }]);
  expect(await ask('SaveBillOfMaterials', { BOMDTO: { ...shown, Qty: 4 } })).toBe('');
  expect(billOfMaterials(database, board.ProductID)?.qty).toBe(4);
  expect(await ask('DeleteBillOfMaterials', { BOMID })).toBe('');
  expect(billOfMaterials(database, board.ProductID)).toBeUndefined();
});
