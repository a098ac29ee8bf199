import type { Page } from '@playwright/test';
import { addsFreight, battery, buysBatteries, fan, sellsTheBasket, types } from './basket.ts';
import { expect, test, type User } from './journey.ts';
import { batches, find, findParty, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('who scans the label of a batch at the desk types how many of that one go or come back', async ({
  page,
  user,
}) => {
  await buysBatteries(page, user, 'KS-76');
  for (const voucher of ['saleInvoice', 'sales_return']) {
    await user.opens(`/vouchers/${voucher}`);
    await findParty(page, 'kanc');
    if (voucher === 'sales_return') {
      // What he has bought is offered first; this battery came from elsewhere.
      await expect(page.getByRole('dialog', { name: 'Pending Details' })).toBeVisible();
      await user.press('Escape');
    }
    await user.enters(items(page));
    await scan(page, 'G-1');
    await expect(batches(page)).toBeVisible();
    await page.keyboard.type('1');
    await user.press('F10');
    await expect(items(page).getByRole('row', { name: /Tubular/ })).toContainText(/13,?000\.00/);
  }
});

test('the label of a piece that was ordered is for the row of its order', async ({ page, user }) => {
  // Where one batch alone lies here, its order takes that by itself.
  await buysBatteries(page, user, 'KS-75');
  await user.opens('/vouchers/saleOrder');
  await findParty(page, 'mullai');
  await user.enters(items(page));
  await find(page, 'tubular');
  await page.keyboard.type('2');
  await user.press('Enter', 'F10');
  await user.isTold('Voucher saved successfully');
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'mullai');
  const pending = page.getByRole('dialog', { name: 'Pending Details' });
  await expect(pending).toBeVisible();
  await page.keyboard.type('2');
  await user.press('Enter');
  await expect(pending).toBeHidden();
  await scan(page, '2026-A');
  await expect(batches(page)).toBeVisible();
  await page.keyboard.type('2');
  await user.press('F10');
  await expect(batches(page)).toBeHidden();
  await expect(items(page).getByRole('row', { name: /Tubular/ })).toHaveText(/2026-A/);
});

const desk = async (page: Page, user: User) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'vaari');
  await user.enters(items(page));
  await find(page, 'wall fan');
  await page.keyboard.type('3');
  await page.keyboard.press('ArrowDown');
  await find(page, 'bulb 12');
  await page.keyboard.type('12');
  await page.keyboard.press('Enter');
  await page.keyboard.type('1');
  await page.keyboard.press('ArrowDown');
  await find(page, 'tubular');
  await page.keyboard.type('2');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('1');
  await page.keyboard.press('Enter');
  await expect(items(page).getByText(battery)).toHaveCount(2);
  await types(page, fan, 'Disc %', '20');
  await addsFreight(page);
  await user.press('F10');
  await user.reads(/5 % discount at most/);
  await types(page, fan, 'Disc %', '5');
  await types(page, fan, 'Qty', '4');
};

test('a basket costs and takes at the desk what it does everywhere', async ({ page, user, server }) => {
  await sellsTheBasket(page, user, server, desk);
});
