import { expect, test } from './journey.ts';
import { find, items, payments, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('goods that come back to the counter name their bill, whatever way they come', async ({ page, user }) => {
  const socket = items(page).getByRole('row', { name: /Socket/ });
  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  await user.opens('/vouchers/pos');
  // Two strangers buy the same article, the second one for less.
  for (const discount of ['', '50']) {
    await scan(page, 'SW-0603');
    await expect(socket).toBeVisible();
    if (discount) await page.getByLabel('Cash Disc %').fill(discount);
    if (discount) await user.press('Tab');
    await user.press('F10');
    await expect(socket).toHaveCount(0);
  }

  await user.choose({ Type: 'RETURN' });
  await scan(page, 'SW-0603');
  await expect(lines.getByRole('row', { name: /Counter Sale/ })).toHaveCount(2);
  await user.press('ArrowDown');
  await page.keyboard.type('1', { delay: 40 });
  await user.press('F10');
  await expect(socket).toContainText('-72.00');

  // The other one is found in the table of goods.
  await items(page).getByLabel('Product Name').last().focus();
  await user.press('ArrowDown');
  await find(page, 'modular socket');
  await expect(items(page).getByRole('row', { name: /Socket/ })).toHaveCount(2);
  await page.getByRole('button', { name: 'Save' }).click();
  // One was paid at half its price.
  await expect(payments(page).getByLabel('Refund')).toHaveValue('127.00');
});
