import type { Page } from '@playwright/test';
import { addsFreight, battery, bulb, fan, sellsTheBasket, takesBothBatches, types } from './basket.ts';
import { expect, test, type User } from './journey.ts';
import { find, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

const counter = (address: string) => async (page: Page, user: User) => {
  await user.opens(address);
  await page.getByLabel('Account Name').press('v');
  await find(page, 'aari');
  await scan(page, 'FN-0401', 'EL-1214', 'BA-1501');
  await takesBothBatches(page);
  await expect(items(page).getByText(battery)).toHaveCount(2);
  await types(page, fan, 'Disc %', '5');
  await types(page, fan, 'Qty', '4');
  await types(page, bulb, 'Qty', '12');
  await types(page, bulb, 'Free', '1');
  if (address.endsWith('/pos')) await addsFreight(page);
};

// The touch counter has no charges: 100 of freight, and its tax.
for (const [address, total] of [
  ['/vouchers/pos', 58573],
  ['/vouchers/touchpos', 58455],
] as const)
  test(`a basket costs and takes at ${address} what it does everywhere`, async ({ page, user, server }) => {
    await sellsTheBasket(page, user, server, counter(address), total);
  });
