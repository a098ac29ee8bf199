/*
 * Asks which material a corrected production needs after the bills of materials have changed. The
 * cases of the first test share one production, saved before its boards got a bill of lamps, and
 * only ask about other quantities, so their order does not matter. The second test saves its own,
 * with a typed quantity.
 */
import { afterAll, expect, test } from 'vitest';
import { consumed, produced } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, open, save, stop, store } = await startClerk();
afterAll(stop);

const [board, panel, kit, screw, lamp] = [3, 4, 5, 6, 7];
const id = await save('Production', 0, {
  goods: [
    [board, 2, { ListName: produced }],
    [panel, 1, { ListName: produced }],
    // They lay on two shelves.
    [screw, 6, { ListName: consumed }],
    [screw, 2, { ListName: consumed }],
  ],
});
// Since then boards are made of lamps.
for (const ProductID of [board, kit])
  store.put('BOM', { ProductID, Qty: 1, Materials: [{ ProductID: lamp, Qty: 9 }], ByProducts: [] });

// Stored are 2 boards and 1 panel from 6 + 2 = 8 screws. With 3 boards the products no longer grow
// alike, so the 8 stay and the extra board adds 9 lamps. A kit alone shares no product with them:
// only its bill counts.
test.each<[what: string, made: Record<number, number>, parts: Record<number, number>]>([
  ['twice as many of all', { [board]: 4, [panel]: 2 }, { [screw]: 16 }],
  ['one more of one', { [board]: 3, [panel]: 1 }, { [screw]: 8, [lamp]: 9 }],
  ['something else, too', { [board]: 2, [panel]: 1, [kit]: 2 }, { [screw]: 8, [lamp]: 18 }],
  ['something else alone', { [kit]: 1 }, { [lamp]: 9 }],
])('a production keeps what it has used when it is corrected: %s', async (_, made, parts) => {
  const { BDList } = await open(id);
  const rows = Object.entries(made).map(([ProductID, Qty]) => ({
    ...BDList.find((row: Data) => row.ProductID === Number(ProductID)),
    ProductID: Number(ProductID),
    Qty,
  }));
  const { BDCombo } = await ask('GetProductionParts', { BDJSON: rows });
  expect(Object.fromEntries(BDCombo.map(({ ProductID, Qty }: Data) => [ProductID, Qty]))).toEqual(parts);
});

test('what somebody has typed says nothing about what more products need', async () => {
  const made = await save('Production', 0, {
    goods: [
      [kit, 10, { ListName: produced }],
      [lamp, 99, { ListName: consumed }],
    ],
  });
  const { BDList } = await open(made);
  // The bill says 10 × 9 = 90 lamps, so 9 kits need 81. Scaling the typed 99 would give 89.1.
  for (const [Qty, needed] of [
    [9, 81],
    [20, 180],
  ]) {
    const { BDCombo } = await ask('GetProductionParts', { BDJSON: [{ ...BDList[0], Qty }] });
    expect(BDCombo).toMatchObject([{ ProductID: lamp, Qty: needed }]);
  }
});
