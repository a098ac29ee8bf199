import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startReader } from '../../testing/reader.ts';

// Several people count the same shelves, while others sell from them.

const { article, ask, one, open, save, stock, stop, store, type } = await startReader();
afterAll(stop);

let soap = 0;
beforeEach(async () => {
  soap = await article([]);
  await save('Purchase', 201, { goods: [[soap, 65]] });
});

/** Types a count, which stays on its screen. */
const count = (CountedQty: number, day = today(), FromWarehouseID = 1) =>
  type('Physical Stock', 0, {
    goods: [[soap, 0, { CountedQty }]],
    header: { VouDate: `${day}T06:30:00.000Z` },
    details: { FromWarehouseID },
  });
const sell = (pieces: number) => save('GST Invoice', 102, { goods: [[soap, pieces]] });

/** Saves what was typed, with a yes to each question. Answers the questions, and the id. */
async function enter(operation: string, body: Data): Promise<{ asked: string[]; id: number }> {
  const asked: string[] = [];
  for (;;) {
    const { Message, AsksFirst, Transaction } = await ask(operation, { ...body, Agreed: asked }).then((reply) =>
      typeof reply === 'string' ? {} : reply,
    );
    if (!AsksFirst) {
      expect(Message ?? '').toBe('');
      return { asked, id: Transaction?.VouID };
    }
    asked.push(Message);
  }
}
const keep = (typed: Data) => enter('SaveVoucher', typed);
const counted = (then: number) => [expect.stringMatching(new RegExp(`was also counted: .*Then ${then} would be`))];

test('what is missing is missing once, whoever counts it, and whatever is sold meanwhile', async () => {
  const one = await count(63);
  await sell(1);
  const other = await count(62);
  await sell(2);
  expect((await keep(one)).asked).toEqual([]);
  expect(stock(soap)).toBe(60);
  const second = await keep(other);
  expect([second.asked, stock(soap)]).toEqual([[], 60]);
  // Opened and saved again, each of them stays what it was.
  const { references: _, ...again } = await open(second.id);
  expect([(await keep(again)).asked, stock(soap)]).toEqual([[], 60]);
});

test('who counts each evening is asked nothing, whatever is missing', async () => {
  expect((await keep(await count(8, later(today(), -1)))).asked).toEqual([]);
  expect([(await keep(await count(70))).asked, stock(soap)]).toEqual([[], 70]);
});

test('a count whose difference was taken back meanwhile finds it itself', async () => {
  const { id } = await keep(await count(63));
  const other = await count(63);
  await ask('DeleteVoucher', { VouID: id });
  expect([(await keep(other)).asked, stock(soap)]).toEqual([[], 63]);
});

test.each([
  ['both are typed before either is saved', true],
  ['one comes after the other', false],
])('who counts a shelf of his own is told what lies there then: %s', async (_, isBeside) => {
  const beside = isBeside && (await count(24));
  expect((await keep(await count(40))).asked).toEqual([]);
  const { asked } = await keep(beside || (await count(24)));
  expect([asked, stock(soap)]).toEqual([counted(24), 24]);
  // He has said no, and types what lies on both.
  expect([(await keep(await count(64))).asked, stock(soap)]).toEqual([counted(64), 64]);
});

test('what would lie there is told of all warehouses that were counted', async () => {
  const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
  await save('Stock Transfer', 0, { goods: [[soap, 30]], details });
  expect((await keep(await count(64))).asked).toEqual([]);
  expect((await keep(await count(63))).asked).toEqual(counted(63));
});

test('a warehouse that takes over another one was counted, too', async () => {
  const { WarehouseID } = store.put('Warehouse', { WarehouseName: 'Attic' });
  const details = { FromWarehouseID: 1, ToWarehouseID: WarehouseID };
  await save('Stock Transfer', 0, { goods: [[soap, 30]], details });
  expect((await keep(await count(28, today(), WarehouseID))).asked).toEqual([]);
  await ask('MergeEntries', { MergeFromID: WarehouseID, MergeToID: 1, ComboType: 'Warehouse' });
  expect((await keep(await count(60))).asked).toEqual(counted(60));
});

test.each([
  ['articles', 'GENERAL', 0],
  ['batches', 'MANUAL TRACKING', 1],
])('%s that were counted side by side, and became one, are as many as both', async (_, ProductType, inBatches) => {
  const goods = await Promise.all([1, 2].map(() => article([], { ProductType })));
  const batches = goods.map((ProductID) => inBatches && store.put('Batch', { ProductID, BatchName: 'Lily' }).BatchID);
  for (const [index, Qty] of [8, 10].entries()) {
    const typed = await type('Purchase', 201, { goods: [[goods[index], Qty]] });
    const { BillingID, ProductID } = typed.BDList[0];
    const batch = { BillingID, ProductID, BatchID: batches[index], BatchName: 'Lily', Qty };
    await keep({ ...typed, BatchInwardJSON: inBatches ? [batch] : [] });
  }
  const CountedBatchID = (index: number) => (inBatches ? { CountedBatchID: batches[index] } : {});
  const typed = await type('Physical Stock', 0, {
    goods: [3, 2, 12].map((CountedQty, row) => {
      const index = Number(row > 1);
      return [goods[index], 0, { CountedQty, ...CountedBatchID(index) }];
    }),
    details: { FromWarehouseID: 1 },
  });
  const { id } = await keep(typed);
  expect(goods.map(stock)).toEqual([5, 12]);
  await enter('MergeEntries', { MergeFromID: goods[0], MergeToID: goods[1], ComboType: 'Product' });
  expect(stock(goods[1])).toBe(17);
  const { references: _references, ...again } = await open(id);
  await keep(again);
  expect(stock(goods[1])).toBe(17);
});

test('what changes today is told when an older count is entered, corrected or taken away', async () => {
  const yesterday = later(today(), -1);
  await save('Stock Journal', 0, {
    goods: [[soap, 10, { InwardOutward: 'Inward' }]],
    header: { VouDate: `${yesterday}T06:30:00.000Z` },
  });
  const first = await keep(await count(8, yesterday));
  expect([first.asked, stock(soap)]).toEqual([[], 73]);
  await keep(await count(73));
  const { references: _, ...opened } = await open(first.id);
  const { BDDTO } = await ask('CalculateAllValues', {
    BDJSON: [{ ...opened.BDList[0], CountedQty: 9 }],
    VVDTO: opened.VVDTO,
  });
  const corrected = { ...opened, BDList: [{ ...opened.BDList[0], CountedQty: 9, ...BDDTO }] };
  expect([(await keep(corrected)).asked, stock(soap)]).toEqual([counted(74), 74]);
  const gone = await enter('DeleteVoucher', { VouID: first.id });
  expect([gone.asked, stock(soap)]).toEqual([counted(75), 75]);
});

test('which batches are missing is said anew when somebody else has found some of them', async () => {
  soap = await article([], { ProductType: 'MANUAL TRACKING' });
  const inBatch = (typed: Data, Qty: number) => {
    const { BillingID, ProductID } = typed.BDList[0];
    const BatchID = store.find('Batch', 'Rose')?.BatchID;
    return { ...typed, BatchInwardJSON: [{ BillingID, ProductID, BatchID, BatchName: 'Rose', Qty }] };
  };
  await keep(inBatch(await type('Purchase', 201, { goods: [[soap, 10]] }), 10));
  const [one, same, other] = [await count(9), await count(9), await count(7)];
  await keep(inBatch(one, 1));
  expect([(await keep(inBatch(same, 1))).asked, stock(soap)]).toEqual([[], 9]);
  expect(await ask('SaveVoucher', inBatch(other, 3))).toMatchObject({
    Message: expect.stringContaining('counted by somebody else meanwhile'),
    UnsaidRow: 1,
  });
  expect([(await keep(inBatch(await count(7), 2))).asked, stock(soap)]).toEqual([counted(7), 7]);
});

test.each([2, 7, ...freshNumbers])('nobody is asked whose numbers are right, in whatever order (%d)', async (seed) => {
  const dice = startDice(seed);
  const move = (from: number, pieces: number) =>
    save('Stock Transfer', 0, { goods: [[soap, pieces]], details: { FromWarehouseID: from, ToWarehouseID: 3 - from } });
  await move(1, 30);
  // Some are missing, and nobody knows it yet.
  const there = [0, 35 - dice(5), 30 - dice(5)];
  const typed: { shelf: number; body: Data }[] = [];
  const saved: number[] = [];
  const done: string[] = [];
  const counted = new Set<number>();
  const keepUnasked = async (body: Data) => {
    const { asked, id } = await keep(body);
    expect(asked, done.join(', ')).toEqual([]);
    return id;
  };
  const acts: Record<string, (shelf: number, pieces: number) => Promise<unknown>> = {
    count: async (shelf) => typed.push({ shelf, body: await count(there[shelf], today(), shelf) }),
    keep: async () => {
      for (const { shelf, body } of typed.splice(dice(typed.length || 1), 1)) {
        saved.push(await keepUnasked(body));
        counted.add(shelf);
      }
    },
    'save again': async () => {
      if (!saved.length) return;
      const { references: _, ...again } = await open(saved[dice(saved.length)]);
      await keepUnasked(again);
    },
    move: async (shelf, pieces) => {
      await move(shelf, pieces);
      there[shelf] -= pieces;
      there[3 - shelf] += pieces;
    },
    sell: async (_, pieces) => {
      await sell(pieces);
      there[1] -= pieces;
    },
  };
  const names = Object.keys(acts);
  for (let step = 0; step < 14; step++) {
    const [name, shelf, pieces] = [names[dice(names.length)], 1 + dice(2), 1 + dice(3)];
    done.push(`${name} ${pieces} in ${shelf}`);
    await acts[name](shelf, pieces);
  }
  while (typed.length) await acts.keep(0, 0);
  for (const shelf of counted) {
    const books = one(`SELECT sum(Qty) FROM lying WHERE ProductID = ${soap} AND WarehouseID = ${shelf}`);
    expect([shelf, books], done.join(', ')).toEqual([shelf, there[shelf]]);
  }
});
