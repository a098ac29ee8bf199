import { afterAll, expect, it, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startCarpenter, type Carpenter } from '../../testing/carpenter.ts';
import { startReader } from '../../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const reader = await startReader();
const { ask, open, save, stop, type } = reader;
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
