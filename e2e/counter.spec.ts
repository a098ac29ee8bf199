import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { asksServer, find, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('ten codes are scanned faster than the server answers, and none is lost', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  const code = page.getByRole('textbox', { name: 'Product Code' }).first();
  await expect(code).toBeFocused();
  await line.delay('POSSelectProduct', 400);
  await scan(page, 'EL-1214', 'EL-2036', 'EL-1214', 'XX-0000', 'SW-0601', 'EL-1214');
  await user.reads('XX-0000');
  const items = page.getByRole('grid', { name: 'Items' });
  await expect(items.getByRole('row', { name: /LED Bulb 12 W/ }).getByLabel('Qty')).toHaveValue('3');
  await expect(items.getByRole('row', { name: /LED Batten 20 W/ })).toBeVisible();
  await expect(items.getByRole('row', { name: /Switch 6 A 1-Way/ })).toBeVisible();
  await expect(code).toBeFocused();
  await checkPage(page, 'counter');

  // A quantity counts although the next article is scanned before the cursor has left it.
  await items
    .getByRole('row', { name: /LED Batten 20 W/ })
    .getByRole('gridcell')
    .nth(4)
    .click();
  await page.keyboard.type('5', { delay: 60 });
  await scan(page, 'EL-0912');
  await expect(items.getByRole('row', { name: /LED Bulb 9 W/ })).toBeVisible();
  const five = items.getByRole('row', { name: /LED Batten 20 W/ }).getByRole('gridcell', { name: '5', exact: true });
  await expect(five).toBeVisible();

  await user.press('F10');
  await expect(items.getByRole('row', { name: /LED/ })).toHaveCount(0);
  await expect(code).toBeFocused();
});

test('twenty bills are scanned in a row without a look at the screen, and each holds its own goods', async ({
  page,
  user,
}) => {
  test.setTimeout(200_000);
  const goods = [
    ['EL-0912', 'LED Bulb 9 W'],
    ['EL-1214', 'LED Bulb 12 W'],
    ['EL-2036', 'LED Batten 20 W'],
    ['SW-0601', 'Switch 6 A 1-Way'],
    ['FN-1201', 'Ceiling Fan'],
  ];
  const bills = Array.from({ length: 20 }, (_, n) => [goods[n % 5], ...(n % 3 ? [] : [goods[(n + 2) % 5]])]);
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  let saved = 0;
  page.on('response', (response) => (saved += Number(response.url().endsWith('SaveVoucher'))));
  let calls = 0;
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, (++calls * 97) % 801));
    await route.continue();
  });
  for (const bill of bills) {
    await scan(page, ...bill.map(([code]) => code));
    await page.keyboard.press('F10');
  }
  const rows = items(page).locator('kit-entry-row');
  await expect.poll(() => saved, { timeout: 90_000 }).toBe(bills.length);

  await page.unrouteAll({ behavior: 'wait' });
  for (const bill of bills.toReversed()) {
    await user.press('PageUp');
    await expect(rows).toHaveCount(bill.length);
    for (const [index, [, name]] of bill.entries()) await expect(rows.nth(index)).toContainText(name);
  }
});

test('who pays in two ways does not get the next customer’s goods, however slow the line is', async ({
  page,
  user,
}) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  let saved = 0;
  page.on('response', (response) => (saved += Number(response.url().endsWith('SaveVoucher'))));
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    await route.continue();
  });
  const type = (text: string) => page.keyboard.type(text, { delay: 60 });
  await scan(page, 'FN-1201');
  await page.keyboard.press('ArrowDown');
  await type('2');
  // What is due for both is not known yet.
  await page.keyboard.press('F7');
  await type('1000');
  await page.keyboard.press('Enter');
  await type('3071');
  await page.keyboard.press('F10');
  for (const code of ['EL-0912', 'SW-0601']) {
    await scan(page, code);
    await page.keyboard.press('ArrowDown');
    await type('2');
    await page.keyboard.press('F10');
  }
  await expect.poll(() => saved).toBe(3);
  await page.unrouteAll({ behavior: 'wait' });
  for (const bill of [/Switch.*77\.00/, /LED Bulb.*144\.00/, /Ceiling Fan.*3,450\.00/]) {
    await user.press('PageUp');
    await expect(items(page).locator('kit-entry-row')).toHaveCount(1);
    await expect(items(page).locator('kit-entry-row')).toContainText(bill);
  }
});

test('a bill that lacks an article is not closed before the cashier knows', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.route('**/api/POSSelectProduct', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 700));
    await route.continue();
  });
  await scan(page, 'EL-0912', 'XX-0000', 'FN-1201');
  await page.keyboard.press('F10');
  await scan(page, 'EL-1214');
  // One box follows the other.
  await expect(page.getByRole('alertdialog')).toContainText('XX-0000');
  await user.click('OK');
  await user.reads('These are not on this bill. Scan them again for the next one: EL-1214');
  await expect(items(page)).toContainText(/LED Bulb 9 W.*Ceiling Fan/);
  await expect(items(page)).not.toContainText('LED Bulb 12 W');
  await user.press('F10');
  await expect(items(page)).not.toContainText('Ceiling Fan');
});

test('a code that is typed over another one brings its own product and price', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-0712');
  const row = items(page).getByRole('row', { name: /EL-/ });
  const type = async (code: string) => {
    await row.getByRole('gridcell').nth(2).click();
    await page.keyboard.type(code, { delay: 40 });
    await user.press('Enter');
  };
  await type('EL-1512');
  await expect(row).toContainText(/Panel.*248\.00/s);
  await type('EL-9999');
  await user.reads('No product has the code "EL-9999"');
  await expect(row.getByLabel('Product Code')).toHaveValue('EL-1512');
});

test('a wrong code takes none of those with it that are typed after it', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.route('**/api/POSSelectProduct', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 700));
    await route.continue();
  });
  // The quantity is for an article that is not there, and so for no other one.
  for (const text of ['EL-0912', 'XX-0000', 'ArrowDown', '7', 'FN-1201', 'ArrowDown', '2', 'SW-0601']) {
    if (text === 'ArrowDown') await page.keyboard.press(text);
    else await page.keyboard.type(`${text}\n`, { delay: 60 });
  }
  await expect(page.getByRole('alertdialog')).toContainText(/XX-0000.*\s.*"7"/);
  // Whoever types on has not read it, and does so before the bill is closed.
  await page.keyboard.type('EL-1214\n', { delay: 60 });
  await expect(items(page)).toContainText(/LED Bulb 9 W.*Ceiling Fan.*3,450\.00.*Switch.*LED Bulb 12 W/);
  await user.press('F10');
  await user.reads('XX-0000');
  await user.press('F10');
  await expect(items(page)).not.toContainText('Ceiling Fan');
});

test('a code that is typed while the last one is billed stays in its box', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.route('**/api/POSSelectProduct', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue();
  });
  await page.keyboard.type('EL-0912\n', { delay: 60 });
  await page.keyboard.type('FN-1201', { delay: 60 });
  await expect(items(page)).not.toContainText('LED Bulb 9 W');
  await expect(items(page)).toContainText('LED Bulb 9 W');
  await user.press('Enter');
  await expect(items(page)).toContainText('Ceiling Fan');
});

test('who closes a bill under a message does not put the next customer’s goods on it', async ({ page, user }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await scan(page, 'XX-0000', 'EL-0912');
  await expect(page.getByRole('alertdialog')).toContainText('XX-0000');
  await page.keyboard.press('F10');
  await scan(page, 'EL-1214');
  await user.click('OK');
  await user.reads('These are not on this bill. Scan them again for the next one: EL-1214');
  await expect(items(page)).not.toContainText('LED Bulb 12 W');
  await user.press('F10');
  await expect(items(page)).not.toContainText('LED Bulb 9 W');
});

const items = (page: Page) => page.getByRole('grid', { name: 'Items' });
const payments = (page: Page) => page.getByRole('dialog', { name: 'Payment Details' });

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
  await user.reads('These are not on this bill. Scan them again for the next one: FN-1201');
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

test.describe('on a device that has the time of another country', () => {
  test.use({ timezoneId: 'Europe/Lisbon' });

  test('an hour of somebody is booked with a touch, and only once', async ({ page, user, line }) => {
    const book = async () => {
      await page.getByRole('button', { name: 'Fans' }).click();
      await page.getByRole('button', { name: /Wall Fan/ }).click();
      const dialog = page.getByRole('dialog', { name: 'Wall Fan 400 mm' });
      await dialog.getByRole('button', { name: 'Arun Selvam' }).click();
      await dialog.getByRole('button', { name: 'Farida Begum' }).click();
      await dialog.getByRole('button', { name: /Sun/ }).last().click();
      return dialog.getByRole('button', { name: '11:00 - 12:00' });
    };
    await user.opens('/vouchers/touchpos');
    // Whoever is touched last counts, although the first answer comes later.
    await line.delay('GetUserSchedule', 300);
    await (await book()).click();
    const row = items(page).getByRole('row', { name: /Wall Fan/ });
    await expect(row).toContainText(/Farida Begum\s*\d\d-\d\d-\d{4} 11:00/);
    await expect(await book()).toBeDisabled();
    await checkPage(page, 'booking');
    await user.press('Escape');
    await checkPage(page, 'touch-counter');
    await user.press('F10');
    await expect(row).toHaveCount(0);

    await user.opens('/vouchers/appointment');
    await expect(await book()).toBeDisabled();
    await user.press('Escape');
    // Whoever types the service is asked for its time as well.
    await page.getByLabel('Product Name').focus();
    await find(page, 'wall fan');
    const dialog = page.getByRole('dialog', { name: 'Wall Fan 400 mm' });
    await dialog.getByRole('button', { name: 'Farida Begum' }).click();
    await dialog.getByRole('button', { name: /Sun/ }).last().click();
    await dialog.getByRole('button', { name: '12:00 - 13:00' }).click();
    await expect(row).toContainText(/Farida Begum\s*\d\d-\d\d-\d{4} 12:00/);

    // The customer pays something at once. The counter asks for the rest alone, whatever way it is paid.
    await page.getByLabel('Account Name').press('k');
    await find(page, 'arpagam');
    await expect(page.getByLabel('Balance')).not.toHaveValue('');
    await user.type({ Advance: '200' });
    await user.press('F10');
    await expect(payments(page).getByLabel('Balance')).toHaveValue('200.00');
    await page.keyboard.type('200', { delay: 40 });
    await user.press('F10');
    await expect(row).toHaveCount(0);
    await user.press('PageUp');
    await user.click('Make Invoice');
    await expect(row).toContainText('12:00');
    const left = await page.getByLabel('Left To Pay').inputValue();
    await user.press('F7');
    await expect(payments(page).getByLabel('Balance')).toHaveValue(left);
    await payments(page).getByRole('row', { name: /UPI/ }).getByRole('button').click();
    await user.press('F10');
    await expect(row).toHaveCount(0);
  });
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

test('who goes on does not have to answer whether to print', async ({ page, user }) => {
  const ask = await asksServer(page);
  const series = { IDFieldValue: 20_001 };
  const { VTLocTable, VTPrefixSuffixCombo: VTPrefixSuffixList } = await ask('FillVoucherTypeLocations', series);
  const askToPrint = async (PrintConfirmation: boolean) => {
    const { VTLocTable: VTLocDTO } = await ask('FillVoucherTypeLocations', series);
    return ask('SaveVoucherTypeLocations', { VTLocDTO: { ...VTLocDTO, PrintConfirmation }, VTPrefixSuffixList });
  };
  await askToPrint(true);
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  await page.route('**/api/SaveVoucher', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 700));
    await route.continue();
  });
  // The second customer's goods are counted before the question about the first bill is there.
  await scan(page, 'EL-0912');
  await page.keyboard.press('F10');
  await scan(page, 'FN-1201');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('2', { delay: 60 });
  await page.keyboard.press('Enter');
  await expect(items(page).getByRole('row', { name: /Ceiling Fan/ })).toContainText('3,450.00');

  await page.keyboard.press('F10');
  await expect(page.getByRole('alertdialog')).toContainText('Do you want to print?');
  await page.keyboard.press('F6');
  await page.keyboard.type('9800011981', { delay: 60 });
  await user.press('Enter');
  await expect(page.getByLabel('Account Name')).toHaveValue('Sri Vaari Power Tools');
  await askToPrint(!!VTLocTable.PrintConfirmation);
});
