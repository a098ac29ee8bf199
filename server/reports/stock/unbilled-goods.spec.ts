import { afterAll, expect, test } from 'vitest';
import { later, today } from '../../basics/time.ts';
import type { Goods, Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';
import { add } from '../shared/request.ts';

// Goods come with a note, and are put away or sent on before their bill comes.

const { article, goTo, one, run, save, stop, store } = await startReader();
afterAll(stop);

const [shop, godown] = [1, 2];
const branch = store.list('LocationCompany').find(({ LocationID }) => LocationID === 2)!.LocationCompanyID;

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
