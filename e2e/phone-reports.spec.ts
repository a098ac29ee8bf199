import type { Data } from '../src/app/kit/data.ts';
import { checkPage, expect, test } from './journey.ts';

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

test.describe('the owner on the road', () => {
  test.use({ person: 'administrator' });

  test('reads a ledger and the bills behind a balance', async ({ page, user }) => {
    await user.opens('/vouchers/Mledger');
    await page.keyboard.type('vaari');
    await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
    await expect(page.getByRole('heading', { name: 'Sri Vaari Power Tools' })).toBeVisible();
    await expect(page.locator('app-mregister footer')).toContainText(/Closing Balance\s*[\d.]+ (Dr|Cr)/);
    const rows = page.getByRole('region', { name: 'Report' });
    await expect(rows.getByRole('button').first()).toBeVisible();
    await checkPage(page, 'phone-ledger');
    await page.setViewportSize({ width: 390, height: 844 });
    // Whoever looks at a voucher comes back to the same account.
    await rows.getByRole('button').first().tap();
    await expect(page).not.toHaveURL(/Mledger/);
    await page.goBack();
    await expect(page.getByRole('heading', { name: 'Sri Vaari Power Tools' })).toBeVisible();

    await user.opens('/vouchers/MbillsReceivable');
    await expect(page.getByRole('list', { name: 'Open by age' }).getByRole('listitem')).toHaveCount(5);
    await page.getByRole('searchbox').fill('vaari');
    await rows.getByRole('button', { name: /Sri Vaari/ }).tap();
    await expect(page).toHaveURL(/MbillsReceivableDetail/);
    await expect(page.getByRole('heading', { name: 'Sri Vaari Power Tools' })).toBeVisible();
    await rows.getByRole('button').first().tap();
    await expect(page).not.toHaveURL(/MbillsReceivable/);
  });

  test('reads whose total it is when he searches a register', async ({ page, user }) => {
    await user.opens('/vouchers/Msalesregister');
    const total = page.locator('app-mregister footer');
    const bills = page.getByRole('region', { name: 'Report' }).getByRole('button');
    await expect(total).toContainText(/^Total Amount/);
    await page.getByRole('searchbox').fill('vaari');
    await expect(total).toContainText('Total Amount of "vaari"');
    await expect(bills.first()).toContainText('Sri Vaari');
    const amounts = await bills.locator('b').allTextContents();
    const sum = amounts.reduce((all, text) => all + parseFloat(text.replaceAll(',', '')), 0);
    expect(parseFloat((await total.locator('b').textContent())!.replaceAll(',', ''))).toBeCloseTo(sum, 2);
  });

  test('reads without a swipe who owes how much', async ({ page, user }) => {
    await user.opens('/vouchers/payment_reminders');
    await user.click('Show');
    for (const name of ['Account Name', 'Balance'])
      await expect(page.getByRole('columnheader', { name })).toBeInViewport({ ratio: 0.99 });
  });

  test('reads in the browser of the app what opens in a window elsewhere', async ({ page, user }) => {
    await page.addInitScript(() => {
      const opened: string[] = [];
      const InAppBrowser = { open: (address: string) => void opened.push(address) };
      Object.defineProperty(navigator, 'userAgent', { value: 'Android Mobile' });
      Object.assign(window, { opened, cordova: { InAppBrowser } });
    });
    await user.opens('/vouchers/trialBalance');
    await page.evaluate(() => document.dispatchEvent(new Event('deviceready')));
    await user.click('Show');
    await page.getByLabel('Find in Account Name').fill('gst purchase');
    await page.getByRole('row', { name: /GST Purchase \d/ }).dblclick();
    await expect.poll(() => page.evaluate(() => (window as Data).opened)).toEqual(['/vouchers/Mledger']);
    // The program did not take it for a blocked window: what the ledger is to show still waits for it.
    expect(await page.evaluate(() => localStorage.SessionReportData)).toContain('/vouchers/Mledger');
  });

  test('reads of the same days behind a row, and comes back to the same search and place', async ({ page, user }) => {
    await user.opens('/vouchers/MstockSummary');
    const goods = page.getByRole('region', { name: 'Report' }).getByRole('button');
    await user.click('Date');
    await user.type({ 'To Date': '30/11/2026' });
    await user.press('F5');
    const period = page.locator('app-mregister header').getByText('To 30-11-26');
    await expect(period).toBeVisible();
    await page.getByRole('searchbox').fill('e');
    await expect(page.locator('app-mregister footer')).toContainText('of "e"');
    const opened = (await goods.nth(20).locator('span').first().textContent())!;
    await goods.nth(20).tap();
    await expect(page.getByRole('heading', { name: opened })).toBeVisible();
    // What stands behind a row is of the same days.
    await expect(period).toBeVisible();
    await page.goBack();
    await expect(goods.filter({ hasText: opened })).toBeInViewport();
    await expect(page.getByRole('searchbox')).toHaveValue('e');
    // Behind a group of goods stands nothing, so that it is only read.
    await user.click('Options');
    await page.getByRole('tab', { name: 'Stock Options' }).tap();
    await page.getByLabel('Grouped', { exact: true }).check();
    await user.press('F5');
    await expect(page.getByRole('region', { name: 'Report' })).toContainText('Appliances');
    await expect(goods).toHaveCount(0);
  });

  test('shares an invoice, and a ledger whose paper took long', async ({ page, user, line }) => {
    // Browsers hand over only right after a touch.
    await page.addInitScript(() => {
      const userActivation = { isActive: false };
      addEventListener('click', () => (userActivation.isActive = true), true);
      Object.defineProperty(navigator, 'userActivation', { value: userActivation });
      const shared: string[] = [];
      const share = async ({ files = [] }: ShareData) => {
        if (!userActivation.isActive) throw new DOMException('', 'NotAllowedError');
        shared.push(...files.map(({ name }) => name));
      };
      Object.assign(navigator, { canShare: () => true, share });
      Object.assign(window, { shared, userActivation });
    });
    await user.opens('/vouchers/Mledger');
    await page.keyboard.type('vaari');
    await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
    await expect(page.locator('app-mregister footer')).toContainText('Closing Balance');
    const answer = await line.hold('PrintReportDetails');
    await page.getByRole('button', { name: 'Share' }).tap();
    await page.evaluate(() => ((window as Data).userActivation.isActive = false));
    answer();
    await user.reads('The ledger is ready.', 'Share');
    const shared = () => page.evaluate(() => (window as Data).shared);
    await expect.poll(shared).toEqual(['Sri Vaari Power Tools.pdf']);

    await user.opens('/vouchers/MSaleInvoice');
    await user.press('PageUp');
    await expect(page.getByRole('list', { name: 'Items' })).not.toContainText('No Records Found');
    await user.press('F11');
    await expect(page.getByRole('dialog', { name: 'Print Options' })).toBeVisible();
    await user.press('F11');
    await expect(page.getByRole('dialog').locator('canvas').first()).toBeVisible();
    await page.getByRole('button', { name: 'Share' }).tap();
    await expect.poll(shared).toEqual([expect.stringMatching(/^Sale-\d+\.pdf$/)]);
  });

  test('sees real figures on every card', async ({ page, user }) => {
    for (const [address, text] of [
      ['Msalesregister', /Total Amount\s*\d{3,}/],
      ['Mday_book', /Closing Balance\s*\d{3,}/],
      ['MtrialBalance', /Total\s*\d{3,}/],
      ['MprofitLoss', /Net (Profit|Loss)\s*\d/],
      ['MstockSummary', /Total Value\s*\d{3,}/],
      ['Mpendingsalesorder', /Total Pending Orders\s*\d/],
    ] as const) {
      await user.opens(`/vouchers/${address}`);
      await expect(page.locator('app-mregister footer')).toContainText(text);
    }
  });
});

test.describe('a clerk who may only read reports', () => {
  test.use({ person: 'clerk' });

  test('opens nothing from their rows', async ({ page, user }) => {
    await page.route('**/api/GetRoleScreenSettings', async (route) => {
      const rights = await (await route.fetch()).json();
      await route.fulfill({ json: { ...rights, CanDrill: false } });
    });
    await user.opens('/vouchers/Mledger');
    await page.keyboard.type('vaari');
    await page.getByRole('dialog').getByText('Sri Vaari Power Tools').tap();
    await page.getByRole('region', { name: 'Report' }).getByRole('button').first().tap();
    await user.reads('Permission denied.');
  });
});

test.describe('a customer', () => {
  test.use({ person: 'customer' });

  test('reads the own ledger, and no report of the business', async ({ page, user }) => {
    const asked: string[] = [];
    page.on('request', (request) => asked.push(request.url()));
    await user.opens('/vouchers/MprofitLoss');
    await expect(page).toHaveURL(/dashboards/);
    expect(asked.filter((address) => /\/(report|ShowReport)$/.test(address))).toEqual([]);
    await user.opens('/vouchers/Mledger');
    await expect(page.locator('app-mregister footer')).toContainText(/Closing Balance\s*[\d.]+ (Dr|Cr)/);
    await expect(page.getByRole('button', { name: 'Search' })).toBeHidden();
  });
});
