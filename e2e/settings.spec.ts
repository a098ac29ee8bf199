import { checkPage, expect, test } from './journey.ts';
import { find } from './record.ts';

test.use({ person: 'administrator' });

test('the hub reads well on every device', async ({ page, user }) => {
  await user.opens('/settings/Allsettings');
  await checkPage(page, 'settings');
});

for (const tile of ['Users', 'Role Permission', 'Book Settings', 'Companies'])
  test(`"${tile}" opens from the hub and reads well on every device`, async ({ page, user }) => {
    await user.opens('/settings/Allsettings');
    await user.click(tile);
    await expect(page.getByRole('dialog')).toBeVisible();
    await checkPage(page, `settings-${tile.toLowerCase().replace(' ', '-')}`);
  });

test('a dialog in which nothing was typed closes without a question', async ({ page, user }) => {
  await user.opens('/settings/Allsettings');
  await user.click('Voucher Types');
  await expect(page.getByRole('combobox', { name: 'Voucher Type' })).toBeFocused();
  await user.press('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('whoever puts a notice away over a dialog types on there', async ({ page, user }) => {
  await user.opens('/settings/Allsettings');
  await user.click('Divisions');
  const name = page.getByRole('dialog').getByRole('textbox').first();
  await expect(name).toBeFocused();
  await page.keyboard.type('Lamps');
  await user.press('F10');
  await page.getByRole('status').getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('status')).toHaveText('');
  await page.keyboard.type('Fans');
  await expect(name).toHaveValue('Fans');
});

test('a notice does not lie over what is printed', async ({ page, user }) => {
  await user.opens('/settings/Allsettings');
  await user.click('Divisions');
  await user.type({ 'Division Name': 'Pumps' });
  await user.press('F10');
  const notice = page.getByText('Record Saved Successfully');
  await expect(notice).toBeVisible();
  await page.emulateMedia({ media: 'print' });
  expect(await notice.isVisible()).toBe(false);
});

test('Back closes a setting before it leaves them all', async ({ page, user }) => {
  await user.opens('/dashboards/project');
  await page.getByRole('button', { name: 'Navigation' }).click();
  await page.getByRole('link', { name: 'Settings', exact: true }).click();
  await user.click('GST Setup');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page).toHaveURL(/Allsettings/);
  await page.goBack();
  await expect(page).toHaveURL(/dashboards/);
});

test('a setting is found, changed by keyboard, and counts at once', async ({ page, user }) => {
  await user.opens('/settings/Allsettings');
  await user.click('Account Master Setup');
  await page.keyboard.type('alias mand');
  await page.getByRole('gridcell', { name: 'Account Alias Mandatory' }).click();
  await expect(page.getByRole('gridcell', { name: 'An account is not saved without this field.' })).toBeVisible();
  await page.keyboard.press('ArrowRight');
  // What is no choice is not left out silently.
  await page.keyboard.type('often');
  await user.press('Enter', 'F10');
  await expect(page.getByText('Choose from the list')).toBeVisible();
  await page.keyboard.type('Y');
  await user.press('F10');
  await user.isTold('Settings saved successfully.');
  await user.opens('/masters/customers');
  await user.type({ 'Account Name': 'Nila Stores' });
  await user.press('F10');
  await user.reads('Invalid Alias');
});

test('on a phone the choices of a setting stay within the window', async ({ page, user }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await user.opens('/settings/companysetting');
  await page.getByPlaceholder('Search Here').fill('vertical');
  await page.getByRole('gridcell', { name: 'Business Vertical' }).click();
  await page.keyboard.press('ArrowRight');
  await page.getByRole('combobox').last().click();
  await expect(page.getByRole('option', { name: 'ELECTRICAL & ELECTRONICS' })).toBeInViewport({ ratio: 1 });
});

test('a warehouse is looked for in its location, and nothing has to be given up for it', async ({ page, user }) => {
  await user.opens('/settings/warehouse');
  await user.choose({ Location: 'Dindigul Branch' });
  await user.type({ 'Warehouse Name': 'Salai Road Shed' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await user.choose({ Location: 'Dindigul Branch' });
  await find(user, 'salai');
  await expect(page.getByLabel('Warehouse Name')).toHaveValue('Salai Road Shed');
});

test('a layout of labels is tried on one sheet before it is saved', async ({ page, user }) => {
  await user.opens('/settings/barcodeMaster');
  await user.type({ Rows: '3', Columns: '2' });
  await user.click('Test Print');
  await expect(page.getByRole('dialog')).toContainText('1 page');
});

test('permissions that were ticked are lost only on purpose', async ({ page, user }) => {
  const ticked = page.getByRole('grid', { name: 'Permissions' }).getByText('Day Book', { exact: true });
  const [roles, box] = [page.getByLabel('Role', { exact: true }), page.getByRole('dialog')];
  const tick = async () => {
    await user.choose({ Role: 'Billing Clerk' });
    await user.click('Show');
    await page.getByRole('textbox', { name: 'Screen Name' }).fill('Day Book');
    await ticked.dblclick();
  };
  await user.opens('/settings/Allsettings');
  await user.click('Role Permission');
  await tick();
  const chosen = await roles.inputValue();
  await roles.selectOption({ index: 0 });
  await user.reads('What was typed will be lost.', 'Cancel');
  await expect(roles).toHaveValue(chosen);
  await user.press('Escape');
  await user.reads('What was typed will be lost.', 'Cancel');
  await expect(ticked).toBeVisible();
  await user.press('Escape');
  await user.reads('What was typed will be lost.', 'Yes');
  await expect(box).toBeHidden();

  await user.opens('/settings/rolesPermission');
  await tick();
  const closes = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  await expect.poll(closes).toBe(false);
  await user.press('F10');
  await user.isTold('Details Saved Successfully');
  await expect.poll(closes).toBe(true);
});

test('what another role may do is copied for the chosen one alone', async ({ page, user }) => {
  const [copied, settings] = [page.getByLabel('Copy From Role'), page.locator('app-setting-rows')];
  await user.opens('/settings/rolesspecialPermisson');
  for (const Role of ['Billing Clerk', 'Cashier']) {
    await user.choose({ 'Copy From Role': 'Administrator', Role });
    await expect(settings).toContainText('Allow Rate Change');
    await expect(copied).toHaveValue('');
  }
});

test('a new clerk finds what his role grants, and nothing else', async ({ page, user, browser, server }) => {
  await user.opens('/settings/roles');
  await user.type({ 'Role Name': 'Stock Clerk' });
  const series = page.getByRole('textbox', { name: 'Voucher Types' });
  await expect(series).toHaveAttribute('placeholder', 'All');
  await series.press('g');
  await page.getByRole('dialog').getByRole('row', { name: 'GST Invoice' }).getByRole('checkbox').check();
  await page.keyboard.press('F5');
  await expect(series).toHaveValue('GST Invoice');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await user.opens('/settings/rolesPermission');
  await user.choose({ Role: 'Stock Clerk' });
  await user.click('Show');
  const permissions = page.getByRole('grid', { name: 'Permissions' });
  // One tick stands for a right on all screens, another for all rights on a screen.
  const ticks = (screen: string) => permissions.getByRole('row', { name: screen }).getByRole('checkbox');
  await ticks('Every Screen').nth(5).check();
  await expect(ticks('Vendors').nth(5)).toBeChecked();
  await ticks('Vendors').first().check();
  await ticks('Every Screen').nth(5).uncheck();
  await expect(ticks('Vendors').nth(5)).not.toBeChecked();
  await expect(ticks('Vendors').nth(6)).toBeChecked();
  await ticks('Vendors').first().check();
  await ticks('Vendors').first().uncheck();
  // Nobody grants a right on screens that a filter hides.
  const wanted = page.getByRole('textbox', { name: 'Screen Name' });
  await wanted.fill('Register');
  await ticks('Every Screen').nth(5).check();
  await expect(ticks('Sale Register').nth(5)).toBeChecked();
  await wanted.clear();
  await expect(ticks('Vendors').nth(5)).not.toBeChecked();
  await wanted.fill('Register');
  await ticks('Every Screen').nth(5).uncheck();
  await wanted.fill('Stock Summary');
  // Whoever goes on after a save is not told that somebody else was quicker.
  for (const opened of [1, 0, 1]) {
    await permissions.getByText('Stock Summary', { exact: true }).dblclick();
    await expect(permissions).toContainText(new RegExp(`Inventory\\s*${opened} of`));
    const reply = page.waitForResponse('**/api/SaveRoleScreenSettings');
    await user.press('F10');
    expect(await (await reply).json()).toBe('');
  }
  await user.isTold('Details Saved Successfully');
  await user.opens('/settings/users');
  await user.type({ 'User Name': 'Mani', Alias: 'mani', Password: 'thamarai-3', 'Repeat Password': 'thamarai-4' });
  await user.choose({ Role: 'Stock Clerk' });
  await user.press('F10');
  await user.reads('Invalid Password.');
  await user.type({ 'Repeat Password': 'thamarai-3' });
  await user.press('F10');
  await user.isTold('User details saved successfully');

  const context = await browser.newContext({ baseURL: server.address });
  const his = await context.newPage();
  await his.goto('/auth/login');
  await his.getByLabel('Username').fill('mani');
  await his.getByLabel('Password', { exact: true }).fill('thamarai-3');
  await his.keyboard.press('Enter');
  await his.waitForURL(/dashboards|companyselection/);
  if (his.url().endsWith('companyselection')) await his.getByRole('button', { name: 'Proceed' }).click();
  await his.waitForURL(/dashboards/);
  for (const address of ['Allsettings', 'matrixDefinition']) {
    await his.goto(`/settings/${address}`);
    await expect(his).toHaveURL(/dashboards\/project/);
  }
  await his.goto('/vouchers/stock_summary');
  await expect(his.getByRole('heading', { name: 'Stock Summary' })).toBeVisible();
  await his.goto('/vouchers/trialBalance');
  await expect(his).toHaveURL(/dashboards\/project/);
  await context.close();
});
