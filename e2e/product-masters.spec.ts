import { checkPage, expect, test } from './journey.ts';
import { ready, search, typeLines } from './record.ts';
import { items } from './voucher.ts';

test.describe('products', () => {
  test.use({ person: 'administrator' });

  test('a product that the search does not know is made on the spot and sold', async ({ page, user, line }) => {
    await user.opens('/vouchers/saleInvoice');
    await items(page).getByRole('gridcell').nth(3).focus();
    await page.keyboard.type('Garden Lamp', { delay: 40 });
    await user.press('Enter');
    await user.reads('Do you want to create new?', 'Save');
    await expect(page.getByLabel('Prod. Name')).toHaveValue('Garden Lamp');
    await ready(page);
    await checkPage(page, 'quick-product');
    await line.refuse('SaveProduct', 'Closed on Sundays.');
    await typeLines(page, ' 9 W', 'GL-9', '', 'Lamps', 'PCS', '94054200', '18', '250', '120', '118');
    // Typed faster, a figure would be a code for the invoice beneath.
    await page.keyboard.type('199.5', { delay: 40 });
    await user.press('Enter');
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
    await items(page).getByRole('gridcell').nth(3).focus();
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

  test('without general taxation, a tax class that is chosen for one location holds at all', async ({ page, user }) => {
    const chooses = async (answer: string) => {
      await user.opens('/settings/companysetting');
      await page.getByPlaceholder('Search Here').fill('general taxation');
      await page.getByRole('gridcell', { name: 'Enable General Taxation' }).click();
      await user.press('ArrowRight', answer, 'Enter', 'F10');
      await user.isTold('Settings saved successfully.');
    };
    await chooses('N');
    await user.opens('/masters/products');
    await page.keyboard.type('wire stripper');
    await search(user);
    await user.press('ArrowDown', 'Enter', 'F9');
    const taxClass = page.getByLabel('Tax Class');
    await expect(taxClass.locator('option:checked')).toHaveText('18% (D)');
    await user.choose({ Location: 'Dindigul Branch', 'Tax Class': '5% (B)' });
    await user.press('F10');
    await user.isTold(/Record .* Successfully/);
    await user.opens('/vouchers/saleInvoice');
    await items(page).getByRole('gridcell').nth(3).focus();
    await page.keyboard.type('wire stripper', { delay: 40 });
    await user.press('ArrowDown', 'Enter');
    await expect(items(page).getByRole('row', { name: /Wire Stripper/ })).toContainText('2.50');
    await chooses('Y');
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
    await line.cut('FillGSTMaster');
    await user.choose({ 'GST Class': 'D' });
    await user.reads('Unable to connect to server.');
    await line.mend('FillGSTMaster');
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('');
    await user.choose({ 'GST Class': 'K' });
    await user.choose({ 'GST Class': 'D' });
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('18');
    await user.click('New GST Master');
    await user.type({ 'Applicable From': '1/4/40', 'IGST Rate': '20' });
    await page.getByRole('button', { name: 'Create GST Ledgers' }).first().click();
    await expect(page.getByLabel('Sales Account', { exact: true })).toHaveValue('Sales 20%');
    await user.click('Delete GST Class');
    await user.click('Yes');
    await user.reads('"D" is in use and cannot be deleted.');
    await user.click('Delete GST Master');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
    await user.choose({ 'GST Class': 'G' });
    await expect(page.getByLabel('IGST Rate', { exact: true })).toHaveValue('40');
    await user.click('Delete GST Class');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
    await expect(page.getByLabel('GST Class')).toHaveValue('G');
  });
});
