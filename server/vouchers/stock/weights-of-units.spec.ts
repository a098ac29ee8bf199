/*
 * Checks that a row weighs what its pieces weigh, in whatever unit it is told. One test lets the
 * server turn a row from pieces into boxes and back, the other reads from the movements what a
 * sale in boxes leaves in stock. Both share the company's settings, so each sets the one for
 * weights before it types a voucher.
 */
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, one, save, stop, store, type } = await startClerk();
afterAll(stop);

const [piece, box] = ['PCS', 'BOX'].map((name) => store.find('UnitName', name)!.ComboID);

/** An article of which one weighs 2 kg, and a box holds 5. */
function rod(ProductName: string): number {
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1 },
    { ProductUnitID: 2, UnitID: box, Unit: 5, Conversion: 5 },
  ];
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  // `Unit` of the article itself is the weight of one piece, here 2.
  const own = { ...known, ProductName, AliasName: ProductName, Barcode: '', UnitID: piece, Unit: 2, Units };
  return store.put('Product', withRatesAt(store, own, 1, { SalesRate: 100 })).ProductID;
}

const weighGoods = (GrossWeightRequired: boolean) => {
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, GrossWeightRequired } });
};

test('a box of rods weighs as much as the rods in it', async () => {
  weighGoods(true);
  const ProductID = rod('ROD');
  const { VVDTO, BDList } = await type('GST Invoice', 104, { goods: [[ProductID, 2, { GrossWeight: 4 }]] });
  const inUnit = async (row: Data, UnitID: number) => {
    // The column tells the server that it was the unit that changed.
    const asked = { BDJSON: JSON.stringify([{ ...row, UnitID }]), VVDTO, StartsFromSpecificColum: VVDTO.ColUnitID };
    return { ...row, UnitID, ...(await ask('CalculateAllValues', asked)).BDDTO };
  };
  const boxes = await inUnit(BDList[0], box);
  // A box holds five, so 2 * 5 = 10 and 4 * 5 = 20. The way back takes a fifth of both.
  expect(boxes).toMatchObject({ Unit: 10, GrossWeight: 20 });
  expect(await inUnit(boxes, piece)).toMatchObject({ Unit: 2, GrossWeight: 4 });
});

test('stock knows what boxes and free pieces weigh, also before somebody wants to see weights', async () => {
  weighGoods(false);
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  store.put('VoucherSettings', {
    ...store.get('VoucherSettings', VoucherTypeID),
    VoucherTypeID,
    FreeQtyRequired: true,
  });
  const ProductID = rod('BAR');
  await save('Purchase', 201, { goods: [[ProductID, 30]] });
  // The free one is a box as well: (2 + 1) * 5 = 15 pieces weigh 30. The 30 pieces bought weigh
  // 60, so 30 remain.
  await save('GST Invoice', 104, { goods: [[ProductID, 2, { UnitID: box, Conversion: 5, Free: 1 }]] });
  const lying = `SELECT sum(GrossWeight * sign(QtyIn - QtyOut)) FROM movements WHERE ProductID = ${ProductID}`;
  expect(one(lying)).toBe(30);
});
