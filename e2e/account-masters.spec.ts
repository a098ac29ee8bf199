import { checkPage, expect, test } from './journey.ts';
import { search, typeLines } from './record.ts';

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

  test('the bills of a new customer are followed, wherever he is entered', async ({ page, user }) => {
    await user.opens('/masters/accounts');
    const isFollowed = page.getByLabel('Bill-wise');
    await page.getByRole('tab', { name: 'Settings' }).click();
    await expect(isFollowed).not.toBeChecked();
    await user.choose({ 'Account Group': 'Sundry Debtors' });
    await expect(isFollowed).toBeChecked();
    await user.choose({ 'Account Group': 'Fixed Assets' });
    await expect(isFollowed).not.toBeChecked();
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
