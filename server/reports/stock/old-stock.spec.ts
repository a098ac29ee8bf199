/*
 * Buys and sells articles through one shared reader, then runs stock lists narrowed to the article
 * in question, so other goods cannot disturb the numbers. The helper buys weekly, the last time
 * seven days ago, each time at another rate, so that a wrong choice of purchases shows in the
 * worth.
 */
import { afterAll, expect, test } from 'vitest';
import { later, today } from '../../basics/time.ts';
import { type Step, startReader } from '../../testing/reader.ts';

const { run, article, database, stop } = await startReader();
afterAll(stop);

/** Bought once a week at a rate that rises by 1, then sold. */
const bought = (weeks: number, sold: number): Step[] => [
  ...Array.from({ length: weeks }, (_, week): Step => [
    'Purchase',
    201,
    later(today(), 7 * (week - weeks)),
    10,
    { Rate: 101 + week },
  ]),
  ...(sold ? [['GST Invoice', 102, today(), sold] as Step] : []),
];

// What was bought first is sold first. With 15 of 140 sold, the purchase at 101 is gone and 5
// pieces are left at 102, while the twelve from 103 to 114 average 108.5. Four weekly purchases
// fill an age column: 40, 40, 40 and 5.
test.each<[what: string, weeks: number, sold: number, worth: number, ages: number[]]>([
  ['of the last purchase', 14, 135, 5 * 114, [5]],
  ['of more purchases than are looked at first', 14, 15, 5 * 102 + 10 * (12 * 108.5), [40, 40, 40, 5]],
  ['of all purchases', 14, 0, 10 * (14 * 107.5), [40, 40, 40, 20]],
])('what lies there %s is as old as these and worth what they cost', async (_, weeks, sold, worth, ages) => {
  const ProductIDs = String(await article(bought(weeks, sold)));
  const [summary] = await run('StockSummary', { ProductIDs });
  const [ageing] = await run('StockAgeingAnalysis', { ProductIDs, ShowQty: true });
  const Stock = weeks * 10 - sold;
  expect(summary).toMatchObject({ Stock, ClAmount: worth });
  expect(ageing).toMatchObject(Object.fromEntries(ages.map((pieces, index) => [`Age${index + 1}Qty`, pieces])));
});

test('goods that are gone stand in the lists of all alone', async () => {
  const ProductIDs = String(await article(bought(2, 20)));
  const stockOf = async (more: object) =>
    (await run('StockSummary', { ProductIDs, ...more })).map(({ Stock }) => Stock);
  expect([await stockOf({}), await stockOf({ IncludeNilStock: true })]).toEqual([[], [0]]);
});

test('what came last week does not lie still, whatever was gone before from a branch', async () => {
  const id = await article([
    ['Purchase', 201, later(today(), -60), 10],
    ['GST Invoice', 102, later(today(), -50), 10],
    ['Purchase', 201, later(today(), -7), 10],
  ]);
  // The strict comparison moves the old purchase and its sale, but leaves last week's purchase
  // where it was.
  database
    .prepare('UPDATE movements SET LocationID = 2, WarehouseID = 2 WHERE ProductID = ? AND VouDate < ?')
    .run(id, later(today(), -7));
  const still = (DueDays: number) => run('NonMovingProducts', { ProductIDs: String(id), DueDays });
  // Goods that came 7 days ago are too fresh for 30 days, but not for 5.
  expect([await still(30), await still(5)]).toEqual([[], [expect.objectContaining({ Stock: 10 })]]);
});
