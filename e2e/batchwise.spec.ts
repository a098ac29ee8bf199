import { checkPage, expect, test, type User } from './journey.ts';
import { asksServer, batches, find, findParty, items, productSearch, scan } from './voucher.ts';

test.use({ person: 'administrator' });

/** Begins a voucher with goods that are asked for by their batches. */
async function begin(user: User, voucher: string, party: string, goods: string): Promise<void> {
  const { page } = user;
  await user.opens(`/vouchers/${voucher}`);
  await findParty(page, party);
  await items(page).getByRole('gridcell').nth(3).click();
  await find(page, goods);
  await expect(batches(page)).toBeVisible();
}

test('goods in batches expire with a month, in strips and single ones', async ({ page, user }) => {
  const ask = await asksServer(page);
  const rates = { SalesRate: 12, MRP: 14 };
  const [tablet, strip] = [1, 4];
  const PMDTO = {
    ProductName: 'Tablet 500',
    AliasName: 'TAB-500',
    ProductType: 'GENERAL',
    UnitID: tablet,
    GSTClassID: 4,
  };
  await ask('SaveProduct', {
    PMDTO: {
      ...PMDTO,
      PrintName: 'Tablet 500',
      HSNCode: '30049099',
      GroupName: 'Medicines',
      MaintainBatchwise: true,
      HasExpiryDate: true,
    },
    PDJSON: '[]',
    PUJSON: JSON.stringify([
      { UnitID: tablet, Unit: 1, Conversion: 1, ...rates },
      { UnitID: strip, Unit: 10 },
    ]),
    PULJSON: JSON.stringify([{ LocationID: 1, ...rates }]),
  });
  const chooses = async (name: string, typed: string) => {
    await page.getByPlaceholder('Search Here').fill(name);
    await page.getByRole('gridcell', { name, exact: true }).click();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.type(typed);
    await page.keyboard.press('Tab');
  };
  await user.opens('/settings/companysetting');
  await chooses('Maintain Batchwise For All Products', 'Y');
  await user.press('F10');
  await user.reads(/Goods lie here without batches/);
  await user.opens('/settings/companysetting');
  await chooses('Enable Multiple Unit', 'Y');
  await chooses('Mfg. And Expiry Date Format', 'MM');
  await chooses('Cost 1 Caption', 'Freight');
  await user.press('F10');
  await user.isTold('Settings saved successfully.');

  await begin(user, 'purchase', 'malabar', 'tablet');
  await page.keyboard.type('B-27', { delay: 80 });
  await page.keyboard.press('Enter');
  await page.keyboard.type('1127', { delay: 80 });
  await page.keyboard.press('Enter');
  await page.keyboard.type('5', { delay: 80 });
  await batches(page).getByLabel('P.Rate').fill('100');
  await batches(page).getByLabel('Freight').fill('10');
  await user.press('Tab');
  await expect(batches(page).getByLabel('Cost Rate')).toHaveValue('110.00');
  await expect(batches(page).getByLabel('Expiry')).toHaveValue('11/2027');
  await checkPage(page, 'batchwise-purchase');
  await user.press('F10');
  await expect(batches(page)).toBeHidden();
  // These were strips, and cost as much.
  await items(page).getByLabel('Unit/per').first().fill('PACK');
  await page.keyboard.press('Enter');
  await page.getByLabel('Invoice No', { exact: true }).last().fill('M-9');
  await page.getByLabel('Invoice Amt').fill('590');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await begin(user, 'saleInvoice', 'kanc', 'tablet');
  await expect(batches(page).getByRole('row', { name: /B-27/ })).toContainText('50');
  await checkPage(page, 'batchwise-sale');
  await page.keyboard.type('3', { delay: 80 });
  await user.press('Enter');
  await expect(batches(page)).toBeHidden();
  await expect(items(page).getByRole('row', { name: /Tablet 500/ })).toContainText('36.00');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  // The counter asks only where there is something to choose.
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.keyboard.type('TAB-500', { delay: 60 });
  await user.press('Enter');
  const billed = items(page).getByRole('row', { name: /Tablet 500/ });
  await expect(billed).toBeVisible();
  await user.press('F10');
  await expect(billed).toBeHidden();

  // More of a batch that is known: its date comes along, and what follows the name is the quantity.
  await begin(user, 'purchase', 'malabar', 'tablet');
  await page.keyboard.type('B-27', { delay: 80 });
  for (const key of ['Enter', '8']) await page.keyboard.press(key);
  await expect(batches(page).getByLabel('Qty')).toHaveValue('8');
  await expect(batches(page).getByLabel('Expiry').first()).toHaveValue('11/2027');
  await user.press('Escape');

  // On phones, whoever types on the quantity of such goods counts them.
  await page.setViewportSize({ width: 390, height: 844 });
  await user.opens('/vouchers/MSaleInvoice');
  await page.getByRole('button', { name: 'Search' }).click();
  await find(page, 'kanc');
  await user.click('+ Add Product');
  await productSearch(page);
  await find(page, 'tablet');
  for (const quantity of ['3', '4']) {
    if (quantity === '3') await expect(batches(page)).toBeVisible();
    await page.keyboard.type(quantity);
    await expect(batches(page).getByLabel('Qty')).toHaveValue(quantity);
    await user.press('Enter');
    await expect(batches(page)).toBeHidden();
  }
  await expect(page.getByLabel('Amount', { exact: true }).last()).toHaveValue('48.00');
});

test('telephones are bought, sold and counted by scanning their numbers', async ({ page, user }) => {
  const ask = await asksServer(page);
  const [UnitID, rates] = [1, { SalesRate: 18000, PurchaseRate: 15000 }];
  await ask('SaveProduct', {
    PMDTO: {
      ...{ ProductName: 'Telephone', PrintName: 'Telephone', AliasName: 'TEL-1', ProductType: 'IMEI TRACKING' },
      ...{ UnitID, GSTClassID: 4, HSNCode: '85171300', GroupName: 'Telephones' },
    },
    PDJSON: '[]',
    PUJSON: JSON.stringify([{ UnitID, Unit: 1, Conversion: 1, ...rates }]),
    PULJSON: JSON.stringify([{ LocationID: 1, ...rates }]),
  });
  const [one, other] = ['356938035643809', '490154203237518'];

  await begin(user, 'purchase', 'malabar', 'telephone');
  await scan(page, one, other);
  await expect(batches(page).getByRole('row', { name: new RegExp(other) })).toContainText('1');
  await user.press('Enter');
  await expect(batches(page)).toBeHidden();
  await expect(items(page).getByRole('row', { name: /Telephone/ })).toContainText('30,000.00');
  await page.getByLabel('Invoice No', { exact: true }).last().fill('T-1');
  await page.getByLabel('Invoice Amt').fill('35400');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  // One scan says which telephone leaves, and that it is one.
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'kanc');
  await items(page).getByRole('gridcell').nth(2).click();
  await scan(page, one);
  await expect(items(page).getByRole('row', { name: new RegExp(one) })).toContainText('18,000.00');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  // It is gone now, and nobody sells the next one in its place.
  await user.opens('/vouchers/saleInvoice');
  await items(page).getByRole('gridcell').nth(2).click();
  await scan(page, one);
  await user.reads(`None of "${one}" can leave here.`);
  await expect(batches(page).getByRole('row', { name: new RegExp(other) })).toBeVisible();

  await user.opens('/vouchers/physical_stock');
  await scan(page, other);
  await expect(page.getByRole('row', { name: new RegExp(other) }).getByLabel('Counted Qty')).toHaveValue('1');
});

test('the label of a batch sends that one back, and for a name somebody is asked', async ({ page, user }) => {
  const ask = await asksServer(page);
  const article = {
    ProductName: 'Balm',
    PrintName: 'Balm',
    AliasName: 'BALM',
    ProductType: 'MANUAL TRACKING',
    UnitID: 1,
  };
  await ask('SaveProduct', {
    PMDTO: { ...article, GSTClassID: 4, HSNCode: '30049099', GroupName: 'Medicines' },
    PDJSON: '[]',
    PUJSON: JSON.stringify([{ UnitID: 1, Unit: 1, Conversion: 1, PurchaseRate: 100 }]),
    PULJSON: JSON.stringify([{ LocationID: 1, PurchaseRate: 100 }]),
  });
  for (const [voucher, batch] of [
    ['stock_inward', 'OLD-7'],
    ['purchase', 'NEW-7'],
  ]) {
    await begin(user, voucher, 'malabar', 'balm');
    await page.keyboard.type(batch, { delay: 80 });
    await page.keyboard.press('Enter');
    await page.keyboard.type('5', { delay: 80 });
    await user.press('F10');
    await expect(batches(page)).toBeHidden();
    await user.type({ 'Invoice No': batch, ...(voucher === 'purchase' && { 'Invoice Amt': '590' }) });
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  }

  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  const balm = items(page).getByRole('row', { name: /Balm/ });
  const begins = async () => {
    await user.opens('/vouchers/purchase_return');
    await findParty(page, 'malabar');
    await expect(lines).toBeVisible();
    await user.press('Escape');
    await user.enters(items(page));
  };
  await begins();
  await scan(page, 'OLD-7');
  await expect(batches(page).getByRole('row', { name: /OLD-7/ }).getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('2', { delay: 80 });
  await user.press('Enter');
  await expect(balm).toContainText('OLD-7');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await begins();
  await find(page, 'balm');
  await expect(lines.getByRole('row', { name: /Purchase.*NEW-7/ })).toBeVisible();
  await expect(lines.getByRole('row', { name: /no bill.*OLD-7/ })).toContainText('3');
  await user.press('ArrowDown');
  await page.keyboard.type('3', { delay: 80 });
  await user.press('F10');
  await expect(balm).toContainText('OLD-7');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
});
