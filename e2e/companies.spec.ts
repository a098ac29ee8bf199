import { expect, test } from './journey.ts';
import { asksServer, findParty, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

test('a new company can be changed right after it was saved, and its papers follow its name', async ({
  page,
  user,
}) => {
  await user.opens('/settings/companies');
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('Marudham Traders');
  await user.press('F2');
  await user.type({ Name: 'Kurinji Lights' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await user.press('F9');
  await user.type({ Name: 'Kurinji Lamps', City: 'Theni', 'GST No': '33AAUFA5530B1ZS' });
  await user.press('F10');
  await expect(page.getByRole('button', { name: 'Edit' })).toBeVisible();
  await expect(page.getByLabel('Print Name')).toHaveValue('Kurinji Lamps');
});

test('an invoice is written for another company, and the next page is in the own one again', async ({ page, user }) => {
  const works = (company: string) => expect(page.getByText(company)).toBeVisible();
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'Sri Kan');
  await user.choose({ Company: 'Kurinji Lamps' });
  await expect(page.getByLabel('Invoice No', { exact: true })).toHaveValue('1');
  await works('Kurinji Lamps(');
  await page.getByRole('gridcell').nth(2).click();
  await typeRow(page, 'panel', '2', '0');
  await user.press('F10');
  await user.isTold('Voucher saved successfully: 1');
  await user.reads('Do you want to print?', 'Cancel');
  await page.getByRole('link', { name: 'zorvik' }).click();
  await works('Marudham Traders(');
});

test('a screen writes the same kind of voucher for each company', async ({ page, user }) => {
  for (const address of ['/vouchers/gstOutward', '/vouchers/pdc_receipt']) {
    const seriesOn = async (act: Promise<unknown>) => {
      const [asked] = await Promise.all([page.waitForRequest('**/api/GetMaximumVouNo'), act]);
      return asked.postDataJSON().VVDTO.TDTO.VoucherTypeID;
    };
    const own = await seriesOn(user.opens(address));
    expect(await seriesOn(user.choose({ Company: 'Kurinji Lamps' }))).toBe(own);
  }
});

test('an invoice is corrected at the branch with the goods of its own place', async ({ page, user }) => {
  const ask = await asksServer(page);
  const SettingValue = 'Yes';
  await ask('SaveCompanySettingComboValues', {
    SetupMode: 'GlobalCompanySettings',
    CompanySettingComboList: [{ Field: 'ShowStockBalanceInProductSearchList', SettingValue, IsChanged: true }],
  });
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'Sri Kan');
  await page.getByRole('gridcell').nth(2).click();
  await typeRow(page, 'panel', '2', '0');
  const number = await page.getByLabel('Invoice No', { exact: true }).inputValue();
  await user.press('F10');
  await user.isTold(`Voucher saved successfully: ${number}`);
  await user.reads('Do you want to print?', 'Cancel');

  await page.goto('/auth/companyselection');
  await user.choose({ Location: 'Dindigul Branch' });
  await user.click('Proceed');
  await page.waitForURL(/dashboards/);
  await user.opens('/vouchers/saleInvoice');
  await user.type({ 'Invoice No': number });
  await expect(page.getByText('Of "Madurai Main"')).toBeVisible();
  await user.press('F9');
  // The blank row comes once the invoice can be changed.
  await expect(page.getByRole('button', { name: /^Save/ })).toBeVisible();
  await page.getByRole('row').nth(2).getByRole('gridcell').nth(2).click();
  await page.keyboard.type('fan', { delay: 80 });
  // The branch has none.
  const search = page.getByRole('dialog', { name: 'Product Search' });
  await expect(search.getByRole('row', { name: /Fan Regulator 5 Step/ })).toHaveText(/Step\s*[1-9]\d*\s*PCS/);
});
