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
  const enter = (name: string, pieces: number, day: string, more = {}) => {
    const { series, party = 0, ...typed } = steps[name];
    const goods: Goods[] = [[id, pieces, { Rate: 120, IsRateTyped: true, ...more }]];
    return save(series, party, { ...typed, goods, header: { VouDate: `${day}T06:30:00.000Z` } });
  };
  const begin = later(today(), -9);
  goTo(2);
  await enter('buy here', 8, begin);
  goTo(1);
  let note = 0;
  for (const [index, [name, pieces]] of done.entries()) {
    const saved = await enter(
      name,
      pieces,
      later(begin, index),
      name === 'buy here' && note ? { RefBillingID: note } : {},
    );
    if (name === 'receive here') note = one(`SELECT BillingID FROM items WHERE VouID = ${saved}`);
  }
  const worthAt = async (place: number) =>
    add(await run('StockSummary', { ProductIDs: String(id), LocationIDs: String(place) }), 'ClAmount');
  expect([await worthAt(1), await worthAt(2)]).toEqual(worth);
});
