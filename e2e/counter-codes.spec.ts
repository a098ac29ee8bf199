import { buysBatteries } from './basket.ts';
import { checkPage, expect, test } from './journey.ts';
import { batches, items, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('ten codes are scanned faster than the server answers, and none is lost', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  const code = page.getByRole('textbox', { name: 'Product Code' }).first();
  await expect(code).toBeFocused();
  await line.delay('POSSelectProduct', 400);
  await scan(page, 'EL-1214', 'EL-2036', 'EL-1214', 'XX-0000', 'SW-0601', 'EL-1214');
  await user.reads('XX-0000');
  await expect(
    items(page)
      .getByRole('row', { name: /LED Bulb 12 W/ })
      .getByLabel('Qty'),
  ).toHaveValue('3');
  await expect(items(page).getByRole('row', { name: /LED Batten 20 W/ })).toBeVisible();
  await expect(items(page).getByRole('row', { name: /Switch 6 A 1-Way/ })).toBeVisible();
  await expect(code).toBeFocused();
  await checkPage(page, 'counter');

  // A quantity counts although the next article is scanned before the cursor has left it.
  await items(page)
    .getByRole('row', { name: /LED Batten 20 W/ })
    .getByRole('gridcell', { name: '1', exact: true })
    .click();
  await page.keyboard.type('5', { delay: 60 });
  await scan(page, 'EL-0912');
  await expect(items(page).getByRole('row', { name: /LED Bulb 9 W/ })).toBeVisible();
  const five = items(page)
    .getByRole('row', { name: /LED Batten 20 W/ })
    .getByRole('gridcell', { name: '5', exact: true });
  await expect(five).toBeVisible();

  await user.press('F10');
  await expect(items(page).getByRole('row', { name: /LED/ })).toHaveCount(0);
  await expect(code).toBeFocused();
});

test('what is scanned while the cursor stands in a discount or a customer’s number is paid, too', async ({
  page,
  user,
}) => {
  await user.opens('/vouchers/pos');
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    await route.continue();
  });
  await scan(page, 'EL-0912');
  for (const [box, text, code, name] of [
    ['Cash Disc Amt', '5', 'FN-1201', 'Ceiling Fan'],
    ['Mobile No', '9800011981', 'SW-0601', 'Switch 6 A 1-Way'],
  ]) {
    await page.getByLabel(box, { exact: true }).click();
    await page.keyboard.type(text, { delay: 80 });
    await scan(page, code);
    await expect(items(page)).toContainText(name);
  }
  // The number may lead to a question, which an arrow passes by, and no code answers. What is typed afterwards is a code.
  const number = page.getByLabel('Mobile No');
  await number.fill('98000 00000');
  await scan(page, 'TL-0001');
  for (const key of ['ArrowDown', '7', 'Enter']) await page.keyboard.press(key, { delay: 80 });
  await expect(items(page).getByRole('row', { name: /TL-0001/ })).toContainText('175.00');
  await number.fill('98000 00000');
  await number.press('Enter');
  await scan(page, 'EL-1214', 'EL-2036');
  await user.reads('Nobody has the number 98000 00000 yet.', 'Somebody else');
  await expect(page.getByLabel('Product Code').first()).toBeFocused();
  await page.keyboard.type('EL-1512\n', { delay: 80 });
  await expect(items(page)).toContainText(/LED Bulb 12 W.*LED Batten.*Panel/);
  await expect(number).toHaveValue('98000 00000');
  // What was typed as an amount has grown with the articles after it.
  await user.press('F10');
  await user.reads(/The cash discount was typed as 5.00, and is \d{3}\.\d\d now/);
  await user.press('F10');
  await expect(items(page)).not.toContainText('LED Bulb 9 W');
  await page.unrouteAll({ behavior: 'wait' });
  await user.press('PageUp');
  await expect(items(page)).toContainText(/LED Bulb 9 W.*Ceiling Fan.*Switch 6 A 1-Way/);
});

test('a bill that lacks an article is not closed before the cashier knows', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  const answer = await line.hold('POSSelectProduct');
  await scan(page, 'EL-0912', 'XX-0000', 'FN-1201');
  await page.keyboard.press('F10');
  await scan(page, 'EL-1214');
  answer();
  // One box follows the other.
  await expect(page.getByRole('alertdialog')).toContainText('XX-0000');
  await user.click('OK');
  await user.reads('These are not on this bill. Scan them again for the next customer: EL-1214');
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

for (const end of ['\n', ''])
  test(`a wrong code takes none of those with it that are typed after it, ${end ? 'with' : 'without'} Enter before an arrow`, async ({
    page,
    user,
    line,
  }) => {
    await user.opens('/vouchers/pos');
    await expect(page.getByLabel('Product Code')).toBeFocused();
    const answer = await line.hold('POSSelectProduct');
    const type = (text: string) => page.keyboard.type(text, { delay: 60 });
    const typeWithQuantity = async (code: string, quantity: string) => {
      await type(code + end);
      await page.keyboard.press('ArrowDown');
      await type(`${quantity}\n`);
    };
    await type('EL-0912\n');
    // The quantity is for an article that is not there, and so for no other one.
    await typeWithQuantity('XX-0000', '7');
    await typeWithQuantity('FN-1201', '2');
    await type('SW-0601\n');
    answer();
    await expect(page.getByRole('alertdialog')).toContainText(/XX-0000.*\s.*quantity "7"/);
    // Whoever types on has not read it, and does so before the bill is closed.
    await type('EL-1214\n');
    await expect(items(page)).toContainText(/LED Bulb 9 W.*Ceiling Fan.*3,450\.00.*Switch.*LED Bulb 12 W/);
    await user.press('F10');
    await user.reads('XX-0000');
    await user.press('F10');
    await expect(items(page)).not.toContainText('Ceiling Fan');
  });

test('codes that are typed while a bill is refused are named, and not on it', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  await scan(page, 'EL-0912');
  await line.refuse('SaveVoucher', 'The books are closed today.');
  const answer = await line.hold('SaveVoucher');
  await page.keyboard.press('F10');
  const type = (text: string) => page.keyboard.type(text, { delay: 60 });
  await type('EL-1214\nFN-');
  answer();
  await expect(page.getByRole('alertdialog')).toContainText('The books are closed today.');
  await type('1201');
  await page.keyboard.press('ArrowDown');
  await type('2\n');
  await user.reads('The books are closed today.');
  await user.reads('Scan them again for the next customer: EL-1214, FN-1201');
  await expect(items(page).getByRole('row', { name: /LED|Fan/ })).toHaveCount(1);
});

test('an Enter that meets a message ends the code that was typed beneath it', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  const answer = await line.hold('POSSelectProduct');
  await page.keyboard.type('XX-0000\nEL-1214', { delay: 60 });
  // It comes in the very moment of the message, which no test can meet by pressing a key.
  await page.evaluate(() =>
    new MutationObserver((_, observer) => {
      const button = document.querySelector<HTMLElement>('[role=alertdialog] button');
      if (!button) return;
      observer.disconnect();
      button.click();
    }).observe(document.body, { childList: true, subtree: true }),
  );
  answer();
  await expect(items(page)).toContainText('LED Bulb 12 W');
  await user.reads('XX-0000');
});

test('a code that is typed while the last one is billed stays in its box', async ({ page, user, line }) => {
  await user.opens('/vouchers/pos');
  await expect(page.getByLabel('Product Code')).toBeFocused();
  const answer = await line.hold('POSSelectProduct');
  await page.keyboard.type('EL-0912\n', { delay: 60 });
  await page.keyboard.type('FN-1201', { delay: 60 });
  answer();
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
  await user.reads('These are not on this bill. Scan them again for the next customer: EL-1214');
  await expect(items(page)).not.toContainText('LED Bulb 12 W');
  await user.press('F10');
  await expect(items(page)).not.toContainText('LED Bulb 9 W');
});

test('who scans on at the counter without choosing a batch is told what is missing', async ({ page, user }) => {
  await buysBatteries(page, user);
  await user.opens('/vouchers/pos');
  await scan(page, 'BA-1501');
  await expect(batches(page)).toBeVisible();
  await scan(page, 'EL-1214');
  await expect(page.getByRole('alertdialog')).toContainText('BA-1501 is not on the bill.');
  // Nobody has read that: the arrow still leads to the quantity.
  for (const key of ['ArrowDown', '7', 'Enter']) await page.keyboard.press(key, { delay: 80 });
  await expect(items(page).getByRole('row', { name: /LED Bulb 12 W/ })).toContainText('686.00');
  await user.press('F10');
  await user.reads('BA-1501 is not on the bill.');
});

test('the number of a paper is scanned into other details at the counter, and any label is billed', async ({
  page,
  user,
  line,
}) => {
  const details = page.getByRole('dialog', { name: 'Other Details' });
  await user.opens('/vouchers/pos');
  await user.click('Other Details');
  await expect(details.getByLabel('LR No')).toBeFocused();
  await scan(page, 'LR-7781');
  await details.getByLabel('Vehicle No').click();
  await scan(page, '2026-A', 'EL-1214');
  await expect(items(page)).toContainText(/2026-A.*LED Bulb 12 W/);
  await user.click('Other Details');
  await expect(details.getByLabel('LR No')).toHaveValue('LR-7781');
  await expect(details.getByLabel('Vehicle No')).toHaveValue('');
  // Nobody can say what that is.
  await line.cut('GetProductByCode');
  await scan(page, 'FN-1201');
  await expect(items(page)).toContainText('Ceiling Fan');
});
