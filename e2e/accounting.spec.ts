import type { Locator, Page } from '@playwright/test';
import { checkPage, expect, test, User } from './journey.ts';
import { find } from './voucher.ts';

test.use({ person: 'administrator' });

/** Types a receipt from Thendral Lights, all of it for one bill, and answers the list of bills, which stays open. */
async function receives(page: Page, user: User, amount: string): Promise<Locator> {
  await user.opens('/vouchers/receipt');
  await find(page, 'thendral');
  await expect(page.getByLabel('City', { exact: true })).toHaveValue(/./);
  await user.press('Enter');
  await page.keyboard.type(amount);
  await user.press('Enter');
  const bills = page.getByRole('dialog', { name: 'Outstanding: Thendral Lights' });
  await bills.getByRole('textbox', { name: 'Adjusted Amount' }).fill(amount);
  return bills;
}

test('money that came in is entered with the keyboard, and opened from the list of its day', async ({ page, user }) => {
  const bills = await receives(page, user, '2500');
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
  // Another payer corrects it. Nobody asks whether it was forgotten.
  await user.press('F9');
  await page.getByRole('textbox', { name: 'Account Name', exact: true }).press('k');
  await find(page, 'averi');
  await expect(page.getByRole('dialog', { name: /^Outstanding: Kaveri/ })).toBeVisible();
  await user.press('Escape', 'F2');

  // Whoever puts the names of banks in order finds it among them.
  await user.opens('/masters/mergeBankNames');
  await user.press('F8');
  await expect(page.getByRole('dialog').getByRole('gridcell', { name: 'Ponni Bank' })).toBeVisible();
});

test('what a bill is let off stands on its receipt before that is saved', async ({ page, user }) => {
  const bills = await receives(page, user, '100');
  await user.press('Tab');
  await bills.getByRole('textbox', { name: 'Discount' }).fill('18');
  await user.press('F10');
  await expect(bills).toBeHidden();
  await expect(page.getByLabel('Discount', { exact: true })).toHaveValue('18.00');
});

test('a corrected receipt no longer says what was left of its former amount', async ({ page, user }) => {
  const bills = await receives(page, user, '2500');
  await bills.getByRole('textbox', { name: 'Adjusted Amount' }).fill('2000');
  await user.press('F10');
  const left = page.getByText('Amount Yet To Be Adjusted');
  await expect(left).toContainText('500.00');
  await page.getByLabel('Amount', { exact: true }).fill('2000');
  await user.press('Tab');
  await expect(bills.getByRole('textbox', { name: 'Adjusted Amount' })).toHaveValue('2000.00');
  await user.press('F10');
  await expect(bills).toBeHidden();
  // It would pass by itself, but only after a while.
  expect(await left.count()).toBe(0);
});

test('an amount is not lost with the window, even while the cursor is still in it', async ({ page, user }) => {
  const closes = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  await user.opens('/vouchers/payment');
  await expect.poll(closes).toBe(true);
  await page.getByLabel('Amount', { exact: true }).fill('500');
  await expect.poll(closes).toBe(false);
});

test('whoever edits a payment that somebody else deletes gets on with the next one', async ({ page, user, server }) => {
  await user.opens('/vouchers/payment');
  await find(page, 'rent');
  await user.press('Enter');
  await page.keyboard.type('900');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp', 'F9', 'Enter');
  await page.keyboard.type('950');

  const other = new User(await page.context().newPage(), server);
  await other.opens('/vouchers/payment');
  await other.press('PageUp');
  await other.click('Delete');
  await other.reads('You want to delete this!', 'Yes');
  await other.isTold('Voucher Deleted Successfully');

  await user.press('F10');
  await user.reads('This voucher does not exist.');
  await user.press('F2');
  await user.reads('This voucher does not exist.');
  await expect(page.getByRole('textbox', { name: 'Account Name', exact: true })).toHaveValue('');
  await expect(page.getByRole('button', { name: /^New/ })).toBeVisible();
});

test('a service without its amount yet is given up only on purpose', async ({ page, user }) => {
  await user.opens('/vouchers/gstInward');
  await page.getByRole('button', { name: 'Navigation' }).click();
  await page.getByRole('link', { name: 'Home', exact: true }).click();
  await expect(page).toHaveURL(/dashboards/);
  await page.goBack();
  const rows = page.getByRole('grid', { name: 'Taxes' });
  await rows.getByRole('gridcell').nth(1).click();
  await page.keyboard.type('Consulting');
  await user.press('Enter');
  await expect(rows.getByLabel('HSNCode')).toBeFocused();
  // No list proposes this code, and none takes it away.
  await page.keyboard.type('99831499');
  await user.press('ArrowDown');
  await expect(rows.getByLabel('HSNCode')).toHaveValue('99831499');
  await user.press('ArrowLeft');
  // The cursor is still in the cell when somebody leaves by a key of the browser.
  await page.goForward();
  await user.reads('What was typed will be lost.', 'Cancel');
  await expect(rows.getByLabel('Reference Details')).toHaveValue('Consulting');
  await user.press('F2');
  await user.reads('What was typed will be lost.', 'Yes');
  await expect(rows.getByLabel('Reference Details')).toHaveValue('');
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
  await expect(page.locator(':focus')).toHaveValue('32000');
  await checkPage(page, 'journal');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(page.getByRole('grid', { name: 'Entries' })).toContainText('Rent');
});

test('a note names the ledger on the other side, and keeps its amount when it is opened', async ({ page, user }) => {
  await user.opens('/vouchers/creditnote');
  await find(page, 'thendral');
  await expect(page.getByLabel('City', { exact: true })).toHaveValue(/./);
  await page.getByRole('grid', { name: 'Entries' }).getByRole('row').nth(1).getByRole('gridcell').nth(2).click();
  await find(page, 'discount');
  await page.keyboard.type('120');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(page.getByRole('grid', { name: 'Entries' })).toContainText(/Discount.*120\.00/);
  await user.press('F9', 'F10');
  await user.isTold('Voucher saved successfully');
});

test('a service is booked with its tax, and without it under reverse charge', async ({ page, user }) => {
  await user.opens('/vouchers/gstInward');
  const row = page.getByRole('grid', { name: 'Taxes' }).getByRole('row').nth(1).getByRole('gridcell');
  const amount = page.getByLabel('Amount', { exact: true });
  await user.choose({ 'GST Stat-Type': 'GST Inward / Purchase' });
  await page.getByLabel('A/c Name').press('a');
  await find(page, 'maravathi');
  await expect(page.getByLabel('City', { exact: true })).toHaveValue(/./);
  await page.getByLabel('Expense / Asset Name').press('r');
  await find(page, 'ent');
  await row.nth(3).click();
  await page.keyboard.type('18');
  await user.press('Enter');
  await page.keyboard.type('1000');
  await user.press('Enter');
  await expect(amount).toHaveValue('1,180.00');
  // Nobody is asked for the bills of a note that has its place elsewhere.
  await user.choose({ 'GST Stat-Type': 'Credit Note' });
  await user.press('F10');
  await user.reads('Enter it under "GST Outward", as "Debit Note".');
  await user.choose({ 'GST Stat-Type': 'Reverse Charge' });
  await expect(amount).toHaveValue('1,000.00');
  await checkPage(page, 'gst-inward');
  await user.press('F10');
  await user.reads('Doc No. is required.');
  await expect(page.getByLabel('Doc.No')).toBeFocused();
  await page.keyboard.type('S-17');
  // On a slow line he presses more before the list is there, which nobody has read by then.
  const pressed = Promise.withResolvers<void>();
  await page.route(/\/api\/|\.js$/, async (route) => {
    await pressed.promise;
    await route.fallback();
  });
  for (const key of ['F10', 'F10', 'Enter', '7', 'F10']) await page.keyboard.press(key, { delay: 60 });
  pressed.resolve();
  const bills = page.getByRole('dialog', { name: /Outstanding/ });
  await expect(bills.getByLabel('New.Ref.Name')).toHaveValue('S-17');
  // The save has asked for the bills, and goes on with them.
  await user.press('F10');
  await expect(bills).toBeHidden();
  await expect(page.getByLabel('Doc.No')).toHaveValue('');
});

/** The sample company has its first year behind it; this person works in that one. */
const worksInFirstYear = (page: Page) =>
  page.addInitScript(() => {
    for (const [key, text] of Object.entries<string>({ ...localStorage }))
      if (text.includes('"BeginDate"'))
        localStorage.setItem(
          key,
          text.replace(/"YearFrom":"[^"]*"/, text.match(/"BeginDate":("[^"]*")/)![1].replace(/^/, '"YearFrom":')),
        );
  });

test('opening balances are saved while the next one is typed', async ({ page, user }) => {
  await worksInFirstYear(page);
  await user.opens('/vouchers/openingbalance');
  // One Enter too many leaves the cursor where the next account is typed, and so does whoever saves as everywhere else.
  for (const [name, ...keys] of [
    ['rent', 'Enter', 'Enter', 'Enter'],
    ['capital', 'F10'],
    ['electricity', 'F10'],
  ]) {
    await find(page, name);
    await page.keyboard.type('500');
    const saved = page.waitForResponse(/SaveVoucher/);
    await user.press(...keys);
    await saved;
  }
  const rows = page.getByRole('grid', { name: 'Opening Balances' }).getByRole('row');
  const amount = rows.filter({ hasText: 'Rent' }).getByRole('gridcell').nth(4);
  await amount.click();
  await page.keyboard.type('750');
  const corrected = page.waitForResponse(/SaveVoucher/);
  await user.press('Enter', 'Enter');
  await corrected;
  // Nothing is saved with a side that is none, and an emptied one is the one before.
  const side = rows.filter({ hasText: 'Rent' }).getByRole('gridcell').nth(5);
  await side.click();
  await page.keyboard.type('x');
  await user.press('F10');
  await user.reads('Dr / Cr: Choose from the list');
  await page.keyboard.press('Backspace');
  await amount.click();
  await expect(side.getByRole('combobox')).toHaveValue('Dr');
  await page.keyboard.type('800');
  const saved = page.waitForResponse(/SaveVoucher/);
  await user.press('F10');
  await saved;
  await page.reload();
  await expect(rows.filter({ hasText: /Rent|Capital|Electricity/ })).toHaveCount(3);
  // What the business owes stands in credit by itself.
  await expect(rows.filter({ hasText: 'Capital' }).getByRole('gridcell').nth(5)).toHaveText('Cr');
  await expect(rows.last()).toHaveText('3Missing 800.00 CrDr 1,300.00Cr 500.00');
  await expect(amount).toHaveText('800.00');
});

test('a cheque for later waits, becomes a receipt, and comes back', async ({ page, user }) => {
  await user.opens('/vouchers/pdc_receipt');
  await find(page, 'thendral');
  await expect(page.getByLabel('City', { exact: true })).toHaveValue(/./);
  await user.press('Enter');
  await page.keyboard.type('700');
  await user.press('Enter');
  const bills = page.getByRole('dialog', { name: 'Outstanding: Thendral Lights' });
  await expect(bills).toBeVisible();
  await user.press('Escape');
  await expect(bills).toBeHidden();
  await user.type({ 'Cheque No': '118119' });
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await user.opens('/vouchers/pdc_vouchers');
  await expect(page.getByRole('grid', { name: 'Cheques' })).toContainText('118119');
  await user.click('All');
  await expect(page.getByRole('row', { name: /118119/ }).getByRole('checkbox')).toBeChecked();
  await user.press('F10');
  await user.isTold('Vouchers saved successfully');
  await expect(page.getByRole('grid', { name: 'Cheques' })).not.toContainText('118119');

  await user.opens('/vouchers/cheque_return');
  await page
    .getByRole('row', { name: /118119/ })
    .getByRole('checkbox')
    .check();
  await user.type({ 'Charges Of Bank': '118' });
  await user.press('F10');
  await user.isTold('Cheque returned successfully');
  await expect(page.getByRole('grid', { name: 'Cheques' })).not.toContainText('118119');
  // Nothing that was typed is left to lose.
  await user.click('Navigation');
  await page.getByRole('link', { name: 'Home' }).click();
  await expect(page).toHaveURL(/dashboards/);
});

test('typed bank dates explain the balance at the bank', async ({ page, user }) => {
  await user.opens('/vouchers/bank_Reconciliation');
  await page.getByLabel('Bank Name').selectOption('Malligai Bank Current A/c');
  const entries = page.getByRole('grid', { name: 'Entries' });
  await expect(entries.getByRole('row').nth(3)).toBeVisible();
  const result = page.getByText('Balance As Per Bank').getByRole('status');
  const before = await result.textContent();
  await entries.getByRole('row').nth(1).getByRole('gridcell').nth(4).click();
  await page.keyboard.type('1/12');
  await user.press('Enter');
  await expect(result).not.toHaveText(before!);
  await checkPage(page, 'bank-reconciliation');
  await user.press('F10');
  await user.isTold('Bank dates saved successfully');
});

test('a post-dated cheque keeps its bills when somebody adds a remark', async ({ page, user }) => {
  await user.opens('/vouchers/pdc_receipt');
  await find(page, 'neelavathi');
  await page.getByLabel('Amount', { exact: true }).fill('2000');
  await user.press('Tab');
  const bills = page.getByRole('dialog', { name: /Outstanding/ });
  await expect(bills.getByRole('row', { name: /Sale/ }).first()).toBeVisible();
  await page.keyboard.type('2000');
  await user.press('F10');
  await expect(bills).toBeHidden();
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  const settled = page.getByLabel('Billwise', { exact: true }).and(page.getByRole('textbox'));
  await expect(settled).toHaveValue(/^\d+ · On account 0.00$/);
  await user.press('F9');
  await page.getByRole('combobox', { name: 'Remarks' }).fill('Seen by the owner');
  await user.press('F10');
  await expect(page.getByRole('button', { name: 'Edit' })).toBeHidden();
  await user.press('PageUp');
  await expect(page.getByRole('combobox', { name: 'Remarks' })).toHaveValue('Seen by the owner');
  await expect(settled).toHaveValue(/^\d+ · On account 0.00$/);
});

test('bills that could not be fetched are asked for again, and none is passed over', async ({ page, user, line }) => {
  await user.opens('/vouchers/receipt');
  await find(page, 'neelavathi');
  await page.getByLabel('Amount', { exact: true }).fill('2000');
  await line.cut('GetOutstandingAdjustmentList');
  await user.press('Tab');
  const box = page.getByRole('alertdialog');
  await expect(box).toContainText('Unable to connect to server.');
  await line.mend('GetOutstandingAdjustmentList');
  await box.getByRole('button', { name: 'Try again' }).click();
  const bills = page.getByRole('dialog', { name: /Outstanding/ });
  await expect(bills.getByRole('row', { name: /Sale/ }).first()).toBeVisible();
  await page.keyboard.type('2000');
  await user.press('F10');
  await expect(bills).toBeHidden();

  // Whoever goes on without them is back in the receipt, where "Billwise" brings them.
  await line.cut('GetOutstandingAdjustmentList');
  await user.click('Billwise');
  await user.reads('Unable to connect to server.', 'Cancel');
  await expect(bills).toBeHidden();
  await expect(page.getByLabel('Amount', { exact: true })).toHaveValue('2,000.00');
});

test('another bank drops no pending entry that was typed', async ({ page, user }) => {
  await user.opens('/vouchers/pendingBRS');
  await expect(page.getByLabel('Company')).toHaveValue(/./);
  const bank = page.getByLabel('Bank Name');
  await user.choose({ 'Bank Name': 'Cash' });
  // The entries of the bank take the place of the first row.
  await user.press('Tab');
  const rows = page.getByRole('grid', { name: 'Entries' });
  await rows.getByLabel('Type').focus();
  await page.keyboard.type('Pay', { delay: 40 });
  await user.press('Enter');
  await expect(rows.getByLabel('Account Name').first()).toBeFocused();
  await user.type({ Amount: '500' });
  await bank.selectOption({ index: 2 });
  await user.reads('What was typed will be lost.', 'Cancel');
  await expect(bank.locator('option:checked')).toHaveText('Cash');
  await expect(rows.getByLabel('Amount').first()).toHaveValue('500.00');
});

test('a year that is over is closed once, and opened again', async ({ page, user }) => {
  await user.opens('/vouchers/yearend');
  await user.reads('This year can be closed from 31-03-');
  await user.click('Navigation');
  await user.click('P.Year');
  await user.reads(/^Current Financial Year is/);
  await user.opens('/vouchers/yearend');
  const stock = page.getByRole('grid', { name: 'Closing stock' }).getByRole('row', { name: 'Closing Stock' });
  await stock.getByRole('gridcell').nth(1).click();
  await page.keyboard.type('500');
  await user.press('Enter');
  await page.getByLabel('Transfer Profit').check();
  await user.click('Proceed');
  await user.reads('Year end process completed successfully.');
  await user.click('Delete Year End');
  await user.reads('Year end entries deleted successfully.');
  await expect(page.getByRole('button', { name: 'Proceed' })).toBeVisible();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

  /** Enters an account and its amount as a row of its own, and answers which bills it settles. */
  async function adds(page: Page, name: string, amount: string, settles = false): Promise<void> {
    await page.getByRole('button', { name: '+ Add Account' }).tap();
    await expect(page.getByRole('dialog', { name: 'Account Search' }).getByRole('combobox')).toBeFocused();
    await find(page, name);
    const row = page.getByRole('dialog', { name: 'Account Details' });
    await expect(row.getByRole('textbox').and(page.locator(':focus'))).toBeVisible();
    await page.keyboard.type(amount);
    await page.keyboard.press('Tab');
    const bills = page.getByRole('dialog', { name: /Outstanding/ });
    if (settles) {
      await bills.getByLabel('Adj.').first().fill(amount);
      await bills.getByRole('button', { name: 'Proceed' }).tap();
      await expect(bills).toBeHidden();
    }
    await row.getByRole('button', { name: 'Proceed' }).tap();
    await expect(row).toBeHidden();
  }

  test('a journal settles the bills that were chosen for each customer', async ({ page, user }) => {
    await user.opens('/vouchers/journal');
    await adds(page, 'rent', '3000');
    await adds(page, 'thendral', '2000', true);
    await adds(page, 'periyar', '1000', true);
    const saved = page.waitForRequest(/SaveVoucher/);
    await user.click('Save');
    const { ListOfOutstandingsDTO: bills, LedgerList: entries } = (await saved).postDataJSON();
    const settled = bills.map((bill: any) => [bill.Amount, entries[bill.LedgerSNo - 1].AccountName]);
    expect(settled).toEqual([
      [-2000, 'Thendral Lights'],
      [-1000, 'Periyar Electric House'],
    ]);
    await user.isTold('Voucher saved successfully');
  });

  test('an opening balance is saved with its row, and a note has one account', async ({ page, user }) => {
    await worksInFirstYear(page);
    await user.opens('/vouchers/openingbalance');
    await adds(page, 'salaries', '500');
    await user.isTold('Voucher saved successfully');
    await user.opens('/vouchers/creditnote');
    await adds(page, 'discount', '50');
    await expect(page.getByRole('button', { name: '+ Add Account' })).toBeHidden();
  });
});

test('customs take IGST and nothing else, the tax office takes tax alone', async ({ page, user }) => {
  const pays = async (type: string, cells: [cell: number, text: string][], sum: string) => {
    await user.opens('/vouchers/gstInward');
    await user.choose({ 'GST Stat-Type': type });
    await user.type({ 'Doc.No': 'CH-7' });
    await page.getByLabel('A/c Name').press('c');
    // Whoever types a whole name is not asked for a new one.
    await page.keyboard.type('ash');
    await user.press('Enter');
    await expect(page.getByLabel('Balance')).toHaveValue(/./);
    const row = page.getByRole('grid', { name: 'Taxes' }).getByRole('row').nth(1).getByRole('gridcell');
    for (const [cell, text] of cells) {
      await row.nth(cell).click();
      await page.keyboard.type(text);
      await user.press('Enter');
    }
    await expect(page.getByLabel('Amount', { exact: true })).toHaveValue(sum);
    await user.press('F10');
    await user.isTold(/^Voucher saved successfully: GI-\d+$/);
  };
  const [gstClass, value, central, state, acrossBorders] = [3, 4, 5, 6, 7];
  await pays(
    'IGST Payment For Import',
    [
      [gstClass, '18'],
      [value, '2000'],
    ],
    '360.00',
  );
  await pays(
    'Monthly GST Payment',
    [
      [central, '45'],
      [state, '45'],
      [acrossBorders, '30'],
    ],
    '120.00',
  );
});
