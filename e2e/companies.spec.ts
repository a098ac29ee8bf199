import type { Request } from '@playwright/test';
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
  await user.type({ Name: 'Kurinji Lights', 'Begin Date': '01/04/2025' });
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

test('what is made of a paper belongs to the same company, and a reload leads back to the own one', async ({
  page,
  user,
}) => {
  const works = (company: string, window = page) => expect(window.getByText(`${company}(`)).toBeVisible();
  await user.opens('/vouchers/Proforma_invoice');
  await findParty(page, 'Sri Kan');
  await user.choose({ Company: 'Kurinji Lamps' });
  await page.getByRole('gridcell').nth(2).click();
  await typeRow(page, 'panel', '2', '0');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await user.click('Make Invoice');
  await page.waitForURL(/saleInvoice/);
  await expect(page.getByRole('gridcell', { name: /LED Panel/ })).toBeVisible();
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.reads('Do you want to print?', 'Cancel');
  await user.press('PageUp');
  await expect(page.getByRole('button', { name: 'Edit' })).toBeVisible();

  await user.click('Voucher Options');
  const [bills] = await Promise.all([page.waitForEvent('popup'), page.getByText('Pending Bills').click()]);
  const bill = bills.getByRole('gridcell', { name: '29/12/2026' }).last();
  const [paper] = await Promise.all([bills.waitForEvent('popup'), bill.dblclick()]);
  await expect(paper.getByRole('button', { name: 'Edit' })).toBeVisible();
  await works('Kurinji Lamps', paper);
  await paper.getByRole('button', { name: 'Navigation' }).click();
  await paper.getByRole('button', { name: 'P.Year' }).click();
  await paper.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(paper.getByText('Kurinji Lamps(2025-26)')).toBeVisible();
  await paper.reload();
  await works('Marudham Traders', paper);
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

test('lists follow the company in the box above them', async ({ page, user }) => {
  const asks = async (operation: string, CompanyName: string) => {
    const isAsked = (request: Request) =>
      request.url().endsWith(operation) && request.postDataJSON().Company.CompanyName === CompanyName;
    await Promise.all([page.waitForRequest(isAsked), user.choose({ Company: CompanyName })]);
  };
  await user.opens('/vouchers/receipt');
  await asks('OnVouDateChange', 'Kurinji Lamps');
  await user.opens('/vouchers/pendingBRS');
  await expect(page.getByLabel('Company').locator('option:checked')).toHaveText('Marudham Traders');
  await user.choose({ 'Bank Name': 'Malligai Bank Current A/c' });
  await asks('LoadPendingBankEntries', 'Kurinji Lamps');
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
