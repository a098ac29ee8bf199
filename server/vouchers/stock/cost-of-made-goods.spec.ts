import { afterAll, expect, it, vi } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { madeAt, productionCost } from '../../../src/app/core/production-cost.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startCarpenter, type Carpenter } from '../../testing/carpenter.ts';
import { startReader } from '../../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const reader = await startReader();
const { ask, database, one, open, save, stock, stop, store, type } = reader;
afterAll(stop);
const { at, carpenter, change, on, rowOf } = startCarpenter(reader);

const remove = (VouID: number) => ask('DeleteVoucher', { VouID });

it.each<[what: string, worth: number, steps: (his: Carpenter) => Promise<unknown>]>([
  [
    'at the rate that he expects, until it is billed',
    10 * 48,
    async ({ receive, make }) => {
      await receive(1, 10);
      await make(3, 10);
    },
  ],
  [
    'by the bill; four of ten tables are sold by then',
    6 * 80,
    async ({ receive, make, sell, bill }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      await sell(5, 4);
      await bill(20, [note, 10, 80]);
    },
  ],
  [
    'by a bill in two parts',
    6 * 80 + 4 * 100,
    async ({ receive, make, bill }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      await bill(12, [note, 6, 80]);
      await bill(20, [note, 4, 100]);
    },
  ],
  [
    'by one bill for two notes',
    6 * 80 + 4 * 100,
    async ({ receive, make, bill }) => {
      const notes = [await receive(1, 6), await receive(2, 4)];
      await make(3, 10);
      await bill(20, [notes[0], 6, 80], [notes[1], 4, 100]);
    },
  ],
  [
    'by a bill that is changed',
    10 * 90,
    async ({ receive, make, bill }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      await change(await bill(20, [note, 10, 80]), { Rate: 90 });
    },
  ],
  [
    'by a bill that is deleted, and entered again',
    10 * 70,
    async ({ receive, make, bill, worth }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      await remove(await bill(20, [note, 10, 80]));
      expect(await worth()).toBe(10 * 48);
      await bill(21, [note, 10, 70]);
    },
  ],
  [
    'with freight and a discount',
    10 * 72 + 50,
    async ({ receive, make, billWithFreight }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      await billWithFreight(20, 50, [note, 10, 80, { DiscountBy: 'DiscountAmount', DiscountAmount: 80 }]);
    },
  ],
  [
    'and two productions of one day share no piece',
    5 * 60 + 5 * 80,
    async ({ receive, make, bill }) => {
      const note = await receive(1, 10);
      await make(3, 5);
      await make(3, 5);
      await bill(20, [note, 5, 60]);
      await bill(21, [note, 5, 80]);
    },
  ],
  [
    'nor do they of wood that was billed before',
    5 * 60 + 5 * 80,
    async ({ receive, make, bill }) => {
      const note = await receive(1, 10);
      await bill(1, [note, 5, 60]);
      await bill(2, [note, 5, 80]);
      await make(3, 5);
      await make(3, 5);
    },
  ],
  [
    'when he made fewer tables than he had said, or none',
    10 * 80,
    async ({ receive, make, bill, worth }) => {
      const note = await receive(1, 10);
      const made = await make(3, 10);
      await bill(20, [note, 10, 80]);
      await change(made, { Qty: 7 });
      expect(await worth()).toBe(10 * 80);
      await remove(made);
    },
  ],
  [
    'when tops are made of it first, on the same day and later',
    10 * 80,
    async ({ receive, makeTops, useTops, bill }) => {
      const note = await receive(1, 10);
      await useTops(3, 4);
      await makeTops(3, 10);
      await useTops(5, 6);
      await bill(20, [note, 10, 80]);
    },
  ],
  [
    'when some of it goes back, and costs something else anew',
    6 * 80 + 4 * 100,
    async ({ wood, receive, make, bill, buy }) => {
      const note = await receive(1, 10);
      await make(3, 10);
      const billed = await bill(20, [note, 10, 80]);
      await save('Purchase Return', 201, { ...on(21), goods: [[wood, 4, at(80, { RefBillingID: rowOf(billed) })]] });
      await buy(22, 4, 100);
    },
  ],
  [
    'when some of it was sent away on that day, and that is deleted',
    10 * 100 + 10 * 50,
    async ({ buy, make, send }) => {
      await buy(1, 10, 100);
      await buy(2, 10, 50);
      await make(3, 10);
      await remove(await send(3, 5));
    },
  ],
  [
    'and what he expects of the rest, however often he looks at the bill for half of it',
    5 * 100 + 5 * 48,
    async ({ buy, make }) => {
      const bill = await buy(1, 5, 100);
      const made = await make(3, 10);
      for (const id of [bill, made, bill, made]) await change(id, {});
    },
  ],
])('what was made costs what its wood does: %s', async (_, expected, steps) => {
  const his = await carpenter();
  await steps(his);
  expect(await his.worth()).toBe(expected);
});

it('a production tells what its goods cost, while it is typed, saved and corrected', async () => {
  const { wood, table, buy, worth } = await carpenter();
  await buy(1, 10, 60);
  await buy(2, 10, 90);
  const costs = async ({ VVDTO, BDList }: Data, Qty: number): Promise<number> => {
    const BDJSON = JSON.stringify([{ ...BDList[1], Qty }]);
    return (await ask('CalculateAllValues', { BDJSON, VVDTO, StartsFromSpecificColum: 1 })).BDDTO.Amount;
  };
  const typed = await type('Production', 0, {
    ...on(3),
    goods: [
      [table, 10, { ListName: 'Production List' }],
      [wood, 15, { ListName: 'Consumption List' }],
    ],
  });
  expect([typed.BDList[1].Amount, await costs(typed, 12)]).toEqual([10 * 60 + 5 * 90, 10 * 60 + 2 * 90]);
  // Another row has used some of it.
  typed.BDList[1].UsedAbove = 8;
  expect(await costs(typed, 5)).toBe(2 * 60 + 3 * 90);
  const { Transaction } = await ask('SaveVoucher', typed);
  const saved = await open(Transaction.VouID);
  expect(saved.VVDTO.TDTO.Amount).toBe(1050);
  expect(saved.BDList.map(({ Amount }: Data) => Amount)).toEqual([1050, 1050]);
  expect([await costs(saved, 15), await costs(saved, 20)]).toEqual([1050, 1500]);
  expect(await worth()).toBe(1500);
  // Some wood of the first day was dearer, as a bill says that comes late.
  await buy(1, 5, 100);
  const { BDList } = await open(Transaction.VouID);
  expect(BDList.map(({ Amount }: Data) => Amount)).toEqual([10 * 60 + 5 * 100, 10 * 60 + 5 * 100]);
  expect(await worth()).toBe(2000);
  await change(Transaction.VouID, {});
  expect(await worth()).toBe(2000);
});

it('a table costs its planks and the hours of the carpenter, also when the bill of the planks comes late', async () => {
  const { wood, table, buy, worth } = await carpenter();
  const { ProductID: hours } = store.put('Product', {
    ProductName: 'Carpentry',
    UnitID: 1,
    PurchaseRate: 50,
    NoInventory: true,
  });
  await buy(2, 10, 10);
  const { VVDTO, BDList } = await type('Production', 0, {
    ...on(3),
    goods: [
      [table, 1, { ListName: 'Production List' }],
      [wood, 10, { ListName: 'Consumption List' }],
      [hours, 2, { ListName: 'Consumption List' }],
    ],
  });
  expect(BDList.map(({ Amount }: Data) => Amount).slice(1)).toEqual([100, 100]);
  const { Transaction } = await ask('SaveVoucher', { VVDTO, BDList });
  expect([(await open(Transaction.VouID)).BDList[0].Amount, await worth()]).toEqual([200, 200]);
  await buy(1, 10, 30);
  expect([(await open(Transaction.VouID)).BDList[0].Amount, await worth()]).toEqual([400, 400 + 100]);
});

it('planks that went out in a stock journal go out in its copy as a production, and in the copy of that', async () => {
  const { wood, table, buy } = await carpenter();
  await buy(1, 40, 10);
  const sides: Data = { 'Stock Journal': 'InwardOutward', Production: 'ListName' };
  const copy = async (VouID: number, series: string) => {
    const { VVDTO } = await type(series, 0, on(3));
    const asked = { ...VVDTO, ImportMode: true, CopyMode: true, TDTO: { ...VVDTO.TDTO, VouID } };
    const { BDList } = (await ask('FillVoucherDetails', { VVDTO: asked })).VMDTO;
    const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList });
    expect(Message).toBe('');
    return { id: Transaction.VouID, sides: BDList.map((row: Data) => row[sides[series]]) };
  };
  const journal = await save('Stock Journal', 0, {
    ...on(2),
    goods: [
      [wood, 12, { InwardOutward: 'Outward' }],
      [table, 2, { InwardOutward: 'Inward' }],
    ],
  });
  const production = await copy(journal, 'Production');
  expect(production.sides).toEqual(['Consumption List', 'Production List']);
  expect((await copy(production.id, 'Stock Journal')).sides).toEqual(['Outward', 'Inward']);
  expect([stock(wood), stock(table)]).toEqual([40 - 3 * 12, 3 * 2]);
});

it('material that is missing costs what is expected of it, not what the rest has cost', async () => {
  const { wood, buy } = await carpenter();
  await buy(1, 10, 100);
  const [panel, cabinet] = ['Side Panel', 'Wall Cabinet'].map(
    (ProductName) => store.put('Product', { ProductName, UnitID: 1 }).ProductID,
  );
  const make = (day: number, made: [number, number], used: [number, number]) =>
    type('Production', 0, {
      ...on(day),
      goods: [
        [...made, { ListName: 'Production List' }],
        [...used, { ListName: 'Consumption List' }],
      ],
    });
  await ask('SaveVoucher', await make(2, [panel, 71], [wood, 7]));
  const { VVDTO, BDList } = await make(3, [cabinet, 10], [panel, 50]);
  expect(BDList[1].Amount).toBe(492.96);
  const asked = { BDJSON: [{ ...BDList[1], Qty: 90 }], VVDTO, StartsFromSpecificColum: VVDTO.ColQty };
  const { BDDTO } = await ask('CalculateAllValues', asked);
  expect(BDDTO.Amount).toBe(700);
  const reply = await ask('SaveVoucher', { VVDTO, BDList: [BDList[0], { ...BDList[1], Qty: 90, ...BDDTO }] });
  const { VouID } = reply.Transaction;
  const cost = () => one(`SELECT Cost FROM movements WHERE VouID = ${VouID} AND Owned > 0`);
  expect(cost()).toBe(700);
  await change(VouID, {});
  expect(cost()).toBe(700);
  // The others were made, too, and that is entered last.
  await ask('SaveVoucher', await make(2, [panel, 19], [wood, 3]));
  expect(cost()).toBe(1000);
});

it.each([
  ['nobody expects anything of it', 0, false, 0],
  ['somebody types that it costs nothing', 30, true, 0],
  ['other milk is bought', 30, false, 150],
])('milk that is missing makes curd of its own cost: %s', async (_, PurchaseRate, isTyped, cost) => {
  const [milk, curd] = ['Milk', 'Curd'].map((ProductName) =>
    store.put('Product', { ProductName, UnitID: 1, PurchaseRate }),
  );
  const { VVDTO, BDList } = await type('Production', 0, {
    ...on(2),
    goods: [
      [curd.ProductID, 4, { ListName: 'Production List' }],
      [milk.ProductID, 5, { ListName: 'Consumption List' }],
    ],
  });
  const asked = { BDJSON: [{ ...BDList[1], Rate: 0 }], VVDTO, StartsFromSpecificColum: VVDTO.ColRate };
  if (isTyped) Object.assign(BDList[1], (await ask('CalculateAllValues', asked)).BDDTO);
  expect(BDList[1].Amount).toBe(cost);
  const { VouID } = (await ask('SaveVoucher', { VVDTO, BDList })).Transaction;
  const borne = () => one(`SELECT Cost FROM movements WHERE VouID = ${VouID} AND Owned > 0`);
  expect(borne()).toBe(cost);
  // What is expected of milk from now on says nothing of this one.
  store.put('Product', { ...milk, PurchaseRate: 40, CostRate: 40 });
  await change(VouID, {});
  expect(borne()).toBe(cost);
});

const [piece, box] = [1, 2];
it.each([
  ['of panels nobody expects anything', 0, piece, [10000, 8500]],
  ['panels go in boxes of two', 1000, box, [6166.67, 12333.33]],
])('cabinets and panels bear what their production has shown: %s', async (_, CostRate, UnitID, costs) => {
  const { wood, buy } = await carpenter();
  await buy(1, 10, 1850);
  const cabinet = store.put('Product', { ProductName: 'Cabinet', UnitID: piece, CostRate: 5000 });
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1 },
    { ProductUnitID: 2, UnitID: box, ParentUnitID: piece, Unit: 2, Conversion: 2 },
  ];
  const panel = store.put('Product', { ProductName: 'Panel', UnitID: piece, CostRate, Units });
  const { VVDTO, BDList } = await type('Production', 0, {
    ...on(2),
    goods: [
      [cabinet.ProductID, 2, { ListName: 'Production List' }],
      [panel.ProductID, 10, { ListName: 'Production List' }],
      [wood, 10, { ListName: 'Consumption List' }],
    ],
  });
  const panels = { ...BDList[1], UnitID };
  const asked = { BDJSON: [panels], VVDTO, StartsFromSpecificColum: VVDTO.ColUnitID };
  BDList[1] = { ...panels, ...(await ask('CalculateAllValues', asked)).BDDTO };
  const { shares } = productionCost(BDList, 0);
  expect([...shares.values()]).toEqual(costs);
  for (const [row, cost] of shares) Object.assign(row, madeAt(row, cost));

  const { Transaction } = await ask('SaveVoucher', { VVDTO, BDList });
  const borne = database.prepare('SELECT Cost FROM movements WHERE VouID = ? AND Owned > 0 ORDER BY MovementID');
  const stored = () => borne.all(Transaction.VouID).map(({ Cost }) => Cost);
  expect(stored()).toEqual(costs);
  // What is expected of the next ones says nothing of these.
  store.put('Product', { ...cabinet, CostRate: 100 });
  store.put('Product', { ...panel, CostRate: 900 });
  await change(Transaction.VouID, {});
  expect(stored()).toEqual(costs);
  // Who may not know what goods cost sends none of it back.
  const role = store.find('Role', 'Billing Clerk')!;
  const Screens = [{ ScreenID: idOf('Production'), CanView: true, CanEdit: true }];
  store.put('Role', { ...role, Screens, Special: { ...role.Special, TradingVoucherEditingDays: 30 } });
  const { VVDTO: opened } = await open(Transaction.VouID);
  const { BDList: unseen } = await ask('EditVoucher', { VouID: Transaction.VouID }, 'clerk');
  expect(unseen[0]).toMatchObject({ Rate: 0, Amount: 0 });
  expect((await ask('SaveVoucher', { VVDTO: opened, BDList: unseen }, 'clerk')).Message).toBe('');
  expect(stored()).toEqual(costs);
});
