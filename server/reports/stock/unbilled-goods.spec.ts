import { afterAll, expect, test } from 'vitest';
import { later, today } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import type { Goods, Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';
import { add } from '../shared/request.ts';

// Goods come with a note, and are put away or sent on before their bill comes.

const { article, goTo, one, run, save, stop, store } = await startReader();
afterAll(stop);

const [shop, godown] = [1, 2];
const [main, branch] = [1, 2].map(
  (place) => store.list('LocationCompany').find(({ LocationID }) => LocationID === place)!.LocationCompanyID,
);

/** What somebody does with so many pieces. */
const steps: Record<string, { series: string; party?: number } & Omit<Typed, 'goods'>> = {
  'buy here': { series: 'Purchase', party: 201 },
  'buy there': { series: 'Purchase', party: 201 },
  'sell there': { series: 'GST Invoice', party: 102 },
  'receive here': { series: 'Receipt Note', party: 201 },
  'put away': { series: 'Stock Transfer', details: { FromWarehouseID: shop, ToWarehouseID: godown } },
  'put back': { series: 'Stock Transfer', details: { FromWarehouseID: godown, ToWarehouseID: shop } },
  'send from the godown': {
    series: 'Location Outward',
    details: { FromWarehouseID: godown },
    bill: { LocationTransferID: branch },
  },
  send: { series: 'Location Outward', bill: { LocationTransferID: branch } },
};

const begin = later(today(), -9);

/** One step each day. What is bought after a note came with it. */
async function follow(id: number, done: readonly [step: string, pieces: number][]): Promise<void> {
  let note = 0;
  for (const [index, [name, pieces]] of done.entries()) {
    const { series, party = 0, ...typed } = steps[name];
    const known = name === 'buy here' && note ? { RefBillingID: note } : {};
    const goods: Goods[] = [[id, pieces, { Rate: 120, IsRateTyped: true, ...known }]];
    goTo(name.endsWith('there') ? 2 : 1);
    const saved = await save(series, party, {
      ...typed,
      goods,
      header: { VouDate: `${later(begin, index)}T06:30:00.000Z` },
    });
    if (name === 'receive here') note = one(`SELECT BillingID FROM items WHERE VouID = ${saved}`);
  }
  goTo(1);
}

test.each<[string, [step: string, pieces: number][], worth: [here: number, there: number]]>([
  ['as they came', [['receive here', 57]], [0, 960]],
  [
    'in the godown',
    [
      ['receive here', 57],
      ['put away', 57],
    ],
    [0, 960],
  ],
  [
    'in both warehouses',
    [
      ['receive here', 57],
      ['put away', 57],
      ['put back', 20],
    ],
    [0, 960],
  ],
  [
    'at the branch',
    [
      ['receive here', 57],
      ['send', 57],
    ],
    [0, 960],
  ],
  [
    'at the branch, by way of the godown',
    [
      ['receive here', 57],
      ['put away', 57],
      ['send from the godown', 57],
    ],
    [0, 960],
  ],
  [
    'back in the shop',
    [
      ['receive here', 57],
      ['put away', 57],
      ['put back', 57],
      ['put away', 57],
    ],
    [0, 960],
  ],
  [
    'beside others',
    [
      ['buy here', 5],
      ['receive here', 57],
      ['put away', 57],
    ],
    [600, 960],
  ],
  [
    'sent on, while own goods stay',
    [
      ['buy here', 5],
      ['receive here', 57],
      ['send', 57],
    ],
    [600, 960],
  ],
  [
    'sent on with some of the own goods',
    [
      ['buy here', 100],
      ['receive here', 20],
      ['send', 50],
    ],
    [8400, 4560],
  ],
  [
    'sent away before they came',
    [
      ['buy here', 100],
      ['send', 50],
      ['receive here', 20],
    ],
    [6000, 6960],
  ],
  [
    'billed',
    [
      ['receive here', 57],
      ['put away', 57],
      ['send from the godown', 50],
      ['buy here', 57],
    ],
    [840, 6960],
  ],
])('goods that are not billed yet take no worth from those of the branch: %s', async (_, done, worth) => {
  const id = await article([]);
  await follow(id, [['buy there', 8], ...done]);
  const worthAt = async (place: number) =>
    add(await run('StockSummary', { ProductIDs: String(id), LocationIDs: String(place) }), 'ClAmount');
  expect([await worthAt(1), await worthAt(2)]).toEqual(worth);
});

test.each<[string, [step: string, pieces: number][], costs: Record<number, number>]>([
  [
    'sent before they were bought',
    [
      ['send', 50],
      ['sell there', 10],
      ['buy here', 57],
    ],
    { 0: 1200 },
  ],
  [
    'sent before their bill came',
    [
      ['receive here', 57],
      ['send', 50],
      ['sell there', 10],
      ['buy here', 57],
    ],
    { 0: 1200, 2: 1200 },
  ],
  [
    'not billed yet, beside own goods',
    [
      ['buy there', 8],
      ['receive here', 57],
      ['send', 50],
      ['sell there', 1],
    ],
    { 0: 120, 2: 120, 3: 120 },
  ],
])('what the branch sold has cost the branch, and nothing the shop: %s', async (_, done, costs) => {
  const id = await article([]);
  await follow(id, done);
  for (const [first, cost] of Object.entries(costs)) {
    const FromDate = `${later(begin, Number(first))}T00:00:00`;
    const rows = await run('StockAndSales', { ProductIDs: String(id), FromDate });
    const costAt = (place: number) => rows.find(({ LocationID }) => LocationID === place)?.CostValue;
    expect([costAt(1), costAt(2)], `since day ${first}`).toEqual([0, cost]);
  }
});

test.each([8, 21, ...freshNumbers])(
  'each place bears what its sales have cost, whenever bills come (%d)',
  async (seed) => {
    const dice = startDice(seed);
    const id = await article([]);
    const [there, sold] = [
      [0, 0, 0],
      [0, 0, 0],
    ];
    const notes: { row: number; pieces: number; place: number }[] = [];
    const done: string[] = [];
    const first = later(today(), -20);
    let day = first;
    /** Answers the row. */
    const enter = async (place: number, series: string, party: number, pieces: number, known = {}, bill = {}) => {
      goTo(place);
      const goods: Goods[] = [[id, pieces, { Rate: 120, IsRateTyped: true, ...known }]];
      const saved = await save(series, party, { bill, goods, header: { VouDate: `${day}T06:30:00.000Z` } });
      goTo(1);
      return one(`SELECT BillingID FROM items WHERE VouID = ${saved}`);
    };
    const billSome = async () => {
      for (const { place, pieces, row } of notes.splice(dice(notes.length || 1), 1))
        await enter(place, 'Purchase', 201, pieces, { RefBillingID: row });
    };
    const acts: Record<string, (place: number, pieces: number) => Promise<unknown>> = {
      buy: async (place, pieces) => {
        await enter(place, 'Purchase', 201, pieces);
        there[place] += pieces;
      },
      receive: async (place, pieces) => {
        notes.push({ place, pieces, row: await enter(place, 'Receipt Note', 201, pieces) });
        there[place] += pieces;
      },
      bill: billSome,
      send: async (place, wanted) => {
        const pieces = Math.min(wanted, there[place]);
        if (!pieces) return;
        await enter(place, 'Location Outward', 0, pieces, {}, { LocationTransferID: place === 1 ? branch : main });
        there[place] -= pieces;
        there[3 - place] += pieces;
      },
      sell: async (place, wanted) => {
        const pieces = Math.min(wanted, there[place]);
        if (!pieces) return;
        await enter(place, 'GST Invoice', 102, pieces);
        there[place] -= pieces;
        sold[place] += pieces;
      },
    };
    const names = Object.keys(acts);
    for (let step = 0; step < 14; step++) {
      const [name, place, pieces] = [names[dice(names.length)], 1 + dice(2), 1 + dice(20)];
      day = later(day, dice(2));
      done.push(`${name} ${pieces} at ${place}`);
      await acts[name](place, pieces);
    }
    while (notes.length) await billSome();
    const rows = await run('StockAndSales', { ProductIDs: String(id) });
    for (const place of [1, 2]) {
      const own = rows.filter(({ LocationID }) => LocationID === place);
      const told = [add(own, 'ClAmount'), add(own, 'CostValue')];
      expect(told, `${place}: ${done.join(', ')}`).toEqual([there[place] * 120, sold[place] * 120]);
    }
  },
);
