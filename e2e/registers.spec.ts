import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { search } from './record.ts';
import { find, findParty, typeRow } from './voucher.ts';

/** The texts of the lines of the report on the screen that hold a text. */
const lines = (page: Page, text: string | RegExp) => page.getByRole('grid').getByRole('row').filter({ hasText: text });

test.describe('an accountant', () => {
  test.use({ person: 'administrator' });

  test('reads a ledger and goes on from a line to its voucher', async ({ page, user }) => {
    await user.opens('/vouchers/ledger');
    await user.click('Show');
    await user.reads('Invalid Account Name.');
    // The cursor stands where the account is typed; from there the keys lead down to the rows.
    await user.press('g');
    await find(page, 'st sales');
    const sale = lines(page, / Cr/).last();
    await expect(sale).toBeVisible();
    await expect(page.getByLabel('Account Name')).toBeFocused();
    await user.press('ArrowDown');
    await expect(page.getByRole('grid')).toBeFocused();
    await checkPage(page, 'ledger');

    await sale.click();
    const opened = page.waitForEvent('popup');
    await user.press('Enter');
    await expect((await opened).getByLabel('Account Name')).toHaveValue(/\w/);
  });

  test('goes from the trial balance to a ledger, and prints it', async ({ page, user }) => {
    await user.opens('/vouchers/trialBalance');
    await user.click('Show');
    const opened = page.waitForEvent('popup');
    // Found by its name, the line stands at the top: scrolling draws other lines in the same places.
    await page.getByLabel('Find in Account Name').fill('gst purchase');
    await lines(page, 'GST Purchase').dblclick();
    const ledger = await opened;
    await expect(ledger.getByLabel('Account Name')).toHaveValue('GST Purchase');
    await expect(lines(ledger, / Dr/).first()).toBeVisible();
    // Not every browser shows the file in its new window; all of them ask for it.
    const printed = page.context().waitForEvent('request', (request) => /Ledger.*\.pdf$/.test(request.url()));
    await ledger.getByRole('button', { name: 'Print', exact: true }).click();
    expect((await (await printed).response())?.ok()).toBe(true);
  });

  test('goes from what is owed to a vendor to his bills, whose numbers the summary has no place for', async ({
    page,
    user,
  }) => {
    await user.opens('/vouchers/billsPayable');
    await user.click('Show');
    await user.click('Options');
    await page.getByRole('tab', { name: 'Outstandings' }).click();
    await expect(page.getByLabel('PO No')).toBeDisabled();
    await user.press('Escape');
    const opened = page.waitForEvent('popup');
    await lines(page, 'Pothigai Fans').dblclick();
    const bills = await opened;
    await expect(lines(bills, 'Purchase').first()).toBeVisible();
    await bills.getByRole('button', { name: 'Options', exact: true }).click();
    await bills.getByRole('tab', { name: 'Outstandings' }).click();
    await expect(bills.getByLabel('PO No')).toBeEnabled();
  });

  test('counts the till, and is led from what bills brought to all other money', async ({ page, user }) => {
    await user.opens('/vouchers/salesregister');
    await user.choose({ 'Register Type': 'Daily Payment Summary' });
    await user.click('Show');
    const opened = page.waitForEvent('popup');
    await user.click('Receipt Register');
    const receipts = await opened;
    await expect(lines(receipts, 'REC-').first()).toBeVisible();
    await user.choose({ 'Register Type': 'General Register' });
    await user.click('Show');
    await expect(page.getByRole('grid')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Receipt Register' })).toBeHidden();
  });

  test('finds the invoice that the tax portal would refuse', async ({ page, user }) => {
    await user.opens('/masters/customers');
    await search(user);
    await find(page, 'mullai');
    await expect(page.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
    await user.press('F9');
    await page.getByRole('tab', { name: 'Tax Details' }).click();
    await user.type({ 'GST No': '33AANFM7780V1Z7' });
    await expect(page.getByText('The last character does not fit the others.')).toBeVisible();
    await user.press('F10');
    await user.isTold('Record Saved Successfully');

    await user.opens('/vouchers/saleInvoice');
    await findParty(page, 'mullai');
    await user.press('Enter');
    await typeRow(page, 'wall fan', '2', '0');
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
    await user.reads('Confirm Print ?', 'Cancel');

    await user.opens('/vouchers/GSTFormsReports');
    await user.choose({ 'Register Type': 'Mismatch / Exceptions' });
    await user.click('Show');
    await expect(page.getByText(/^33AAKFM4821P1ZX · From/)).toBeVisible();
    const opened = page.waitForEvent('popup');
    await lines(page, 'GST number is not valid').dblclick();
    const bills = await opened;
    await expect(lines(bills, '33AANFM7780V1Z7')).toContainText('4696.00');
    await expect(bills.getByRole('grid')).toHaveCount(1);
  });

  test('a figure of the home page opens the report that explains it, already run', async ({ page, user }) => {
    await user.opens('/dashboards/project');
    await page.getByRole('button', { name: /^Cash Balance/ }).click();
    await expect(page.getByLabel('Account Name')).toHaveValue('Cash');
    await expect(lines(page, / Dr/).first()).toBeVisible();
  });

  test('looks at the sales of a month in several ways', async ({ page, user }) => {
    await user.opens('/vouchers/salesregister');
    await user.click('Date');
    await user.click('Set Range');
    await page.getByRole('menuitem', { name: 'Year', exact: true }).click();
    await page.getByRole('menuitem', { name: 'This Year' }).click();
    await expect(lines(page, 'GST Invoice')).toContainText('Voucher Type: GST Invoice');
    await checkPage(page, 'sales-register');

    await user.choose({ 'Register Type': 'Detailed Register' });
    await expect(page.getByRole('grid')).toBeHidden();
    await user.click('Show');
    await expect(lines(page, '18.00').first()).toBeVisible();

    await user.click('Other Views');
    await page.getByRole('menuitem', { name: 'Tax Summary' }).click();
    await expect(page.getByRole('dialog').getByRole('row', { name: /GST 18%/ })).toBeVisible();
    await user.press('Escape');

    const saved = page.waitForEvent('download');
    await user.click('Download');
    expect((await saved).suggestedFilename()).toMatch(/^Sale Register, Marudham Traders, From .* to .*\.xlsx$/);
  });

  test('keeps the address book to two cities', async ({ page, user }) => {
    await user.opens('/vouchers/accountlist');
    await user.choose({ 'Register Type': 'Address Book' });
    await user.click('Options');
    await page.getByRole('tab', { name: 'Account', exact: true }).click();
    await page.getByLabel('City', { exact: true }).press('d');
    const search = page.getByRole('dialog', { name: 'Search City' });
    await search.getByRole('row', { name: 'Dindigul' }).getByRole('checkbox').check();
    await search.getByRole('textbox').fill('theni');
    await search.getByRole('row', { name: 'Theni' }).getByRole('checkbox').check();
    await search.getByRole('button', { name: /Apply/ }).click();
    await expect(page.getByLabel('City', { exact: true })).toHaveValue('Dindigul, Theni');
    await page.getByRole('button', { name: /Apply/ }).click();
    await expect(page.getByText('City: Dindigul, Theni · As on')).toBeVisible();
    await expect(lines(page, 'Dindigul')).toContainText('Sri Kanchana Stores');
    await expect(lines(page, 'Madurai')).toHaveCount(0);
  });

  test('groups and sorts a list without a mouse', async ({ page, user }) => {
    await user.opens('/vouchers/accountlist');
    await user.choose({ 'Register Type': 'Address Book' });
    await user.click('Show');
    await expect(lines(page, 'Madurai').first()).toBeVisible();
    const command = (name: string) => page.getByRole('menuitem', { name });
    await page.getByRole('grid').focus();
    // From the rows up to the filter box, and on to the header.
    await user.press('ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowUp', 'ArrowUp', 'Alt+ArrowDown');
    await command('Group by This Column').press('Enter');
    await expect(lines(page, 'City: Madurai')).toBeVisible();
    await expect(page.getByRole('grid')).toBeFocused();
    await user.press('Home', 'ArrowUp', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'Enter', 'Enter');
    await expect(page.getByRole('columnheader', { name: 'Account Name' })).toHaveAttribute('aria-sort', 'descending');
  });

  test('narrows a report to some cities and to what is typed over its columns', async ({ page, user }) => {
    await user.opens('/vouchers/salesregister');
    await user.click('Options');
    await page.getByRole('tab', { name: 'Account', exact: true }).click();
    const cities = page.getByRole('textbox', { name: 'City', exact: true });
    // Nobody waits for the list between the first letter and the key that takes the city over.
    await cities.press('m');
    await user.press('ArrowDown', 'Space', 'F5');
    await expect(cities).toHaveValue('Madurai');
    await cities.press('t');
    await user.press('h', 'e', 'ArrowDown', 'Space', 'F5');
    await expect(cities).toHaveValue('Madurai, Theni');
    await user.press('F5');

    await page.getByRole('button', { name: 'Date', exact: true }).first().click();
    await user.click('Set Range');
    await page.getByRole('menuitem', { name: 'Year', exact: true }).click();
    await page.getByRole('menuitem', { name: 'This Year' }).click();
    await expect(lines(page, 'Theni').first()).toBeVisible();
    await user.click('Filter City');
    await page.getByRole('dialog', { name: 'Filter' }).getByLabel('Search').fill('mad');
    await user.press('Enter');
    await expect(lines(page, 'Theni')).toHaveCount(0);
    await page.getByLabel('Find in Account Name').fill('thendral');
    await expect(lines(page, 'Mullai')).toHaveCount(0);
    await expect(lines(page, 'Thendral Lights').first()).toBeVisible();
  });

  test('a refused report and a lost one can be asked again', async ({ page, user, line }) => {
    await user.opens('/vouchers/stockSummary');
    await line.refuse('report', 'Stock is being counted.');
    await user.click('Show');
    await user.reads('Stock is being counted.');
    await expect(page.getByLabel('Register Type')).toHaveValue('Closing Stock Summary');
    await line.cut('report');
    await user.click('Show');
    await user.reads('Unable to connect to server.');
    await line.mend('report');
    // One lost answer is nobody's business.
    await line.lose('report');
    await user.click('Show');
    await expect(lines(page, 'LED Bulb 9 W')).toBeVisible();
  });

  test('deletes the unused accounts that are ticked and shown, and no others', async ({ page, user, line }) => {
    await user.opens('/vouchers/accountlist');
    await user.choose({ 'Register Type': 'Unused Accounts' });
    const answered = page.waitForResponse(/api\/report$/);
    await user.click('Show');
    const [{ AccountID, AccountName }] = (await (await answered).json()).ReportData;
    const tick = lines(page, AccountName).getByRole('checkbox');
    await page.getByLabel('Select all').check();
    await page.getByLabel('Find in Account Name').fill(AccountName);
    await line.refuse('UpdateReportDetails', 'Somebody needs it.');
    await user.click('Delete');
    await user.reads('Delete 1 account?', 'Cancel');
    const sent = page.waitForRequest(/UpdateReportDetails/);
    await user.click('Delete');
    // The refusal follows at once.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
    expect((await sent).postDataJSON()).toMatchObject({ ListOfDeletedIDs: [AccountID], ListOfRData: [] });
    await user.reads('Somebody needs it.');
    await expect(tick).toBeChecked();
  });

  test('reads no half figure on a tablet, and always what is left', async ({ page, user }) => {
    await page.setViewportSize({ width: 768, height: 1024 });
    await user.opens('/vouchers/stock_register');
    await user.click('Show');
    const cells = lines(page, 'Nandi Switchgear Works').first().getByRole('gridcell');
    await expect(cells.last()).toBeInViewport({ ratio: 1 });
    const next = cells.nth(-3);
    const isHidden = () => next.evaluate((cell) => getComputedStyle(cell).webkitTextFillColor === 'rgba(0, 0, 0, 0)');
    await expect.poll(isHidden).toBe(true);
    await page.getByRole('grid').evaluate((table) => table.scrollBy(1000, 0));
    await expect.poll(isHidden).toBe(false);
  });

  test('always sees what the bills come to', async ({ page, user }) => {
    await page.setViewportSize({ width: 1024, height: 768 });
    await user.opens('/vouchers/salesregister');
    await user.click('Show');
    const amount = page.getByRole('columnheader', { name: /^Amount/ });
    await expect(amount).toBeInViewport({ ratio: 0.99 });
    await page.getByRole('grid').evaluate((table) => table.scrollBy(2000, 0));
    await expect(amount).toBeInViewport({ ratio: 0.99 });
  });

  test('keeps what was looked for over "Show", and the report over a reload', async ({ page, user }) => {
    await user.opens('/vouchers/salesregister');
    await user.choose({ 'Register Type': 'Detailed Register' });
    await user.click('Show');
    const find = page.getByLabel('Find in Account Name');
    await find.fill('thendral');
    await expect(lines(page, 'Malabar')).toHaveCount(0);
    await user.click('Show');
    await expect(find).toHaveValue('thendral');
    await expect(lines(page, 'Thendral').first()).toBeVisible();
    await expect(lines(page, 'Malabar')).toHaveCount(0);
    await user.click('Other Views');
    await page.getByRole('menuitem', { name: 'City Summary' }).click();
    await expect(page.getByRole('dialog')).toContainText('counts the whole report');

    await page.reload();
    await expect(page.getByLabel('Register Type')).toHaveValue('Detailed Register');
    await expect(lines(page, 'Neelavathi').first()).toBeVisible();
  });

  test('turns sales around by other fields', async ({ page, user }) => {
    await user.opens('/vouchers/salesanalysis');
    await user.click('Show');
    await expect(lines(page, 'Product Group: Appliances')).toBeVisible();
    await checkPage(page, 'sales-analysis');
  });
});

test.describe('a customer', () => {
  test.use({ person: 'customer' });

  test('sees his own ledger and nothing behind it', async ({ page, user }) => {
    await user.opens('/vouchers/ledger');
    await expect(page.getByLabel('Account Name')).toBeHidden();
    await user.click('Show');
    await expect(lines(page, / (Dr|Cr)/).first()).toBeVisible();
    await expect(page.getByRole('button', { name: 'Options' })).toBeHidden();
    await user.opens('/vouchers/salesregister');
    await expect(page).toHaveURL(/dashboards/);
  });
});
