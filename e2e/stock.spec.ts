/*
 * Follows goods through the stock screens: repacking, counting, batch rates, putting away, selling
 * and printing labels. Most input goes through the keyboard or a simulated scan, so the tests
 * check focus and open dialogs between steps, since a key typed too early would land in the wrong
 * place. Several tests save and then open or search again, so that what they read comes from the
 * server and not from the form.
 */
import { addressOf } from '../src/app/core/constants/addresses.ts';
import { checkPage, expect, test } from './journey.ts';
import { find, findParty, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('goods are repacked by a stock journal that is typed without the mouse', async ({ page, user }) => {
  await user.opens('/vouchers/stock_journal');
  const rows = page.getByRole('grid', { name: 'Products' });
  await find(page, 'led bulb 9');
  await user.press('ArrowRight');
  await page.keyboard.type('10');
  await user.press('Enter');
  await find(page, 'led batten');
  await page.keyboard.type('4');
  await user.press('Enter');
  // Nobody types a direction: the first product is expected to leave and the second to come in.
  await expect(rows.getByRole('row', { name: /LED Bulb 9/ })).toContainText('Outward');
  await expect(rows.getByRole('row', { name: /LED Batten/ })).toContainText('Inward');
  await checkPage(page, 'stock-journal');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  // PageUp brings the saved voucher back, so the direction must have been stored with it.
  await expect(rows.getByRole('row', { name: /LED Batten/ })).toContainText('Inward');
});

test('a count is typed product by product', async ({ page, user }) => {
  await user.opens('/vouchers/physical_stock');
  const rows = page.getByRole('grid', { name: 'Products' });
  // Nobody counts in no warehouse.
  await expect(page.getByLabel('Warehouse', { exact: true }).locator('option').first()).toHaveText(/\w/);
  await find(page, 'mcb 16');
  await page.keyboard.type('20');
  await user.press('Enter');
  await find(page, 'mcb 32');
  await page.keyboard.type('30');
  await user.press('Enter');
  await expect(rows.getByRole('row', { name: /MCB 32/ })).toContainText('30');
  await checkPage(page, 'physical-stock');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  // What was counted lies there now.
  await find(page, 'mcb 16');
  await expect(rows.getByRole('row', { name: /MCB 16/ })).toContainText('20');
});

test('a label counts its own batch, scanned or typed', async ({ page, user }) => {
  await user.opens('/vouchers/physical_stock');
  const rows = page.getByRole('grid', { name: 'Products' });
  // A locator is looked up anew at each use, so the same constant finds one row after the scan and
  // two after the search.
  const batch = rows.getByRole('row', { name: /2026-A/ });
  // Positions count from 0, so this is the tenth cell of the given row of the batch.
  const cell = (row: number) => batch.nth(row).getByRole('gridcell').nth(9);
  // A scan also answers the search that a click has opened.
  await rows.getByRole('row').nth(1).getByRole('gridcell').nth(2).click();
  await expect(page.getByRole('dialog', { name: 'Product Search' })).toBeVisible();
  await scan(page, '2026-A');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The digits go to whatever has focus, so the test waits until the scan has put the cursor in
  // the quantity.
  await expect(rows.getByLabel('Counted Qty')).toBeFocused();
  await page.keyboard.type('3', { delay: 40 });
  await user.press('Enter');
  await expect(batch).toHaveCount(1);
  await find(page, '2026-A');
  await page.keyboard.type('2', { delay: 40 });
  await user.press('Enter');
  await expect(batch).toHaveCount(2);
  // Of 70 pieces, 3 lie on one shelf and 2 on another: the first row tells what is missing of them all.
  await expect(cell(0)).toHaveText('65');
  // The first row already carries 70 - 3 - 2 = 65, so a second figure here would count the
  // shortage twice.
  await expect(cell(1)).toHaveText('0');
  await user.press('F10');
  // Nobody is asked which of it are missing.
  await user.isTold('Voucher saved successfully');
});

test('the rates of a batch follow what was typed, however late the server answers', async ({ page, user, line }) => {
  const batch = page.getByRole('dialog', { name: 'Batch Master' });
  // Loads the screen afresh and opens the batch again, so the second call shows saved values and
  // not what is left in the dialog.
  const open = async () => {
    await user.opens('/vouchers/barcode');
    await user.click('Show');
    await page.getByRole('gridcell', { name: '2026-A' }).first().dblclick();
    await expect(batch.getByLabel('Batch No')).toHaveValue('2026-A');
  };
  await open();
  await user.press('F9');
  // Each calculation now takes 800 ms, so F10 is pressed while the rates are still being worked
  // out.
  await line.delay('CalculateBatchDetails', 800);
  for (const [caption, value] of [
    ['Purc-Rate', '12000'],
    ['Discount', '10'],
    ['Markup', '50'],
  ])
    await batch.getByLabel(caption, { exact: true }).fill(value);
  await page.keyboard.press('F10');
  await expect(batch).toBeHidden();
  await open();
  // 12000 less 10 percent is 10800, and 50 percent on top of that is 16200. Rates saved before the
  // last answer came would miss these figures.
  await expect(batch.getByLabel('Cost Rate')).toHaveValue(/^10,?800/);
  await expect(batch.getByLabel('Sale Rate')).toHaveValue(/^16,?200/);
  await user.press('F9');
  await batch.getByLabel('Batch No').fill('2026-X');
  await user.press('Tab');
  await batch.getByLabel('Existing Batch').selectOption({ index: 0 });
  await user.reads('What was typed will be lost.', 'Cancel');
  // Cancel must keep the typed number, although another batch has already been picked in the list.
  await expect(batch.getByLabel('Batch No')).toHaveValue('2026-X');
});

test('goods are put away without the mouse, and the counter asks from where they leave', async ({ page, user }) => {
  await user.opens('/vouchers/purchase');
  // More than one field carries this caption, and the last one is meant.
  await page.getByLabel('Invoice No', { exact: true }).last().fill('PE-9');
  await findParty(page, 'periyar');
  await items(page).getByRole('gridcell').nth(3).click();
  await find(page, 'solar panel 150');
  await page.keyboard.type('5000', { delay: 60 });
  await user.press('Alt+ArrowDown');
  const places = page.getByRole('grid', { name: 'Warehouses' });
  await expect(places).toBeVisible();
  // The first text picks the warehouse by part of its name, the second is the quantity put there;
  // all 5000 go to one place.
  for (const text of ['godown', '5000']) {
    await page.keyboard.type(text, { delay: 60 });
    await user.press('Enter');
  }
  await user.press('Enter', 'Enter');
  await expect(places).toBeHidden();
  // The amount is grouped the Indian way: 5000 pieces at 4,420 make 2,21,00,000.
  await expect(page.getByLabel('Taxable Amt')).toHaveValue('2,21,00,000.00');
  await page.getByLabel('Invoice Amt').fill('22100000');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await user.opens('/vouchers/pos');
  await scan(page, 'SL-1501');
  const row = page.getByRole('row', { name: /Solar Panel 150 W/ });
  await expect(row).toBeVisible();
  await user.press('ArrowDown');
  // The sale stays below the 5000 just put into the godown, so that one warehouse can supply all
  // 4000.
  await page.keyboard.type('4000', { delay: 40 });
  await user.press('Enter');
  await expect(places.getByRole('row', { name: /Godown/ })).toContainText('4000');
  await user.press('Enter');
  await expect(places).toBeHidden();
  // 4000 pieces at 5,690 make 2,27,60,000.
  await expect(row).toContainText('2,27,60,000.00');
  await user.press('F10');
  // The row disappears once the bill is saved, which leaves the counter empty for the next
  // customer.
  await expect(row).toHaveCount(0);
});

test('one article gets one label, found by its code or in the table', async ({ page, user }) => {
  await user.opens(addressOf('BarcodePrinting'));
  await user.choose({ Status: 'All Products' });
  // At least two digits means ten labels or more, so the single label below can only come from the
  // filter.
  await expect(page.getByText(/^\d{2,} Labels/)).toBeVisible();
  await page.getByLabel('Find in Product Name').fill('ceiling fan 900');
  await expect(page.getByText('1 Label, 1 Sheet')).toBeVisible();

  // A letter typed in this field opens the article search instead of staying in the field.
  await page.getByLabel('Batch/Barcodes').press('f');
  const search = page.getByRole('dialog', { name: 'Search Article' });
  await search.getByRole('textbox').fill('FN-0401');
  await search.getByRole('row', { name: 'Wall Fan' }).getByRole('checkbox').check();
  await search.getByRole('button', { name: /Apply/ }).click();
  await user.click('Show');
  // The table was narrowed to another fan before, so Show has to bring the chosen article in spite
  // of that.
  await expect(page.getByRole('grid', { name: 'Labels' })).toContainText('Wall Fan 400 mm');
  await expect(page.getByText('1 Label, 1 Sheet')).toBeVisible();
});
