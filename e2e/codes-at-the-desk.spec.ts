import { buysBatteries } from './basket.ts';
import { expect, test } from './journey.ts';
import { batches, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

for (const late of [0, 120, 800])
  test(`each code begins a row, wherever the cursor is and though answers are ${late} ms late`, async ({
    page,
    user,
  }) => {
    await user.opens('/vouchers/purchase');
    await page.route(/\/api\//, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, late));
      await route.continue();
    });
    const type = (text: string) => page.keyboard.type(text, { delay: 80 });
    await scan(page, 'EL-0912');
    await type('30\n');
    // The cursor stands in the rate by now, then in a quantity that is as long as a code, and at last in that of a batch.
    await scan(page, 'FN-1201');
    await type('12000');
    await scan(page, 'BA-1501');
    await type('AM-9\n4');
    await scan(page, 'EL-1214');
    await type('7\n');
    await expect(items(page).locator('kit-entry-row')).toHaveCount(5);
    await expect(batches(page)).toBeHidden();
    const taxable = 30 * 48 + 12000 * 1290 + 4 * 10800 + 7 * 66;
    await expect(page.getByLabel('Taxable Amt')).toHaveValue(`${taxable.toLocaleString('en-IN')}.00`);
  });

test('how many there are of goods that were found by name is typed next, at the counter as at the desk', async ({
  page,
  user,
  line,
}) => {
  const row = (name: string) => items(page).getByRole('row', { name });
  const names = async (goods: string, quantity: string) => {
    await line.delay('POSSelectProduct', 250);
    await page.keyboard.press('F8');
    await page.keyboard.type(goods, { delay: 80 });
    for (const key of ['ArrowDown', 'Enter', quantity, 'Enter']) await page.keyboard.press(key, { delay: 80 });
  };
  await user.opens('/vouchers/pos');
  for (const quantity of ['2', '3']) await names('wall fan', quantity);
  await expect(row('Wall Fan').first()).toContainText('3,980.00');
  await expect(row('Wall Fan').last()).toContainText('5,970.00');
  await expect(page.getByLabel('Product Code').first()).toBeFocused();
  await user.press('F10');
  await expect(row('Wall Fan')).toHaveCount(0);
  await user.choose({ Type: 'RETURN' });
  await names('iron', '2');
  await expect(row('Iron')).toContainText('-1,490.00');
  await expect(page.getByLabel('Product Code').first()).toBeFocused();
});

test('who counts on is asked only at the save which batches are missing', async ({ page, user, line }) => {
  await buysBatteries(page, user);
  await user.opens('/vouchers/physical_stock');
  await scan(page, 'BA-1501');
  await page.keyboard.type('6', { delay: 80 });
  await line.delay('GetProductByCode', 400);
  await scan(page, 'EL-0912');
  await page.keyboard.type('9\n', { delay: 80 });
  const rows = page.getByRole('grid', { name: 'Products' });
  await expect(
    rows.getByRole('row', { name: /EL-0912/ }).getByRole('gridcell', { name: '9', exact: true }),
  ).toBeVisible();
  await expect(batches(page)).toBeHidden();
  await user.press('F10');
  await user.reads('Choose the batch of "Tubular Battery 150 Ah".');
  await expect(batches(page)).toBeVisible();
});
