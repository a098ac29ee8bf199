import type { Page } from '@playwright/test';
import { expect, type User } from './journey.ts';
import { search } from './record.ts';
import type { Server } from './server.ts';
import { asksServer, batches, find, findParty, items } from './voucher.ts';

type Ask = Awaited<ReturnType<typeof asksServer>>;

export const fan = 'Wall Fan 400 mm';
export const bulb = 'LED Bulb 12 W B22 Cool White';
export const battery = 'Tubular Battery 150 Ah';

/** A second batch of batteries, which is cheaper and lies in the other warehouse. */
export async function buysBatteries(page: Page, user: User, bill = 'KS-77'): Promise<void> {
  await user.opens('/vouchers/purchase');
  await page.getByLabel('Invoice No', { exact: true }).last().fill(bill);
  await findParty(page, 'kaveri');
  await user.enters(items(page));
  await find(page, 'tubular');
  await expect(batches(page)).toBeVisible();
  for (const text of ['G-1', '', 'Godown', '9', '', '10800']) {
    await page.keyboard.type(text, { delay: 60 });
    await page.keyboard.press('Tab');
  }
  await batches(page).getByLabel('Sale Rate').fill('13000');
  await user.press('Tab');
  await user.press('F10');
  await expect(batches(page)).toBeHidden();
  await page.getByLabel('Invoice Amt').fill('114696');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
}

/** Fans are sold with 5 % discount at most. */
async function limitsDiscount(page: Page, user: User): Promise<void> {
  await user.opens('/masters/products');
  await search(user);
  await find(page, 'wall fan');
  await expect(page.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
  await user.press('F9');
  await page.getByLabel('Max Disc%').fill('5');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
}

/** Types into a cell of a row that stands there already. */
export async function types(page: Page, product: string, column: string, text: string): Promise<void> {
  const row = items(page).locator('kit-entry-row').filter({ hasText: product }).first();
  const headers = await items(page).getByRole('columnheader').allTextContents();
  await row
    .getByRole('gridcell')
    .nth(headers.findIndex((header) => header.trim() === column))
    .click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

/** Two batteries come from the first batch that the dialog offers, and one from the next. */
export async function takesBothBatches(page: Page): Promise<void> {
  await expect(batches(page)).toBeVisible();
  await page.keyboard.type('2');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('1');
  await page.keyboard.press('Enter');
  await expect(batches(page)).toBeHidden();
}

export async function addsFreight(page: Page): Promise<void> {
  const charges = page.getByRole('row', { name: /Freight/ }).getByRole('gridcell');
  await charges.last().click();
  await page.keyboard.type('100', { delay: 40 });
  await page.keyboard.press('Enter');
}

/** What was sold of each product, and for how much, whatever its rows. */
function soldIn({ BDList, BatchInwardJSON, VVDTO }: any) {
  const goods = [fan, bulb, battery].map((name) => {
    const rows = BDList.filter(({ ProductName }: any) => ProductName === name);
    const sum = (field: string) => rows.reduce((total: number, row: any) => total + (Number(row[field]) || 0), 0);
    return [name, ...['Amount', 'Qty', 'Free', 'DiscountAmount'].map(sum)];
  });
  const lots = JSON.parse(BatchInwardJSON).map((lot: any) => `${lot.Qty} ${lot.BatchName} ${lot.QueryWarehouseID}`);
  return { goods, lots: lots.sort(), total: VVDTO.TDTO.Amount };
}

/** The customer brings back all that was sold to him last, so many of each row. */
async function takesBack(page: Page, user: User, quantities: number[]): Promise<void> {
  await user.opens('/vouchers/sales_return');
  await findParty(page, 'vaari');
  await expect(page.getByRole('dialog', { name: 'Pending Details' })).toBeVisible();
  for (const quantity of quantities) {
    await page.keyboard.type(String(quantity));
    await page.keyboard.press('ArrowDown');
  }
  await user.press('F10');
  await expect(page.getByRole('dialog', { name: 'Pending Details' })).toBeHidden();
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
}

/** How a person sells the basket somewhere, up to the key that saves it. */
type Sells = (page: Page, user: User) => Promise<void>;

/** The books of which the settings, goods and limits are as the baskets need them. */
const ready = new WeakSet<Server>();

async function prepares(page: Page, user: User, server: Server, ask: Ask): Promise<void> {
  if (ready.has(server)) return;
  const series = Array.from({ length: 36 }, (_, index) => index + 1);
  await Promise.all(
    series.map(async (VoucherTypeID) => {
      const whose = { SetupMode: 'VoucherSettings', VoucherTypeID };
      const { CompanySettingsCombo } = await ask('LoadCompanySettingComboValues', whose);
      const free = CompanySettingsCombo.find(({ Field }: any) => Field === 'FreeQtyRequired');
      const CompanySettingComboList = [{ ...free, SettingValue: 'Yes', IsChanged: true }];
      await ask('SaveCompanySettingComboValues', { ...whose, CompanySettingComboList });
    }),
  );
  await buysBatteries(page, user);
  await limitsDiscount(page, user);
  ready.add(server);
}

/**
 * The same goods are sold and brought back: they cost the same and leave the same shelves, wherever they are sold. Each device has
 * a file of its own, because together they take too long.
 */
export async function sellsTheBasket(
  page: Page,
  user: User,
  server: Server,
  sells: Sells,
  total = 58573,
): Promise<void> {
  const ask = await asksServer(page);
  await prepares(page, user, server, ask);
  const lying = async () => {
    const found = await ask('products', { RptDTO: {} });
    return [fan, bulb, battery].map((name) => found.find(({ ProductName }: any) => ProductName === name).Stock);
  };
  const [fans, bulbs, batteries] = await lying();
  await sells(page, user);
  const saved = page.waitForRequest(/SaveVoucher/);
  await user.press('F10');
  const sent = (await saved).postDataJSON();
  const goods = [
    [fan, 7960, 4, 0, 398],
    [bulb, 1176, 12, 1, 0],
    [battery, 40800, 3, 0, 0],
  ];
  expect(soldIn(sent)).toEqual({ goods, lots: ['1 G-1 2', '2 2026-A 1'], total });
  await expect(page.getByText(fan)).toHaveCount(0);
  expect(await lying()).toEqual([fans - 4, bulbs - 13, batteries - 3]);
  await page.setViewportSize({ width: 1366, height: 768 });
  const rows = sent.BDList.filter(({ ProductID }: any) => ProductID);
  await takesBack(
    page,
    user,
    rows.map(({ Qty }: any) => Qty),
  );
  expect(await lying()).toEqual([fans, bulbs, batteries]);
}
