import { afterAll, expect, test } from 'vitest';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { ask, dated, open, owed, save, store, type, stop } = await startClerk();
afterAll(stop);
const goods: Goods[] = [[1, 10]];

/** Takes back all that a party has, as a screen does that offers it once the party is chosen. */
async function returned(series: string, party: number, typed: Goods[] = [], part = 1): Promise<Data> {
  const begun = await type(series, party, { goods: typed });
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: begun.VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: Math.ceil(line.Pending / part) }));
  const asked = { VVDTO: begun.VVDTO, ListOfRData, BDJSON: JSON.stringify(begun.BDList) };
  const { VVDTO, BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
  // Whoever chooses the same party once more changes nothing.
  const again = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: JSON.stringify(BDCombo) });
  const charges = sumOfCharges(again.VVDTO.ExpensesCombo ?? []);
  const total = again.BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, charges);
  Object.assign(again.VVDTO.TDTO, { AccountID: party, Amount: Math.round(total) });
  return { VVDTO: again.VVDTO, BDList: again.BDCombo };
}

test.each([
  ['GST Invoice', 'Sales Return', { CDRate: 5 }],
  ['GST Invoice', 'Sales Return', { CDRate: 5, SPDRate: 3 }],
  ['Purchase', 'Purchase Return', { CDRate: 5 }],
  ['Delivery Note', 'Delivery Return', { CDRate: 5 }],
])('%s and %s of a party with terms %j come to nothing', async (series, back, Detail) => {
  const { AccountID } = store.put('Account', { ...store.get('Account', 103), AccountID: 0, AccountName: back, Detail });
  const { VVDTO: bill } = await type(series, AccountID, { goods });
  const sold = await save(series, AccountID, { goods });
  const body = await returned(back, AccountID);
  const { Message } = await ask('SaveVoucher', body);
  expect([Message, body.VVDTO.TDTO.Amount]).toEqual(['', bill.TDTO.Amount]);
  expect([sold > 0, owed(AccountID)]).toEqual([true, 0]);
});

test.each([
  ['GST Invoice', 'Sales Return'],
  ['Purchase', 'Purchase Return'],
])('what the foot of %s took off comes back with no %s either, not even in parts', async (series, back) => {
  const { AccountID } = store.put('Account', {
    ...store.get('Account', 103),
    AccountID: 0,
    AccountName: `${back} less`,
  });
  const body = await type(series, AccountID, {
    goods: [
      [1, 10],
      [2, 5],
    ],
  });
  body.VVDTO.ExpensesCombo.find(({ AddLess }: Data) => AddLess === '-').Amount = 100;
  body.VVDTO.TDTO.Amount -= 100;
  expect((await ask('SaveVoucher', body)).Message).toBe('');
  for (const part of [2, 1])
    expect((await ask('SaveVoucher', await returned(back, AccountID, [], part))).Message).toBe('');
  expect(Math.abs(owed(AccountID))).toBeLessThanOrEqual(1);
});

test('what was paid goes back also beside goods that were never billed, on the terms of the party', async () => {
  const terms = { AccountID: 0, AccountName: 'Both', Detail: { CDRate: 5 } };
  const { AccountID } = store.put('Account', { ...store.get('Account', 103), ...terms });
  const { VVDTO: bill } = await type('GST Invoice', AccountID, { goods });
  const unbilled: Goods[] = [[2, 10]];
  const { VVDTO: other } = await type('GST Invoice', AccountID, { goods: unbilled });
  await save('GST Invoice', AccountID, { goods });
  const { VVDTO } = await returned('Sales Return', AccountID, unbilled);
  expect(VVDTO.TDTO.Amount).toBeCloseTo(bill.TDTO.Amount + other.TDTO.Amount, -1);
});

test('goods that are typed into a return are worth what was paid for them', async () => {
  const supplier = async (Rate: number, pieces: number, DiscountRate = 0): Promise<number> => {
    const AccountName = `Asks ${Rate}`;
    const { AccountID } = store.put('Account', { ...store.get('Account', 201), AccountID: 0, AccountName });
    await save('Purchase', AccountID, { goods: [[1, pieces, { Rate, DiscountRate }]] });
    return AccountID;
  };
  const suppliers = [await supplier(50, 20, 10), await supplier(1.215, 4000)];
  const claimed = suppliers.map(async (party) => (await type('Purchase Return', party, { goods })).BDList[0]);
  expect((await Promise.all(claimed)).map(({ TaxableAmount }) => TaxableAmount)).toEqual([450, 12.15]);
});

test.each([
  [1, 0],
  [0, 1],
  [1, 1],
])('goods claimed without their bill come to what was paid, taxation %i there and %i here', async (there, here) => {
  const bought: Goods[] = [[5, 10, { Rate: 118 }]];
  const { BDList } = await type('Purchase', 201, { goods: bought, details: { Taxation: there } });
  await save('Purchase', 201, { goods: bought, details: { Taxation: there } });
  const claimed = await type('Purchase Return', 201, { goods: [[5, 10]], details: { Taxation: here } });
  expect(claimed.BDList[0].NetAmount).toBe(BDList[0].NetAmount);
});

test('goods that come back without their bill are worth no more than its foot had left of them', async () => {
  const { VVDTO, BDList } = await type('Counter Sale', 0, { goods: [[3, 1]] });
  const [{ NetAmount, Rate, ProductName }] = BDList;
  const line = VVDTO.ExpensesCombo.find(({ AddLess }: Data) => AddLess === '-');
  line.Amount = Math.round(NetAmount) / 2;
  VVDTO.TDTO.Amount = Math.round(NetAmount - line.Amount);
  expect((await ask('SaveVoucher', { VVDTO, BDList })).Message).toBe('');
  const state = {
    ...(await type('Counter Sale', 0, {})).VVDTO,
    CmbTypeText: 'RETURN',
    TxtProductCodeText: ProductName,
  };
  const { BDCombo } = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: '[]', BatchInwardJSON: '[]' });
  expect(BDCombo[0].Rate / Rate).toBeCloseTo(0.5, 2);
});

test('who is named after his goods came back gets what he paid, and so does whoever is named next', async () => {
  const party = (AccountName: string, Detail: Data): number =>
    store.put('Account', { ...store.get('Account', 103), AccountID: 0, AccountName, Detail }).AccountID;
  const [regular, other] = [party('With 5 %', { CDRate: 5 }), party('Without', {})];
  const sold = await type('Counter Sale', regular, { goods: [[4, 1]] });
  expect((await ask('SaveVoucher', sold)).Message).toBe('');
  const { VVDTO, BDList } = sold;
  const begun = (await type('Counter Sale', 0, {})).VVDTO;
  const asked = { ...begun, CmbTypeText: 'RETURN', TxtProductCodeText: BDList[0].ProductName };
  let { VVDTO: state, BDCombo: rows } = await ask('POSSelectProduct', {
    VVDTO: asked,
    BDListJSON: '[]',
    BatchInwardJSON: '[]',
  });
  for (const AccountID of [regular, other, regular]) {
    const named = { ...state, AMDto: { AccountID } };
    const reply = await ask('LoadVoucherAccountComboValues', { VVDTO: named, BDJSON: JSON.stringify(rows) });
    [state, rows] = [reply.VVDTO, reply.BDCombo];
    expect(Math.round(rows[0].NetAmount)).toBe(-VVDTO.TDTO.Amount);
  }
});

test.each([
  ['GST Invoice', 'Sales Return'],
  ['Purchase', 'Purchase Return'],
  ['Delivery Note', 'Delivery Return'],
])('goods of a %s go back on its day or later, whichever of both is dated anew', async (series, back) => {
  const on = (days: number) => `${later(today(), days)}T06:00:00.000Z`;
  const AccountName = `${back} too early`;
  const { AccountID } = store.put('Account', { ...store.get('Account', 103), AccountID: 0, AccountName });
  const sold = await save(series, AccountID, { goods, header: { VouDate: on(-5) } });
  const early = await type(back, AccountID, { goods: [[1, 2]], header: { VouDate: on(-6) } });
  expect((await ask('SaveVoucher', early)).Message).toMatch(/back before that day/);
  const returned = await save(back, AccountID, { goods: [[1, 2]], header: { VouDate: on(-5) } });
  const moved = async (VouID: number, days: number) =>
    (await ask('SaveVoucher', await dated(await open(VouID), on(days)))).Message;
  expect(await moved(returned, -6)).toMatch(/back before that day/);
  expect(await moved(sold, -4)).toMatch(/cannot be of a later day/);
  expect([await moved(returned, -3), await moved(sold, -4)]).toEqual(['', '']);
});
