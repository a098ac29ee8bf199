import { checkPage, expect, test } from './journey.ts';

test.use({ person: 'administrator', viewport: { width: 390, height: 844 }, hasTouch: true });

test('an invoice is written on a phone, row by row', async ({ page, user }) => {
  await user.opens('/vouchers/MSaleInvoice');
  const bar = page.getByText('AMOUNT:');
  await page.getByRole('button', { name: 'Search' }).tap();
  await page.keyboard.type('vaari');
  await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
  await expect(page.getByLabel('Account Details')).toHaveValue(/Madurai/);

  await page.getByRole('button', { name: '+ Add Product' }).tap();
  const found = page.getByRole('dialog', { name: 'Product Search' });
  await expect(found.getByRole('combobox')).toBeFocused();
  await page.keyboard.type('wall fan');
  await found.getByText('Wall Fan').first().tap();
  const row = page.getByRole('dialog', { name: /Details/ });
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('3');
  await user.press('Tab');
  await expect(row.getByLabel('Amount', { exact: true })).not.toHaveValue(/^(0.00)?$/);
  await checkPage(page, 'phone-row');
  await page.setViewportSize({ width: 390, height: 844 });
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(bar).toContainText('7,045.00');

  await page.getByRole('list', { name: 'Items' }).getByText('Wall Fan').tap();
  await row.getByLabel('Qty').fill('2');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(bar).toContainText('4,696.00');
  await checkPage(page, 'phone-invoice');
  await page.setViewportSize({ width: 390, height: 844 });
  await user.click('Save');
  await user.isTold('Voucher saved successfully');
  await expect(page.getByRole('list', { name: 'Items' })).toContainText('No Records Found');
});
