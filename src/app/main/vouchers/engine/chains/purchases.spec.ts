/*
 * Runs every purchase that `chains` makes through `check`, one after another, because all are
 * written in the same shop.
 */
import { check } from './books.testing.ts';
import { chains } from './mechanisms.testing.ts';
import { openShop, type Shop } from './shop.testing.ts';

// See sales.spec.ts.

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(false);
});
afterAll(() => shop?.close());

test('each pair of mechanisms meets in a purchase that is right', async () => {
  for (const chain of chains('buys')) await check(shop, chain);
});
