import type { Page } from '@playwright/test';
import { expect, test } from './journey.ts';
import { find, findParty, typeRow } from './voucher.ts';

test.use({ person: 'administrator', viewport: { width: 390, height: 844 }, hasTouch: true });

/** Keyboards on phones write without keys. */
async function collects(page: Page, customer: string, amount: string): Promise<void> {
  await page.getByRole('button', { name: 'Search' }).first().tap();
  const search = page.getByRole('dialog', { name: 'Account Search' });
  await expect(search.getByRole('combobox')).toBeFocused();
  await page.keyboard.insertText(customer);
  await search.getByText(customer).first().tap();
  await expect(page.getByLabel('Account Name', { exact: true })).toHaveValue(customer);
  await page.getByLabel('Amount', { exact: true }).tap();
  await page.keyboard.insertText(amount);
  await page.getByRole('button', { name: 'Save' }).tap();
  await page
    .getByRole('dialog', { name: /^Outstanding/ })
    .getByRole('button', { name: 'Proceed' })
    .tap();
}

test('one person collects from five customers in a row, and each has paid once', async ({ page, user, line }) => {
  test.slow();
  const day = page.getByRole('list', { name: 'Vouchers of the day' }).getByRole('listitem');
  const slowly = async () => {
    await page.route(/\/api\//, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      await route.fallback();
    });
  };
  await user.opens('/vouchers/receipt');
  await slowly();
  await collects(page, 'Sri Rajeswari Wires & Cables', '510');
  await user.isTold('Voucher saved successfully');

  // Nothing arrives. He tries again when the line is back.
  await line.cut('SaveVoucher');
  await collects(page, 'Sri Abirami Electricals', '520');
  await user.reads('Save again: nothing is stored twice.');
  await line.mend('SaveVoucher');
  await page.getByRole('button', { name: 'Save' }).tap();
  await user.isTold('Voucher saved successfully');

  await collects(page, 'Sri Murugan Agencies', '530');
  await user.isTold('Voucher saved successfully');

  // It is stored, and no answer comes. He loads the page anew.
  await line.loseReplies('SaveVoucher');
  await collects(page, 'Sri Vaari Power Tools', '540');
  await user.reads('It may be saved already.');
  page.once('dialog', (dialog) => dialog.accept());
  await page.reload();
  await user.reads(/^Receipt .* was saved: Sri Vaari Power Tools, 540.00/);
  await line.mend('SaveVoucher');

  await collects(page, 'Thendral Lights', '550');
  await user.isTold('Voucher saved successfully');
  await page.unroute(/\/api\//);
  await expect(day).toHaveText([/Thendral.*550/, /Vaari.*540/, /Murugan.*530/, /Abirami.*520/, /Rajeswari.*510/]);
});

test('whoever closes the list of bills has not saved, and the next customer gets no receipt of his', async ({
  page,
  user,
}) => {
  await page.setViewportSize({ width: 1366, height: 768 });
  const name = page.getByLabel('Account Name', { exact: true });
  await user.opens('/vouchers/receipt');
  await find(page, 'thendral');
  await user.press('Enter');
  await page.keyboard.type('700');
  await user.press('F10');
  await expect(page.getByRole('dialog', { name: /^Outstanding/ })).toBeVisible();
  await user.press('Escape');
  await name.focus();
  await find(page, 'periyar');
  await user.reads('700.00 from Thendral Lights: not saved yet.', 'Cancel');
  await expect(name).toHaveValue('Thendral Lights');
});

test('a voucher that was stored without an answer is not taken for lost', async ({ page, user, line }) => {
  await page.setViewportSize({ width: 1366, height: 768 });
  await line.loseReplies('SaveVoucher');
  const party = page.getByLabel('Account Name');
  const writes = async (quantity: string) => {
    await findParty(page, 'periyar');
    await page.keyboard.press('Enter');
    await typeRow(page, 'wall fan', quantity, '0');
    await user.press('F10');
    await user.reads('nothing is stored twice');
  };
  await user.opens('/vouchers/saleInvoice');
  await writes('2');
  await user.press('F2');
  await user.reads(/^Sale \S+ was saved: Periyar Electric House, 4,696.00/);
  await expect(party).toHaveValue('');

  await writes('3');
  await page.getByRole('combobox', { name: 'Remarks' }).fill('By noon');
  await user.press('F2');
  await user.reads(/was saved.*What was changed since will be lost/s, 'Cancel');
  await line.mend('SaveVoucher');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await user.reads('Confirm Print ?', 'Cancel');

  // He has read of it, and does so once.
  await line.loseReplies('SaveVoucher');
  await writes('4');
  await page.getByRole('combobox', { name: 'Remarks' }).fill('By noon');
  await user.press('F2');
  await user.reads(/was saved.*What was changed since will be lost/s, 'Yes');
  await expect(party).toHaveValue('');
  await expect(page.getByRole('alertdialog')).toBeHidden();
});

test('who taps Save again while the bills are on their way means the same', async ({ page, user }) => {
  // On a busy machine a page that is open already asks for one more file before anybody can hold it.
  let held = Promise.resolve();
  await page.route('**/*.js', async (route) => {
    await held;
    await route.continue();
  });
  await user.opens('/vouchers/receipt');
  await page.getByRole('button', { name: 'Search' }).first().tap();
  await page.keyboard.type('neela');
  await page.getByRole('dialog').getByText('Neelavathi Hardware').tap();
  await page.getByLabel('Amount', { exact: true }).fill('810');
  const file = Promise.withResolvers<void>();
  held = file.promise;
  const save = page.getByRole('button', { name: 'Save' });
  await save.tap();
  await page.waitForTimeout(600);
  await save.tap();
  file.resolve();
  await page
    .getByRole('dialog', { name: /^Outstanding/ })
    .getByRole('button', { name: 'Proceed' })
    .tap();
  await user.isTold('Voucher saved successfully');
  await expect(page.getByRole('alertdialog')).toBeHidden();
});

test('a save that still waits ends with the screen, when somebody leaves without saving', async ({
  page,
  user,
  line,
}) => {
  await page.setViewportSize({ width: 1366, height: 768 });
  let saves = 0;
  page.on('request', (request) => void (request.url().endsWith('/SaveVoucher') && saves++));
  await user.opens('/vouchers/saleInvoice');
  await page.getByRole('button', { name: 'Navigation' }).click();
  await page.getByRole('link', { name: 'Home', exact: true }).click();
  await expect(page).toHaveURL(/dashboards/);
  // A new day has the prices calculated anew, and a new quantity has its row.
  const changes: [operation: string, change: () => Promise<void>][] = [
    ['ReCalculateAllDetails', () => page.getByLabel('Date', { exact: true }).fill('24/12/2026')],
    ['CalculateAllValues', () => page.keyboard.press('ArrowUp').then(() => page.keyboard.type('3'))],
  ];
  for (const [operation, change] of changes) {
    await page.goBack();
    await expect(page.getByLabel('Account Name')).toBeFocused();
    await findParty(page, 'periyar');
    await page.keyboard.press('Enter');
    await typeRow(page, 'wall fan', '2', '0');
    const answer = await line.hold(operation);
    await change();
    await page.keyboard.press('F10');
    await expect(page.getByRole('progressbar')).toBeVisible();
    await page.evaluate(() => history.forward());
    await user.reads('Leave without saving?', 'Yes');
    await expect(page).toHaveURL(/dashboards/);
    answer();
    await expect(page.getByRole('progressbar')).toBeHidden();
    await page.waitForTimeout(500);
    await expect(page.getByRole('alertdialog')).toBeHidden();
  }
  expect(saves).toBe(0);
});
