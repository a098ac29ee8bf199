import { expect, test } from './journey.ts';
import { find, findParty, items, scan, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

test('a refused save keeps every row, and a lost one can be tried again', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleOrder');
  await findParty(page, 'thendral');
  await items(page).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'wall fan', '3', '0');
  await line.refuse('SaveVoucher', 'The books are closed today.');
  await user.press('F10');
  await user.reads('The books are closed today.');
  await line.cut('SaveVoucher');
  await user.press('F10');
  await user.reads('Unable to connect to server.');
  await line.mend('SaveVoucher');
  await expect(items(page)).toContainText('Wall Fan');

  // The server stores it, but nobody hears of that: the next try, which comes by itself, makes no second one.
  const number = Number(await page.getByLabel('Vou.No').inputValue());
  await line.loseReply('SaveVoucher');
  await user.press('F10');
  await user.isTold(`Voucher saved successfully: ${number}`);
  await expect(page.getByLabel('Vou.No')).toHaveValue(String(number + 1));

  // Numbers follow each other. Whoever wants another one reads where they begin.
  await user.type({ 'Vou.No': String(number + 50) });
  await user.isTold(`The next number is ${number + 1}.`);
  await expect(page.getByLabel('Vou.No')).toHaveValue(String(number + 1));
});

test('a load that fails leaves the commands with the voucher on the screen', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleInvoice');
  await expect(page.getByLabel('Invoice No')).toBeVisible();
  await user.press('PageUp');
  await expect(page.getByRole('button', { name: 'Delete', exact: true })).toBeVisible();
  const number = await page.getByLabel('Invoice No').inputValue();
  await line.refuse('FillVoucherDetails', 'Locked');
  await user.press('PageUp');
  await user.reads('Locked');
  await expect(page.getByLabel('Invoice No')).toHaveValue(number);
  const deleted = page.waitForRequest(/DeleteVoucher/);
  await user.click('Delete');
  await user.reads(/You want to delete this! Sale Invoice .*\d\.\d\d/, 'Yes');
  expect((await deleted).postDataJSON().VouID).toBeGreaterThan(0);
  await user.isTold('Voucher Deleted Successfully.');
});

test('a cancelled invoice says so beside its title', async ({ page, user }) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  await items(page).getByRole('gridcell').nth(3).focus();
  await find(page, 'wall fan');
  await page.keyboard.type('2');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.reads('Confirm Print ?', 'Cancel');
  await user.press('PageUp');
  await user.click('Cancel');
  await user.reads(/You want to cancel this! Sale Invoice .*Sri Murugan Agencies.*\d\.\d\d/, 'Yes');
  await user.isTold('Voucher cancelled successfully.');
  await user.press('PageUp');
  await expect(page.getByText('Cancelled', { exact: true })).toBeVisible();
});

test('a voucher that was begun is given up only on purpose, and saved with all that was typed last', async ({
  page,
  user,
  line,
}) => {
  await user.opens('/vouchers/saleOrder');
  await findParty(page, 'thendral');
  await items(page).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'wall fan', '2', '0');
  await user.press('PageUp');
  await user.reads('Leave without saving?', 'Cancel');
  await page.getByRole('button', { name: /account/ }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await user.reads('Leave without saving?', 'Cancel');
  await expect(items(page)).toContainText('Wall Fan');

  // Who wants another total gives a discount, and rounds what comes of it.
  await expect(page.getByLabel('Voucher Amount')).not.toBeEditable();
  await line.delay('CheckCD', 400);
  await page.getByLabel('Cash Disc %').fill('10');
  await user.press('Tab');
  const discount = page.getByLabel('Cash Disc Amt');
  await expect(discount).toHaveValue('398.00');
  await page.keyboard.type('400');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(discount).toHaveValue('400.00');
});

test('what stands only in the head is not lost, and a saved one is changed after Edit', async ({ page, user }) => {
  await user.opens('/vouchers/saleOrder');
  const details = page.getByRole('dialog', { name: 'Other Details' });
  const vehicle = details.getByLabel('Vehicle No');
  await user.type({ Remarks: 'Ring first' });
  await user.press('PageUp');
  await user.reads('Leave without saving?', 'Yes');
  await expect(page.getByLabel('Account Name')).not.toHaveValue('');

  await user.click('Other Details');
  await expect(vehicle).not.toBeEditable();
  await user.press('F5', 'F9');
  await user.click('Other Details');
  await vehicle.fill('TN 57 AB 1234');
  // As in other dialogs, the first F10 closes it, and the next one saves.
  await user.press('F10', 'F10');
  await user.isTold('Voucher saved successfully');

  await user.click('Other Details');
  await vehicle.fill('TN 57 AB 1234');
  await user.press('F5', 'PageUp');
  await user.reads('Leave without saving?', 'Yes');
  await user.click('Other Details');
  await expect(vehicle).toHaveValue('TN 57 AB 1234');
});

test('a voucher is saved for the day that was typed, with a number of its year', async ({ page, user }) => {
  await user.opens('/vouchers/SaleQuotation');
  await findParty(page, 'thendral');
  await items(page).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'wall fan', '2', '0');
  const day = page.getByLabel('Date', { exact: true });
  await user.type({ Date: '31/02/26' });
  await user.press('F10');
  await user.reads('Date: Enter a date as day/month/year');
  await expect(day).toBeFocused();
  await expect(day).toHaveValue('31/02/26');

  await day.fill('31/03/2026');
  await user.press('Tab');
  await expect(page.getByLabel('Vou.No')).toHaveValue('1');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
});

test('a series or discount that the server did not hear of is taken back', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  await user.press('Escape');
  await items(page).getByRole('gridcell').nth(3).focus();
  await typeRow(page, 'wall fan', '1', '0');
  await line.cut('GetMaximumVouNo');
  await user.choose({ Voucher: 'Counter Sale' });
  await user.reads('Unable to connect to server.');
  await expect(page.getByLabel('Voucher', { exact: true }).getByRole('option', { selected: true })).toHaveText(
    'GST Invoice',
  );
  await line.cut('CheckCD');
  await user.type({ 'Cash Disc %': '10' });
  await user.reads('Unable to connect to server.');
  await expect(page.getByLabel('Cash Disc %')).toHaveValue('0.00');
});

test('a document is shown by a screen of its kind only', async ({ page, user }) => {
  await user.opens('/vouchers/receipt');
  const asked = page.waitForRequest(/FillVoucherDetails/);
  await user.press('PageUp');
  const work = String((await asked).postDataJSON().VVDTO.TDTO.VouID);
  const left = [{ address: '/vouchers/saleInvoice', since: Date.now(), work }];
  await page.evaluate((text) => (localStorage.SessionVouID = text), JSON.stringify(left));
  await page.goto('/vouchers/saleInvoice');
  await user.reads('A Receipt has its own screen.');
  await expect(page.getByLabel('Account Name')).toHaveValue('');
  await expect(page.getByRole('button', { name: 'Delete', exact: true })).toBeHidden();
});

test('what is dictated or lost on the way finds its party and product all the same', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleOrder');
  await expect(page.getByLabel('Account Name')).toBeFocused();
  await line.lose('GetAccountMasterSearchList');
  await page.keyboard.insertText('thendral');
  for (const key of ['ArrowDown', 'Enter']) await page.keyboard.press(key);
  await expect(page.getByLabel('Account Details')).toHaveValue(/Masi/);
  await user.press('Enter');
  await expect(items(page).getByLabel('Product Name')).toBeFocused();
  await line.lose('products');
  // Whoever dictates says one word after the other.
  await page.keyboard.insertText('wall ');
  await expect(page.getByRole('dialog', { name: 'Product Search' }).locator('input')).toHaveValue('wall ');
  await page.keyboard.insertText('fan');
  for (const key of ['ArrowDown', 'Enter', '2', 'ArrowDown']) await page.keyboard.press(key);
  await expect(items(page)).toContainText('Wall Fan');
  // In an empty row any cell hears what is looked for, and Enter leaves the table.
  await page.keyboard.type('batten');
  await expect(page.getByRole('dialog', { name: 'Product Search' })).toContainText('LED Batten');
  await user.press('Escape', 'Enter');
  await expect(items(page).locator(':focus')).toHaveCount(0);
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true });

  test('one tap opens a search, and one chooses', async ({ page, user }) => {
    await user.opens('/vouchers/saleOrder');
    await page.getByLabel('Account Name').tap();
    await page.keyboard.type('thendral');
    await page.getByRole('row', { name: /Thendral/ }).tap();
    await expect(page.getByLabel('Account Details')).toHaveValue(/Masi/);
    const product = items(page).getByRole('gridcell').nth(3);
    await product.tap();
    await page.keyboard.type('wall fan');
    await page
      .getByRole('row', { name: /Wall Fan/ })
      .first()
      .tap();
    await expect(product).toContainText('Wall Fan');
  });
});

test('a due date is never before its voucher', async ({ page, user }) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'rajes');
  await user.click('Other Details');
  const due = page.getByRole('dialog').getByLabel('Due Date', { exact: true });
  await due.fill('28/12/2026');
  await user.press('F5');
  await user.reads('Due Date: The voucher is of a later day');
  await expect(due).toBeFocused();
  await due.fill('28/12');
  await user.press('Tab');
  await expect(due).toHaveValue('28/12/2027');
});

test('who sells on without a look after the next number got lost loses no article, and sells at the same price', async ({
  page,
  user,
  line,
}) => {
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-0912');
  const sold = items(page).locator('kit-entry-row').first();
  await expect(sold).toContainText(/LED Bulb.*72\.00/s);
  await line.cut('GetMaximumVouNo');
  await user.press('F10');
  const box = page.getByRole('alertdialog');
  await expect(box).toContainText('Unable to connect to server.');
  // As long as the server is gone nothing can be sold.
  await scan(page, 'EL-0912');
  await box.getByRole('button', { name: 'Cancel' }).click();
  await user.reads('EL-0912 is not on the bill.');
  await line.mend('GetMaximumVouNo');
  await scan(page, 'EL-0912');
  await expect(sold).toContainText(/LED Bulb.*72\.00/s);
});

test('a page that was left open over night begins with the new day', async ({ page, user }) => {
  await page.clock.install();
  await user.opens('/vouchers/saleInvoice');
  const date = page.getByLabel('Date', { exact: true });
  const before = await date.inputValue();
  await page.clock.fastForward('24:00:00');
  await expect(date).not.toHaveValue(before);
  await expect(page.getByLabel('Account Name')).toBeFocused();
});

test('a cheque that came back over night is entered today, unless somebody types another day', async ({
  page,
  user,
}) => {
  await page.clock.install();
  await user.opens('/vouchers/cheque_return');
  const date = page.getByLabel('Return Date', { exact: true });
  const before = await date.inputValue();
  await user.type({ 'Charges Of Bank': '118' });
  await page.clock.fastForward('24:00:00');
  await expect(date).not.toHaveValue(before);
  await user.type({ 'Return Date': '1/12/2026' });
  await page.clock.fastForward('24:00:00');
  await user.press('Tab');
  await expect(date).toHaveValue('01/12/2026');
});

test('the home page shows the figures of the new day, also where the server was off at midnight', async ({
  page,
  user,
  line,
}) => {
  await page.clock.install();
  await user.opens('/dashboards/project');
  await expect(page.getByText('Total Sale')).toBeVisible();
  await page.route('**/api/GetDashboardCardSummary', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), TodaySale: 4321 } });
  });
  const lost = page.waitForEvent('requestfailed');
  await line.cut('GetOtherCompanyVariable');
  await page.clock.fastForward('24:00:00');
  await lost;
  await line.mend('GetOtherCompanyVariable');
  await expect(page.getByText('4,321.00')).toBeVisible();
});

test.describe('a customer who orders for himself', () => {
  test.use({ person: 'customer' });

  test('gets his own terms, also where their answer got lost', async ({ page, user, line }) => {
    await line.cut('LoadVoucherAccountComboValues');
    await page.goto('/vouchers/saleOrder');
    await user.reads('Unable to connect to server.', 'Cancel');
    await line.mend('LoadVoucherAccountComboValues');
    const terms = page.waitForResponse('**/api/LoadVoucherAccountComboValues');
    await page.getByLabel('Product Name').click();
    await find(page, 'led bulb 7');
    await terms;
    await expect(items(page)).toContainText('LED Bulb 7 W');
    await page.keyboard.type('5', { delay: 80 });
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  });

  test('is asked before he leaves only if he has typed something', async ({ page, user }) => {
    await user.opens('/vouchers/saleOrder');
    await user.type({ Remarks: 'Ring first' });
    await user.press('F2');
    await user.reads('Leave without saving?', 'Yes');
    await expect(page.getByLabel('Remarks')).toHaveValue('');
    await page.locator('a[href="/dashboards/project"]:visible').click();
    await page.waitForURL('/dashboards/project');
  });
});
