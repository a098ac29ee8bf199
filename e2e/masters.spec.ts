import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { find, ready, search } from './record.ts';

/** Types one line after the other, Enter between them; an empty line leaves its editor as it is. */
async function typeLines(page: Page, ...lines: string[]): Promise<void> {
  for (const line of lines) {
    await page.keyboard.type(line);
    await page.keyboard.press('Enter');
  }
}

const bodies = (page: Page, operation: string): any[] => {
  const sent: any[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`/api/${operation}`)) sent.push(request.postDataJSON());
  });
  return sent;
};

test.describe('lookup lists', () => {
  test.use({ person: 'administrator' });

  test('an entry is typed and saved without leaving its box, and never twice', async ({ page, user, line }) => {
    const sent = bodies(page, 'SaveCombo');
    await user.opens('/masters/street');
    await page.keyboard.type('MG Road');
    await line.delay('SaveCombo', 300);
    await user.press('F10', 'F10');
    await user.isTold('Record Saved Successfully');
    expect(sent).toMatchObject([{ ComboType: 'Street', ComboDTO: { ComboName: 'MG Road', PrintName: 'MG Road' } }]);
    await expect(page.getByLabel('Street')).toHaveValue('');
    await expect(page.getByLabel('Street')).toBeFocused();

    await page.keyboard.type('mg road');
    await user.press('F10');
    await user.reads('"mg road" exists already.');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await line.cut('SaveCombo');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await line.mend('SaveCombo');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await user.press('F2');
    await expect(page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' })).toBeFocused();
    await user.reads('What was typed will be lost.', 'Yes');
    await user.press('F10');
    await user.reads('Name is required.');
  });

  test('a record is shown, edited, and brought back as it was', async ({ page, user, line }) => {
    await user.opens('/masters/city');
    const filled = page.waitForRequest('**/api/FillComboMaster');
    await find(user, 'Madurai');
    const { ComboID } = (await filled).postDataJSON();
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await expect(page.getByLabel('City')).toHaveAttribute('readonly');
    await checkPage(page, 'lookup-list');

    await user.press('F9');
    await user.type({ City: 'Madurai North' });
    await expect(page.getByLabel('Print Name')).toHaveValue('Madurai North');
    await user.type({ 'Print Name': 'Madurai City' });
    await user.press('F2');
    await user.reads('What was typed will be lost.', 'Yes');
    await expect(page.getByLabel('Print Name')).toHaveValue('Madurai');

    // Another city that the server does not show leaves this one in place, id and all.
    await line.delay('GetMultiSelectDataForOptions', 500);
    await line.refuse('FillComboMaster', 'Locked');
    await find(user, 'Theni');
    await user.reads('Locked');
    const saved = page.waitForRequest('**/api/SaveCombo');
    await user.press('F9', 'F10');
    expect((await saved).postDataJSON().ComboDTO).toMatchObject({ ComboID, ComboName: 'Madurai' });
    await user.isTold('Record Saved Successfully');

    await find(user, 'Madurai');
    await user.click('Delete');
    await user.reads('"Madurai" is in use and cannot be deleted.');
    await search(user);
    await user.press('Escape');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await user.press('F2');
    await expect(page.getByLabel('City')).toHaveValue('');
  });

  test('Enter alone leads through a record, its remarks too, and saves it', async ({ page, user }) => {
    const sent = bodies(page, 'SaveCombo');
    await user.opens('/masters/reason');
    await typeLines(page, 'Seal', 'Broken seal', '', '', 'Torn', 'or missing', '');
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeFocused();
    await user.press('Enter');
    await user.isTold('Record Saved Successfully');
    expect(sent).toMatchObject([{ ComboDTO: { PrintName: 'Broken seal', Remarks: 'Torn\nor missing' } }]);
  });

  test('what other masters call by its name is found under the new one', async ({ user }) => {
    await user.opens('/masters/productGroup');
    await find(user, 'Solar');
    await user.press('F9');
    await user.type({ 'Group Name': 'Solar Power' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'Solar Power');
    await user.click('Delete');
    await user.reads('is in use');
  });
});

test.describe('a clerk', () => {
  test.use({ person: 'clerk' });

  test('who may neither see nor add cities is sent home', async ({ page }) => {
    await page.goto('/masters/city');
    await expect(page).toHaveURL(/dashboards\/project/);
  });

  test('whose rights did not arrive when the screen opened can save what he typed', async ({ page, user, line }) => {
    await line.lose('GetRoleScreenSettings');
    await page.goto('/masters/customers');
    await user.reads('Unable to connect to server.');
    await typeLines(page, 'Kumuli Spices', 'KUMULI');
    await user.type({ State: 'Kerala' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
  });
});

test.describe('accounts', () => {
  test.use({ person: 'administrator' });

  test('whoever types on when the lists did not come loses no letter', async ({ page, line }) => {
    await line.cut('LoadAccountComboValues');
    await page.goto('/masters/customers');
    await expect(page.getByRole('alertdialog')).toContainText('Unable to connect to server.');
    await line.mend('LoadAccountComboValues');
    await page.keyboard.type('Still Here');
    await expect(page.getByLabel('Account Name')).toHaveValue('Still Here');
  });

  test('a customer typed with the keyboard alone can be invoiced at once', async ({ page, user, line }) => {
    await user.opens('/masters/customers');
    await typeLines(page, 'Vaigai Motors', 'VMOTORS', '', '', '', '', 'Pays on Fridays');
    await expect(page.getByLabel('Saved Entries')).toBeFocused();
    await typeLines(page, '', 'S', 'Workshop', '12', 'Theni Road');
    await user.press('F10');
    await user.reads('State is required.');
    await expect(page.getByLabel('State', { exact: true })).toBeFocused();
    await page.keyboard.type('Tamil Nadu');
    await line.refuse('SaveAccountMaster', 'Closed on Sundays.');
    await user.press('F10');
    await user.reads('Closed on Sundays.');
    await expect(page.getByLabel('Street')).toHaveValue('Theni Road');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await expect(page.getByLabel('Account Name')).toBeFocused();

    await user.opens('/vouchers/saleInvoice');
    await page.getByLabel('Account Name').press('v');
    await page.keyboard.type('aigai mot', { delay: 40 });
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Account Details')).toHaveValue(/Theni Road/);
  });

  test('addresses, contacts and banks are kept one by one', async ({ page, user, line }) => {
    await user.opens('/masters/vendors');
    await page.keyboard.type('pothigai');
    await search(user);
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Account Name')).toHaveValue('Pothigai Fans');
    await user.press('F9');
    await checkPage(page, 'account-master');
    await user.choose({ 'Saved Entries': '' });
    await user.type({ 'Location Name': 'Second Works', City: 'Thenkasi', State: 'Tamil Nadu' });
    await user.click('Save & Proceed');
    await user.isTold('Address Saved Successfully');

    await expect(page.getByLabel('Saved Entries')).toBeFocused();
    await user.click('Save & New');
    await user.reads('Contact Person is required.');
    await page.keyboard.type('Selvi');
    await user.click('Save & New');
    await user.isTold('Contact Saved Successfully');
    await expect(page.getByLabel('Contact Person')).toHaveValue('');
    await user.choose({ 'Saved Entries': 'Selvi' });
    await line.lose('DeleteAccountContact');
    await user.click('Delete Contact');
    await expect(page.getByRole('alertdialog')).toContainText('You want to delete contact!');
    await user.click('Yes');
    await user.reads('Unable to connect to server.');
    await expect(page.getByLabel('Contact Person')).toHaveValue('Selvi');

    await page.getByRole('tab', { name: 'Address Details' }).click();
    await user.type({ City: 'Tenkasi' });
    await user.choose({ 'Saved Entries': 'Tirunelveli (Billing)' });
    await user.reads('What you changed here is not saved.', 'Cancel');
    await expect(page.getByLabel('City')).toHaveValue('Tenkasi');
    await user.press('F2');
    await user.reads('What was typed will be lost.', 'Yes');
    await expect(page.getByLabel('City')).toHaveValue('Tirunelveli');
    await expect(page.getByLabel('Saved Entries').getByRole('option')).toHaveText([
      '',
      'Tirunelveli (Billing)',
      'Second Works (Billing)',
    ]);
  });

  test('an account that another window asks for is shown, and asked for once', async ({ page, user }) => {
    await user.opens('/dashboards/project');
    const left = { address: '/masters/accounts', since: Date.now(), work: '{"AccountIDs":"103,104"}' };
    await page.evaluate((text) => (localStorage.SessionReportData = text), JSON.stringify([left]));
    await user.opens('/masters/accounts');
    await expect(page.getByLabel('Account Name')).toHaveValue('Sri Karpagam Lights');
    await user.opens('/masters/accounts');
    await expect(page.getByLabel('Account Name')).toHaveValue('');
    await page.evaluate(() => (localStorage.SessionReportData = '{broken'));
    await user.opens('/masters/generalledger');
    await expect(page.getByRole('tab')).toHaveText(['Settings']);
    expect(await page.evaluate(() => localStorage.SessionReportData)).toBe('');
  });
});

test.describe('products', () => {
  test.use({ person: 'administrator' });

  test('a product that the search does not know is made on the spot and sold', async ({ page, user, line }) => {
    await user.opens('/vouchers/saleInvoice');
    await page.getByRole('grid', { name: 'Items' }).getByRole('gridcell').nth(3).focus();
    await page.keyboard.type('Garden Lamp', { delay: 40 });
    await user.press('Enter');
    await user.reads('Do you want to create new?', 'Save');
    await expect(page.getByLabel('Prod. Name')).toHaveValue('Garden Lamp');
    await ready(page);
    await checkPage(page, 'quick-product');
    await line.refuse('SaveProduct', 'Closed on Sundays.');
    await typeLines(page, ' 9 W', 'GL-9', '', 'Lamps', 'PCS', '94054200', '18', '250', '120', '118', '199.5');
    await user.reads('Closed on Sundays.');
    await user.press('Enter');
    await expect(page.getByRole('textbox', { name: 'Qty' })).toBeFocused();
    await page.keyboard.type('2');
    await user.press('Enter');
    await expect(page.getByLabel('Product Code')).toHaveValue('GL-9');
    await expect(page.getByLabel('Taxable Amt')).toHaveValue('399.00');
    await expect(page.getByLabel('Total Taxes')).toHaveValue('71.82');
  });

  test('a new product takes code and tax from its group, and comes back after it was given up', async ({
    page,
    user,
  }) => {
    await user.opens('/masters/HSNCode');
    await user.type({ 'HSN Code': '85171300' });
    await user.choose({ 'GST Class': '5% (B)' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await user.opens('/masters/productGroup');
    await user.type({ 'Group Name': 'Door Phones' });
    await user.choose({ 'HSN Code': '85171300' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');

    await user.opens('/masters/products');
    const taxClass = page.getByLabel('GST Class').locator('option:checked');
    await expect(taxClass).toHaveText('18% (D)');
    await user.type({ 'Product Name': 'Door Phone 2 Wire', 'Group Name': 'Door Phones' });
    await expect(page.getByLabel('HSN Code')).toHaveValue('85171300');
    await expect(taxClass).toHaveText('5% (B)');
    await user.choose({ 'Unit Name': 'PCS' });
    await page.getByLabel('Set Product As Inactive').check();
    await user.press('F10');
    await user.isTold('Record Saved Successfully');

    await page.keyboard.type('door phone 2');
    await search(user);
    await expect(page.getByRole('dialog')).toContainText('Door Phone 2 Wire (inactive)');
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Set Product As Inactive')).toBeChecked();
    await user.opens('/vouchers/saleInvoice');
    await page.getByRole('grid', { name: 'Items' }).getByRole('gridcell').nth(3).focus();
    await page.keyboard.type('door phone 2', { delay: 40 });
    await expect(page.getByRole('dialog')).toContainText('No Records Found');
  });

  test('each location has its own rates, and vouchers keep what they rely on', async ({ page, user }) => {
    await user.opens('/masters/products');
    await page.keyboard.type('wire stripper');
    await search(user);
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Sales Rate')).toHaveValue('175');
    await user.press('F9');
    await checkPage(page, 'product-master');
    await expect(page.getByLabel('Unit Name')).toBeDisabled();
    await user.choose({ Location: 'Dindigul Branch' });
    await expect(page.getByLabel('Sales Rate')).toHaveValue('175');
    await user.type({ 'Sales Rate': '181' });
    await user.choose({ Location: 'Madurai Main' });
    await expect(page.getByLabel('Sales Rate')).toHaveValue('175');
    await user.type({ MRP: '2oo' });
    await user.press('F10');
    await expect(page.getByLabel('MRP')).toBeFocused();
    await user.type({ MRP: '200', 'Group Name': '' });
    await user.press('F10');
    await user.reads('Group Name is required.');
    await user.type({ 'Group Name': 'Tools' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');

    const rateAt = (LocationID: number) =>
      page.evaluate(async (LocationID) => {
        const { UserSessionID, BookName, Company } = JSON.parse(localStorage.SessionData);
        const body = {
          UserSessionID,
          BookName,
          Company: { ...Company, LocationID },
          RptDTO: { SearchValue: 'wire str' },
        };
        const headers = { 'Content-Type': 'application/json' };
        const reply = await fetch('/api/products', { method: 'POST', headers, body: JSON.stringify(body) });
        return (await reply.json())[0].SalesRate;
      }, LocationID);
    expect([await rateAt(1), await rateAt(2)]).toEqual([175, 181]);
    await expect(page.getByLabel('Unit Name')).toBeEnabled();
  });
});

test.describe('GST classes', () => {
  test.use({ person: 'administrator' });

  test('a class gets rates and ledgers, and products are taxed by the day', async ({ page, user, line }) => {
    await user.opens('/masters/GSTMaster');
    await expect(page.getByLabel('GST Class')).toHaveValue('G');
    await user.type({ 'Applicable From': '1/4/26', 'IGST Rate': '40', 'CGST Rate': '20', 'SGST Rate': '20' });
    await user.press('F10');
    await user.reads('Purchase Account is required.');
    await user.click('Create GST Ledgers');
    await expect(page.getByLabel('IGST Purchase Account')).toHaveValue('IGST Purchase 40%');
    await expect(page.getByRole('grid', { name: 'Rates' })).toContainText('01/04/2026');
    await checkPage(page, 'gst-master');
    await user.click('Delete GST Master');
    await user.reads('This class is having only one GST Master.');

    // Another letter, read or not, never brings its rates into this class.
    await line.lose('FillGSTMaster');
    await user.choose({ 'GST Class': 'D' });
    await user.reads('Unable to connect to server.');
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('');
    await user.choose({ 'GST Class': 'K' });
    await user.choose({ 'GST Class': 'D' });
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('18');
    await user.click('New GST Master');
    await user.type({ 'Applicable From': '1/4/40', 'IGST Rate': '20' });
    await page.getByRole('button', { name: 'Create GST Ledgers' }).first().click();
    await expect(page.getByLabel('Sales Account', { exact: true })).toHaveValue('Sales 20%');
    await user.click('Delete GST Class');
    await user.reads('"D" is in use and cannot be deleted.');
    await user.click('Delete GST Master');
    await user.isTold('Record Deleted Successfully');
    await user.choose({ 'GST Class': 'G' });
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('40');
    await user.click('Delete GST Class');
    await user.isTold('Record Deleted Successfully');
    await expect(page.getByLabel('GST Class')).toHaveValue('G');
  });
});

test.describe('small masters', () => {
  test.use({ person: 'administrator' });

  test('a transporter is corrected, and merged away', async ({ page, user }) => {
    await user.opens('/masters/transport');
    await page.keyboard.type('Kollidam Lorries');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'kollidam');
    await expect(page.getByLabel('Alias Name')).not.toBeEditable();
    await user.press('F9');
    await user.type({ 'Alias Name': 'KOLLIDAM' });
    await user.press('F10');
    await expect(page.getByLabel('Alias Name')).toHaveValue('');
    await find(user, 'kollidam');
    await expect(page.getByLabel('Alias Name')).toHaveValue('KOLLIDAM');

    await user.click('Merge');
    for (const [side, name] of [
      ['From', 'Kollidam'],
      ['To', 'Vaigai'],
    ]) {
      await page.getByLabel(side, { exact: true }).focus();
      await page.keyboard.type(name);
      await user.press('Enter');
      await expect(page.getByLabel(side, { exact: true })).toHaveValue(new RegExp(name));
    }
    await page.getByRole('dialog').getByRole('button', { name: 'Merge' }).click();
    await user.reads('You want to merge!', 'Yes');
    await user.isTold('"Kollidam Lorries" is merged into "Vaigai Parcel Service"');
  });

  test('a group and a sales person', async ({ page, user }) => {
    await user.opens('/masters/accountGroups');
    await page.keyboard.type('Madurai Debtors');
    await user.press('F10');
    await user.reads('Parent Group is required.');
    await user.choose({ 'Parent Group': 'Sundry Debtors' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await user.opens('/masters/customers');
    await expect(page.getByLabel('Account Group').getByRole('option')).toContainText(['', 'Madurai Debtors']);

    await user.opens('/masters/salesPerson');
    await page.keyboard.type('Kayal');
    await user.choose({ City: 'Madurai', 'Sales Person Type': 'For Sales Only' });
    await user.type({ 'Birth Date': '3/2/1998' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'kayal');
    await expect(page.getByLabel('Birth Date', { exact: true })).toHaveValue('03/02/1998');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await user.click('Delete');
    await user.isTold('Record Deleted Successfully');
  });
});
