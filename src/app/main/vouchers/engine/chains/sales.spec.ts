import { check } from './books.testing.ts';
import { stockUp } from './clerk.testing.ts';
import { figures } from './figures.testing.ts';
import { chains } from './mechanisms.testing.ts';
import { cents, expected } from './reckoning.testing.ts';
import { goTo, openShop, type Shop } from './shop.testing.ts';

/*
 * A bill that went another way is the same bill. The client's own engine, without its page, writes bills against a real
 * server. In them each pair of mechanisms meets at least once, and what the books say equals what the test has reckoned.
 * Sales are written in books that began empty, purchases in those of the sample company: neither may hide a fault.
 */

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  for (const place of ['here', 'at the branch', 'for another company'] as const) await stockUp(shop, place);
});
afterAll(() => shop?.close());

/** What the first company has bought for its two places, and what became of it. */
const truth = { sales: 0, taxes: 0, cost: 0, stock: 10_000, worth: 600_000, debts: 0 };

test('each pair of mechanisms meets in a sale that is right', async () => {
  for (const chain of chains('sells')) {
    await check(shop, chain);
    if (chain.place === 'for another company') continue;
    const { owed, money, taxes, stock, cost } = expected(chain);
    const changes = { sales: owed + money, taxes: -taxes, cost, stock, worth: -cost, debts: owed };
    for (const [figure, change] of Object.entries(changes))
      truth[figure as keyof typeof truth] = cents(truth[figure as keyof typeof truth] + change);
  }
  await goTo(shop, 'here');
});

test.each(Object.entries(figures))('all reports, and the home page, tell the same %s', async (figure, places) => {
  const told: Record<string, number> = {};
  for (const [place, tell] of Object.entries(places)) told[place] = await tell(shop.ask);
  const same = Object.keys(places).map((place) => [place, truth[figure as keyof typeof truth]]);
  expect(told).toEqual(Object.fromEntries(same));
});
