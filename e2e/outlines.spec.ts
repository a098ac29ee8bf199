import { checkPage, expect, test } from './journey.ts';

test.use({ person: 'administrator' });

const outlines = {
  masters: [
    ...['targetMaster', 'budgetmaster', 'assetmaster', 'scheme', 'coupon', 'gift', 'giftvoucher'],
    ...['CardMaster', 'CardIssue', 'taxStructure', 'excise', 'language', 'appointment'],
  ],
  vouchers: [
    ...['load_receipt', 'voucher_design', 'bulk_update', 'cash_account'],
    ...['MOPJewel', 'MOPRatecut', 'MOPReceipt', 'pointaddless'],
  ],
  settings: ['adjustments', 'sessionEnd', 'holidaySetup', 'terminalMaster', 'workstation'],
};

for (const [area, names] of Object.entries(outlines)) {
  test(`the screens of ${area} that are only laid out say that they keep nothing`, async ({ page, user }) => {
    for (const name of names) {
      await user.opens(`/${area}/${name}`);
      await expect(page.getByText('Nothing that is typed here is kept yet.'), name).toBeVisible();
    }
    await checkPage(page, `outlines-of-${area}`);
  });
}

test('a load receipt adds up its charges', async ({ page, user }) => {
  await user.opens('/vouchers/load_receipt');
  const charges = page.getByRole('grid', { name: 'Other Charges' });
  for (const [row, amount] of [
    ['Freight', '100'],
    ['Advance Paid', '30'],
  ]) {
    await charges.getByRole('row', { name: row }).getByRole('gridcell').last().click();
    await page.keyboard.type(amount);
    await page.keyboard.press('Tab');
  }
  await expect(page.getByLabel('Voucher Amount')).toHaveValue('70.00');
});

test('a laid-out voucher opens menus and "Other Details", and asks the server nothing', async ({ page, user }) => {
  await user.opens('/vouchers/voucher_design');
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/api/') && asked.push(request.url()));
  await user.click('Option');
  await page.getByRole('menuitem', { name: 'History' }).click();
  await expect(page.getByRole('menuitem', { name: 'Account History' })).toBeDisabled();
  await user.press('Escape', 'Escape', 'F8');
  await user.type({ 'LR.Dt': '5-12-26' });
  await expect(page.getByLabel('LR.Dt', { exact: true })).toHaveValue('05/12/2026');
  await user.click('Proceed');
  await user.reads('in close');
  expect(asked).toEqual([]);
});
