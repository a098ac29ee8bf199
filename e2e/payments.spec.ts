import { expect, test } from './journey.ts';
import { begin } from './record.ts';
import { findParty, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

test('a new way to pay is offered on the next bill, asks for its number and costs a little more', async ({
  page,
  user,
}) => {
  await begin(user, '/masters/modeOfPayment', 'Name');
  await user.type({ Name: 'Bank Card' });
  await user.choose({ 'Payment Type': 'Card' });
  await page.getByLabel('Account', { exact: true }).press('m');
  await page.keyboard.type('alligai', { delay: 40 });
  await user.press('ArrowDown', 'Enter');
  await user.type({ 'Service Charge %': '2' });
  await page.getByLabel('Document Number Required').check();
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await begin(user, '/vouchers/saleInvoice', 'Account Name');
  await findParty(page, 'periyar');
  await page.getByLabel('Bill Type').selectOption('OTHERS');
  await page.getByRole('grid', { name: 'Items' }).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'led bulb 9', '10', '0');
  await user.press('F10');
  const payments = page.getByRole('dialog', { name: 'Payment Details' });
  await expect(payments).toContainText('Bank Card');
  const card = payments.getByRole('row', { name: 'Bank Card' }).getByRole('gridcell');
  await card.nth(1).click();
  await page.keyboard.type('850', { delay: 40 });
  await user.press('F10');
  await user.reads('"Bank Card" requires the document number: type it into "Remarks".');
  await expect(payments).toContainText('17.00');
  await card.last().click();
  await page.keyboard.type('4417', { delay: 40 });
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
});
