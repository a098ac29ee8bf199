import { afterAll, expect, test } from 'vitest';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { later, today } from '../../basics/time.ts';
import { startReader } from '../../testing/reader.ts';
import { add } from '../shared/request.ts';

const { article, one, run, save, stop } = await startReader();
afterAll(stop);

test('what left with a note is sold by its bills, whatever months lie between', async () => {
  const day = (number: number) => later(today(), number - 100);
  const id = await article([
    ['Purchase', 201, day(0), 10],
    ['Delivery Note', 102, day(1), 5, { Rate: 150 }],
  ]);
  const note = one(`SELECT max(BillingID) FROM items WHERE ProductID = ${id}`);
  const bill = (number: number, pieces: number, more = {}) =>
    save('GST Invoice', 102, {
      header: { VouDate: `${day(number)}T06:30:00.000Z` },
      goods: [[id, pieces, { Rate: 150, IsRateTyped: true, ...more }]],
    });
  await bill(31, 3, { RefBillingID: note });
  await bill(61, 2, { RefBillingID: note });
  // More is sold than lies there.
  await bill(62, 7);

  const fields = ['SalesQty', 'SalesValue', 'Profit', 'ClQty', 'ClAmount'];
  const told = async (screen: Screen, from: number, to: number) => {
    const period = { FromDate: `${day(from)}T00:00:00`, ToDate: `${day(to)}T00:00:00` };
    const rows = await run(screen, { ProductIDs: String(id), ...period });
    return fields.map((field) => add(rows, field));
  };
  for (const [from, to, ...figures] of [
    [0, 30, 5, 0, 0, 5, 1000],
    [31, 60, 0, 450, 150, 5, 700],
    [61, 90, 7, 1350, 650, -2, 0],
    [91, 99, 0, 0, 0, -2, 0],
    [0, 99, 12, 1800, 800, -2, 0],
  ])
    for (const screen of ['TrackReport', 'StockAndSales'] as const)
      expect(await told(screen, from, to), `${screen} from ${from} to ${to}`).toEqual(figures);
});
