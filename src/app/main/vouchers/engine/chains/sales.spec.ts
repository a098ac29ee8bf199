import { check } from './books.testing.ts';
import { stockUp } from './clerk.testing.ts';
import { chains } from './mechanisms.testing.ts';
import { openShop, type Shop } from './shop.testing.ts';

/*
 * A bill that went another way is the same bill. The client's own engine, without its page, writes bills against a real
 * server. In them each pair of mechanisms meets at least once, and what the books say equals what the test has reckoned.
 * Sales are written in books that began empty, purchases in those of the sample company: neither may hide a fault.
 */

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  for (const place of ['here', 'at the branch', 'for another company'] as const) await stockUp(shop, place);
}, 60_000);
afterAll(() => shop?.close());

test('each pair of mechanisms meets in a sale that is right', async () => {
  for (const chain of chains('sells')) await check(shop, chain);
}, 300_000);
