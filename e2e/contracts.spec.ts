import type { Page } from '@playwright/test';
import { checkPage, expect, test, type User } from './journey.ts';
import { begin, find, search } from './record.ts';
import { items } from './voucher.ts';

test.describe('news, questions and projects', () => {
  test.use({ person: 'administrator' });

  test('news need a text that says something, and are found by their title', async ({ page, user }) => {
    await begin(user, '/masters/news', 'News Date');
    await user.press('Enter', 'Enter', 'Enter');
    await page.keyboard.type('Closed on Friday');
    await user.press('Enter', 'Enter');
    const text = page.getByRole('textbox', { name: 'News Description' });
    await expect(text).toBeFocused();
    await page.keyboard.type('Oh');
    await user.press('Backspace', 'Backspace', 'F10');
    await user.reads('News description is required.');
    await expect(text).toBeFocused();
    await page.keyboard.type('The counter opens again on Saturday.');
    await checkPage(page, 'news-master');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await expect(text).toHaveText('');

    // The cursor stands in the date, which is no title.
    await user.press('F8');
    await expect(page.getByRole('dialog')).toContainText('Closed on Friday');
    await user.press('ArrowDown', 'Enter');
    await expect(text).toHaveText('The counter opens again on Saturday.');
    await expect(text).toHaveAttribute('contenteditable', 'false');
    await user.click('Delete');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
  });

  test('a question names its product and its screen', async ({ page, user, line }) => {
    await begin(user, '/masters/faq', 'Product ID');
    await page.keyboard.type('wire stripper', { delay: 40 });
    await expect(page.getByRole('gridcell', { name: 'Wire Stripper' })).toBeVisible();
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Product ID')).toHaveValue('Wire Stripper');
    await user.choose({ 'Screen ID': 'Journal' });
    await user.press('F10');
    await user.reads('Subject is required.');
    await page.keyboard.type('How is it returned?');
    await line.cut('SaveFAQ');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await line.mend('SaveFAQ');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'returned');
    await expect(page.getByLabel('Product ID')).toHaveValue('Wire Stripper');
    await expect(page.getByLabel('Screen ID')).toHaveValue('Journal');
  });

  test('a project keeps its categories, which cannot be deleted then', async ({ page, user }) => {
    await begin(user, '/masters/ProjectCategory', 'Category');
    await page.keyboard.type('Inspection');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await begin(user, '/masters/ProjectMaster', 'Name');
    await user.press('F10');
    await user.reads('Name is required.');
    await page.keyboard.type('Street Lights');
    await user.press('Enter', 'Enter', 'Enter');
    await user.choose({ Owner: 'Meenakshi' });
    await page.getByLabel('Categories:').press('i');
    await page.getByLabel('Inspection').check();
    await user.press('Escape', 'F10');
    await user.isTold('Record Saved Successfully');
    await expect(page.getByLabel('Categories:')).toHaveValue('');
    await find(user, 'street');
    await expect(page.getByLabel('Categories:')).toHaveValue('Inspection');
    await expect(page.getByLabel('Owner')).toHaveValue('Meenakshi');
    await checkPage(page, 'project-master');
    await begin(user, '/masters/ProjectCategory', 'Category');
    await find(user, 'inspection');
    await user.click('Delete');
    await user.click('Yes');
    await user.reads('"Inspection" is in use and cannot be deleted.');
  });
});

test.describe('contracts', () => {
  test.use({ person: 'administrator' });
  const charge = (page: Page, text: string) =>
    page.getByRole('grid', { name: 'Recurrences' }).getByRole('row', { name: text });

  /** Contracts are searched for like accounts: the arrow leads into what was found. */
  async function open(user: User, text: string): Promise<void> {
    await begin(user, '/masters/contract', 'Company Name');
    await search(user);
    await user.page.keyboard.type(text);
    await expect(user.page.getByRole('dialog').getByRole('row')).toHaveCount(2);
    await user.press('ArrowDown', 'Enter');
    await expect(user.page.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
  }

  test('a customer gets a contract, is charged under it, and pays an invoice', async ({ page, user, line }) => {
    await begin(user, '/masters/contract', 'Company Name');
    await page.keyboard.type('vaari');
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByRole('dialog')).toBeHidden();
    // While the customer's contract is looked for, the page hears no keys.
    await expect(async () => {
      await user.press('F10');
      await expect(page.getByRole('alertdialog')).toBeVisible({ timeout: 2000 });
    }).toPass();
    await user.reads('Solution type is required.');
    await expect(page.getByLabel('Solution Type')).toBeFocused();
    await user.choose({ 'Solution Type': 'CLOUD', 'Billing Cycle': 'MONTHLY' });
    await user.choose({ 'Business Domain': 'RETAIL', 'Business Vertical': 'Others' });
    await user.type({ 'Sub Domain': 'Kanchana' });
    await user.press('F10');
    await user.reads('The sub-domain "kanchana" is taken.');
    await user.type({ 'Sub Domain': 'vaari' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await expect(page.getByLabel('Customer Code')).toHaveValue(/^C-/);

    await user.press('F9');
    await user.click('Add Recurrence');
    await page.keyboard.type('Rec');
    await user.press('Enter', '1', 'Enter');
    await page.keyboard.type('Maintenance');
    await user.press('Enter');
    await page.keyboard.type('5000');
    await user.click('Copy Recurrence');
    await page.keyboard.type('One');
    // The reply is lost after the server has stored the charges: they are not stored twice.
    await line.loseReply('SaveContract');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await user.press('F10');
    await expect(page.getByRole('button', { name: 'Edit' })).toBeVisible();
    await expect(charge(page, 'Maintenance')).toHaveText([/Recurring.*5,000\.00/s, /OneTime.*5,000\.00/s]);

    await charge(page, 'OneTime').click();
    await user.click('Action');
    await page.getByRole('menuitem', { name: 'Generate Proforma' }).click();
    // The first bill names the code that all of them will bear.
    await user.reads('"Contract Charges", with the HSN code 998313.', 'Yes');
    await user.reads('Proforma generated successfully. Do you want to open voucher?', 'Cancel');
    await expect(charge(page, 'OneTime')).toContainText(/Proforma \d/);
    await user.click('Action');
    await page.getByRole('menuitem', { name: 'Generate Proforma' }).click();
    await user.reads('Proforma already generated for this recurrence.');
    await user.click('Action');
    await page.getByRole('menuitem', { name: 'Generate Invoice' }).click();
    await expect(page).toHaveURL(/saleInvoice/);
    await expect(items(page)).toContainText('Maintenance');
  });

  test('other charges come and go, and what was changed stays', async ({ page, user }) => {
    await open(user, 'kanchana');
    await page.getByRole('tab', { name: 'Recurrence Details' }).click();
    await expect(charge(page, 'Shifting')).toBeHidden();
    await checkPage(page, 'contract');
    const removal = charge(page, 'Emergency').getByRole('button');
    await removal.click();
    await user.reads('Click Edit to continue.');

    await user.press('F9');
    await removal.click();
    await user.click('Add Recurrence');
    await user.press('Enter', 'Enter');
    await page.keyboard.type('Stairs');
    await user.press('Enter');
    await user.choose({ 'Report Type': 'All' });
    await expect(charge(page, 'Shifting')).toBeVisible();
    await expect(charge(page, 'Stairs')).toBeVisible();
    await expect(charge(page, 'Emergency')).toBeHidden();

    // A charge whose day is still to come is cleared only on purpose.
    const ahead = charge(page, 'lighting, next month');
    const isCleared = ahead.getByRole('checkbox').first();
    await isCleared.click();
    await user.reads('Recurrence date greater than cleared date.', 'Cancel');
    await expect(isCleared).not.toBeChecked();
    await isCleared.click();
    await user.reads('Recurrence date greater than cleared date.', 'Yes');
    await expect(isCleared).toBeChecked();
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await user.choose({ 'Report Type': 'Pending' });
    await expect(charge(page, 'Shifting')).toBeHidden();
    await expect(charge(page, 'Stairs')).toBeVisible();
    await expect(ahead).toBeHidden();
    await expect(charge(page, 'Emergency')).toBeHidden();
  });

  test('a copy has the same terms for another customer', async ({ page, user }) => {
    await open(user, 'abirami');
    await user.click('Copy Contract');
    await expect(page.getByLabel('Company Name')).toBeFocused();
    await page.keyboard.type('kollidam');
    await user.press('ArrowDown', 'Enter');
    // The address is the customer's own.
    await page.getByRole('tab', { name: 'Address Details' }).click();
    await expect(page.getByLabel('City')).toHaveValue('Tiruchirappalli');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await page.getByRole('tab', { name: 'Contract Details' }).click();
    await expect(page.getByLabel('Solution Type')).toHaveValue('DESKTOP');
    await expect(page.getByLabel('Billing Cycle')).toHaveValue('YEARLY');
    await user.click('Delete');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
  });

  test('a contract below another one opens it in a window of its own', async ({ page, user }) => {
    await open(user, 'mullai');
    await page.getByRole('tab', { name: 'Related Contracts' }).click();
    const opened = page.waitForEvent('popup');
    await page.getByRole('gridcell', { name: 'Main office' }).dblclick();
    await expect((await opened).getByLabel('Contract Name')).toHaveValue('Main office');
    await user.click('Switch To Parent');
    await user.isTold('Contract switched to parent successfully.');
    await expect(page.getByRole('gridcell', { name: 'Main office' })).toBeHidden();
  });

  test('customers are reminded of what is due', async ({ page, user, server }) => {
    await user.opens('/vouchers/contractAnalysis');
    await user.choose({ 'Register Type': 'Pending Analysis' });
    await user.click('Show');
    const due = page.getByRole('row', { name: 'Maintenance of lighting, last month' });
    await due.getByRole('checkbox').check();
    await user.click('Send EMail');
    await user.isTold('Email Sent successfully.');
    expect(await server.lastLetter()).toMatch(/^To: kanchana@example\.com[^]*lighting, last month {2}5,000\.00/);
    const opened = page.waitForEvent('popup');
    await due.getByText('Shop and godown').dblclick();
    await expect((await opened).getByLabel('Contract Name')).toHaveValue('Shop and godown');
  });
});

test.describe('contracts of customers', () => {
  test.use({ person: 'customer' });

  test('a customer sees his own, without what is for staff', async ({ page, user }) => {
    await user.opens('/masters/contract');
    await expect(page.getByLabel('Contract Name')).toHaveValue('Shop and godown');
    await expect(page.getByRole('tab')).toHaveText([
      'Address Details',
      'Contract Details',
      'Related Contracts',
      /Cloud/,
    ]);
    await expect(page.getByLabel('Company Name')).toBeHidden();
    await user.press('F9');
    await user.reads('Permission Denied.');
    await checkPage(page, 'own-contract');
    await user.press('F2');
    await expect(page.getByLabel('Contract Name')).toHaveValue('');
    await user.press('F8');
    await expect(page.getByLabel('Contract Name')).toHaveValue('Shop and godown');
  });
});
