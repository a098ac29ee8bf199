import type { Page } from '@playwright/test';
import { addsFreight, sellsTheBasket, takesBothBatches } from './basket.ts';
import { expect, test, type User } from './journey.ts';
import { find, productSearch } from './voucher.ts';

test.use({ person: 'administrator' });

const phone = async (page: Page, user: User) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await user.opens('/vouchers/mpos');
  await page.getByRole('button', { name: 'Search' }).last().click();
  await find(page, 'vaari');
  await expect(page.getByLabel('Account Name')).toHaveValue(/Vaari/);
  const row = page.getByRole('dialog', { name: 'Product Details' });
  for (const [name, values] of [
    ['wall fan', { Qty: '4', 'Disc %': '5' }],
    ['bulb 12', { Qty: '12', Free: '1' }],
    ['tubular', {}],
  ] as const) {
    await user.click('+ Add Product');
    await productSearch(page);
    await find(page, name);
    if (name === 'tubular') await takesBothBatches(page);
    await user.type(values);
    await row.getByRole('button', { name: 'Proceed' }).click();
  }
  await addsFreight(page);
};

test('a basket costs and takes on a phone what it does everywhere', async ({ page, user, server }) => {
  await sellsTheBasket(page, user, server, phone);
});
