/*
 * Checks what lists, vouchers, stock and commissions say after two masters that stood side by side
 * in them were merged. The tests share one clerk and its store, so they make copies of known
 * masters under random names and merge those. Some look at the stored record alone; others save
 * vouchers first, merge, and then open, save or report them again, because a wrong merge may show
 * only then.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import { VVDTO as blank } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { kindOf } from '../basics/store.ts';
import { today } from '../basics/time.ts';
import { type Goods, startClerk } from '../testing/clerk.ts';

// Two masters stand side by side in a list, and become one.
const { ask, goOn, open, owed, store, save, stop, type } = await startClerk();
afterAll(stop);

/**
 * An empty message means that the merge was neither refused nor held up by a question, so a test
 * that goes on can rely on its having happened.
 */
const merge = async (ComboType: string, MergeFromID: number, MergeToID: number) =>
  expect(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType })).toMatchObject({ Message: '' });

/** A new master that is otherwise as a known one. */
const like = (kind: string, known: number): number => {
  // The id 0 has the store give out a new one. `IsFixed` is cleared because `merge` refuses to
  // fold a fixed record into another, and the alias and barcode are emptied so that the copy does
  // not share them with its model.
  const { id, name } = kindOf(kind);
  const own = { [id]: 0, [name]: crypto.randomUUID(), IsFixed: false, AliasName: '', Barcode: '' };
  return store.put(kind, { ...store.get(kind, known), ...own })[id];
};
const freight = 8;

// Each record names both masters in one list, and `left` tells what must remain for the one that
// stays. Most lists drop the double: of the two charges, the one with `Less: false` survives, as
// that belonged to the target. The recipe keeps both rows, since 2 and 3 pieces are still 5;
// dropping one would change what is needed.
test.each<
  [
    list: string,
    merged: [ComboType: string, kind: string, known: number],
    kind: string,
    record: (one: number, two: number) => Data,
    left: (own: number) => Data,
  ]
>([
  [
    'the charges of a series are one, added or taken off as before',
    ['AccountName', 'Account', freight],
    'VoucherType',
    (from, to) => ({
      Expenses: [
        { AccountID: from, Less: true },
        { AccountID: to, Less: false },
      ],
    }),
    (AccountID) => ({ Expenses: [{ AccountID, Less: false }] }),
  ],
  [
    'a customer is in one group',
    ['Subgroup', 'Subgroup', 0],
    'Account',
    (from, to) => ({ GroupID: 22, Subgroups: [{ SubgroupID: from }, { SubgroupID: to }] }),
    (SubgroupID) => ({ Subgroups: [{ SubgroupID }] }),
  ],
  [
    'a role works with one account',
    ['AccountName', 'Account', freight],
    'Role',
    (from, to) => ({ AccountIDs: `${from},${to}` }),
    (own) => ({ AccountIDs: `${own}` }),
  ],
  [
    'a recipe needs as much as before',
    ['Product', 'Product', 3],
    'BOM',
    (from, to) => ({
      ProductID: 4,
      Qty: 1,
      Materials: [
        { ProductID: from, Qty: 2 },
        { ProductID: to, Qty: 3 },
      ],
      ByProducts: [],
    }),
    (ProductID) => ({
      Materials: [
        { ProductID, Qty: 2 },
        { ProductID, Qty: 3 },
      ],
    }),
  ],
])('%s', async (_, [ComboType, master, known], kind, record, left) => {
  const [from, to] = [like(master, known), like(master, known)];
  const { id, name } = kindOf(kind);
  const stored = store.put(kind, { [name]: crypto.randomUUID(), ...record(from, to) });
  await merge(ComboType, from, to);
  // `toMatchObject` passes over fields that `left` does not name, but it compares the length of
  // arrays, so a row left over fails the test.
  expect(store.get(kind, stored[id])).toMatchObject(left(to));
});

// Freight is 100 and transport 50, so the joined charge is 100 + 50 = 150, or 100 - 50 = 50 where
// transport was taken off.
test.each([
  ['added', '+', 150],
  ['taken off', '-', 50],
])('a charge that becomes freight is %s in old orders and their bills, once', async (_, AddLess, charged) => {
  const carrier = like('Account', freight);
  const charges = [
    { AccountID: carrier, AccountName: 'Transport', Less: AddLess === '-' },
    { AccountID: freight, AccountName: 'Freight', Less: false },
  ];
  // Both series get the charges, because the order is later carried on into a bill of the other
  // series.
  for (const series of ['Sales Order', 'GST Invoice'])
    store.put('VoucherType', { ...store.find('VoucherType', series), Expenses: charges });

  const saved = async ({ VVDTO: state, BDList }: Data) => {
    const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO: state, BDListJSON: JSON.stringify(BDList) });
    const goods = BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0);
    // The total is worked out from the charges that the voucher holds at this moment. A charge
    // that was counted twice or lost its sign would therefore give another amount than before the
    // merge.
    const TDTO = { ...state.TDTO, Amount: Math.round(goods + sumOfCharges(state.ExpensesCombo)) };
    const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: { ...state, TDTO }, BDList: BDCombo });
    expect(Message).toBe('');
    return { VouID: Transaction.VouID, Amount: TDTO.Amount };
  };
  const typed = async (series: string) => {
    const voucher = await type(series, 104, { goods: [[3, 2]] });
    for (const charge of voucher.VVDTO.ExpensesCombo) charge.Amount = charge.AccountID === freight ? 100 : 50;
    return saved(voucher);
  };
  const [order, bill] = [await typed('Sales Order'), await typed('GST Invoice')];
  // Both accounts are added up before the merge, because freight alone has to carry their sum
  // afterwards.
  const before = owed(freight) + owed(carrier);
  await merge('AccountName', carrier, freight);

  const old = await open(bill.VouID);
  expect(old.VVDTO.ExpensesCombo).toMatchObject([{ AccountID: freight, AddLess: '+', Amount: charged }]);
  expect(await saved(old)).toMatchObject({ Amount: bill.Amount });
  // The bill has been saved once more by now, so this also shows that its charges were not booked
  // a second time.
  expect(owed(freight)).toBe(before);

  const { VVDTO: state, VMDTO, number } = await goOn(order.VouID, 'GST Invoice');
  expect(VMDTO.ExpenseList).toMatchObject([{ AccountID: freight, Amount: charged }]);
  // `VouID: 0` makes a new bill of what the order handed over, instead of writing over the order.
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID };
  const made = { VVDTO: { ...state, TDTO, ExpensesCombo: VMDTO.ExpenseList }, BDList: VMDTO.BDList };
  expect(await saved(made)).toMatchObject({ Amount: order.Amount });
});

test.each([
  ['a batch', 'MANUAL TRACKING', 'BatchInwardJSON', 'QueryWarehouseID'],
  ['goods without batches', 'GENERAL', 'WarehouseInwardJSON', 'WarehouseID'],
])('%s that left two warehouses has left the one that they became', async (_, ProductType, list, place) => {
  const ProductID = store.put('Product', { ...store.get('Product', like('Product', 3)), ProductType }).ProductID;
  const [attic, cellar] = [like('Warehouse', 1), like('Warehouse', 1)];
  const move = async (series: string, party: number): Promise<number> => {
    const typed = await type(series, party, { goods: [[ProductID, 10]] });
    const { BillingID } = typed.BDList[0];
    // The invoice finds the batch that came in with the purchase. Where there is none, the id
    // stays undefined.
    const BatchID = store.list('Batch').find((batch) => batch.ProductID === ProductID)?.BatchID;
    const part = { BillingID, ProductID, BatchID, BatchName: 'Rose' };
    const parts = [
      { ...part, [place]: attic, Qty: 6 },
      { ...part, [place]: cellar, Qty: 4 },
    ];
    const { Message, Transaction } = await ask('SaveVoucher', { ...typed, [list]: parts });
    expect(Message).toBe('');
    return Transaction.VouID;
  };
  await move('Purchase', 201);
  const VouID = await move('GST Invoice', 104);
  await merge('Warehouse', attic, cellar);

  const { VVDTO, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...blank(), TDTO: { VouID } } });
  const [row] = VMDTO.BDList;
  // A voucher with batch rows is asked about through its batches, any other through its
  // warehouses; both answers are then read alike.
  const { BatchCombo, SLCombo } = VMDTO.BIList.length
    ? await ask('LoadInitialBatchValues', { VVDTO, BVDTO: {}, BatchInwardJSON: VMDTO.BIList, BDJSON: [row] })
    : await ask('GetWarehouseDetails', { VVDTO, BDDTO: row, WarehouseInwardJSON: VMDTO.WIList });
  const taken = (BatchCombo ?? SLCombo).filter(({ Qty }: Data) => Qty);
  // The 6 from the attic and the 4 from the cellar are one row of 10. All 10 that came in have
  // left with this invoice, yet the stock reads 10, so its own pieces are counted as still
  // available to it.
  expect(taken).toMatchObject([{ [place]: cellar, Qty: 10, Stock: 10 }]);
});

test.each<[how: string, from: Data, earned: number]>([
  ['in percent', { CommissionRate: 10 }, 150],
  ['for each piece', { CommissionRate: 30, ApplyCommissionPerPC: true }, 110],
])('two sellers of one bill earn the same as one, of whom the first was paid %s', async (_, agreed, earned) => {
  const seller = (more: Data) =>
    store.put('User', { UserName: crypto.randomUUID(), IsSalesPerson: true, ...more }).UserID;
  const [from, to] = [seller(agreed), seller({ CommissionRate: 5 })];
  const goods: Goods[] = [from, to].map((SalesPersonUserID) => [3, 2, { Rate: 500, SalesPersonUserID }]);
  await save('GST Invoice', 104, { goods });
  const read = async (): Promise<Data[]> => {
    const RptDTO = { FromDate: today(), ToDate: today(), EarnedByUserID: to, Status_Sort: 'Detailed' };
    return (await ask('report', { ScreenID: idOf('SalesPersonIncentives'), RptDTO })).ReportData;
  };
  // Before the merge the one that stays has only his own 5 percent of 1000.
  expect(await read()).toMatchObject([{ Incentive: 50 }]);
  await merge('SalesPerson', from, to);
  expect(await read()).toMatchObject([{ Incentive: earned }]);
});
