import type { Page } from '@playwright/test';
import { checkPage, expect, test, type User } from './journey.ts';
import { begin, find, search } from './record.ts';
import { asksServer, find as findGoods, findParty, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

/** Begins an invoice of so many bulbs. */
async function billBulbs(page: Page, user: User, quantity: string): Promise<void> {
  await begin(user, '/vouchers/saleInvoice', 'Account Name');
  await findParty(page, 'periyar');
  await items(page).getByRole('gridcell').nth(3).focus();
  await findGoods(page, 'led bulb 9');
  await page.keyboard.type(quantity, { delay: 40 });
  await user.press('Enter');
}

test('a price list is typed with the keyboard alone, and its rows keep what is theirs', async ({ page, user }) => {
  await begin(user, '/masters/pricelist', 'Pricelist Name');
  const type = async (...texts: string[]) => {
    for (const text of texts) {
      // Typed faster, a word would be a code of goods.
      await page.keyboard.type(text, { delay: 40 });
      await page.keyboard.press('Tab');
    }
  };
  await page.keyboard.type('Contractors');
  await page.keyboard.press('Enter');
  await page.keyboard.type('CON');
  for (let n = 0; n < 13; n++) await page.keyboard.press('Enter');
  await type('Lam', '', '', '', 'disc');
  await page.keyboard.type('500');
  await user.press('F10');
  await user.reads('A discount cannot be above 100 %: "Lamps".');
  await page.keyboard.type('5');
  await user.press('Enter');
  await type('wir', '', '', '', 'disc', '12');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await find(user, 'Contractors');
  const prices = page.getByRole('grid', { name: 'Prices' });
  await expect(prices).toContainText(/Lamps.*5\.00.*Wires.*12\.00/);
  await checkPage(page, 'price-list');
  await user.press('F9');
  await prices.getByRole('button', { name: 'Delete Row' }).first().click();
  await expect(prices).not.toContainText('Lamps');
  await user.press('F2');
  await user.reads('What was typed will be lost.', 'Yes');
  await expect(prices).toContainText('Lamps');

  // Whoever says first how much is off, and goes on to the goods, means these.
  await user.press('F2');
  await user.type({ 'Pricelist Name': 'Electricians', 'Alias Name': 'EL' });
  await page.getByRole('combobox', { name: 'Method' }).first().selectOption('DISCOUNT %');
  await page.locator('kit-form').getByLabel('Rate', { exact: true }).fill('8');
  await user.press('Enter');
  await type('Lam');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await find(user, 'Electricians');
  await expect(prices).toContainText(/Lamps.*DISCOUNT %.*8\.00/);
});

test('dealers are invoiced at the prices of their list', async ({ page, user }) => {
  await begin(user, '/masters/pricelist', 'Pricelist Name');
  await user.type({ 'Pricelist Name': 'Dealers', 'Alias Name': 'DLR' });
  await page.getByLabel('Product Wise').check();
  await user.click('Load All Products');
  await expect(page.getByText(/^6\d Products$/)).toBeVisible();
  await page.getByRole('combobox', { name: 'Method' }).first().selectOption('DISCOUNT %');
  await page.locator('kit-form').getByLabel('Rate', { exact: true }).fill('10');
  await user.click('Apply Method & Rates');
  // Whoever looks for some goods gives other terms to these alone.
  await page.getByLabel('Find in Product Name').fill('wall fan');
  await page.locator('kit-form').getByLabel('Rate', { exact: true }).fill('20');
  await user.click('Apply Method & Rates');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  // The next list can be typed into, whatever was looked for in this one.
  await expect(page.getByLabel('Pricelist Name')).toHaveValue('');
  await expect(page.getByRole('grid', { name: 'Prices' })).not.toContainText('No Records Found');

  await user.opens('/masters/customers');
  await search(user);
  await page.keyboard.type('karpagam');
  await user.press('ArrowDown', 'Enter');
  await expect(page.getByLabel('Account Name')).toHaveValue('Sri Karpagam Lights');
  await user.press('F9');
  await page.getByRole('tab', { name: 'Other Details' }).click();
  await user.choose({ 'Price List': 'Dealers' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await begin(user, '/vouchers/saleInvoice', 'Account Name');
  const rate = items(page).getByRole('textbox', { name: 'Rate/Unit' });
  await items(page).getByRole('gridcell').nth(3).focus();
  await page.keyboard.type('led bulb 9', { delay: 40 });
  await user.press('ArrowDown', 'Enter');
  await expect(rate).toHaveValue('72.00');
  await page.keyboard.type('10');
  await user.press('Enter');
  await page.getByLabel('Account Name').press('k');
  await page.keyboard.type('arpagam', { delay: 40 });
  await user.press('ArrowDown', 'Enter');
  await expect(page.getByLabel('Price List')).toHaveValue('Dealers');
  await expect(items(page)).toContainText('648.00');
  await user.choose({ 'Price List': '' });
  await expect(items(page)).toContainText('720.00');
});

test('a list for purchases begins with what is paid, in its currency', async ({ page, user }) => {
  await begin(user, '/masters/currencies', 'Currency Name');
  await user.type({ 'Currency Name': 'Dirham', Symbol: 'AED', 'Default Rate': '24' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await begin(user, '/masters/pricelist', 'Pricelist Name');
  await user.choose({ 'Voucher Type': 'Purchase' });
  const base = page.getByRole('combobox', { name: 'Applicable On' });
  await expect(base).toHaveValue('PURCHASE RATE');
  await user.choose({ Currency: 'Dirham' });
  await page.getByLabel('Product Wise').check();
  await user.click('Load All Products');
  await page.getByLabel('Find in Product Name').fill('led bulb 9 w b22 cool');
  // It is bought at 48 rupees, and sold at 72.
  await expect(page.getByRole('row', { name: /Cool White .* PURCHASE RATE RATE 2\.00 / })).toBeVisible();
});

test('an invoice in dollars is priced in dollars, and comes back as it was typed', async ({ page, user, line }) => {
  await begin(user, '/masters/currencies', 'Currency Name');
  await user.type({ 'Currency Name': 'US Dollar', Symbol: '$', 'Default Rate': '83' });
  await page.getByLabel('Symbol After Amount').check();
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await billBulbs(page, user, '10');
  // Rupees are worth themselves. A rate beside them is meant for another currency, which has to be chosen.
  await expect(page.getByLabel('Forex Rate')).not.toBeEditable();
  // Whoever chooses the currency has left the rate as it was.
  await page.getByLabel('Currency', { exact: true }).focus();
  await user.choose({ Currency: '$' });
  await expect(items(page)).toContainText('8.70');
  // One that is worth as much as a rupee is another currency still.
  await user.type({ 'Forex Rate': '1' });
  await expect(items(page)).toContainText('720.00');
  // While the rows do not know of the new rate, nothing is saved.
  await line.cut('ReCalculateAllDetails');
  await user.type({ 'Forex Rate': '80' });
  await user.reads('Unable to connect to server.');
  await line.mend('ReCalculateAllDetails');
  await user.press('F10');
  await user.reads('This comes to 10.62 now, not to 850.00.');
  await expect(items(page)).toContainText('0.81');
  await expect(page.getByLabel('Forex Total')).toHaveValue('849.60');
  await expect(page.getByLabel('Total Value')).toHaveValue('10.62$');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.reads('Confirm Print ?', 'Cancel');
  await expect(page.getByLabel('Account Name')).toHaveValue('');
  await user.press('PageUp');
  await expect(page.getByLabel('Forex Total')).toHaveValue('849.60');
  await expect(items(page)).toContainText('9.00');
  await checkPage(page, 'invoice-in-dollars');
});

test('an invoice in yen has no cents, in its rows and below them', async ({ page, user }) => {
  await begin(user, '/masters/currencies', 'Currency Name');
  await user.type({ 'Currency Name': 'Yen', Symbol: '¥', 'Decimal Places': '0', 'Default Rate': '0.5' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await billBulbs(page, user, '3');
  await page.getByLabel('Currency', { exact: true }).focus();
  await user.choose({ Currency: '¥' });
  await expect(items(page).getByRole('gridcell', { name: '432', exact: true }).first()).toBeVisible();
  await expect(page.getByLabel('Total Value')).toHaveValue('¥510');
});

test('repair work whose price is still open is named before anybody pays, and priced', async ({ page, user }) => {
  const ask = await asksServer(page);
  const [UnitID, name] = [1, 'Motor Rewinding'];
  const article = {
    ProductName: name,
    PrintName: name,
    AliasName: 'REWIND',
    ProductType: 'GENERAL',
    NoInventory: true,
  };
  await ask('SaveProduct', {
    PMDTO: { ...article, UnitID, GSTClassID: 4, HSNCode: '998717', GroupName: 'Repairs' },
    PDJSON: '[]',
    PUJSON: JSON.stringify([{ UnitID, Unit: 1, Conversion: 1 }]),
    PULJSON: JSON.stringify([{ LocationID: 1 }]),
  });
  await user.opens('/vouchers/pos');
  const work = items(page).getByRole('row', { name: /Motor Rewinding/ });
  await scan(page, 'REWIND');
  await expect(work).toBeVisible();
  await user.press('F10');
  await user.reads('"Motor Rewinding" has no rate.');
  await expect(work.getByLabel('Rate/Unit')).toBeFocused();
  await page.keyboard.type('650', { delay: 40 });
  await user.press('Enter');
  await expect(work).toContainText('650.00');
  await user.press('F10');
  await expect(work).toBeHidden();
});

/** A customer who has 20 % off all lamps by his list, and 5 % cash discount. */
async function wholesaler(page: Page, AccountName: string, MobileNo = ''): Promise<void> {
  const ask = await asksServer(page);
  const { ProductGroupCombo } = await ask('LoadPriceListComboValues', { ProductID: 0, BatchID: 0 });
  const GroupID = ProductGroupCombo.find(({ ProductGroup }: any) => ProductGroup === 'Lamps').ComboID;
  const list = { PricelistName: AccountName, AliasName: AccountName, PricelistVoucherType: 'Sale' };
  const row = { SNo: 1, GroupID, ApplicableOn: 'SALES RATE', Method: 'DISCOUNT %', Rate1: 20 };
  await ask('SavePriceList', { PLMasterDTO: list, ListOfPLDetailsDTO: [row], ListOfDeletedIDs: [] });
  const { PricelistCombo } = await ask('LoadAccountComboValues', { ScreenID: 0 });
  const own = PricelistCombo.find(({ PriceListName }: any) => PriceListName === AccountName);
  await ask('SaveAccountMaster', {
    AMDTO: { AccountName, PrintName: AccountName, GroupID: 22, AccountType: 'GENERAL', PricelistID: own.PricelistID },
    ADDTO: { CDRate: 5 },
    AADTO: { LocationName: 'Office', City: 'Madurai', State: 'Tamil Nadu', Country: 'India', MobileNo },
    SaveAll: true,
  });
}

for (const [address, name] of [
  ['/vouchers/pos', 'Pandian'],
  ['/vouchers/touchpos', 'Pallavan'],
])
  test(`a customer who was chosen by mistake takes his prices along when he goes (${address})`, async ({
    page,
    user,
    line,
  }) => {
    await wholesaler(page, `${name} Lamps`);
    await user.opens(address);
    await scan(page, ...Array<string>(10).fill('EL-0912'));
    const amount = page.locator('[name="VVDTO.TDTO.Amount"]').first();
    await expect(amount).toHaveValue('850.00');
    await page.getByLabel('Account Name').press(name[0]);
    await findGoods(page, name.slice(1));
    await expect(amount).toHaveValue('646.00');
    // As long as nobody can say what others pay, he stays.
    await line.refuse('LoadVoucherAccountComboValues', 'Not now.');
    await page.getByLabel('Account Name').press('Backspace');
    await user.reads('Not now.');
    await expect(page.getByLabel('Account Name')).toHaveValue(`${name} Lamps`);
    await page.getByLabel('Account Name').press('Backspace');
    await expect(amount).toHaveValue('850.00');
    await expect(page.getByLabel('Account Name')).toHaveValue('');
  });
