import { idOf } from '../src/app/core/constants/screens.ts';
import { checkPage, expect, test } from './journey.ts';

const session = () => JSON.parse(localStorage.SessionData);

test.describe('an administrator', () => {
  test.use({ person: 'administrator' });

  test('finds a screen with the keyboard alone', async ({ page, user }) => {
    await page.goto('/dashboards/project');
    await page.getByRole('button', { name: 'Navigation' }).press('Enter');
    await expect(page.getByRole('link', { name: 'Home' })).toBeFocused();
    await user.press('s', 'ArrowRight', 'ArrowRight');
    await expect(page.getByRole('link', { name: 'Sale Order' })).toBeFocused();
    await user.press('ArrowLeft', 'ArrowLeft');
    await expect(page.getByRole('link', { name: 'Sale Order' })).toBeHidden();
    await user.press('ArrowRight', 'ArrowDown', 'Enter');
    await expect(page).toHaveTitle('Sale Order - ZorvikERP');
    await expect(page.getByRole('link', { name: 'Sale Order' })).toBeHidden();
  });

  test('saves nothing by a key that is pressed in the menu', async ({ page, user }) => {
    await user.opens('/vouchers/saleInvoice');
    await user.click('Navigation');
    await expect(page.getByRole('link', { name: 'Sale', exact: true })).toBeFocused();
    await user.press('F10', 'Escape');
    await expect(page.getByRole('button', { name: 'Navigation' })).toBeFocused();
    await user.press('F10');
    await user.reads('Account is required');
  });

  test('sees the business at a glance and opens the screen behind a figure', async ({ page, line }) => {
    const answer = await line.hold('GetDashboardCardSummary');
    await page.goto('/dashboards/project');
    await page.getByRole('tab', { name: 'Recent transactions' }).click();
    await expect(page.getByRole('status', { name: 'Loading' })).toBeVisible();
    await expect(page.getByText('No Records Found')).toHaveCount(0);
    answer();
    await expect(page.getByRole('listitem')).toHaveCount(20);
    await page.getByRole('tab', { name: 'Dashboard' }).click();
    await expect(page.getByRole('list', { name: 'Monthly Sales' })).toBeVisible();
    await page.getByRole('button', { name: 'Total Sale' }).click();
    await expect(page).toHaveURL(/vouchers\/salesregister/);
  });

  test('moves to the year before, and reads that there is none after this one', async ({ page, user }) => {
    await user.opens('/dashboards/project');
    const before = await page.evaluate(session);
    await user.click('Navigation');
    await user.click('N.Year');
    await user.reads('No next year');
    expect((await page.evaluate(session)).Company).toEqual(before.Company);
    await user.click('P.Year');
    await user.reads(/^Current Financial Year is : 01-04-\d{4} to 31-03-\d{4}\b/);
    const { Company } = await page.evaluate(session);
    expect(Company.FinYear).not.toBe(before.Company.FinYear);
    await expect(page.getByRole('banner')).toContainText(Company.FinYear);
    await page.getByRole('link', { name: 'Home' }).click();
    await expect(page.getByRole('button', { name: 'This month' })).toBeHidden();
    await expect(page.getByRole('table').first()).toBeVisible();
  });

  test('keeps screens at hand', async ({ page, user }) => {
    await user.opens('/dashboards/project');
    const account = page.getByRole('button', { name: /: account$/ });
    await account.click();
    await page.getByRole('menuitem', { name: 'Favorites' }).click();
    await user.click('Choose');
    await page.keyboard.type('ledger');
    await page.getByLabel(/^Ledger Accounts/).check();
    await user.press('F10');
    await expect(page.getByRole('link', { name: 'Ledger' })).toBeVisible();
    await user.press('Escape');
    await expect(account).toBeFocused();
    await page.reload();
    await account.click();
    await page.getByRole('menuitem', { name: 'Favorites' }).click();
    await checkPage(page, 'quick-panel');
    await page.getByRole('link', { name: 'Ledger' }).click();
    await expect(page).toHaveURL(/\/vouchers\/ledger/);
    await expect(page.getByRole('heading', { name: 'Favorites' })).toBeHidden();
  });

  test('can read and use the menu on every device', async ({ page, user }) => {
    await page.goto('/vouchers/ledger');
    await user.click('Navigation');
    await expect(page.getByRole('link', { name: 'Ledger', exact: true })).toBeInViewport();
    await checkPage(page, 'navigation');
  });

  test('opens no screen that could show hidden costs before the setup is known', async ({ page, user, line }) => {
    // The home page may have kept the setup before anybody could refuse it.
    await page.addInitScript(() => {
      const { PMSetup: _, ...rest } = JSON.parse(localStorage.SessionData);
      localStorage.SessionData = JSON.stringify(rest);
    });
    await line.refuse('GetProductSetupVariable', 'This book is being repaired.');
    await page.goto('/masters/products');
    await user.reads('This book is being repaired.');
    await expect(page).toHaveURL(/dashboards\/project/);
  });
});

test.describe('a clerk', () => {
  test.use({ person: 'clerk' });

  test('finds what was granted meanwhile in the menu once the home page was open', async ({ page, user }) => {
    const group = page.getByRole('button', { name: 'Purchase', exact: true });
    await user.opens('/dashboards/project');
    await user.click('Navigation');
    await expect(page.getByRole('button', { name: 'Sales', exact: true })).toBeVisible();
    await expect(group).toBeHidden();
    await page.route(/GetRoleScreenDetails/, (route) => route.fulfill({ json: [idOf('Purchase')] }));
    await page.getByRole('link', { name: 'Home' }).click();
    await user.click('Navigation');
    await expect(group).toBeVisible();
  });

  test('stays signed in at addresses that nobody knows, and at prints that are gone', async ({ page }) => {
    await page.goto('/dashboards/project/2026');
    await expect(page.getByRole('banner')).toBeVisible();
    await expect(page).toHaveURL(/dashboards\/project\/2026/);
    await page.goto('/Files/gone.pdf');
    await expect(page.getByText('This document is no longer kept.')).toBeVisible();
    for (const address of ['/vouchers/nothing', '/masters', '/nothing']) {
      await page.goto(address);
      await expect(page).toHaveURL(/dashboards\/project$/);
      await expect(page.getByRole('banner')).toBeVisible();
    }
  });
});

test.describe('a waiter', () => {
  test.use({ person: 'waiter' });

  test('is sent home from masters that are none of his business', async ({ page, user }) => {
    for (const name of ['products', 'salesPerson', 'merge', 'transport', 'closingStock', 'customers']) {
      await user.opens(`/masters/${name}`);
      await expect(page).toHaveURL(/dashboards\/project$/);
      await expect(page.getByRole('alertdialog')).toBeHidden();
    }
  });
});

test.describe('a clerk whose rights the server does not tell', () => {
  test.use({ person: 'clerk' });

  for (const address of ['/vouchers/saleInvoice', '/masters/customers', '/vouchers/ledger'])
    test(`reads why at ${address}, and can do nothing there`, async ({ page, user, line }) => {
      const button = address === '/masters/customers' ? 'OK' : 'Cancel';
      await line.cut('GetRoleScreenSettings');
      await page.goto(address);
      await user.reads('Unable to connect to server.', button);
      await expect(page).toHaveURL(address);
      await user.press('F10');
      // Whoever saves has them asked for again: nobody has refused anything yet.
      if (address !== '/vouchers/ledger') await user.reads('Unable to connect to server.', button);
    });
});

test.describe('a screen that is opened while the line is down', () => {
  test.use({ person: 'administrator' });

  test('opens whole when it is back', async ({ page, user, line }) => {
    const unheard = ['LoadVoucherComboValues', 'GetMaximumVouNo'];
    for (const operation of unheard) await line.cut(operation);
    const opening = user.opens('/vouchers/saleInvoice');
    for (const operation of unheard) {
      const box = page.getByRole('alertdialog');
      await expect(box).toContainText('Unable to connect to server.');
      await line.mend(operation);
      await box.getByRole('button', { name: 'Try again' }).click();
    }
    await opening;
    await expect(page.getByLabel('Account Name')).toBeFocused();
    await expect(page.getByLabel('Invoice No', { exact: true })).not.toHaveValue(/^0?$/);
  });
});

test.describe('lists that do not come while the line is down', () => {
  test.use({ person: 'administrator' });

  test('are asked for again where the screen has a bar of its own, too', async ({ page, user, line }) => {
    await line.cut('LoadVoucherComboValues');
    await user.opens('/vouchers/bank_Reconciliation');
    await user.reads('Unable to connect to server.');
    await line.mend('LoadVoucherComboValues');
    await user.click('Try again');
    await user.choose({ 'Bank Name': 'Cash' });
    await expect(page.getByRole('button', { name: 'Try again' })).toBeHidden();
  });
});

test.describe('a dialog whose files cannot be fetched', () => {
  test.use({ person: 'administrator' });

  test('says why, and opens once the page was reloaded', async ({ page, user }) => {
    const files = '**/chunk-*.js';
    await user.opens('/vouchers/saleInvoice');
    await page.route(files, (route) => route.abort('connectionrefused'));
    await user.click('Other Details');
    await user.reads('Unable to connect to server.');
    await page.unroute(files);
    // A newer version of the program has no such file.
    await page.route(files, (route) => route.continue({ url: new URL('/chunk-AAAAAAAA.js', page.url()).href }));
    await user.click('Other Details');
    await user.reads('The program was updated. Save what you are working on, then reload this page.');
    await page.unroute(files);
    // The page is loaded anew, as the message says: some browsers never ask again for a file that they did not get.
    await user.opens('/vouchers/saleInvoice');
    await user.click('Other Details');
    await expect(page.getByRole('dialog').getByLabel('LR No')).toBeVisible();
  });

  test('is no other than a workbook that cannot be packed, which comes once however often it is asked for', async ({
    page,
    user,
  }) => {
    const files = '**/worker-*.js';
    const saved: unknown[] = [];
    page.on('download', (file) => saved.push(file));
    await user.opens('/vouchers/trialBalance');
    await user.click('Show');
    await page.route(files, (route) => route.abort('connectionrefused'));
    const download = page.getByRole('button', { name: 'Download', exact: true });
    await download.click();
    await user.reads('Save what you are working on, then reload this page.');
    expect(saved).toHaveLength(0);
    await page.unroute(files);
    await download.dblclick();
    await expect.poll(() => saved).toHaveLength(1);
    await expect(page.getByText('Preparing the file')).toBeHidden();
    expect(saved).toHaveLength(1);
  });
});

test('a stranger is sent to sign-in by every area', async ({ page }) => {
  for (const address of [
    '/vouchers/ledger',
    '/masters/products',
    '/settings/Allsettings',
    '/dashboards/project',
    '/nothing',
  ]) {
    await page.goto(address);
    await expect(page).toHaveURL(/auth\/login/);
  }
});
