import { checkPage, expect, test } from './journey.ts';
import { find } from './voucher.ts';

test.use({ person: 'administrator' });

test('money that came in is entered with the keyboard, and opened from the list of its day', async ({ page, user }) => {
  await user.opens('/vouchers/receipt');
  await find(page, 'thendral');
  await expect(page.getByLabel('City', { exact: true })).toHaveValue(/./);
  await user.press('Enter');
  await page.keyboard.type('2500');
  await user.press('Enter');
  const bills = page.getByRole('dialog', { name: 'Outstanding: Thendral Lights' });
  await bills.getByRole('textbox', { name: 'Adjusted Amount' }).fill('2500');
  await user.press('F10');
  await expect(bills).toBeHidden();
  await expect(page.getByRole('combobox', { name: 'Bank Name' })).toBeFocused();
  await page.keyboard.type('Ponni Bank');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await expect(page.getByRole('textbox', { name: 'Account Name', exact: true })).toBeFocused();
  await expect(page.getByRole('textbox', { name: 'Account Name', exact: true })).toHaveValue('');

  const line = page.getByRole('grid', { name: 'Vouchers of the day' }).getByRole('row', { name: /Thendral/ });
  await expect(line).toContainText('2500.00');
  await line.dblclick();
  await expect(page.getByRole('combobox', { name: 'Bank Name' })).toHaveValue('Ponni Bank');
  await expect(page.getByLabel('Amount', { exact: true })).toHaveValue('2,500.00');
  await checkPage(page, 'receipt');
});

test('a journal is saved once its sides agree', async ({ page, user }) => {
  await user.opens('/vouchers/journal');
  await find(page, 'rent');
  await page.keyboard.type('32000');
  await user.press('F10');
  await user.reads('Dr/Cr Amount cannot be zero.');
  await user.press('Enter', 'Enter');
  await find(page, 'cash');
  await page.keyboard.type('32000');
  await checkPage(page, 'journal');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(page.getByRole('grid', { name: 'Entries' })).toContainText('Rent');
});
