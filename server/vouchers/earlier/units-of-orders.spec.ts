import { afterAll, expect, test } from 'vitest';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, bill, goOn, one, open, save, stock, stop, store } = await startClerk();
afterAll(stop);

const [piece, box] = ['PCS', 'BOX'].map((name) => store.find('UnitName', name)!.ComboID);

test.each(['Sales Order', 'Delivery Note'])(
  'a %s in boxes is billed for the rest when it is told in pieces',
  async (series) => {
    const Units = [
      { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1 },
      { ProductUnitID: 2, UnitID: box, Unit: 12, Conversion: 12 },
    ];
    const { ProductID: _, ...known } = store.get('Product', 1)!;
    const soap = { ...known, ProductName: `Soap of a ${series}`, AliasName: '', Barcode: '', UnitID: piece, Units };
    const { ProductID } = store.put('Product', withRatesAt(store, soap, 1, { SalesRate: 30 }));
    await save('Purchase', 201, { goods: [[ProductID, 100, { Rate: 25 }]] });
    const id = await save(series, 104, {
      goods: [[ProductID, 3, { UnitID: box, Conversion: 12, Rate: 360, IsRateTyped: true }]],
    });
    expect((await bill(await goOn(id, 'GST Invoice'), 1)).Message).toBe('');

    const { VVDTO, BDList } = await open(id);
    const inPieces = async (Qty: number) => {
      const row = { ...BDList[0], UnitID: piece, Conversion: 1, Rate: 30, Qty };
      const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO });
      return ask('SaveVoucher', {
        VVDTO: { ...VVDTO, TDTO: { ...VVDTO.TDTO, Amount: Math.round(BDDTO.NetAmount) } },
        BDList: [{ ...row, ...BDDTO }],
      });
    };
    expect((await inPieces(11)).Message).toMatch(/already imported/);
    expect((await inPieces(36)).Message).toBe('');
    const rest = await goOn(id, 'GST Invoice');
    expect(rest.BDList).toMatchObject([{ Qty: 24, UnitID: piece }]);
    expect((await bill(rest, 24)).Message).toBe('');
    expect((await goOn(id, 'GST Invoice')).Message).toMatch(/taken over already/);
    expect([stock(ProductID), one(`SELECT sum(Owned) FROM lying WHERE ProductID = ${ProductID}`)]).toEqual([64, 64]);
  },
);
