import { buysBatteries } from './basket.ts';
import { expect, test } from './journey.ts';
import { asksServer, batches, find, findParty, items, scan } from './voucher.ts';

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

test('what is scanned while the cursor stands in a discount or the date gets its row', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    await route.continue();
  });
  const scans = async (code: string, name: RegExp) => {
    await scan(page, code);
    await page.keyboard.type('2\n', { delay: 80 });
    await expect(items(page).getByRole('row', { name })).toBeVisible();
  };
  await scans('EL-0912', /LED Bulb 9 W.*144\.00/);
  for (const [box, text, code, name] of [
    ['Cash Disc Amt', '5', 'FN-1201', /Ceiling Fan.*3,450\.00/],
    ['Date', '28-12-2026', 'SW-0601', /Switch 6 A 1-Way.*77\.00/],
  ] as const) {
    await page.getByLabel(box, { exact: true }).first().click();
    await page.keyboard.type(text, { delay: 80 });
    await scans(code, name);
  }
  await expect(items(page).locator('kit-entry-row')).toHaveCount(4);

  // A dialog that takes the numbers of papers is finished by the next article.
  const details = page.getByRole('dialog', { name: 'Other Details' });
  await user.click('Other Details');
  await expect(details.getByLabel('LR No')).toBeFocused();
  // Before it is known that this is no article, somebody goes on to the next box.
  await line.delay('GetProductByCode', 1000);
  await scan(page, 'LR-7781');
  await details.getByRole('textbox', { name: 'Due Date' }).click();
  await page.keyboard.type('1-12-2026', { delay: 80 });
  await scan(page, 'TL-0001', 'EL-2036');
  await user.reads('Due Date: The voucher is of a later day');
  await details.getByRole('textbox', { name: 'Due Date' }).fill('');
  await user.press('F10');
  await page.keyboard.type('3\n', { delay: 80 });
  await expect(items(page).getByRole('row', { name: /LED Batten 20 W/ })).toBeVisible();
  await user.click('Other Details');
  await details.getByLabel('Vehicle No').click();
  await scans('EL-1214', /LED Bulb 12 W/);
  await user.click('Other Details');
  await details.getByLabel('Vehicle No').click();
  // That is the name of a batch.
  await scans('2026-A', /Tubular Battery/);
  await user.click('Other Details');
  await expect(details.getByLabel('LR No')).toHaveValue('LR-7781');
  await expect(details.getByLabel('Vehicle No')).toHaveValue('');
});

test('while a batch is named, the code of an article begins its row, and any other is the name', async ({
  page,
  user,
}) => {
  await user.opens('/vouchers/purchase');
  await scan(page, 'BA-1501');
  await expect(batches(page)).toBeVisible();
  await scan(page, 'LOT-2026');
  await page.keyboard.type('4', { delay: 80 });
  await scan(page, 'BA-1501');
  await expect(items(page)).toContainText('LOT-2026');
  await scan(page, 'EL-1214');
  await page.keyboard.type('7\n', { delay: 80 });
  await expect(batches(page)).toBeHidden();
  await expect(items(page).getByRole('row', { name: /LED Bulb 12 W.*462/ })).toBeVisible();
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

test('whoever goes on to the next article is asked only at the save from where the last one leaves', async ({
  page,
  user,
  line,
}) => {
  const ask = await asksServer(page);
  const found = await ask('products', { RptDTO: {} });
  const { Stock } = found.find(({ ProductName }: any) => ProductName === 'Exhaust Fan 225 mm');
  await user.opens('/vouchers/stock_transfer');
  for (const place of ['m', 'g']) {
    await page.keyboard.type(place);
    await user.press('Enter');
  }
  await scan(page, 'FN-0301');
  await page.keyboard.type(String(Stock - 1), { delay: 80 });
  await user.press('Enter', 'F10');
  await user.isTold('Voucher saved successfully');

  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  // The first is scanned over, the second left with an arrow.
  await scan(page, 'FN-0301');
  await page.keyboard.type('3', { delay: 80 });
  await line.delay('GetProductByCode', 300);
  await scan(page, 'EL-0912');
  await page.keyboard.type('7', { delay: 80 });
  await page.keyboard.press('ArrowDown');
  await find(page, 'exhaust');
  await page.keyboard.type('4', { delay: 80 });
  await page.keyboard.press('ArrowDown');
  await find(page, 'bulb 12');
  await page.keyboard.type('9', { delay: 80 });
  await user.press('Enter');
  const taxable = 7 * 1195 + 7 * 72 + 9 * 98;
  await expect(page.getByLabel('Taxable Amt')).toHaveValue(`${taxable.toLocaleString('en-IN')}.00`);
  await user.press('F10');
  await user.reads('Say from which warehouses it leaves.');
});

test('masters with a table of goods take codes as well', async ({ page, user }) => {
  const scans = async (label: string, goods: [code: string, figure: string][]) => {
    const rows = page.getByRole('grid', { name: label });
    await rows.locator('kit-entry-row').last().getByRole('gridcell').nth(2).click();
    for (const [code, figure] of goods) {
      await scan(page, code);
      await page.keyboard.type(figure, { delay: 80 });
    }
    await user.press('Enter');
    return rows;
  };
  await user.opens('/masters/bom');
  const parts: [string, string][] = [
    ['EL-0912', '4'],
    ['SW-0601', '6'],
  ];
  await scans('Consumption Details', parts);
  await expect(page.getByText('336.00').first()).toBeVisible();
  await user.opens('/masters/pricelist');
  await page.getByLabel('Product Wise').check();
  // The second price of the same goods takes the place of the first.
  const prices = await scans('Prices', [...parts, ['EL-0912', '71']]);
  await expect(prices.getByRole('row', { name: /LED Bulb 9 W/ })).toHaveCount(1);
  await expect(prices.getByRole('row', { name: /LED Bulb 9 W/ })).toContainText('71.00');
});

test('goods that stand on several bills come back as they are scanned', async ({ page, user, line }) => {
  const scans = async (...goods: string[]) => {
    for (const [index, code] of goods.entries()) {
      await scan(page, code);
      await page.keyboard.type(String(index + 2), { delay: 80 });
    }
    await user.press('Enter');
  };
  for (const goods of [['SW-0801', 'FN-0901'], ['SW-0801']]) {
    await user.opens('/vouchers/saleInvoice');
    await findParty(page, 'mullai');
    await scans(...goods);
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  }
  await user.opens('/vouchers/sales_return');
  await findParty(page, 'mullai');
  const bills = page.getByRole('dialog', { name: 'Pending Details' });
  await expect(bills).toBeVisible();
  // The list that came with the party is scanned over, that of the first article answered.
  await line.delay('FillVoucherProductDetails', 300);
  await scans('SW-0801', 'FN-0901');
  await expect(bills).toBeHidden();
  await expect(items(page).getByRole('row', { name: /Modular Plate 8/ })).toContainText('264.00');
  await expect(items(page).getByRole('row', { name: /Ceiling Fan 900/ })).toContainText('5,040.00');
});
