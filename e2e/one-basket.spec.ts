import type { Page } from '@playwright/test';
import { expect, test, type User } from './journey.ts';
import { search } from './record.ts';
import { asksServer, batches, find, findParty, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

const fan = 'Wall Fan 400 mm';
const bulb = 'LED Bulb 12 W B22 Cool White';
const battery = 'Tubular Battery 150 Ah';

/** A second batch of batteries, which is cheaper and lies in the other warehouse. */
async function buysBatteries(page: Page, user: User): Promise<void> {
  await user.opens('/vouchers/purchase');
  await page.getByLabel('Invoice No', { exact: true }).last().fill('KS-77');
  await findParty(page, 'kaveri');
  await user.enters(items(page));
  await find(page, 'tubular');
  await expect(batches(page)).toBeVisible();
  for (const text of ['G-1', '', 'Godown', '9', '', '10800']) {
    await page.keyboard.type(text);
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
async function types(page: Page, product: string, column: string, text: string): Promise<void> {
  const row = items(page).locator('kit-entry-row').filter({ hasText: product }).first();
  const headers = await items(page).getByRole('columnheader').allTextContents();
  await row
    .getByRole('gridcell')
    .nth(headers.findIndex((header) => header.trim() === column))
    .click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

async function addsFreight(page: Page): Promise<void> {
  const charges = page.getByRole('row', { name: /Freight/ }).getByRole('gridcell');
  await charges.last().click();
  await page.keyboard.type('100');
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

const counter = (address: string) => async (page: Page, user: User) => {
  await user.opens(address);
  await page.getByLabel('Account Name').press('v');
  await find(page, 'aari');
  await scan(page, 'FN-0401', 'EL-1214', 'BA-1501');
  await expect(batches(page)).toBeVisible();
  await page.keyboard.type('2');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('1');
  await page.keyboard.press('Enter');
  await expect(batches(page)).toBeHidden();
  await expect(items(page).getByText(battery)).toHaveCount(2);
  await types(page, fan, 'Disc %', '5');
  await types(page, fan, 'Qty', '4');
  await types(page, bulb, 'Qty', '12');
  await types(page, bulb, 'Free', '1');
  if (address.endsWith('/pos')) await addsFreight(page);
};

const phone = async (page: Page, user: User) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await user.opens('/vouchers/mpos');
  await page.getByRole('button', { name: 'Search' }).last().click();
  await find(page, 'vaari');
  const row = page.getByRole('dialog', { name: 'Product Details' });
  for (const [name, values] of [
    ['wall fan', { Qty: '4', 'Disc %': '5' }],
    ['bulb 12', { Qty: '12', Free: '1' }],
    ['tubular', {}],
  ] as const) {
    await user.click('+ Add Product');
    await find(page, name);
    if (name === 'tubular') {
      await expect(batches(page)).toBeVisible();
      await page.keyboard.type('2');
      await page.keyboard.press('ArrowDown');
      await page.keyboard.type('1');
      await page.keyboard.press('Enter');
      await expect(batches(page)).toBeHidden();
    }
    await user.type(values);
    await row.getByRole('button', { name: 'Proceed' }).click();
  }
  await addsFreight(page);
};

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

test('one basket costs and takes the same at the desk, at the counters and on a phone', async ({ page, user }) => {
  const ask = await asksServer(page);
  for (const VoucherTypeID of Array.from({ length: 36 }, (_, index) => index + 1)) {
    const whose = { SetupMode: 'VoucherSettings', VoucherTypeID };
    const { CompanySettingsCombo } = await ask('LoadCompanySettingComboValues', whose);
    const free = CompanySettingsCombo.find(({ Field }: any) => Field === 'FreeQtyRequired');
    const CompanySettingComboList = [{ ...free, SettingValue: 'Yes', IsChanged: true }];
    await ask('SaveCompanySettingComboValues', { ...whose, CompanySettingComboList });
  }
  await buysBatteries(page, user);
  await limitsDiscount(page, user);
  const lying = async () => {
    const found = await ask('products', { RptDTO: {} });
    return [fan, bulb, battery].map((name) => found.find(({ ProductName }: any) => ProductName === name).Stock);
  };

  const [fans, bulbs, batteries] = await lying();
  const goods = [
    [fan, 7960, 4, 0, 398],
    [bulb, 1176, 12, 1, 0],
    [battery, 40800, 3, 0, 0],
  ];
  const lots = ['1 G-1 2', '2 2026-A 1'];
  // The touch counter has no charges: 100 of freight, and its tax.
  for (const [sells, total] of [
    [desk, 58573],
    [counter('/vouchers/pos'), 58573],
    [counter('/vouchers/touchpos'), 58455],
    [phone, 58573],
  ] as const) {
    await sells(page, user);
    const saved = page.waitForRequest(/SaveVoucher/);
    await user.press('F10');
    const sent = (await saved).postDataJSON();
    expect(soldIn(sent)).toEqual({ goods, lots, total });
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
});

test('who scans the label of a batch at the desk types how many of that one go or come back', async ({
  page,
  user,
}) => {
  await buysBatteries(page, user);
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
