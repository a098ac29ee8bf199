import { expect, test } from './journey.ts';
import { search } from './record.ts';
import { find, findParty, items, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

test('the first F10 closes a list of bills, batches or orders, and the next one saves', async ({ page, user }) => {
  await user.opens('/vouchers/receipt');
  const saved: unknown[] = [];
  page.on('request', (request) => {
    if (!request.url().endsWith('SaveVoucher')) return;
    const { TDTO, AMDto } = request.postDataJSON().VVDTO;
    saved.push([AMDto.AccountName, TDTO.Amount, TDTO.Remarks ?? '']);
  });
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    await route.continue();
  });
  const type = async (...parts: string[]) => {
    for (const part of parts)
      for (const key of /^[A-Z]/.test(part) ? [part] : part) await page.keyboard.press(key, { delay: 60 });
  };
  await type('rajes', 'ArrowDown', 'Enter', 'Enter', '500', 'Enter', 'F10', 'F10');
  // Settled to the last rupee, or with the cursor still in the amount: the keys are the same.
  await type('abira', 'ArrowDown', 'Enter', 'Enter', '700', 'Enter', '700', 'F10', 'F10');
  await type('murugan', 'ArrowDown', 'Enter', 'Enter', '900', 'F10', 'F10', 'F10');
  await expect.poll(() => saved).toHaveLength(3);
  await expect(page.getByLabel('Account Name', { exact: true })).toHaveValue('');

  await user.opens('/vouchers/saleInvoice');
  await type('neela', 'ArrowDown', 'Enter', 'Enter', 'tubular', 'ArrowDown', 'Enter', '2', 'F10', 'F10');
  await type('periyar', 'ArrowDown', 'Enter', 'Enter', 'wall fan', 'ArrowDown', 'Enter', '3', 'F10');
  // Whoever knows that an order is still open types at once how much of it comes.
  await type('amaravathi s', 'ArrowDown', 'Enter', '2', 'F10', 'F10');
  await expect.poll(() => saved).toHaveLength(6);
  expect(saved).toEqual([
    ['Sri Rajeswari Wires & Cables', 500, ''],
    ['Sri Abirami Electricals', 700, ''],
    ['Sri Murugan Agencies', 900, ''],
    ['Neelavathi Hardware', 32_804, ''],
    ['Periyar Electric House', expect.any(Number), ''],
    ['Amaravathi Switchgear', expect.any(Number), ''],
  ]);
  await user.reads('Confirm Print ?', 'Cancel');
});

test('a message stays until somebody who types on has looked at it', async ({ page, user }) => {
  await page.clock.install();
  /** For the page so much time passes between two keys, however busy the machine is. */
  const types = async (keys: string[]) => {
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 60_000);
    for (const key of keys) {
      await page.keyboard.press(key);
      await page.clock.runFor(70);
    }
    await page.clock.resume();
  };
  await user.opens('/vouchers/saleInvoice');
  await user.press('F10');
  const message = page.getByRole('alertdialog');
  await expect(message).toContainText('Account is required');
  await types([...'wall fan', 'Enter', 'Enter', 'Enter']);
  await expect(message).toBeVisible();
  await types(['Enter']);
  await expect(message).toBeHidden();

  // A name that was misspelt makes no product of what comes after it.
  await findParty(page, 'periyar');
  await page.keyboard.press('Enter');
  for (const key of [...'wal fan', 'Enter']) await page.keyboard.press(key, { delay: 70 });
  await expect(message).toContainText('Do you want to create new?');
  await types([...'2 batten', 'Enter', 'Enter']);
  await expect(message).toBeVisible();
});

test('a save that was refused leaves the cursor where one goes on', async ({ page, user, line }) => {
  const save = page.getByRole('button', { name: /^Save/ });
  await user.opens('/vouchers/journal');
  await save.focus();
  await user.press('Enter');
  await user.reads('Dr/Cr Amount cannot be zero.');
  await expect(save).toBeFocused();

  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'periyar');
  await save.focus();
  await user.press('Enter');
  await user.reads('Voucher should have atleast one item.');
  await typeRow(page, 'wall fan', '2', '0');
  await expect(items(page)).toContainText('Wall Fan');

  // Somebody clicks about while he waits, and beside the message.
  const discount = page.getByLabel('Cash Disc %');
  await discount.focus();
  await line.refuse('SaveVoucher', 'The year is closed.');
  const answer = await line.hold('SaveVoucher');
  await page.keyboard.press('F10');
  await expect(page.getByRole('progressbar')).toBeVisible();
  await page.mouse.click(20, 400);
  answer();
  const message = page.getByRole('alertdialog');
  await expect(message).toContainText('The year is closed.');
  await page.mouse.click(20, 400);
  await expect(message.getByRole('button', { name: 'OK' })).toBeFocused();
  await user.press('Escape');
  await expect(discount).toBeFocused();

  await user.opens('/vouchers/pos');
  await user.press('F10');
  await user.reads('Voucher should have atleast one item.');
  await expect(page.getByLabel('Product Code').first()).toBeFocused();
});

test('Enter held down for too long presses no button on its way', async ({ page, user }) => {
  let saved = 0;
  page.on('request', (request) => (saved += Number(request.url().endsWith('SaveVoucher'))));
  const hold = async () => {
    for (let n = 0; n < 40; n++) await page.keyboard.down('Enter');
    await page.keyboard.up('Enter');
  };
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'periyar');
  await page.keyboard.press('Enter');
  await typeRow(page, 'wall fan', '2', '0');
  // A key that is held down does nothing while the row is still on its way.
  await user.press('Enter');
  await hold();
  await expect(page.getByRole('button', { name: /^Save/ })).toBeFocused();
  expect(saved).toBe(0);
  // The same key saves, and is still down when the question comes.
  await hold();
  await user.reads('Confirm Print ?', 'Cancel');
  expect(saved).toBe(1);
});

test('whoever presses Edit without a mouse goes on typing', async ({ page, user }) => {
  const edit = page.getByRole('button', { name: 'Edit', exact: true });
  await user.opens('/vouchers/receipt');
  await user.press('PageUp');
  await edit.focus();
  await user.press('Enter');
  await expect(page.getByLabel('Account Name', { exact: true })).toBeFocused();

  await user.opens('/masters/products');
  await search(user);
  await find(page, 'wall fan');
  await edit.focus();
  await user.press('Enter');
  await expect(page.getByLabel('Product Name', { exact: true })).toBeFocused();
});

test('whoever has the cursor in a text types it anew after Edit', async ({ page, user }) => {
  const correct = async (caption: string) => {
    const box = page.getByLabel(caption, { exact: true });
    await expect(box).not.toHaveValue('');
    await box.focus();
    await user.press('F9');
    await page.keyboard.type('X9', { delay: 40 });
    await expect(box).toHaveValue('X9');
    await user.press('F2');
  };
  await user.opens('/vouchers/purchase');
  await user.press('PageUp');
  await correct('Invoice No');

  await user.opens('/masters/products');
  await search(user);
  await find(page, 'wall fan');
  await correct('Print Name');
});

test('Tab passes over a button that cannot be used', async ({ page, user }) => {
  await user.opens('/vouchers/bank_Reconciliation');
  const save = page.getByRole('button', { name: /^Save/ });
  await expect(save).toBeDisabled();
  const print = page.getByRole('button', { name: /^Print/ });
  await print.focus();
  await user.press('Shift+Tab');
  await expect(print).not.toBeFocused();
  await expect(save).not.toBeFocused();
});
