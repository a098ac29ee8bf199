import { expect, test } from './journey.ts';
import { begin } from './record.ts';
import { find, findParty, items, typeRow } from './voucher.ts';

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
  await items(page).getByRole('gridcell').nth(3).focus();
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

test('an advance on an order is paid at once, and lessens what the customer owes', async ({ page, user, line }) => {
  await begin(user, '/vouchers/saleOrder', 'Account Name');
  await findParty(page, 'periyar');
  const balance = async () => parseFloat((await page.getByLabel('A/c Balance').inputValue()).replaceAll(',', ''));
  const before = await balance();
  await items(page).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'led bulb 9', '10', '0');
  await user.type({ Advance: '300' });
  // He knows that he is asked how it was paid, and types that before the question is there.
  await line.delay('LoadInitialMOPValues', 600);
  for (const key of ['F10', ...'300', 'F10']) await page.keyboard.press(key, { delay: 60 });
  await user.isTold('Voucher saved successfully');
  await expect(page.getByLabel('Account Name')).toHaveValue('');
  await findParty(page, 'periyar');
  expect(await balance()).toBeCloseTo(before - 300, 2);

  // He fetches them at the counter, and pays the rest there.
  const open = page.getByRole('dialog', { name: 'Pending Details' });
  await user.opens('/vouchers/pos');
  await page.getByLabel('Account Name').press('p');
  await find(page, 'eriyar');
  await open
    .getByRole('row', { name: /LED Bulb 9 W/ })
    .getByRole('gridcell')
    .nth(9)
    .click();
  await page.keyboard.type('10', { delay: 40 });
  await user.press('F10');
  await expect(open).toBeHidden();
  await expect(page.getByLabel('Paid Already')).toHaveValue('300.00');
  await user.press('F7');
  const left = await page.getByLabel('Left To Pay').inputValue();
  const payments = page.getByRole('dialog', { name: 'Payment Details' });
  await expect(payments.getByLabel('Balance')).toHaveValue(left);
  // It has paid its part, and is no credit note besides. What no note pays is paid in another way: nothing is left to adjust.
  const notes = page.getByRole('dialog', { name: /Outstanding/ });
  for (const key of ['Escape', 'F10']) {
    await payments.getByRole('row', { name: 'Credit Note' }).getByRole('gridcell').nth(1).dblclick();
    await expect(notes.getByLabel('Unadjusted')).toHaveValue(/[1-9]/);
    await expect(notes.getByRole('row', { name: /Receipt/ })).toHaveCount(0);
    await user.press(key);
    await expect(notes).toBeHidden();
  }
  await expect(page.getByText('Yet To Be Adjusted')).toHaveCount(0);
  await payments.getByRole('row', { name: 'UPI' }).getByRole('button').click();
  await user.press('F10');
  await expect(items(page).getByRole('row', { name: /LED Bulb 9 W/ })).toHaveCount(0);
});
