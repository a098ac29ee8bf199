import { afterAll, expect, onTestFinished, test } from 'vitest';
import { startClerk } from '../../testing/clerk.ts';

const { ask, open, save, store, type, goOn, stop } = await startClerk();
afterAll(stop);

test('a customer whose state is corrected while his bill is open is chosen again, and pays the right tax', async () => {
  const bill = await type('GST Invoice', 103, { goods: [[1, 4]] });
  const party = store.get('Account', 103)!;
  onTestFinished(() => void store.put('Account', party));
  store.put('Account', { ...party, Detail: { ...party.Detail, GSTNo: `32${party.Detail.GSTNo.slice(2)}` } });
  expect((await ask('SaveVoucher', bill)).Message).toMatch(/Choose its account again/);
  const asked = { VVDTO: bill.VVDTO, BDJSON: JSON.stringify(bill.BDList), SaveAddress: false };
  const { VVDTO, BDCombo } = await ask('LoadVoucherAccountComboValues', asked);
  const saved = await ask('SaveVoucher', { ...bill, VVDTO, BDList: BDCombo });
  expect(saved.Message).toBe('');
  const [row] = (await open(saved.Transaction.VouID)).BDList;
  expect([row.Tax1Amount, row.IGSTAmount > 0]).toEqual([0, true]);
});

test('a supplier who leaves composition while his bill is open is chosen again, too', async () => {
  const vendor = store.list('Account').find(({ AccountName }) => AccountName === 'Pothigai Fans')!;
  onTestFinished(() => void store.put('Account', vendor));
  store.put('Account', { ...vendor, Detail: { ...vendor.Detail, RegistrationType: 'Composition' } });
  const bill = await type('Purchase', vendor.AccountID, { goods: [[1, 4]] });
  store.put('Account', vendor);
  expect((await ask('SaveVoucher', bill)).Message).toMatch(/Choose its account again/);
});

test('a row from an order takes its own unit again, and no other', async () => {
  const product = store.get('Product', 1)!;
  const box = store.find('UnitName', 'BOX')!.ComboID;
  const [piece] = product.Units ?? [{ ProductUnitID: 1, UnitID: product.UnitID }];
  store.put('Product', { ...product, Units: [piece, { ProductUnitID: 2, UnitID: box, Conversion: 12 }] });
  const order = await save('Sales Order', 103, { goods: [[1, 4]] });
  const { VVDTO, BDList } = await goOn(order, 'GST Invoice');
  const inUnit = (UnitID: number) =>
    ask('CalculateAllValues', {
      BDJSON: JSON.stringify([{ ...BDList[0], UnitID }]),
      VVDTO,
      StartsFromSpecificColum: VVDTO.ColUnitID,
    });
  expect((await inUnit(box)).Message).toMatch(/keeps the unit/);
  expect((await inUnit(BDList[0].UnitID)).BDDTO).toMatchObject({ NetAmount: BDList[0].NetAmount });
});
