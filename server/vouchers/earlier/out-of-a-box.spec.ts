import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { sum } from '../record/sums-of-rows.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, save, type, stock, owed, one, stop, store } = await startClerk();
afterAll(stop);

const [piece, box] = ['PCS', 'BOX'].map((name) => store.find('UnitName', name)!.ComboID);
const customer = 104;

/** An article of which a box holds 48, and three boxes sold for 1,324.80 each. */
async function sold(ProductName: string, buyer = customer, Free = 0): Promise<number> {
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1 },
    { ProductUnitID: 2, UnitID: box, Unit: 48, Conversion: 48 },
  ];
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const soap = { ...known, ProductName, AliasName: '', Barcode: '', UnitID: piece, Units };
  const { ProductID } = store.put('Product', withRatesAt(store, soap, 1, { SalesRate: 30 }));
  await save('Purchase', 201, { goods: [[ProductID, 480, { Rate: 25 }]] });
  const boxes = { UnitID: box, Conversion: 48, Rate: 1324.8, IsRateTyped: true, Free };
  await save('GST Invoice', buyer, { goods: [[ProductID, 3, boxes]] });
  return ProductID;
}

/** Takes a box back, and then says that it is so many pieces. */
async function back(series: string, ProductID: number, pieces: number) {
  const { VVDTO, BDList } = await type(series, customer, { goods: [[ProductID, 1]] });
  const [row] = BDList;
  expect(row.Units.map(({ ComboName }: Data) => ComboName)).toEqual(['PCS', 'BOX']);
  const calculate = async (own: Data, StartsFromSpecificColum?: number) => {
    const body = { BDJSON: JSON.stringify([own]), VVDTO, StartsFromSpecificColum };
    return { ...own, ...(await ask('CalculateAllValues', body)).BDDTO };
  };
  const single = await calculate({ ...row, UnitID: piece }, VVDTO.ColUnitID);
  const rows = [await calculate({ ...single, Qty: pieces })];
  VVDTO.TDTO.Amount = Math.round(rows[0].NetAmount);
  return { rows, reply: await ask('SaveVoucher', { VVDTO, BDList: rows }) };
}

test('single pieces go back out of a box, at their part of its price, and once', async () => {
  const soap = await sold('Soap');
  const before = owed(customer);
  const { rows, reply } = await back('Sales Return', soap, 10);
  expect(reply.Message).toBe('');
  expect(rows[0]).toMatchObject({ Rate: 27.6, TaxableAmount: 276 });
  expect([stock(soap), before - owed(customer)]).toEqual([346, 326]);

  // A copy takes back the same, in the same unit.
  const { VVDTO } = await type('Sales Return', customer, {});
  const TDTO = { VouID: reply.Transaction.VouID };
  const copy = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO, ImportMode: true, CopyMode: true, TDTO } });
  expect(copy.VMDTO.BDList).toMatchObject([{ Qty: 10, UnitID: piece, Rate: 27.6 }]);

  // 134 of 144 are out.
  expect((await back('Sales Return', soap, 135)).reply.Message).toMatch(/^Only 134 of "Soap" are open/);
  expect((await back('Sales Return', soap, 134)).reply.Message).toBe('');
  expect([stock(soap), one(`SELECT count(*) FROM items WHERE ProductID = ${soap}`)]).toEqual([480, 4]);
  await expect(save('Sales Return', customer, { goods: [[soap, 1]] })).rejects.toThrow(/All "Soap"/);
});

test('the counter asks whether a soap or its whole box comes back', async () => {
  const { AccountID } = store.put('Account', { AccountName: 'Neighbour', GroupID: 22, IsBillwiseOn: true });
  const soap = await sold('Soap in a box', AccountID);
  store.put('Product', { ...store.get('Product', soap), AliasName: 'SOAP', Decimals: 0 });
  const { VVDTO } = await type('Counter Sale', AccountID, {});
  const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: 'SOAP' };
  const scanned = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
  expect(scanned.BDCombo).toEqual([]);
  const [single, whole, ...more] = scanned.VVDTO.SoldLines;
  expect([single, whole, more]).toMatchObject([
    { UnitName: 'PCS', Pending: 144, Rate: 27.6 },
    { UnitName: 'BOX', Pending: 3, Rate: 1324.8 },
    [],
  ]);
  const ListOfRData = [
    { ...whole, ImportQty: 2 },
    { ...single, ImportQty: 47 },
  ];
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO: state, BDJSON: '[]', ListOfRData });
  expect(taken.BDCombo).toMatchObject([
    { UnitID: box, Qty: -2, TaxableAmount: -2649.6 },
    { UnitID: piece, Qty: -47, TaxableAmount: -1297.2 },
  ]);
  // Nobody is asked about the rest of a box.
  const rest = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: taken.BDCombo, BatchInwardJSON: [] });
  expect(rest.BDCombo.map(({ Qty }: Data) => Qty)).toEqual([-2, -48]);
  const { VVDTO: paid, BDCombo: BDList } = taken;
  paid.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  // Nobody has to be allowed to change rates for it.
  expect((await ask('SaveVoucher', { VVDTO: paid, BDList }, 'cashier')).Message).toBe('');
  expect(stock(soap)).toBe(479);
});

test.each([24, 7])('a box that left with a note is billed for the rest once %i pieces came back', async (pieces) => {
  const soap = await sold(`Soap of ${pieces}`, 105);
  store.put('Product', { ...store.get('Product', soap), Decimals: 0 });
  const boxes = { UnitID: box, Conversion: 48, Rate: 1440, IsRateTyped: true };
  await save('Delivery Note', customer, { goods: [[soap, 1, boxes]] });
  expect((await back('Delivery Return', soap, pieces)).reply.Message).toBe('');
  const left = stock(soap);

  const { VVDTO } = await type('GST Invoice', 0, {});
  const chosen = { VVDTO: { ...VVDTO, AMDto: { AccountID: customer } }, BDJSON: '[]' };
  const { VVDTO: state, ReportData } = await ask('LoadVoucherAccountComboValues', chosen);
  const line = ReportData.find(({ ProductID }: Data) => ProductID === soap);
  const asked = (ImportQty: number) => ({ VVDTO: state, BDJSON: '[]', ListOfRData: [{ ...line, ImportQty }] });
  // Nobody sells a tenth of a piece.
  expect((await ask('PendingItemsValidateAndProceed', asked(0.1))).Message).toMatch(/counted in whole numbers/);
  const { VVDTO: taken, BDCombo: BDList } = await ask('PendingItemsValidateAndProceed', asked(line.Pending));
  taken.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  expect((await ask('SaveVoucher', { VVDTO: taken, BDList })).Message).toBe('');
  expect(BDList[0].TaxableAmount).toBeCloseTo(30 * (48 - pieces), 0);
  const owned = () => one(`SELECT sum(Owned) FROM lying WHERE ProductID = ${soap}`);
  expect([stock(soap), owned()]).toEqual([left, left]);

  // The rest of the box comes back, too: there are no parts of a piece on the shelf.
  await save('Sales Return', customer, { goods: [[soap, line.Pending]] });
  expect([stock(soap), owned()]).toEqual([336, 336]);
});

test('boxes of 15.5 square feet are sold and come back whole, though nobody cuts a tile', async () => {
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1 },
    { ProductUnitID: 2, UnitID: box, Unit: 15.5, Conversion: 15.5 },
  ];
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const tile = { ...known, ProductName: 'Tile', AliasName: '', Barcode: '', UnitID: piece, Decimals: 0, Units };
  const { ProductID } = store.put('Product', withRatesAt(store, tile, 1, { SalesRate: 30 }));
  const boxes = { UnitID: box, Conversion: 15.5, Rate: 700, IsRateTyped: true };
  await save('Purchase', 201, { goods: [[ProductID, 10, boxes]] });
  await save('GST Invoice', customer, { goods: [[ProductID, 3, boxes]] });
  await save('Sales Return', customer, { goods: [[ProductID, 1]] });
  expect(stock(ProductID)).toBe(124);
  await expect(save('GST Invoice', customer, { goods: [[ProductID, 0.5, boxes]] })).rejects.toThrow(/in whole numbers/);
});

test('a box that was free comes back with the pieces of the others', async () => {
  for (const { VoucherTypeID } of store.list('VoucherType'))
    store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
  const { AccountID } = store.put('Account', { AccountName: 'Hotel', GroupID: 22, IsBillwiseOn: true });
  const soap = await sold('Soap for guests', AccountID, 1);
  const { VVDTO } = await type('Counter Sale', AccountID, {});
  const line = one(`SELECT max(BillingID) FROM items WHERE ProductID = ${soap}`);
  const boxes = { BillingID: line, ProductID: soap, UnitID: box, ImportQty: 2 };
  const ListOfRData = [boxes, { ...boxes, UnitID: piece, ImportQty: 48 }];
  const asked = { VVDTO: { ...VVDTO, CmbTypeText: 'RETURN' }, ListOfRData, BDJSON: [] };
  const { VVDTO: state, BDCombo: BDList } = await ask('PendingItemsValidateAndProceed', asked);
  state.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
  expect(stock(soap)).toBe(480);
});
