/*
 * Checks goods of which no stock is kept, because the business or the article has that switched
 * off, and what happens once the business switches it on. The cases share one database and one
 * settings record, so each test sets the switch before it trades. The last one compares two
 * products with the same history, one traded before the switch and one after.
 */
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, bill, database, goOn, save, stock, stop, store, type } = await startClerk();
afterAll(stop);

/** Enters goods and what a business does with them. Answers who tells how they have moved, and what the sold ones have cost. */
async function trade(ProductName: string): Promise<() => Data[][]> {
  // Without its own number, alias and barcode the copy is a new product, which shares no history
  // with the first.
  const { ProductID: _, AliasName: __, Barcode: ___, ...known } = store.get('Product', 1)!;
  const { ProductID } = store.put('Product', { ...known, ProductName });
  await save('Purchase', 201, { goods: [[ProductID, 10]] });
  const note = await save('Delivery Note', 104, { goods: [[ProductID, 4]] });
  expect((await bill(await goOn(note, 'GST Invoice'), 3)).Message).toBe('');
  await save('GST Invoice', 102, { goods: [[ProductID, 2]] });
  await save('Sales Return', 102, { goods: [[ProductID, 1]] });
  // Numbers of vouchers and products are left out, as they would differ between two products with
  // equal histories.
  const moves = 'SELECT QtyIn, QtyOut, Owned, Cost, WarehouseID FROM movements WHERE ProductID = ? ORDER BY MovementID';
  const costs =
    "SELECT data ->> '$.CostValue' AS cost, data ->> '$.NoInventory' AS service FROM items WHERE ProductID = ?";
  // Reads anew at each call, so one product can be looked at before and after the switch.
  return () => [moves, costs].map((sql) => database.prepare(sql).all(ProductID));
}

const settings = store.get('Setting', 1)!;
const keep = (DisableInventory: boolean) =>
  store.put('Setting', { ...settings, Company: { ...settings.Company, DisableInventory } });

// In the last case the business does keep stock, and only the article itself does not.
test.each<[what: string, more: Data, isStocked: boolean]>([
  ['goods in batches of a business without stock', { ProductType: 'MANUAL TRACKING' }, false],
  ['telephones of such a business', { ProductType: 'IMEI TRACKING' }, false],
  ['one article that is not kept in stock', { ProductType: 'MANUAL TRACKING', NoInventory: true }, true],
])('%s are sold without a batch, at the desk and at the counter', async (what, more, isStocked) => {
  keep(!isStocked);
  const known = { ...store.get('Product', 1)!, ProductID: 0, Barcode: '' };
  const { ProductID } = store.put('Product', { ...known, ProductName: what, AliasName: what, ...more });
  await save('Purchase', 201, { goods: [[ProductID, 10]] });
  await save('GST Invoice', 104, { goods: [[ProductID, 2]] });

  const { VVDTO: counter } = await type('Counter Sale', 0, { bill: { BillType: 'CASH' } });
  const scanned = await ask('POSSelectProduct', {
    ...{ VVDTO: { ...counter, TxtProductCodeText: what }, BDListJSON: '[]', BatchInwardJSON: '[]' },
  });
  expect([scanned.VVDTO.ErrorMessage, scanned.VVDTO.ShowBatchPopup]).toEqual(['', false]);
  const { BDCombo: BDList, BatchCombo: BatchInwardJSON } = scanned;
  counter.TDTO.Amount = Math.round(BDList[0].NetAmount);
  const reply = await ask('SaveVoucher', { VVDTO: counter, BDList, BatchInwardJSON });
  expect(reply.Message).toBe('');
  // 10 came and 2 went before the counter sale, yet nothing is counted.
  expect(stock(ProductID)).toBe(0);
  keep(false);
});

test('what was billed while no stock was kept lies there once it is', async () => {
  keep(true);
  const early = await trade('Early Lamp');
  // Without this, the comparison at the end would not show that the movements were added later.
  expect(early()[0]).toEqual([]);
  const row = { Field: 'DisableInventory', SettingValue: 'No', IsChanged: true };
  await ask('SaveCompanySettingComboValues', { SetupMode: 'GlobalCompanySettings', CompanySettingComboList: [row] });
  const usual = await trade('Usual Lamp');
  // One each for purchase, note, the invoice of that note, the other invoice and the return. The
  // note moves 4 pieces without selling them, its invoice sells them without moving them.
  expect(usual()[0]).toHaveLength(5);
  expect(early()).toEqual(usual());
});
