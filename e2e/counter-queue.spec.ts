import { expect, test } from './journey.ts';
import { items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('twenty bills are scanned in a row without a look at the screen, and each holds its own goods', async ({
  page,
  user,
}) => {
  const goods = [
    ['EL-0912', 'LED Bulb 9 W'],
    ['EL-1214', 'LED Bulb 12 W'],
    ['EL-2036', 'LED Batten 20 W'],
    ['SW-0601', 'Switch 6 A 1-Way'],
    ['FN-1201', 'Ceiling Fan'],
  ];
  const bills = Array.from({ length: 20 }, (_, n) => [goods[n % 5], ...(n % 3 ? [] : [goods[(n + 2) % 5]])]);
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  let saved = 0;
  page.on('response', (response) => (saved += Number(response.url().endsWith('SaveVoucher'))));
  let calls = 0;
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, (++calls * 97) % 801));
    await route.continue();
  });
  for (const bill of bills) {
    await scan(page, ...bill.map(([code]) => code));
    await page.keyboard.press('F10');
  }
  const rows = items(page).locator('kit-entry-row');
  await expect.poll(() => saved, { timeout: 0 }).toBe(bills.length);

  await page.unrouteAll({ behavior: 'wait' });
  for (const bill of bills.toReversed()) {
    await user.press('PageUp');
    await expect(rows).toHaveCount(bill.length);
    for (const [index, [, name]] of bill.entries()) await expect(rows.nth(index)).toContainText(name);
  }
});

test('who pays in two ways does not get the next customer’s goods, however slow the line is', async ({
  page,
  user,
}) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  let saved = 0;
  page.on('response', (response) => (saved += Number(response.url().endsWith('SaveVoucher'))));
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    await route.continue();
  });
  const type = (text: string) => page.keyboard.type(text, { delay: 60 });
  await scan(page, 'FN-1201');
  await page.keyboard.press('ArrowDown');
  await type('2');
  // What is due for both is not known yet.
  await page.keyboard.press('F7');
  await type('1000');
  await page.keyboard.press('Enter');
  await type('3071');
  await page.keyboard.press('F10');
  for (const code of ['EL-0912', 'SW-0601']) {
    await scan(page, code);
    await page.keyboard.press('ArrowDown');
    await type('2');
    await page.keyboard.press('F10');
  }
  await expect.poll(() => saved).toBe(3);
  await page.unrouteAll({ behavior: 'wait' });
  for (const bill of [/Switch.*77\.00/, /LED Bulb.*144\.00/, /Ceiling Fan.*3,450\.00/]) {
    await user.press('PageUp');
    await expect(items(page).locator('kit-entry-row')).toHaveCount(1);
    await expect(items(page).locator('kit-entry-row')).toContainText(bill);
  }
});
