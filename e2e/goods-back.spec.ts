/*
 * Sells goods, takes them back, and checks that each return is tied to the bill on which they were
 * sold. The sales come first, since the dialog of pending details lists what a party has bought
 * and not yet returned. If several bills offer the article, the dialog asks for one; if just one
 * does, it is taken without asking. Every saved return uses up its bill, so the steps within a
 * test build on each other. Each test has its own buyers, which keeps the counts of lines exact.
 */
import { expect, test } from './journey.ts';
import { asksServer, find, findParty, items, payments, scan, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

test('goods that come back to the counter name their bill, whatever way they come', async ({ page, user }) => {
  const socket = items(page).getByRole('row', { name: /Socket/ });
  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  await user.opens('/vouchers/pos');
  // Two strangers buy the same article, the second one for less.
  for (const discount of ['', '50']) {
    await scan(page, 'SW-0603');
    await expect(socket).toBeVisible();
    // The first sale has no discount, so the box is left alone. Tab leaves the box, so that the
    // discount is taken over before saving.
    if (discount) await page.getByLabel('Cash Disc %').fill(discount);
    if (discount) await user.press('Tab');
    await user.press('F10');
    // The empty table shows that the sale is done. Scanning earlier could add the article to the
    // old bill.
    await expect(socket).toHaveCount(0);
  }

  await user.choose({ Type: 'RETURN' });
  await scan(page, 'SW-0603');
  await expect(lines.getByRole('row', { name: /Counter Sale/ })).toHaveCount(2);
  await user.press('ArrowDown');
  await page.keyboard.type('1', { delay: 40 });
  await user.press('F10');
  // Goods that come back count below zero, here one socket at 72.00.
  await expect(socket).toContainText('-72.00');

  // The other one is found in the table of goods.
  await items(page).getByLabel('Product Name').last().focus();
  await user.press('ArrowDown');
  await find(page, 'modular socket');
  await expect(items(page).getByRole('row', { name: /Socket/ })).toHaveCount(2);
  await page.getByRole('button', { name: 'Save' }).click();
  // One was paid at half its price.
  await expect(payments(page).getByLabel('Refund')).toHaveValue('127.00');
});

test('goods that are typed into a return come from their bill', async ({ page, user }) => {
  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  const socket = items(page).getByRole('row', { name: /Socket/ });
  const begins = async (voucher: string) => {
    await user.opens(`/vouchers/${voucher}`);
    await findParty(page, 'mullai');
  };
  // Two bills for the same article with different discounts, so that it matters which one is
  // chosen.
  for (const discount of ['10', '50']) {
    await begins('saleInvoice');
    await user.enters(items(page));
    await typeRow(page, 'modular socket', '2', discount);
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  }

  // Whoever closes the list and types the article is asked from which bill it comes.
  await begins('sales_return');
  // Waits until the list is filled. An Escape that came before it would close nothing.
  await expect(lines).toContainText('Socket');
  await user.press('Escape');
  await user.enters(items(page));
  await find(page, 'modular socket');
  await expect(lines.getByRole('row', { name: /Socket/ })).toHaveCount(2);
  // Takes both pieces from the line in hand, so that bill has nothing left once the return is
  // saved.
  await page.keyboard.type('2', { delay: 40 });
  await user.press('F10');
  await expect(socket).toContainText('144.00');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  // One bill is left, and nobody is asked.
  await begins('sales_return');
  await expect(lines.getByRole('row', { name: /Socket/ })).toHaveCount(1);
  await user.press('Escape');
  await user.enters(items(page));
  await find(page, 'modular socket');
  // With one bill left the quantity goes straight into the row, without a dialog in between.
  await page.keyboard.type('2', { delay: 80 });
  await user.press('Enter');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await begins('sales_return');
  // The list still opens for the party's other lines or none, but no socket is left to give back.
  await expect(lines).toBeVisible();
  await expect(lines.getByRole('row', { name: /Socket/ })).toHaveCount(0);
  await user.press('Escape');
  await user.enters(items(page));
  await find(page, 'modular socket');
  await expect(page.getByText(/has bought have come back/)).toBeVisible();
  // Another article takes its place.
  await user.press('Shift+Tab');
  await find(page, 'wall fan');
  await expect(page.getByText(/has bought have come back/)).toBeHidden();
});

test('several articles that are picked at once on a phone come back from their own bills', async ({ page, user }) => {
  const ask = await asksServer(page);
  // A party made for this test has no older bills, so the counts below can be exact.
  await ask('CreateAndReturnAccountID', { AMDTO: { AccountName: 'Ilango' } });
  // The first bill has both articles and the second just the fan, so only the fan leaves a choice.
  for (const goods of [['modular socket', 'wall fan'], ['wall fan']]) {
    await user.opens('/vouchers/saleInvoice');
    // The first letter, typed over the name, opens the search, and the rest goes into it.
    await page.getByLabel('Account Name').press('I');
    await find(page, 'lango');
    await user.enters(items(page));
    for (const name of goods) await typeRow(page, name, '3', '0');
    await user.press('F10');
    await user.isTold('Voucher saved successfully');
  }

  // The sales were typed on a wide screen; the size changes before the return is opened, so that
  // it starts as on a phone.
  await page.setViewportSize({ width: 390, height: 844 });
  await user.opens('/vouchers/MSales_return');
  await page.getByRole('button', { name: 'Search' }).click();
  await find(page, 'ilango');
  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  await expect(lines).toBeVisible();
  await user.press('Escape');
  await user.click('++Bulk Products');
  const picker = page.getByRole('dialog', { name: 'Product Details' });
  for (const name of ['Modular Socket', 'Wall Fan']) {
    await picker.getByRole('searchbox', { name: 'Product Name' }).fill(name);
    // The label begins with Qty and the name of the article. Several can match, and the first is
    // taken.
    await picker
      .getByRole('textbox', { name: new RegExp(`^Qty ${name}`) })
      .first()
      .fill('2');
  }
  await picker.getByRole('button', { name: /^Proceed/ }).click();
  // One bill tells of the socket, and two of the fan.
  await expect(lines.getByRole('row', { name: /Wall Fan/ })).toHaveCount(2);
  await expect(lines.getByRole('row', { name: /Socket/ })).toHaveCount(0);
  // Answers for the fan alone. The socket has to find its bill by itself and still appear in the
  // list of items.
  await page.keyboard.type('1', { delay: 40 });
  await user.press('F10');
  await expect(lines).toBeHidden();
  await expect(picker).toBeHidden();
  // A list of patterns wants just as many items, in this order.
  await expect(page.getByRole('list', { name: 'Items' }).getByRole('listitem')).toContainText([/Socket/, /Wall Fan/]);
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
});

test('nobody is paid for goods that he has never paid, and no reminder asks for them', async ({ page, user }) => {
  const lines = page.getByRole('dialog', { name: 'Pending Details' });
  const begins = async (voucher: string) => {
    await user.opens(`/vouchers/${voucher}`);
    await findParty(page, 'periyar');
  };
  await begins('saleInvoice');
  // Kept for the comparison at the end, since the party may owe something from before.
  const balance = await page.getByLabel('A/c Balance').inputValue();
  await page.getByLabel('Bill Type').selectOption('CREDIT');
  await user.enters(items(page));
  await typeRow(page, 'modular socket', '2', '0');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await begins('sales_return');
  await lines
    .getByRole('row', { name: /Socket/ })
    .getByRole('gridcell')
    .nth(9)
    .click();
  // All that was sold on credit comes back, so nothing of this bill is left to pay.
  await page.keyboard.type('2', { delay: 40 });
  await user.press('F10');
  await expect(lines).toBeHidden();
  await page.getByLabel('Bill Type').selectOption('CASH');
  // The return is set to cash, but the bill was never paid, so there is nothing to hand out.
  await expect(page.getByLabel('Money Back')).toHaveValue('0.00');
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await begins('saleInvoice');
  // The sale and its return cancel each other out, and the party owes as much as before.
  await expect(page.getByLabel('A/c Balance')).toHaveValue(balance);
});
