import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { asksServer, find, findParty, items, payments, scan } from './voucher.ts';

test.use({ person: 'administrator' });

test('a production takes its material out and puts its product in', async ({ page, user }) => {
  await user.opens('/vouchers/production');
  const rows = page.getByRole('grid', { name: 'Products' });
  await find(page, 'distribution');
  await page.keyboard.type('5');
  await page.getByRole('tab', { name: 'Consumption List' }).click();
  await find(page, 'mcb 6');
  await page.keyboard.type('40');
  await user.press('Enter');
  await expect(page.getByLabel('Total Cost value')).toHaveValue('3,840.00');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(rows).toContainText('MCB 6');
});

test('a job card is kept with its status, and billed by an invoice', async ({ page, user }) => {
  await user.opens('/vouchers/jobcard');
  await findParty(page, 'kaveri');
  await page.getByLabel('Current Status').fill('Waiting for parts');
  await user.press('Enter');
  await find(page, 'led bulb 9');
  await page.keyboard.type('3');
  await user.press('Enter');
  await user.type({ Advance: '100' });
  await checkPage(page, 'job-card');
  await user.press('F10');
  const payments = page.getByRole('dialog', { name: 'Payment Details' });
  await payments.getByRole('row', { name: 'Cash' }).getByRole('gridcell').nth(1).click();
  await page.keyboard.type('100', { delay: 40 });
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(page.getByLabel('Current Status')).toHaveValue('Waiting for parts');

  // It had come by card.
  await user.press('F9');
  await user.click('Payment Details');
  for (const [way, paid] of Object.entries({ Cash: '0', Card: '100' })) {
    await payments.getByRole('row', { name: way }).getByRole('gridcell').nth(1).click();
    await page.keyboard.type(paid, { delay: 40 });
  }
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await user.click('Payment Details');
  await expect(payments.getByRole('row', { name: 'Card' })).toContainText('100.00');
  await user.press('Escape');
  await user.click('Make Invoice');
  await expect(page).toHaveURL(/saleInvoice/);
  await expect(items(page)).toContainText('LED Bulb 9');
});

test('what a bill leaves out of a job card is told, and what it leaves of the advance', async ({ page, user }) => {
  await user.opens('/vouchers/jobcard');
  await findParty(page, 'mullai');
  for (const code of ['EL-0912', 'FN-1201']) {
    await scan(page, code);
    await page.keyboard.type('1', { delay: 40 });
    await user.press('Enter');
  }
  await user.type({ Advance: '500' });
  await user.press('F10');
  await payments(page).getByRole('row', { name: 'Cash' }).getByRole('gridcell').nth(1).click();
  await page.keyboard.type('500', { delay: 40 });
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await user.opens('/vouchers/pos');
  await page.getByLabel('Account Name').press('m');
  await find(page, 'ullai');
  await expect(page.getByRole('dialog', { name: 'Pending Details' })).toContainText('Ceiling Fan');
  await page.keyboard.type('1', { delay: 40 });
  await user.press('Enter');
  // Whoever saves at once has not read the first notice when the second one comes.
  await user.press('F10');
  await user.isTold(/^Still open for Mullai[^,]*Fan[^,]* · .* paid in advance stays on the account of Mullai/);

  // Later somebody types the fan in place of taking it from there.
  await page.getByLabel('Account Name').press('m');
  await find(page, 'ullai');
  await expect(page.getByRole('dialog', { name: 'Pending Details' })).toContainText('Ceiling Fan');
  await user.press('Escape');
  await scan(page, 'FN-1201');
  await expect(items(page)).toContainText('Ceiling Fan');
  await user.press('F10');
  await user.isTold(/Still open for Mullai[^,]*: Job Card/);
});

test('a bill of materials brings what a production needs, and what was made gets its labels', async ({
  page,
  user,
  line,
}) => {
  await user.opens('/masters/bom');
  const product = page.getByLabel('Product Name').first();
  await expect(product).toBeFocused();
  await find(page, 'distribution board 12');
  await expect(product).toHaveValue(/12 Way/);
  await user.type({ 'Output Qty': '2' });
  for (const [list, part, quantity] of [
    ['Consumption Details', 'switch 16', '16'],
    ['By Products', 'armoured cable 3', '0.2'],
  ]) {
    const rows = page.getByRole('grid', { name: list });
    await rows.getByRole('gridcell').nth(1).click();
    await find(page, part);
    await expect(rows.getByLabel('Qty Req')).toBeFocused();
    await page.keyboard.type(quantity, { delay: 40 });
    await user.press('Enter');
  }
  await checkPage(page, 'bill-of-materials');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await user.opens('/vouchers/production');
  const rows = page.getByRole('grid', { name: 'Products' });
  const made = rows.getByRole('row', { name: /Distribution Board 12/ });
  // However late the material comes: nobody who types on waits for it, and loses nothing.
  await line.delay('GetProductionParts', 1500);
  await find(page, 'distribution board 12');
  await page.keyboard.type('4');
  await page.getByRole('tab', { name: 'Consumption List' }).click();
  await find(page, 'mcb 6');
  await page.keyboard.type('3');
  await page.keyboard.press('Enter');
  await expect(rows.getByRole('row', { name: /Switch 16/ })).toContainText('32');
  await expect(rows.getByRole('row', { name: /MCB 6/ }).getByLabel('Qty')).toHaveValue('3');
  // Nothing is saved without the material of the last quantity.
  await line.cut('GetProductionParts');
  await made.getByRole('gridcell', { name: '4', exact: true }).click();
  await page.keyboard.type('5');
  await user.press('F10');
  await user.reads('The material of this production is missing.');
  await line.mend('GetProductionParts');
  await line.delay('GetProductionParts', 500);
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp');
  await expect(rows.getByRole('row', { name: /Switch 16/ })).toContainText('40');
  await expect(rows.getByRole('row', { name: /Armoured/ })).toContainText('0.5');
  await user.click('Print Barcode');
  const labels = page.getByRole('grid', { name: 'Labels' });
  await expect(labels.getByRole('row', { name: /Distribution Board 12/ })).toBeVisible();
  await checkPage(page, 'labels');
  await user.press('F11');
  const preview = page.getByRole('dialog', { name: 'Print Preview' });
  await expect(preview.getByText(/^\d+ pages?$/)).toBeVisible();
});

/** The smaller distribution board needs 1.5 m of cable from now on. */
async function needsCable(page: Page): Promise<void> {
  const ask = await asksServer(page);
  const idOf = async (code: string) => (await ask('GetProductByCode', { SearchString: code })).ProductID;
  const Materials = [{ ProductID: await idOf('CB-0440'), Qty: 1.5 }];
  await ask('SaveBillOfMaterials', { BOMDTO: { ProductID: await idOf('DB-0801'), Qty: 1, Materials, ByProducts: [] } });
}

test('material that somebody has typed stays, also in a saved production', async ({ page, user }) => {
  await needsCable(page);
  await user.opens('/vouchers/production');
  const rows = page.getByRole('grid', { name: 'Products' });
  const quantity = async (product: RegExp, before: string, now: string) => {
    await rows.getByRole('row', { name: product }).getByRole('gridcell', { name: before, exact: true }).click();
    await page.keyboard.type(now, { delay: 40 });
    await user.press('Enter');
  };
  await find(page, 'distribution board 8');
  await page.keyboard.type('10');
  await user.press('Enter');
  await quantity(/Armoured/, '15', '17');
  await quantity(/Distribution/, '10', '9');
  await user.isTold('stays at 17, as typed. Needed for this: 13.5.');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.press('PageUp', 'F9');
  await quantity(/Distribution/, '9', '8');
  await user.isTold('stays at 17, as typed. Needed for this: 12.');
  await expect(rows.getByRole('row', { name: /Armoured/ })).toContainText('17');
});

test('material in two rows follows what is made', async ({ page, user }) => {
  await needsCable(page);
  await user.opens('/vouchers/production');
  const rows = page.getByRole('grid', { name: 'Products' });
  const cable = rows.getByRole('row', { name: /Armoured/ });
  await find(page, 'distribution board 8');
  await page.keyboard.type('10');
  await user.press('Enter');
  await cable.getByRole('gridcell', { name: '15', exact: true }).click();
  await page.keyboard.type('11', { delay: 40 });
  await user.press('Enter');
  await page.getByRole('tab', { name: 'Consumption List' }).click();
  await find(page, 'armoured cable 4');
  await page.keyboard.type('4');
  await user.press('Enter');
  // What the first row cannot bear comes off the next one.
  await rows.getByRole('gridcell', { name: '10', exact: true }).click();
  await page.keyboard.type('2', { delay: 40 });
  await user.press('Enter');
  await expect(cable).toHaveCount(1);
  await expect(cable.getByRole('gridcell', { name: '3', exact: true })).toBeVisible();
});
