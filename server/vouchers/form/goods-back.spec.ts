import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, goTo, open, save, store, type, stop } = await startClerk();
afterAll(stop);

const role = store.find('Role', 'Billing Clerk')!;
store.put('Role', {
  ...role,
  Special: {},
  Screens: [{ ScreenID: idOf('SalesReturn'), CanView: true, CanAdd: true }],
});

/** Goods that nobody has traded before, and somebody who is new as well. */
let count = 0;
function fresh(): { ProductID: number; customer: number } {
  const own = { ProductID: 0, ProductName: `Kettle ${++count}`, AliasName: `NEW-${count}` };
  const { ProductID } = store.put('Product', { ...store.get('Product', 1), ...own });
  const { AccountID } = store.put('Account', { AccountName: `Customer ${count}`, GroupID: 22, IsBillwiseOn: true });
  return { ProductID, customer: AccountID };
}

test('whoever works at one place takes back what was bought at another', async () => {
  const { ProductID, customer } = fresh();
  await save('GST Invoice', customer, { goods: [[ProductID, 2, { Rate: 50 }]] });
  const clerk = store.list('User').find(({ RoleID }) => RoleID === role.RoleID)!;
  store.put('User', { ...clerk, UserLocations: '2' });
  goTo(2);
  const { VVDTO } = await type('Sales Return', customer, { who: 'clerk' });
  const asked = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' }, 'clerk');
  expect(asked.ReportData).toEqual([]);
  const body = await type('Sales Return', customer, { goods: [[ProductID, 2]], who: 'clerk' });
  expect(body.BDList).toMatchObject([{ Qty: 2, Rate: 50, RefBillingID: expect.any(Number) }]);
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toBe('');
  goTo(1);
  store.put('User', clerk);
});

test('what the foot of a bill takes off stays when something went back with its share of it', async () => {
  const { ProductID, customer } = fresh();
  const claim = (typed: Data, amount: number) => {
    const line = typed.VVDTO.ExpensesCombo.find(({ AddLess }: Data) => AddLess === '-');
    typed.VVDTO.TDTO.Amount += Number(line.Amount ?? 0) - amount;
    line.Amount = amount;
    return typed;
  };
  const sold = claim(await type('GST Invoice', customer, { goods: [[ProductID, 2, { Rate: 500 }]] }), 100);
  const { Message, Transaction } = await ask('SaveVoucher', sold);
  expect(Message).toBe('');
  const back = await type('Sales Return', customer, { goods: [[ProductID, 1]] });
  back.VVDTO.TDTO.Amount = Math.round(back.BDList[0].NetAmount - 50);
  expect((await ask('SaveVoucher', back)).Message).toBe('');
  for (const amount of [0, 300])
    expect((await ask('SaveVoucher', claim(await open(Transaction.VouID), amount))).Message).toMatch(/share stays/);
  expect((await ask('SaveVoucher', await open(Transaction.VouID))).Message).toBe('');
});
