import { checkPage, expect, test } from './journey.ts';
import { find, findParty } from './voucher.ts';

test.use({ person: 'administrator' });

test('all products go into batches: old stock stays sellable, and new goods expire with a month', async ({
  page,
  user,
}) => {
  await user.opens('/settings/companysetting');
  for (const [name, typed] of [
    ['Maintain Batchwise For All Products', 'Y'],
    ['Mfg. And Expiry Date Format', 'MM'],
    ['Cost 1 Caption', 'Freight'],
  ]) {
    await page.getByPlaceholder('Search Here').fill(name);
    await page.getByRole('gridcell', { name, exact: true }).click();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.type(typed);
    await page.keyboard.press('Tab');
  }
  await user.press('F10');
  await user.isTold('Settings saved successfully.');

  const batches = page.getByRole('grid', { name: 'Batches' });
  await user.opens('/vouchers/purchase');
  await findParty(page, 'malabar');
  await page.getByRole('grid', { name: 'Items' }).getByRole('gridcell').nth(3).click();
  await find(page, 'led bulb 9');
  await expect(batches).toBeVisible();
  await page.keyboard.type('B-27', { delay: 80 });
  await batches.getByLabel('Qty').fill('5');
  await batches.getByLabel('P.Rate').fill('100');
  await batches.getByLabel('Freight').fill('10');
  await user.press('Tab');
  await expect(batches.getByLabel('Cost Rate')).toHaveValue('110.00');
  await checkPage(page, 'batchwise-purchase');
  await user.press('F10');
  await expect(batches).toBeHidden();

  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'kanc');
  await page.getByRole('grid', { name: 'Items' }).getByRole('gridcell').nth(3).click();
  await find(page, 'led bulb 9');
  await expect(batches.getByRole('row', { name: /Without batch/ })).toBeVisible();
  await checkPage(page, 'batchwise-sale');
  await page.keyboard.type('3', { delay: 80 });
  await user.press('Enter');
  await expect(batches).toBeHidden();
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  // The counter asks only where there is something to choose.
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.keyboard.type('EL-0912', { delay: 60 });
  await user.press('Enter');
  const billed = page.getByRole('grid', { name: 'Items' }).getByRole('row', { name: /LED Bulb 9 W/ });
  await expect(billed).toBeVisible();
  await user.press('F10');
  await expect(billed).toBeHidden();
});
