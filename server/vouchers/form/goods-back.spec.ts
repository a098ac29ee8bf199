import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { sum } from '../record/sums-of-rows.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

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

test('goods that all have come back are older than the books only if somebody who may change rates says so', async () => {
  const { ProductID, customer } = fresh();
  await save('GST Invoice', customer, { goods: [[ProductID, 1]] });
  await save('Sales Return', customer, { goods: [[ProductID, 1]] });
  const body = await type('Sales Return', customer, { goods: [[ProductID, 1]] });
  const { AsksFirst, Message } = await ask('SaveVoucher', body);
  expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/have come back.*older than these books/)]);
  expect((await ask('SaveVoucher', { ...body, Agreed: [Message] })).Message).toBe('');

  const filling = { BDJSON: [{ SNo: 1, ProductID }], VVDTO: body.VVDTO, BDListJSON: [] };
  expect((await ask('FillVoucherProductDetails', filling, 'clerk')).Message).toMatch(
    /ask somebody who may change rates/,
  );
});

test('an older piece comes back beside the last one that the books know', async () => {
  const { ProductID, customer } = fresh();
  await save('GST Invoice', customer, { goods: [[ProductID, 1]] });
  const goods: Goods[] = [
    [ProductID, 1],
    [ProductID, 1],
  ];
  const { Message } = await ask('SaveVoucher', await type('Sales Return', customer, { goods }));
  expect(Message).toMatch(/older than these books/);
});

test('at the counter, too, an older piece comes back beside the last one that the books know', async () => {
  const { ProductID, customer } = fresh();
  await save('Counter Sale', customer, { goods: [[ProductID, 1]] });
  const { VVDTO: begun } = await type('Counter Sale', customer, {});
  const TxtProductCodeText = store.get('Product', ProductID)!.AliasName;
  let bill: Data = { VVDTO: begun, BDCombo: [] };
  for (let piece = 0; piece < 3; piece++) {
    const VVDTO = { ...bill.VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText };
    bill = await ask('POSSelectProduct', { VVDTO, BDListJSON: bill.BDCombo, BatchInwardJSON: [] });
  }
  expect(bill.BDCombo).toMatchObject([{ Qty: -1, RefBillingID: expect.any(Number) }, { Qty: -2 }]);
  bill.VVDTO.TDTO.Amount = Math.round(sum(bill.BDCombo, 'NetAmount'));
  const { AsksFirst, Message } = await ask('SaveVoucher', { VVDTO: bill.VVDTO, BDList: bill.BDCombo });
  expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/older than these books/)]);
});

test('what nobody has bought here may be the own of the customer, such as old gold', async () => {
  const { ProductID } = fresh();
  const body = await type('Counter Sale', 0, { goods: [[ProductID, -1, { IsReturn: true }]] });
  const { AsksFirst, Message } = await ask('SaveVoucher', body);
  expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/enter a purchase in his name/)]);
  expect((await ask('SaveVoucher', { ...body, Agreed: [Message] })).Message).toBe('');
});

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

test('goods that were typed before their party find its bills', async () => {
  const { ProductID, customer } = fresh();
  await save('GST Invoice', customer, { goods: [[ProductID, 2, { Rate: 50 }]] });
  const goods: Goods[] = [
    [ProductID, 1],
    [ProductID, 2],
  ];
  const { VVDTO, BDList } = await type('Sales Return', 0, { goods });
  const named = { VVDTO: { ...VVDTO, AMDto: { AccountID: customer } }, BDJSON: BDList };
  const { RowsBack } = await ask('LoadVoucherAccountComboValues', named);
  expect(RowsBack).toMatchObject([
    { BillingID: BDList[0].BillingID, SoldLines: [{ ProductID, Pending: 2 }] },
    { BillingID: BDList[1].BillingID, SoldLines: [{ ProductID, Pending: 1 }] },
  ]);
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

test('a bill of which something came back stays with whoever brought it', async () => {
  const { ProductID, customer } = fresh();
  const other = fresh().customer;
  const sold = await save('GST Invoice', customer, { goods: [[ProductID, 5]] });
  const rename = async () => {
    const { VVDTO, BDList } = await open(sold);
    const named = { ...VVDTO, AMDto: { AccountID: other }, TDTO: { ...VVDTO.TDTO, AccountID: other } };
    return (await ask('SaveVoucher', { VVDTO: named, BDList })).Message;
  };
  const back = await save('Sales Return', customer, { goods: [[ProductID, 2]] });
  expect(await rename()).toMatch(/went back in the name of its party/);
  await ask('CancelVoucher', { VouID: back });
  expect(await rename()).toBe('');
});
