/*
 * Checks that a bill written from an order puts the order's row first, even if an article is typed
 * before that row has come. One order is saved, and a bill is opened from it for both ways of
 * entering rows, while the call for the next number fails.
 */
import { TestBed } from '@angular/core/testing';
import { AppService } from '../../../../core/session/app-service.ts';
import { Messages } from '../../../../kit/dialog/messages.ts';
import { open, save } from './clerk.testing.ts';
import { openShop, type Shop } from './shop.testing.ts';

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
});
afterAll(() => shop?.close());

test('an article that is typed before the rows of an order have come stands below them', async () => {
  const order = await open('Sale Order', {});
  await order.loading.chooseParty({ AccountID: shop.stranger });
  await order.rows.GetEmptyRowAndFillDetails(shop.goods.plain, 0, '');
  const id = await save(shop, order);

  for (const rows of ['typed', 'on a phone'] as const) {
    const send = fetch;
    // Only this one call fails. The others go through `send`, taken before the spy, since `fetch`
    // would lead back into this function.
    const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, more) => {
      if (String(address).endsWith('/GetMaximumVouNo')) throw new Error('Lost');
      return send(address, more);
    });
    const question = vi.spyOn(TestBed.inject(Messages), 'confirm').mockResolvedValue(false);
    TestBed.inject(AppService).ImportVouID = id;
    const bill = await open('Sale', {}, { rows });
    line.mockRestore();
    question.mockRestore();
    await bill.rows.GetEmptyRowAndFillDetails(shop.goods['a service'], 0, '');
    await bill.rows.calculated();
    expect(bill.rows.filled().map(({ ProductID }) => ProductID)).toEqual([shop.goods.plain, shop.goods['a service']]);
  }
});
