import { afterAll, expect, it, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import type { Goods } from '../../testing/clerk.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { add } from '../../reports/shared/request.ts';
import { startReader } from '../../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { article, ask, enter, one, open, run, save, stock, stop } = await startReader();
afterAll(stop);

const on = (day: number) => ({ header: { VouDate: `2026-12-${String(day).padStart(2, '0')}T06:30:00.000Z` } });
const at = (Rate: number, more: Data = {}) => ({ Rate, IsRateTyped: true, ...more });

/** The only row of a voucher. */
const rowOf = (VouID: number) => one(`SELECT BillingID FROM items WHERE VouID = ${VouID}`);

/** Somebody who makes a table of each piece of wood. He thinks that wood costs 48. */
async function carpenter() {
  const [wood, top, table] = [await article([]), await article([]), await article([])];
  const ofNotes = (notes: readonly [note: number, pieces: number, rate: number, more?: Data][]) =>
    notes.map(([note, pieces, rate, more]): Goods => [wood, pieces, at(rate, { RefBillingID: rowOf(note), ...more })]);
  const parts = (made: number, of: number, pieces: number): Goods[] => [
    [made, pieces, { ListName: 'Production List' }],
    [of, pieces, { ListName: 'Consumption List' }],
  ];
  return {
    wood,
    top,
    /** What all that he has is worth. */
    async worth(): Promise<number> {
      const rows = await run('StockSummary', { ProductIDs: [wood, top, table].join(), IncludeNilStock: true });
      return roundTo(add(rows, 'ClAmount'), 2);
    },
    receive: (day: number, pieces: number) => save('Receipt Note', 201, { ...on(day), goods: [[wood, pieces]] }),
    make: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(table, wood, pieces) }),
    /** Brings pieces to another warehouse, or to another place. */
    shelve: (day: number, pieces: number) =>
      save('Stock Transfer', 0, {
        ...on(day),
        goods: [[wood, pieces]],
        details: { FromWarehouseID: 1, ToWarehouseID: 2 },
      }),
    send: (day: number, pieces: number) =>
      save('Location Outward', 0, { ...on(day), goods: [[wood, pieces]], bill: { LocationTransferID: 2 } }),
    makeTops: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(top, wood, pieces) }),
    useTops: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(table, top, pieces) }),
    sell: (day: number, pieces: number) => save('GST Invoice', 102, { ...on(day), goods: [[table, pieces, at(1000)]] }),
    bill: (day: number, ...notes: Parameters<typeof ofNotes>[0]) =>
      save('Purchase', 201, { ...on(day), goods: ofNotes(notes) }),
    buy: (day: number, pieces: number, rate: number) =>
      save('Purchase', 201, { ...on(day), goods: [[wood, pieces, at(rate)]] }),
    billWithFreight: (day: number, freight: number, ...notes: Parameters<typeof ofNotes>[0]) =>
      enter('Purchase', 201, { ...on(day), goods: ofNotes(notes) }, freight),
  };
}
type Carpenter = Awaited<ReturnType<typeof carpenter>>;

/** Opens a voucher, gives its rows other quantities or rates, and saves it. */
async function change(id: number, more: Data): Promise<void> {
  const { VVDTO, BDList } = await open(id);
  const rows = BDList.map((row: Data) => ({ ...row, ...more }));
  const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(rows) });
  VVDTO.TDTO.Amount = Math.round(BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
  expect((await ask('SaveVoucher', { VVDTO, BDList: BDCombo })).Message).toBe('');
}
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

it.each([3, 24, ...freshNumbers])(
  'no rupee comes or goes while wood becomes tables, in whatever order that is entered (%d)',
  async (seed) => {
    const dice = startDice(seed);
    const { wood, top, worth, buy, shelve, send, make, makeTops, useTops } = await carpenter();
    /** What was paid in each voucher for a piece. */
    const written = new Map<number, { pieces: number; rate: number }>();
    for (let step = 0; step < 24; step++) {
      const [[id, { rate }] = [0, { rate: 0 }]] = [...written].slice(dice(written.size || 1));
      const [day, pieces, paid] = [1 + dice(6), 1 + dice(9), 20 + dice(90)];
      const action = id ? dice(11) : 0;
      if (action < 3) written.set(await buy(day, pieces, paid), { pieces, rate: paid });
      else if (action < 8)
        written.set(await [make, makeTops, useTops, shelve, send][action - 3](day, pieces), { pieces, rate: 0 });
      else if (action < 10) {
        await change(id, { Qty: pieces });
        written.set(id, { pieces, rate });
      } else {
        await remove(id);
        written.delete(id);
      }
    }
    // What is missing still is bought at last.
    for (const ProductID of [wood, top]) {
      const pieces = -stock(ProductID);
      if (pieces <= 0) continue;
      const id = await save('Purchase', 201, { ...on(20), goods: [[ProductID, pieces, at(70)]] });
      written.set(id, { pieces, rate: 70 });
    }
    expect(await worth()).toBe([...written.values()].reduce((paid, { pieces, rate }) => paid + pieces * rate, 0));
  },
);
