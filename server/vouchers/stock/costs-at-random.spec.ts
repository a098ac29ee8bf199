import { afterAll, expect, test, vi } from 'vitest';
import { later } from '../../basics/time.ts';
import { booksOfGoods } from '../../testing/books-of-goods.ts';
import { openBranch } from '../../testing/branches.ts';
import { startCarpenter } from '../../testing/carpenter.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import type { Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';

// Wood becomes tables, travels and is billed to the own branch, in whatever order that is entered.

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const reader = await startReader();
const { ask, database, meanAll, open, save, stock, stop } = reader;
afterAll(stop);
// Goods are counted, and bills corrected, whatever has become of them.
meanAll();
const branch = openBranch(reader);
const { at, carpenter, change, on } = startCarpenter(reader, branch.market());

const days = Array.from({ length: 21 }, (_, index) => later('2026-11-30', index));

const booksOf = (goods: readonly number[]) => booksOfGoods(database, 1, days, goods);

/** A correction without a change. */
async function saveAgain(id: number): Promise<string> {
  const { references, ...body } = await open(id);
  return (await ask('SaveVoucher', { ...body, ListOfOutstandingsDTO: references })).Message;
}
const remove = async (VouID: number): Promise<string> => ask('DeleteVoucher', { VouID });

/** Does something that may be refused, as when more is sent away than there is. */
const tried = async <T>(work: () => Promise<T>): Promise<T | undefined> => {
  try {
    return await work();
  } catch (failure) {
    if (/has only/.test(String(failure))) return undefined;
    throw failure;
  }
};

test.each([3, 24, ...freshNumbers])('no rupee comes or goes while wood becomes tables (%d)', async (seed) => {
  const dice = startDice(seed);
  const his = await carpenter();
  const { wood, top, table, worth, buy } = his;
  const books = () => booksOf([wood, top, table]);
  /** What was paid in each voucher for a piece, and with which other one it goes. */
  const written = new Map<number, { pieces: number; rate: number; with?: number }>();
  const done: string[] = [];
  /** Enters a voucher, deletes it now and then, and enters it anew. */
  const enter = async (name: string, write: () => Promise<number>): Promise<number | undefined> => {
    const before = books();
    done.push(name);
    const id = await tried(write);
    if (!id) expect(books(), `refused: ${done.join(', ')}`).toEqual(before);
    if (!id || dice(3)) return id;
    await remove(id);
    expect(books(), `deleted again: ${done.join(', ')}`).toEqual(before);
    return tried(write);
  };
  for (let step = 0; step < 24; step++) {
    const [[id, known] = []] = [...written].slice(dice(written.size || 1));
    const [day, pieces, rate] = [1 + dice(6), 1 + dice(9), 20 + dice(90)];
    const action = id ? dice(13) : 0;
    if (action < 3) {
      const bought = await enter(`buy ${pieces} at ${rate} on ${day}`, () => buy(day, pieces, rate));
      written.set(bought!, { pieces, rate });
    } else if (action < 8) {
      const name = (['make', 'makeTops', 'useTops', 'shelve', 'send'] as const)[action - 3];
      const made = await enter(`${name} ${pieces} on ${day}`, () => his[name](day, pieces));
      if (made) written.set(made, { pieces, rate: 0 });
    } else if (action < 10) {
      const typed = (day: number): Typed => ({ ...on(day), goods: [[wood, pieces, at(150)]] });
      const sold = await enter(`bill ${pieces} on ${day}`, () => branch.bill(typed(day)));
      if (!sold) continue;
      const there = day + dice(3);
      const bought = await enter(`enter them on ${there}`, () => branch.enter(sold, typed(there)));
      written.set(sold, { pieces: 0, rate: 0, with: bought });
    } else if (known!.with) {
      done.push(`delete ${id} and ${known!.with}`);
      await remove(known!.with);
      await remove(id!);
      written.delete(id!);
    } else if (action < 12) {
      done.push(`change ${id} to ${pieces}`);
      await tried(async () => {
        await change(id!, { Qty: pieces });
        written.set(id!, { pieces, rate: known!.rate });
      });
    } else {
      done.push(`delete ${id}`);
      await remove(id!);
      written.delete(id!);
    }
    const [[other] = []] = [...written].slice(dice(written.size || 1));
    const before = books();
    if (other) expect(await saveAgain(other)).toBe('');
    expect(books(), `saved ${other} again: ${done.join(', ')}`).toEqual(before);
  }
  // What is missing still is bought at last.
  for (const ProductID of [wood, top]) {
    const pieces = -stock(ProductID);
    if (pieces <= 0) continue;
    const id = await save('Purchase', 201, { ...on(20), goods: [[ProductID, pieces, at(70)]] });
    written.set(id, { pieces, rate: 70 });
  }
  const paid = [...written.values()].reduce((sum, { pieces, rate }) => sum + pieces * rate, 0);
  expect(await worth(), done.join(', ')).toBe(paid);
});

test.each([5, 31, 364295, ...freshNumbers])(
  'what was traded meanwhile leaves no trace once it is gone (%d)',
  async (seed) => {
    const dice = startDice(seed);
    const { wood, top, table, buy, make, makeTops, useTops, send } = await carpenter();
    const goods = [wood, top, table];
    const done: string[] = [];
    const written: { id: number; name: string }[] = [];
    const some = (name: string) => {
      const own = written.filter((paper) => paper.name === name);
      return own[dice(own.length || 1)]?.id;
    };
    const back = (series: string, party: number, of: string, rate: number) => async (day: number, pieces: number) => {
      const id = some(of);
      if (!id) return 0;
      const body = await reader.type(series, party, {
        ...on(day),
        goods: [[wood, pieces, at(rate, { RefBillingID: branch.rowOf(id) })]],
      });
      return (await ask('SaveVoucher', body)).Transaction?.VouID ?? 0;
    };
    const acts: Record<string, (day: number, pieces: number) => Promise<number>> = {
      buy: (day, pieces) => buy(day, pieces, 20 + dice(90)),
      make,
      makeTops,
      useTops,
      send,
      sell: (day, pieces) => save('GST Invoice', 102, { ...on(day), goods: [[wood, pieces, at(90)]] }),
      takeBack: back('Sales Return', 102, 'sell', 90),
      // No supplier gives more for wood than it has cost: what is left would be worth less than nothing.
      sendBack: back('Purchase Return', 201, 'buy', 20),
      count: async (day, pieces) => {
        const body = await reader.type('Physical Stock', 0, { ...on(day), goods: [[wood, 0, { CountedQty: pieces }]] });
        return (await ask('SaveVoucher', body)).Transaction?.VouID ?? 0;
      },
    };
    for (let step = 0; step < 24; step++) {
      const name = Object.keys(acts)[dice(Object.keys(acts).length)];
      const [day, pieces, before] = [1 + dice(9), 1 + dice(9), booksOf(goods)];
      done.push(`${name} ${pieces} on ${day}`);
      const id = await tried(() => acts[name](day, pieces));
      if (!id) {
        expect(booksOf(goods), `refused: ${done.join(', ')}`).toEqual(before);
        continue;
      }
      const now = booksOf(goods);
      const again = dice(3) ? undefined : written[dice(written.length || 1)]?.id;
      expect(await saveAgain(again ?? id)).toBe('');
      expect(booksOf(goods), `saved ${again ?? id} again: ${done.join(', ')}`).toEqual(now);
      if (dice(3)) written.push({ id, name });
      else {
        await remove(id);
        expect(booksOf(goods), `deleted again: ${done.join(', ')}`).toEqual(before);
        done.push('deleted');
      }
    }
  },
);
