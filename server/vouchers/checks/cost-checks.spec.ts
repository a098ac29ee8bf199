import { afterAll, expect, test } from 'vitest';
import { consumed, produced } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { ask, open, store, type, stop } = await startClerk();
afterAll(stop);

/** Tablets, of which ten make a strip. */
const [piece, strip] = ['PCS', 'BOX'].map((name): number => store.find('UnitName', name)!.ComboID);
const { ProductID: _, ...known } = withRatesAt(store, store.get('Product', 1)!, 1, { SalesRate: 2, MRP: 2.24 });
const { ProductID }: Data = store.put('Product', {
  ...known,
  ...{ ProductName: 'Paracip', AliasName: 'PARA', Barcode: '', UnitID: piece },
  Units: [...known.Units, { ProductUnitID: 2, UnitID: strip, ParentUnitID: piece, Unit: 10, Conversion: 10 }],
});

test.each<[what: string, series: string, row: BDDTO, question: RegExp]>([
  ['strips', 'Purchase', { UnitID: strip, Conversion: 10, Rate: 15 }, /^$/],
  ['strips that were counted as tablets', 'Purchase', { Rate: 15 }, /^One PCS of "Paracip" costs 17.70.* MRP is 2.24/],
  ['the same with a receipt note', 'Receipt Note', { Rate: 15 }, /^One PCS/],
  ['tablets that cost as much as the MRP with their tax', 'Purchase', { Rate: 1.89 }, /^$/],
  ['tablets that go back', 'Purchase Return', { Rate: 15 }, /^$/],
])('whoever buys %s is asked about goods dearer than their MRP', async (_what, series, row, question) => {
  const body = await type(series, 201, { goods: [[ProductID, 20, { IsRateTyped: true, ...row }]] });
  const { Message } = await ask('SaveVoucher', { ...body, IsAskedFirst: true });
  expect(Message).toMatch(question);
  if (Message) expect((await ask('SaveVoucher', { ...body, Agreed: [Message] })).Message).toBe('');
});

test('whoever makes goods of nothing is asked, unless they were made of nothing the last time, too', async () => {
  const make = (material: Goods[] = []) =>
    type('Production', 0, { goods: [[ProductID, 20, { ListName: produced }], ...material] });
  const question = { Message: expect.stringMatching(/^The "Consumption List" is empty/), AsksFirst: true };
  const first = await ask('SaveVoucher', await make());
  expect(first).toMatchObject(question);
  const made = await ask('SaveVoucher', { ...(await make()), Agreed: [first.Message] });
  expect(made.Message).toBe('');
  expect((await ask('SaveVoucher', await make())).Message).toBe('');
  expect((await ask('SaveVoucher', await make([[1, 1, { ListName: consumed }]]))).Message).toBe('');
  expect(await ask('SaveVoucher', await make())).toMatchObject(question);

  // Milk of one's own costs nothing, and lies there all the same.
  const milk = store.put('Product', { ProductName: 'Milk', UnitID: 1 }).ProductID;
  expect((await ask('SaveVoucher', await make([[milk, 9, { ListName: consumed }]]))).Message).toBe('');
  const forgotten = await make();
  expect(await ask('SaveVoucher', forgotten)).toMatchObject(question);
  forgotten.VVDTO.ExpensesCombo = [{ AccountID: 8, Amount: 500 }];
  forgotten.VVDTO.TDTO.Amount = 500;
  expect(await ask('SaveVoucher', forgotten)).toMatchObject(question);
  // Who corrects the first one has answered already.
  expect((await ask('SaveVoucher', await open(made.Transaction.VouID))).Message).toBe('');
  store.put('Product', { ...store.get('Product', ProductID), NoInventory: true });
  expect((await ask('SaveVoucher', await make())).Message).toBe('');
});
