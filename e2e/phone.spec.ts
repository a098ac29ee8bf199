import type { Locator, Page, Route } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { productSearch } from './voucher.ts';

test.use({ person: 'administrator', viewport: { width: 390, height: 844 }, hasTouch: true });

/** Finds a product and answers the form of its row. */
async function adds(page: Page, name: string): Promise<Locator> {
  await page.getByRole('button', { name: '+ Add Product' }).tap();
  const found = await productSearch(page);
  await page.keyboard.type(name);
  await found.getByText(name).first().tap();
  const row = page.getByRole('dialog', { name: /Details/ });
  // The form of the empty row still stands there while that of the product opens.
  await expect(row.getByLabel('Qty')).toHaveCount(1);
  return row;
}

test('an invoice is written on a phone, row by row', async ({ page, user }) => {
  await user.opens('/vouchers/MSaleInvoice');
  const bar = page.getByText('AMOUNT:');
  await page.getByRole('button', { name: 'Search' }).tap();
  const search = (await page.getByRole('dialog').getByRole('combobox').boundingBox())!;
  await page.keyboard.type('vaari');
  await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
  await expect(page.getByLabel('Account Details')).toHaveValue(/Madurai/);

  const row = await adds(page, 'Wall Fan');
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('3');
  await user.press('Tab');
  await expect(row.getByLabel('Amount', { exact: true })).not.toHaveValue(/^(0.00)?$/);
  await checkPage(page, 'phone-row');
  await page.setViewportSize({ width: 390, height: 844 });
  const command = (await row.getByRole('button', { name: 'Proceed' }).boundingBox())!;
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(bar).toContainText('7,045.00');

  await page.getByRole('list', { name: 'Items' }).getByText('Wall Fan').tap();
  // Whoever taps a row means its quantity.
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('2');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(bar).toContainText('4,696.00');
  await checkPage(page, 'phone-invoice');
  await page.setViewportSize({ width: 390, height: 844 });
  await user.click('Save');
  // A notice hides neither what is typed into next nor what is pressed next.
  const notice = (await page.getByRole('status').getByText('Voucher saved').locator('..').boundingBox())!;
  expect(notice.y).toBeGreaterThan(search.y + search.height);
  expect(notice.y + notice.height).toBeLessThan(command.y);
  await user.isTold('Voucher saved successfully');
  const items = page.getByRole('list', { name: 'Items' });
  await expect(items).toContainText('No Records Found');
  await user.reads('Do you want to print?', 'Cancel');
  // What is only looked at offers no way to take rows out.
  await user.click('Previous');
  await expect(items).toContainText('Wall Fan');
  const remove = items.getByRole('button', { name: 'Delete Row' });
  await expect(remove).toHaveCount(0);
  await user.click('Edit');
  await expect(remove).toHaveCount(1);
});

test('what is open of an order, and who ordered it, is read without pushing anything aside', async ({ page, user }) => {
  const begin = async (address: string) => {
    await user.opens(`/vouchers/${address}`);
    await page.getByRole('button', { name: 'Search' }).first().tap();
    await page.keyboard.type('kanchana');
    await page.getByRole('dialog').getByText('Sri Kanchana Stores').tap();
  };
  await begin('MSaleOrder');
  const details = page.getByLabel('Account Details');
  await expect(details).toHaveValue(/Credit 30 days/);
  const isCut = () =>
    details.evaluate((box) => [box.scrollWidth > box.clientWidth, box.scrollHeight > box.clientHeight]);
  await expect.poll(isCut).toEqual([false, false]);
  const row = await adds(page, 'Wall Fan');
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('3');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await user.click('Save');
  await user.isTold('Voucher saved successfully');

  await begin('MSaleInvoice');
  const pending = page.getByRole('dialog', { name: 'Pending Details' });
  for (const name of ['Product Name', 'Rate', 'Balance', 'Adjusted'])
    await expect(pending.getByRole('columnheader', { name })).toBeInViewport({ ratio: 1 });
});

test('many products are picked at once, and saving waits for their prices', async ({ page, user }) => {
  await user.opens('/vouchers/MSaleInvoice');
  await page.getByRole('button', { name: 'Search' }).tap();
  await page.keyboard.type('vaari');
  await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
  await expect(page.getByLabel('Account Details')).toHaveValue(/Madurai/);

  await page.getByRole('button', { name: '++Bulk Products' }).tap();
  const picker = page.getByRole('dialog', { name: 'Product Details' });
  const filter = picker.getByRole('searchbox', { name: 'Product Name' });
  await filter.fill('wall fan');
  const more = picker.getByRole('button', { name: /^One more .*Wall Fan/ }).first();
  await more.tap();
  await more.tap();
  await filter.fill('line tester');
  await picker
    .getByRole('textbox', { name: /^Qty Line Tester/ })
    .first()
    .fill('5');
  // What a filter hides is ordered all the same.
  await filter.fill('');
  await expect(picker.getByRole('button', { name: 'Proceed (2)' })).toBeVisible();
  await checkPage(page, 'phone-bulk');
  await page.setViewportSize({ width: 390, height: 844 });
  // Neither price waits for the other one: the first is held back until both are asked for.
  const prices = Promise.withResolvers<void>();
  let asked = 0;
  const holdBack = async (route: Route) => {
    if (++asked === 2) prices.resolve();
    await prices.promise;
    await route.continue();
  };
  await page.route('**/api/FillVoucherProductDetails', holdBack);
  await picker.getByRole('button', { name: 'Proceed' }).tap();
  await user.click('Save');
  await user.isTold('Voucher saved successfully');
  await user.reads('Confirm Print ?', 'Cancel');
  await page.getByRole('button', { name: 'Previous' }).tap();
  const items = page.getByRole('list', { name: 'Items' });
  await expect(items).toContainText(/Wall Fan/);
  await expect(items).toContainText(/Line Tester/);
  await expect(page.getByText('AMOUNT:')).not.toContainText(/ 0.00/);
});

test('a price that did not come is told in its row, and Back closes what is open before it leaves', async ({
  page,
  user,
  line,
}) => {
  await user.opens('/dashboards/project');
  await user.click('Navigation');
  await user.click('Sales');
  await page.getByRole('link', { name: /^Sale( Invoice)?$/ }).click();
  // Nobody can add anything before the voucher has its number.
  await expect(page.getByLabel('Invoice No')).not.toHaveValue('');
  await line.cut('CalculateAllValues');
  const row = await adds(page, 'Wall Fan');
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('3');
  await user.press('Tab');
  await expect(row.getByRole('alert')).toHaveText('Unable to connect to server.');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  const items = page.getByRole('list', { name: 'Items' });
  await expect(items).toContainText('Unable to connect to server.');

  await items.getByText('Wall Fan').tap();
  await expect(row).toBeVisible();
  await page.evaluate(() => history.back());
  await expect(row).toBeHidden();
  await expect(page).toHaveURL(/MSaleInvoice/);
  await user.click('Navigation');
  const menu = page.getByRole('button', { name: 'Navigation' });
  await expect(menu).toHaveAttribute('aria-expanded', 'true');
  await page.evaluate(() => history.back());
  await expect(menu).toHaveAttribute('aria-expanded', 'false');
  await page.evaluate(() => history.back());
  await user.reads('What was typed will be lost.', 'Cancel');
  await expect(items).toContainText('Wall Fan');
});

test('a quantity below zero is refused at once, and goods come back another way', async ({ page, user }) => {
  await user.opens('/vouchers/mpos');
  const row = await adds(page, 'Wall Fan');
  await user.type({ Qty: '-1' });
  await expect(row).toContainText('Goods come back by a "Sales Return".');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await user.reads('Goods come back');
  await user.type({ Qty: '2' });
  await expect(row.getByLabel('Amount', { exact: true })).toHaveValue('3,980.00');
});

test('an HSN code that is in no list is typed into the row of a bill for a service', async ({ page, user }) => {
  await user.opens('/vouchers/gstOutward');
  await page.getByRole('button', { name: 'Add Reference' }).tap();
  const row = page.getByRole('dialog');
  await row.getByLabel('HSNCode').fill('99x');
  await row.getByLabel('Taxable Amount').fill('500');
  await expect(row).toContainText('An HSN code has 4 to 8 digits.');
  await row.getByLabel('HSNCode').fill('998714');
  await row.getByLabel('GST Class').selectOption('18% (D)');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(page.getByLabel('Amount', { exact: true })).toHaveValue('590.00');
  await page
    .getByRole('button', { name: /500\.00/ })
    .first()
    .tap();
  await expect(row.getByLabel('HSNCode')).toHaveValue('998714');
});

test.describe('on a device that calls itself a phone', () => {
  test.use({ userAgent: 'Android Mobile' });

  test('whoever turns it goes on with the amount that he was typing', async ({ page, user }) => {
    await user.opens('/vouchers/payment');
    const amount = page.getByLabel('Amount', { exact: true });
    await amount.tap();
    await page.keyboard.type('25');
    await page.setViewportSize({ width: 844, height: 390 });
    await page.keyboard.type('00');
    await expect(amount).toHaveValue('2500');
  });
});
