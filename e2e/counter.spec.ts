import { checkPage, expect, test } from './journey.ts';

test.use({ person: 'administrator' });

test('ten codes are scanned faster than the server answers, and none is lost', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  const code = page.locator('app-code-box').getByRole('textbox');
  await expect(code).toBeFocused();
  await line.delay('POSSelectProduct', 400);
  for (const scanned of ['EL-1214', 'EL-2036', 'EL-1214', 'XX-0000', 'SW-0601', 'EL-1214']) {
    await page.keyboard.type(scanned);
    await page.keyboard.press('Enter');
    await page.waitForTimeout(200);
  }
  await user.reads('XX-0000');
  const items = page.getByRole('grid', { name: 'Items' });
  await expect(items.getByRole('row', { name: /LED Bulb 12 W/ })).toContainText('3');
  await expect(items.getByRole('row', { name: /LED Batten 20 W/ })).toBeVisible();
  await expect(items.getByRole('row', { name: /Switch 6 A 1-Way/ })).toBeVisible();
  await expect(code).toBeFocused();
  await checkPage(page, 'counter');

  await user.press('F10');
  await expect(items.getByRole('row', { name: /LED/ })).toHaveCount(0);
  await expect(code).toBeFocused();
});
