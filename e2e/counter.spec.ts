import type { Locator } from '@playwright/test';
import { checkPage, expect, signIn, test } from './journey.ts';
import { asksServer, items, payments, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('who pays, pays for what was on the bill before', async ({ page, user }) => {
  const asked: string[] = [];
  page.on('dialog', (box) => {
    asked.push(box.type());
    void box.accept();
  });
  const article = (name: RegExp) => items(page).getByRole('row', { name });
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-0912');
  await expect(article(/LED Bulb 9 W/)).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(payments(page).getByLabel('Balance')).toHaveValue('85.00');
  await scan(page, 'FN-1201');
  await user.press('Escape');
  await user.reads('These are not on this bill. Scan them again for the next customer: FN-1201');
  await expect(article(/Ceiling Fan/)).toHaveCount(0);

  await page.getByRole('button', { name: 'Save' }).click();
  await expect(payments(page).getByLabel('Balance')).toHaveValue('85.00');
  await page.keyboard.type('85', { delay: 40 });
  await scan(page, 'FN-1201');
  await user.press('F10');
  await expect(article(/LED Bulb 9 W/)).toHaveCount(0);
  await expect(article(/Ceiling Fan/)).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Product Code' }).first()).toBeFocused();

  await page.getByLabel('Account Name').press('S');
  await expect(page.getByRole('dialog', { name: 'Account Search' })).toBeVisible();
  await user.press('Escape');
  await expect(page.getByRole('textbox', { name: 'Product Code' }).first()).toBeFocused();
  await user.press('F10');
  await expect(article(/Ceiling Fan/)).toHaveCount(0);

  // A saved bill that is only looked at can be left without a question.
  await user.press('PageUp');
  await expect(article(/Ceiling Fan/)).toBeVisible();
  await user.opens('/dashboards/project');
  expect(asked).toEqual([]);
});

test.describe('a cashier', () => {
  test.use({ person: 'cashier' });

  test('serves a queue without the mouse, and sees what was scanned last', async ({ page, user }) => {
    await user.opens('/vouchers/pos');
    const goods = 'EL-0912 EL-0712 EL-1214 EL-2036 EL-1018 EL-1512 EL-5001 WR-1090 WR-1590 WR-1591 WR-2590 WR-4090';
    await scan(page, ...goods.split(' '), 'SW-0601', 'SW-0602', 'SW-0603', 'SW-1601', 'FN-1201');
    const article = (name: RegExp) => items(page).getByRole('row', { name });
    await expect(article(/Ceiling Fan/)).toBeInViewport();
    await scan(page, 'EL-0712');
    await expect(article(/LED Bulb 7 W/)).toBeInViewport();
    await scan(page, 'FN-1201');
    await user.press('ArrowDown');
    await page.keyboard.type('3', { delay: 40 });
    await user.press('Enter');
    await expect(page.getByLabel('Product Code').first()).toBeFocused();
    await expect(article(/Ceiling Fan/)).toContainText('5,175.00');
    // What was typed by mistake is taken back, and the next code is no quantity.
    await user.press('ArrowDown');
    await page.keyboard.type('9', { delay: 40 });
    await user.press('Escape');
    await expect(page.getByLabel('Product Code').first()).toBeFocused();
    await expect(article(/Ceiling Fan/)).toContainText('5,175.00');
    // Batches ask in a box of their own. What is typed after it is the next code all the same.
    for (const text of ['BA-1501', '2', 'SW-1603']) {
      await page.keyboard.type(text, { delay: 40 });
      await page.keyboard.press('Enter');
      if (text === 'BA-1501') await page.keyboard.press('ArrowDown');
    }
    await expect(article(/Battery/)).toContainText('27,800.00');
    await expect(article(/Socket 16 A/)).toBeVisible();

    await user.press('F6');
    await expect(page.getByLabel('Mobile No')).toBeFocused();
    await user.press('F7');
    await expect(payments(page).getByRole('row', { name: 'Cash' }).getByLabel('Amount')).toBeFocused();
    await user.press('Escape', 'F10');
    await expect(article(/Ceiling Fan/)).toHaveCount(0);
  });

  test('is handed too little, then enough, and gives back what the bill says', async ({ page, user }) => {
    await user.opens('/vouchers/pos');
    await scan(page, 'EL-0912');
    await user.type({ Received: '100' });
    await expect(page.getByLabel('Refund')).toHaveValue('15.00');
    await scan(page, 'EL-0912');
    await expect(page.getByLabel('Refund')).toHaveValue('0.00');
    await user.press('F10');
    // 170 are due. The rest comes by card.
    await expect(payments(page).getByLabel('Balance')).toHaveValue('70.00');
    await payments(page).getByRole('row', { name: 'Card' }).getByRole('button', { name: 'Pay the rest' }).click();
    await user.press('F10');
    await expect(items(page).getByRole('row', { name: /LED Bulb/ })).toHaveCount(0);
    await user.press('PageUp');
    await expect(page.getByLabel('Received')).toHaveValue('170.00');
    await user.press('F2');

    // One article is exchanged for another of the same price.
    await scan(page, 'EL-0912');
    await user.choose({ Type: 'RETURN' });
    await scan(page, 'SW-0603');
    await expect(items(page).getByRole('row', { name: /Socket/ })).toContainText('-72.00');
    await user.press('F10');
    await expect(items(page).getByRole('row', { name: /Socket/ })).toHaveCount(0);
  });

  test('bills a new customer, who pays in three ways and gets change back', async ({ page, user }) => {
    await user.opens('/vouchers/pos');
    await scan(page, '2100000000043', 'FN-1201');
    await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toBeVisible();
    await user.type({ 'Mobile No': '9876543210' });
    await page.getByLabel('Account Name').press('T');
    await page.keyboard.type('henmozhi', { delay: 40 });
    await user.press('Enter');
    await user.reads('Do you want to create new?', 'Save');
    await expect(page.getByLabel('Account Name')).toHaveValue('Thenmozhi');

    await page.getByLabel('Received').press('Enter');
    await expect(page.getByRole('button', { name: 'Save' })).toBeFocused();
    await user.press('Enter');
    await expect(payments(page).getByLabel('Balance')).toHaveValue('2,254.00');
    // Cash, card, UPI.
    for (const amount of ['1000', '1000', '500']) {
      await page.keyboard.type(amount, { delay: 40 });
      await user.press('Enter');
    }
    await expect(payments(page).getByLabel('Refund')).toHaveValue('246.00');
    await checkPage(page, 'counter-payments');
    await user.press('F10');
    await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toHaveCount(0);
    await expect(page.getByLabel('Product Code')).toBeFocused();

    // The till keeps what is due, and the next time the number alone finds her.
    await user.press('PageUp');
    await expect(page.getByLabel('Refund')).toHaveValue('246.00');
    await page.getByRole('button', { name: 'Payment Details' }).click();
    await expect(payments(page).getByRole('row', { name: 'Cash' })).toContainText('754.00');
    await user.press('Escape', 'F2');
    await user.type({ 'Mobile No': '98765 43210' });
    await expect(page.getByLabel('Account Name')).toHaveValue('Thenmozhi');
    await user.type({ 'Mobile No': '98000 11981' });
    await expect(page.getByLabel('Account Name')).toHaveValue('Sri Vaari Power Tools');
    await user.type({ 'Mobile No': '98000 00000' });
    await user.reads('Nobody has the number 98000 00000 yet.', 'Cancel');
    await expect(page.getByLabel('Mobile No')).toHaveValue('98000 11981');
  });

  test('takes goods back, and gives the money back for them', async ({ page, user }) => {
    await user.opens('/vouchers/pos');
    // What a fan was last sold for is what comes back for it.
    await scan(page, 'FN-1201');
    await user.press('F10');
    await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toHaveCount(0);
    await scan(page, 'EL-0912');
    await user.choose({ Type: 'RETURN' });
    await scan(page, 'FN-1201');
    await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toContainText('-1,725.00');
    for (const [pieces, worth] of [
      ['2', '-3,450.00'],
      ['1', '-1,725.00'],
    ]) {
      await user.press('ArrowDown');
      await page.keyboard.type(pieces, { delay: 40 });
      await user.press('Enter');
      await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toContainText(worth);
    }
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(payments(page).getByLabel('Refund')).toHaveValue('1,951.00');
    await page.keyboard.type('1951', { delay: 40 });
    await user.press('F10');
    await user.isTold('Refund: 1,951.00');
    await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toHaveCount(0);
    await expect(page.getByLabel('Type')).toHaveValue('SALES');
  });

  test('may type rates from the next bill on, once that was granted', async ({ page, user, browser, server }) => {
    const storageState = await signIn(browser, server, 'administrator');
    const owner = await browser.newContext({ baseURL: server.address, storageState });
    const ask = await asksServer(await owner.newPage());
    await user.opens('/vouchers/pos');
    const IDFieldValue = await page.evaluate(() => JSON.parse(localStorage.getItem('SessionData')!).User.RoleID);
    const box = page.getByRole('textbox', { name: 'Rate', exact: true });
    const cell = items(page).getByLabel('Rate/Unit');
    for (const [SettingValue, count] of [
      ['Yes', 1],
      ['No', 0],
    ] as const) {
      await ask('SaveRoleSpecialPermissions', {
        IDFieldValue,
        CompanySettingComboList: [{ Field: 'AllowRateChangeWhileBilling', SettingValue }],
      });
      await user.press('F2');
      await scan(page, 'EL-0912');
      await expect(items(page).getByRole('row', { name: /LED Bulb 9 W/ })).toBeVisible();
      await expect(box).toHaveCount(count);
      await expect(cell).toHaveCount(count);
      await user.press('F10');
      await expect(items(page).getByRole('row', { name: /LED Bulb 9 W/ })).toHaveCount(0);
    }
    await owner.close();
  });

  test('changes a paid bill until it is printed', async ({ page, user }) => {
    const bulb = items(page).getByRole('row', { name: /LED Bulb 9 W/ });
    await user.opens('/vouchers/pos');
    await scan(page, 'EL-0912');
    await expect(bulb).toBeVisible();
    await user.press('F10');
    await expect(bulb).toBeHidden();
    await user.press('PageUp');
    await expect(bulb).toBeVisible();
    await user.press('F9');
    await expect(page.getByRole('button', { name: 'Save' })).toBeVisible();
    await user.press('F2');
    await expect(page.getByRole('button', { name: 'Edit' })).toBeVisible();
    await user.press('F11');
    await expect(page.getByRole('dialog', { name: 'Print Options' })).toBeVisible();
    await user.press('F11');
    await expect(page.getByRole('dialog').locator('canvas').first()).toBeVisible();
    await user.press('Escape', 'F9');
    await user.reads('This bill is printed. Goods come back by a return');
  });
});

test('two people serve one customer, and each row says who it was', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  const rowsOf = (name: string) => items(page).getByRole('gridcell', { name });
  await user.choose({ Saleperson: 'Arun Selvam' });
  await scan(page, 'EL-0912', 'FN-1201');
  await expect(rowsOf('Arun Selvam')).toHaveCount(2);
  await rowsOf('Arun Selvam').first().click();
  await page.keyboard.type('Far', { delay: 80 });
  await user.press('Enter');
  await expect(rowsOf('Farida Begum')).toHaveCount(1);
  // One more of the same is for whoever stands above, and so are rows that name nobody when that is corrected.
  await scan(page, 'EL-0912');
  await expect(rowsOf('Arun Selvam')).toHaveCount(2);
  await user.choose({ Saleperson: 'Farida Begum' });
  await expect(rowsOf('Farida Begum')).toHaveCount(3);
  await user.choose({ Saleperson: 'Arun Selvam' });
  await expect(rowsOf('Farida Begum')).toHaveCount(1);
  // Whoever is chosen next sells what comes next, also one more of the same.
  await user.choose({ Saleperson: 'Farida Begum' });
  await scan(page, 'FN-1201');
  await expect(rowsOf('Arun Selvam')).toHaveCount(2);
  await expect(rowsOf('Farida Begum')).toHaveCount(2);
  await user.press('F10');
  await expect(items(page)).not.toContainText('Ceiling Fan');
  await user.press('PageUp');
  await expect(rowsOf('Arun Selvam')).toHaveCount(2);
  await expect(rowsOf('Farida Begum')).toHaveCount(2);
});

test('a counter that stays open follows changed settings', async ({ page, user }) => {
  const ask = await asksServer(page);
  const roundTo = (SettingValue: string) =>
    ask('SaveCompanySettingComboValues', {
      SetupMode: 'GlobalCompanySettings',
      CompanySettingComboList: [{ Field: 'RoundGrandTotalTo', SettingValue, IsChanged: true }],
    });
  const total = page.locator('[name="VVDTO.TDTO.Amount"]');
  await roundTo('100');
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-1214');
  await expect(total).toHaveValue('100.00');
  await roundTo('0');
  await user.press('F10');
  await user.reads('The amount does not match the rows.');
  await expect(total).toHaveValue('116.00');

  await roundTo('100');
  await user.press('F10');
  await scan(page, 'EL-1214');
  await expect(total).toHaveValue('100.00');
  await roundTo('0');
});

test('who goes on does not have to answer whether to print', async ({ page, user, line }) => {
  const ask = await asksServer(page);
  const series = { IDFieldValue: 20_001 };
  const { VTLocTable, VTPrefixSuffixCombo: VTPrefixSuffixList } = await ask('FillVoucherTypeLocations', series);
  const askToPrint = async (PrintConfirmation: boolean) => {
    const { VTLocTable: VTLocDTO } = await ask('FillVoucherTypeLocations', series);
    const asked = { PrintConfirmation, EnablePrintFileSelection: PrintConfirmation };
    return ask('SaveVoucherTypeLocations', { VTLocDTO: { ...VTLocDTO, ...asked }, VTPrefixSuffixList });
  };
  await askToPrint(true);
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  const answer = await line.hold('SaveVoucher');
  // The second customer's goods are counted before the question about the first bill is there.
  await scan(page, 'EL-0912');
  await page.keyboard.press('F10');
  await scan(page, 'FN-1201');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('2', { delay: 60 });
  await page.keyboard.press('Enter');
  answer();
  await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toContainText('3,450.00');

  await page.keyboard.press('F10');
  await expect(page.getByRole('alertdialog')).toContainText('Do you want to print?');
  await page.keyboard.press('F6');
  await page.keyboard.type('9800011981', { delay: 60 });
  await user.press('Enter');
  await expect(page.getByLabel('Account Name')).toHaveValue('Sri Vaari Power Tools');

  // Whoever says yes knows which key prints, and presses it before the formats are there.
  await scan(page, 'EL-0912');
  await page.keyboard.press('F10');
  await expect(page.getByRole('alertdialog')).toContainText('Do you want to print?');
  await line.delay('PrintVoucher', 600);
  for (const key of ['Enter', 'F11']) await page.keyboard.press(key, { delay: 60 });
  await expect(page.getByRole('dialog').locator('canvas').first()).toBeVisible();
  await askToPrint(!!VTLocTable.PrintConfirmation);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

  test('a long bill pushes its figures down, and can be saved at any time', async ({ page, user }) => {
    await user.opens('/vouchers/pos');
    await page.getByLabel('Product Code').tap();
    const codes = ['EL-0912', 'FN-1201', 'EL-1214', 'SW-0601', 'SW-1603', 'FN-1201'];
    for (const code of codes) {
      await page.keyboard.type(code, { delay: 60 });
      await user.press('Enter');
    }
    const topOf = async (found: Locator) => (await found.boundingBox())?.y ?? 0;
    await expect(async () => {
      const last = await topOf(page.getByText('SW-1603'));
      expect(last).toBeGreaterThan(0);
      expect(await topOf(page.getByLabel('Invoice No'))).toBeGreaterThan(last);
    }).toPass();
    await expect(page.getByRole('button', { name: /^Save/ })).toBeInViewport({ ratio: 1 });
  });
});

test('a code without its Enter is on the bill, which is read before it is saved', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-0912');
  await expect(items(page)).toContainText('LED Bulb 9 W');
  await page.keyboard.type('FN-1201', { delay: 80 });
  await user.press('F10');
  await user.reads(/This comes to [\d,.]+ now, not to 85\.00/);
  await expect(items(page)).toContainText('Ceiling Fan');
  await user.press('F10');
  await expect(items(page)).not.toContainText('LED Bulb 9 W');
  await user.press('PageUp');
  await expect(items(page)).toContainText('Ceiling Fan');
});
