import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, dated, open, owed, save, store, type, stop } = await startClerk();
afterAll(stop);

// The tax on lamps falls from 18 % to 5 % in the middle of the month before last.
const change = later(today(), -40);
const [before, after] = [later(change, -5), later(change, 5)].map((day) => dayText(day));
const { GSTClassID } = store.get('Product', 1)!;
store.put('GSTRate', {
  GSTClassID,
  ApplicableFrom: dayText(change),
  Tax1Rate: 2.5,
  Tax2Rate: 2.5,
  IGSTRate: 5,
  Tax3Rate: 0,
});

const taxed = ({ BDList }: Data) => BDList.map(({ Rate, GSTRate, Tax1Amount }: Data) => [Rate, GSTRate, Tax1Amount]);

test('a bill whose date is corrected bears the taxes of that day, and keeps its rates', async () => {
  const goods: [number, number, Data][] = [[1, 1, { Rate: 100, IsRateTyped: true }]];
  const typed = await type('GST Invoice', 101, { goods, header: { VouDate: after } });
  expect(taxed(typed)).toEqual([[100, 5, 2.5]]);
  const early = await dated(typed, before);
  expect(taxed(early)).toEqual([[100, 18, 9]]);
  const { Message, Transaction } = await ask('SaveVoucher', early);
  expect(Message).toBe('');

  const saved = await open(Transaction.VouID);
  const unfollowed = structuredClone(saved);
  unfollowed.VVDTO.TDTO.VouDate = after;
  expect((await ask('SaveVoucher', unfollowed)).Message).toMatch(/is taxed at 5% on this day/);
  const corrected = await dated(saved, after);
  expect(taxed(corrected)).toEqual([[100, 5, 2.5]]);
  expect((await ask('SaveVoucher', corrected)).Message).toBe('');
});

test('freight that is added to a bill later bears tax, also where its foot has only given a discount so far', async () => {
  const typed = await type('GST Invoice', 101, { goods: [[1, 1, { Rate: 1000, IsRateTyped: true }]] });
  const charge = (body: Data, sign: string, Amount: number) =>
    Object.assign(
      body.VVDTO.ExpensesCombo.find(({ AddLess }: Data) => AddLess === sign),
      { Amount },
    );
  charge(typed, '-', 50);
  typed.VVDTO.TDTO.Amount -= 50;
  const { Message, Transaction } = await ask('SaveVoucher', typed);
  expect(Message).toBe('');
  const opened = await open(Transaction.VouID);
  charge(opened, '+', 100);
  const { BDCombo } = await ask('ReCalculateAllDetails', { ...opened, BDListJSON: JSON.stringify(opened.BDList) });
  const [before, now] = [typed, { BDList: BDCombo }].map(({ BDList }) => BDList[0].NetAmount);
  expect(now - before).toBeCloseTo((50 * BDCombo[0].GSTRate) / 100, 2);
});

test('a bill keeps the tax that its goods had when the law is the same on both days', async () => {
  const VouID = await save('GST Invoice', 101, { goods: [[1, 1]], header: { VouDate: after } });
  // The goods have come into another class since.
  const { ProductID, ...lamp } = store.get('Product', 1)!;
  const other = store.list('GSTClass').find((entry) => entry.GSTClassID !== GSTClassID)!;
  store.put('Product', { ...lamp, ProductID, GSTClassID: other.GSTClassID });
  const moved = await dated(await open(VouID), dayText(today()));
  expect(moved.BDList[0].GSTRate).toBe(5);
  expect((await ask('SaveVoucher', moved)).Message).toBe('');
  store.put('Product', { ...lamp, ProductID, GSTClassID });
});

test('what goes back is credited with the tax at which it was sold, whatever the day', async () => {
  const { AccountID } = store.put('Account', { ...store.get('Account', 101), AccountID: 0, AccountName: 'Returns' });
  await save('GST Invoice', AccountID, { goods: [[1, 2]], header: { VouDate: before } });
  const { VVDTO } = await type('Sales Return', AccountID, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: 1 }));
  const reply = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  Object.assign(reply.VVDTO.TDTO, { AccountID });
  const moved = await dated({ VVDTO: reply.VVDTO, BDList: reply.BDCombo }, after);
  expect(moved.BDList[0].GSTRate).toBe(18);
  expect((await ask('SaveVoucher', moved)).Message).toBe('');
});

test('a bill of a day before its class was made has the tax and the ledger of that class', async () => {
  const { GSTClassID } = store.put('GSTClass', { GSTClassName: 'Gold' });
  const { AccountID } = store.put('Account', { AccountName: 'Sales of gold', GroupID: 25 });
  const taxes = { IGSTRate: 3, Tax1Rate: 1.5, Tax2Rate: 1.5, SalesAccountID: AccountID };
  store.put('GSTRate', { GSTClassID, ApplicableFrom: today(), ...taxes });
  const { ProductID } = store.put('Product', { ...store.get('Product', 1), ProductID: 0, GSTClassID });
  const header = { VouDate: dayText(later(today(), -1)) };
  await save('GST Invoice', 104, { goods: [[ProductID, 1, { Rate: 1000 }]], header });
  expect(owed(AccountID)).toBe(-1000);
});
