import type { Page } from '@playwright/test';
import type { Data } from '../src/app/kit/data.ts';
import { checkPage, expect, test, type User } from './journey.ts';
import { asksServer, batches, find, findParty, items } from './voucher.ts';

test.use({ person: 'administrator' });

/** Opens a new voucher and types its party; the cursor stands there. */
async function writes(page: Page, user: User, address: string, party: string): Promise<void> {
  await user.opens(`/vouchers/${address}`);
  await expect(page.getByLabel('Account Name')).toBeVisible();
  await findParty(page, party);
}

/** Finds the product of the first row. */
async function product(user: User, name: string): Promise<void> {
  await user.enters(items(user.page));
  await find(user.page, name);
}

/** Types the first row. */
async function item(user: User, name: string, quantity: string): Promise<void> {
  await product(user, name);
  await user.page.keyboard.type(quantity, { delay: 80 });
  await user.press('Enter');
}

const amount = (page: Page) => page.getByLabel('Voucher Amount');

test('what a customer ordered is invoiced in parts, and paid in two ways', async ({ page, user }) => {
  await writes(page, user, 'saleOrder', 'thend');
  await item(user, 'wall fan', '5');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await expect(page.getByLabel('Account Name')).toBeVisible();

  await writes(page, user, 'saleInvoice', 'thend');
  const open = page.getByRole('dialog', { name: 'Pending Details' });
  await expect(open).toContainText('Wall Fan');
  await page.keyboard.type('8', { delay: 80 });
  await user.press('Enter', 'F10');
  await user.reads('No more than 5 are open');
  await page.keyboard.type('3', { delay: 80 });
  await expect(open.getByLabel('Adjusted Qty')).not.toHaveAttribute('aria-invalid');
  await user.press('Enter');
  await expect(open).toBeHidden();
  await expect(amount(page)).toHaveValue('7,045.00');

  await page.getByLabel('Bill Type').selectOption('OTHERS');
  await user.press('F10');
  const payments = page.getByRole('dialog', { name: 'Payment Details' });
  await expect(payments).toContainText('UPI');
  await page.keyboard.type('5000', { delay: 80 });
  await user.press('Enter');
  await page.keyboard.type('2045', { delay: 80 });
  await user.press('Enter');
  await user.press('F10');
  await expect(payments).toBeHidden();
  await user.isTold('Voucher saved successfully');

  // Two are left of the order, which stays as long as an invoice relies on it.
  await writes(page, user, 'saleInvoice', 'thend');
  await expect(open.getByRole('gridcell', { name: '2', exact: true })).toBeVisible();
  await user.press('Escape');
  await user.opens('/vouchers/saleOrder');
  await user.press('PageUp');
  await user.click('Delete');
  await user.click('Yes');
  await user.reads(/already used in Sale/);
});

test('a purchase is saved only with the amount on the supplier’s bill', async ({ page, user }) => {
  await user.opens('/vouchers/purchase');
  await page.keyboard.type('KS-1907');
  await user.enters(page.getByLabel('Account Name'));
  await findParty(page, 'kaveri');
  await item(user, 'wall fan', '5');
  await page.getByLabel('Invoice Amt').fill('7000');
  await user.press('F10');
  await user.reads(/supplier's invoice amount/);
  await page.getByLabel('Invoice Amt').fill('8733.50');
  await user.press('Tab');
  await expect(page.getByLabel('Round Off')).toHaveValue('1.50');
  const scrolled = () => items(page).evaluate((table) => table.scrollLeft);
  await page.setViewportSize({ width: 1200, height: 768 });
  await items(page).evaluate((table) => (table.scrollLeft = 40));
  expect(await scrolled()).toBeGreaterThan(0);
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  // The next purchase begins at its first column.
  await expect.poll(scrolled).toBe(0);
});

test('a printed invoice is shown, also after the line was lost, and sent to the customer', async ({ page, user }) => {
  await user.opens('/vouchers/saleInvoice');
  await user.press('PageUp');
  await expect(page.getByRole('button', { name: 'Print', exact: true })).toBeVisible();
  await expect(page.getByRole('progressbar')).toBeHidden();
  const dialog = page.getByRole('dialog');
  const prints = async () => {
    await user.press('F11');
    await expect(dialog).toBeVisible();
    await user.press('F11');
  };
  const reader = '**/*.mjs';
  await page.route(reader, (route) => route.abort('connectionreset'));
  await prints();
  await user.reads('The document could not be opened.');
  await page.unroute(reader);
  await prints();
  await expect(dialog.locator('canvas').first()).toBeVisible();
  await user.click('Send Email');
  const letter = page.getByRole('dialog', { name: /mail/i });
  await expect(letter.getByLabel('Subject')).not.toHaveValue('');
  const pictures = letter.getByRole('textbox', { name: 'Text' }).locator('img');
  const typesAddress = async () => {
    await user.click('Image');
    await letter.getByRole('textbox', { name: 'Image' }).click();
    await page.keyboard.type('/favicon.ico', { delay: 60 });
  };
  await typesAddress();
  await user.press('Enter');
  await expect(pictures).toHaveCount(1);
  for (const [index, tool] of ['Bold', 'Link'].entries()) {
    await typesAddress();
    await user.click(tool);
    await expect(pictures).toHaveCount(index + 2);
  }
});

/** A browser without a window prints nothing by itself. So what is sent to the printer is kept, and can be printed to a file. */
function keepPrints(): void {
  window.print = () => {
    (top as Data).sent = [...((top as Data).sent ?? []), document.documentElement.outerHTML];
    dispatchEvent(new Event('afterprint'));
  };
}

test('two copies of an invoice take two sheets', async ({ page, user, context }) => {
  await page.addInitScript(keepPrints);
  await user.opens('/vouchers/saleInvoice');
  await user.press('PageUp');
  await expect(page.getByRole('button', { name: 'Print', exact: true })).toBeVisible();
  await user.press('F11');
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Original', { exact: true }).check();
  await dialog.getByLabel('Duplicate', { exact: true }).check();
  // Whoever prints before the paper is there gets it as soon as it is, and once.
  const isWanted = Promise.withResolvers<void>();
  await page.route(/\.pdf$/, (route) => isWanted.promise.then(() => route.continue()));
  await user.press('F11');
  await expect(page.getByText('0 pages')).toBeVisible();
  await user.press('F11', 'F11');
  isWanted.resolve();
  await expect(dialog.locator('canvas')).toHaveCount(2);
  const sent = await page.waitForFunction(() => (window as Data).sent as string[] | undefined);
  const printer = await context.newPage();
  await printer.setContent((await sent.jsonValue())![0]);
  const file = await printer.pdf({ preferCSSPageSize: true });
  expect(file.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(2);
  expect(await page.evaluate(() => (window as Data).sent)).toHaveLength(1);
});

test('what goes to the printer by itself goes there once', async ({ page, user }) => {
  await page.addInitScript(keepPrints);
  // The screen is slower than the printer, which needs no pages that somebody sees.
  await page.addInitScript(() => (window.requestAnimationFrame = (draw) => setTimeout(draw, 1000, 0) as never));
  const ask = await asksServer(page);
  const format = { VoucherTypeID: 7, LocationCompanyID: 1, PrintFormatName: 'Without a preview' };
  await ask('SaveVoucherTypePrints', { VTPDTO: format });
  await user.opens('/vouchers/SaleQuotation');
  await user.press('PageUp');
  await expect(page.getByRole('button', { name: 'Print', exact: true })).toBeVisible();
  const isWanted = Promise.withResolvers<void>();
  await page.route(/\.pdf$/, (route) => isWanted.promise.then(() => route.continue()));
  await user.press('F11');
  await expect(page.getByText('0 pages')).toBeVisible();
  await user.press('F11');
  isWanted.resolve();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await page.evaluate(() => (window as Data).sent)).toHaveLength(1);
});

test('two orders with different discounts are billed together if somebody says so', async ({ page, user }) => {
  for (const discount of ['10', '0']) {
    await writes(page, user, 'saleOrder', 'mullai');
    await item(user, 'wall fan', '2');
    await user.type({ 'Cash Disc %': discount });
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  }
  await writes(page, user, 'saleInvoice', 'mullai');
  const open = page.getByRole('dialog', { name: 'Pending Details' });
  await expect(open).toContainText('Wall Fan');
  await page.keyboard.type('2', { delay: 80 });
  await user.press('ArrowDown');
  await page.keyboard.type('2', { delay: 80 });
  await user.press('F10');
  // The second order has no discount. Whoever says no can still leave it out.
  await user.reads(/Bill them together.*has another cash discount/, 'Cancel');
  await expect(open).toBeVisible();
  await user.press('F10');
  await user.reads('Bill them together', 'Yes');
  await expect(page.getByLabel('Cash Disc %')).toHaveValue('10.00');
  await checkPage(page, 'invoice-of-two-orders');
});

test('an order goes on as an invoice, and turning the page shows what was saved', async ({ page, user }) => {
  await writes(page, user, 'saleOrder', 'kanc');
  await item(user, 'wall fan', '8');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await user.click('Make Invoice');
  await expect(page).toHaveURL(/saleInvoice/);
  await expect(amount(page)).toHaveValue('18,786.00');
  await user.press('PageUp');
  await user.reads('What was typed will be lost.', 'Yes');
  await expect(page.getByRole('button', { name: 'Delete', exact: true })).toBeVisible();
});

test('a purchase that is changed keeps its batches, each of them once', async ({ page, user }) => {
  const batch = batches(page).locator('kit-entry-row');
  await writes(page, user, 'purchase', 'kaveri');
  await page.getByLabel('Invoice No', { exact: true }).last().fill('KS-2011');
  await page.getByLabel('Account Name').focus();
  await product(user, 'BA-1501');
  await expect(batches(page)).toBeVisible();
  await page.keyboard.type('LOT 7', { delay: 80 });
  await user.press('Enter');
  await page.keyboard.type('10', { delay: 80 });
  await batch.first().getByLabel('P.Rate').fill('100');
  // A second batch of which only the rate was typed is not lost without a word.
  await user.press('ArrowDown');
  await batch.nth(1).getByLabel('P.Rate').fill('90');
  await user.press('F10');
  await user.reads('Row 2 has no');
  await batches(page).getByRole('button', { name: 'Delete Row' }).last().click();
  await user.press('F10');
  await expect(batches(page)).toBeHidden();
  await page.getByLabel('Invoice Amt').fill('1180');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await user.press('PageUp');
  await page.getByRole('button', { name: 'Edit' }).click();
  await expect(page.getByRole('button', { name: 'Cancel Edit' })).toBeVisible();
  await items(page).getByRole('gridcell', { name: '10', exact: true }).click();
  await expect(batches(page).getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('12');
  await user.press('F10');
  await expect(batches(page)).toBeHidden();
  await page.getByLabel('Invoice Amt').fill('1416');
  await user.press('F10');
  await expect(page.getByLabel('Account Name')).toHaveValue('');

  // Nothing that he ordered is open, which would be asked about first.
  await writes(page, user, 'saleInvoice', 'neela');
  await product(user, 'BA-1501');
  await expect(batches(page).getByRole('row', { name: /LOT 7/ })).toContainText('12');
});

test('typing goes on after the batches of a row, and another product there has nothing of the first', async ({
  page,
  user,
}) => {
  await writes(page, user, 'saleInvoice', 'periyar');
  await product(user, 'BA-1501');
  const dialog = page.getByRole('dialog', { name: /^Stock/ });
  await expect(dialog).toContainText('Main Store');
  await page.keyboard.type('2', { delay: 80 });
  await user.press('Enter');
  await expect(dialog).toBeHidden();
  // The first digit opens the batches and counts there.
  await page.keyboard.type('12', { delay: 80 });
  await expect(dialog.getByRole('grid').getByLabel('Qty')).toHaveValue('12');
  await user.press('Enter');
  await expect(dialog).toBeHidden();
  await user.press('ArrowLeft', 'ArrowLeft', 'Alt+ArrowDown');
  await expect(page.getByRole('dialog', { name: 'Product Search' })).toBeVisible();
  await find(page, 'wall fan');
  await expect(page.getByRole('textbox', { name: 'Qty' })).toBeFocused();
  await page.keyboard.type('3');
  await user.press('Enter');
  await expect(amount(page)).toHaveValue('7,045.00');
  const saved = page.waitForRequest(/SaveVoucher/);
  await user.press('F10');
  expect((await saved).postDataJSON().BDList[0]).toMatchObject({ BatchID: 0, BatchName: '', RefBillingID: 0 });
  await user.isTold('Voucher saved successfully');
});

test('whoever clicks into another row before the batches are asked for types there', async ({ page, user, line }) => {
  await writes(page, user, 'saleInvoice', 'periyar');
  await item(user, 'wall fan', '3');
  await page.keyboard.press('ArrowDown');
  const answer = await line.hold('FillVoucherProductDetails');
  await find(page, 'tubular');
  await page.keyboard.type('2');
  const fan = items(page).locator('kit-entry-row').first();
  await fan.getByRole('gridcell', { name: '0.00', exact: true }).first().click();
  await page.keyboard.type('10', { delay: 80 });
  await page.keyboard.press('Enter');
  answer();
  await user.press('F10');
  await user.reads('Choose the batch of "Tubular Battery 150 Ah".');
  await expect(fan.getByRole('gridcell', { name: '10.00', exact: true })).toBeVisible();
});
