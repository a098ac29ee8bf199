import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';

test.use({ person: 'waiter', viewport: { width: 390, height: 844 }, hasTouch: true });

/** Ticks dishes of a group in this order, and selects them. */
async function pick(page: Page, group: string, ...dishes: string[]): Promise<void> {
  await page.getByRole('button', { name: 'Add Product' }).tap();
  const picker = page.getByRole('dialog');
  await picker.getByRole('button', { name: group }).tap();
  for (const dish of dishes) await picker.getByRole('row', { name: dish }).tap();
}

test('a waiter orders for a table, and the kitchen has the ticket once although the reply got lost', async ({
  page,
  user,
  line,
  server,
}) => {
  await user.opens('/dashboards/project');
  await page.getByRole('button', { name: 'Navigation' }).tap();
  await page.getByRole('button', { name: 'Sales' }).tap();
  await page.getByRole('link', { name: 'KOT' }).tap();
  await expect(page.getByRole('link', { name: 'T5' })).toContainText('Free');
  await checkPage(page, 'tables');
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByRole('link', { name: 'T5' }).tap();
  await expect(page.getByRole('heading', { name: 'KOT Details (T5)' })).toBeVisible();
  await user.click('Submit KOT');
  await user.reads('Please add atleast one product');

  await pick(page, 'Tools', 'Wire Stripper', 'Line Tester');
  await user.press('F5');
  await pick(page, 'Tools', 'Line Tester');
  await user.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Select Group' })).toBeVisible();
  await user.press('Escape');
  await pick(page, 'Lamps', 'LED Bulb 9 W');
  await user.click('Select');
  // What was ticked first stands first.
  const rows = page.getByRole('table').getByRole('row');
  await expect(rows).toHaveText([/Qty/, /^1Wire Stripper/, /^1Line Tester/, /^1LED Bulb 9 W/]);
  await page.getByRole('button', { name: 'One more Line Tester 5 Inch' }).tap();
  await page.getByRole('button', { name: 'One less LED Bulb 9 W' }).tap();
  await expect(page.getByText('Total: 225')).toBeVisible();
  await checkPage(page, 'ticket');
  await page.setViewportSize({ width: 390, height: 844 });

  await line.loseReplies('SubmitKOT');
  await user.click('Submit KOT');
  await user.reads(/Error saving KOT.*nothing is stored twice/);
  const first = await server.lastLetter();
  expect(first).toContain('  1 x Wire Stripper\n  2 x Line Tester 5 Inch\n');
  await page.getByRole('button', { name: 'Navigation' }).tap();
  await page.getByRole('link', { name: 'Home' }).tap();
  await user.reads('nothing is cooked twice', 'Cancel');
  await line.mend('SubmitKOT');
  await user.click('Submit KOT');
  await user.reads('KOT Generated Successfully.');
  await expect(page.getByRole('link', { name: 'T5' })).toContainText('Occupied');
  expect(await server.lastLetter()).toBe(first);
});

test('a ticket that is not submitted is given up only on purpose', async ({ page, user }) => {
  await user.opens('/vouchers/kotOrder/2');
  await pick(page, 'Fans', 'Wall Fan');
  await user.click('Select');
  await page.getByRole('button', { name: 'Navigation' }).tap();
  await page.getByRole('link', { name: 'Home' }).tap();
  await user.reads('The kitchen does not know yet.', 'Cancel');
  await expect(page.getByText('Wall Fan 400 mm')).toBeVisible();
});

test.describe('who is no waiter', () => {
  test.use({ person: 'clerk' });

  test('is sent home', async ({ page }) => {
    for (const address of ['/vouchers/kot', '/vouchers/kotOrder/2']) {
      await page.goto(address);
      await page.waitForURL(/dashboards/);
    }
  });
});
