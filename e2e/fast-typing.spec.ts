/*
 * Types vouchers faster than the server, the page's files or its timers can follow, and checks
 * that keys are neither lost nor sent to the wrong box. The answers are held up in different ways:
 * a route slows down all calls to the API, line.delay slows down one named call, and line.hold
 * keeps an answer back until the function it returns is called. Such a brake has to be in place
 * before the key that causes the request. Results are read from the totals on the screen, often
 * after saving and fetching the voucher again with PageUp.
 */
import { checkPage, expect, test } from './journey.ts';
import { find, findParty, items, typeRow } from './voucher.ts';

test.use({ person: 'administrator' });

/**
 * The words are what is typed into the product search, so they have to lead to one article at
 * once. The totals below depend on these quantities and discounts.
 */
const rows: [product: string, quantity: string, discount: string][] = [
  ['bulb 9', '120', '5'],
  ['batten 20', '40', '5'],
  ['1.5 sq mm 90 m r', '12', '8'],
  ['2.5 sq mm 90', '8', '8'],
  ['switch 6 a 1', '200', '10'],
  ['socket 16', '60', '10'],
  ['mcb 32', '24', '6'],
  ['1200 mm iv', '10', '4'],
];

test('an invoice of eight rows is typed with the keyboard alone, however slow the server is', async ({
  page,
  user,
}) => {
  // Gives the test three times the usual time, which it needs with 400 ms on top of every call.
  test.slow();
  // Set before the screen is opened, so its first calls are slow as well. Each request waits on
  // its own, and several can be under way together.
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    await route.continue();
  });
  await user.opens('/vouchers/saleInvoice');
  await expect(page.getByLabel('Account Name')).toBeFocused();
  // Whoever knows the way waits for nothing: party, then rows. No other journey orders for this party.
  await find(page, 'rajes');
  await page.keyboard.press('Enter');
  for (const row of rows) await typeRow(page, ...row);
  await expect(page.getByLabel('Account Details')).toHaveValue(/81 Town Hall Road/);
  await expect(page.getByLabel('Total Taxes')).toHaveValue('15,247.12');
  // The taxable 84,706.24 and 18 % of it, 15,247.12, make 99,953.36, which is rounded to whole
  // units.
  await expect(page.getByLabel('Voucher Amount')).toHaveValue('99,953.00');
  await checkPage(page, 'sale-invoice');

  const saves: unknown[] = [];
  // Has to listen before F10 is pressed, or the first request would be missed.
  page.on('request', (request) => request.url().endsWith('SaveVoucher') && saves.push(request));
  // The second F10 comes while the first save is still under way and must not write the invoice
  // twice.
  await user.press('F10', 'F10');
  await user.isTold('Voucher saved successfully');
  await expect(page.getByLabel('Account Name')).toHaveValue('');
  expect(saves).toHaveLength(1);
  await user.reads('Confirm Print ?', 'Cancel');
  await user.press('PageUp');
  await expect(page.getByLabel('Taxable Amt')).toHaveValue('84,706.24');
});

test('whoever types and saves faster than the party is loaded loses nothing', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleInvoice');
  await expect(page.getByLabel('Account Name')).toBeFocused();
  // Only the details of the party are slow, and only from here on. The product, the quantity and
  // F10 all come within these three seconds, so saving has to wait for the party.
  await line.delay('LoadVoucherAccountComboValues', 3000);
  await find(page, 'rajes');
  await page.keyboard.press('Enter');
  await find(page, 'wall fan');
  await page.keyboard.type('2');
  await page.keyboard.press('F10');
  await user.isTold('Voucher saved successfully');
  // Whoever looks at the bill again has answered the question.
  await expect(page.getByRole('alertdialog')).toContainText('Confirm Print ?');
  await user.press('PageUp');
  await expect(page.getByLabel('Voucher Amount')).toHaveValue('4,696.00');
});

/**
 * The keys in first make the voucher and those in next correct it. Place is the label under which
 * the result is read, before and after the correction.
 */
const corrections: [screen: string, first: string[], next: string[], place: string, before: string, after: string][] = [
  ['payment', ['Enter', '2000'], ['Enter', '3002'], 'Amount', '2,000.00', '3,002.00'],
  [
    'journal',
    ['320', 'Enter', 'Enter', 'cash', 'ArrowDown', 'Enter', '320'],
    ['Enter', '75', ...Array<string>(4).fill('Enter'), '75'],
    'Entries',
    '320.00',
    '75.00',
  ],
];

for (const [screen, first, next, place, before, after] of corrections)
  test(`whoever corrects a ${screen} without waiting finds it as he typed it`, async ({ page, user }) => {
    const types = async (keys: string[]) => {
      // A capital at the start marks the name of a key, such as Enter or F10; all else is typed as
      // text. Search words therefore have to begin with a small letter.
      for (const key of keys)
        await (/^[A-Z]/.test(key) ? page.keyboard.press(key) : page.keyboard.type(key, { delay: 40 }));
    };
    const shown = page.getByLabel(place, { exact: true });
    const reads = async (amount: string) =>
      place === 'Amount' ? expect(shown).toHaveValue(amount) : expect(shown).toContainText(amount);
    await user.opens(`/vouchers/${screen}`);
    await find(page, 'rent');
    await types([...first, 'F10']);
    await user.isTold('Voucher saved successfully');
    await user.press('PageUp');
    await reads(before);
    await user.press('F2');

    // The brake comes after the first voucher has been saved and read, so it slows down the
    // correction alone.
    await page.route(/\/api\//, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, 250));
      await route.continue();
    });
    // Nothing is looked at in between: the figures are typed while the voucher is still being
    // fetched and opened for editing, and have to wait for their boxes.
    await types(['PageUp', 'F9', ...next, 'F10', 'F10']);
    await user.isTold('Voucher saved successfully');
    await user.press('PageUp');
    await reads(after);
  });

test('a key that is pressed at the moment when the screen is ready follows those before it', async ({
  page,
  user,
  line,
}) => {
  await user.opens('/vouchers/payment');
  await user.press('PageUp');
  // Must be held before F9 asks for it, so that the next keys surely arrive before the voucher can
  // be edited.
  const answer = await line.hold('EditVoucher');
  await page.keyboard.press('F9');
  // The page is at work: what it has put off comes late.
  const goOn = await page.evaluateHandle(() => {
    const { setTimeout } = window;
    const late: Parameters<typeof setTimeout>[] = [];
    // Timers are collected instead of started. The number that push returns serves as the id of
    // the timer.
    window.setTimeout = ((...act: Parameters<typeof setTimeout>) => late.push(act)) as typeof setTimeout;
    return () => {
      // The real function goes back first, or the calls would be collected anew. Their delays
      // count from this moment.
      window.setTimeout = setTimeout;
      for (const act of late) setTimeout(...act);
    };
  });
  // These wait for the answer: Enter should lead to Amount and 4 be typed there.
  for (const key of ['Enter', '4']) await page.keyboard.press(key);
  answer();
  await expect(page.getByRole('button', { name: /^Save/ })).toBeVisible();
  // It was pressed over the name of the party, and would take that out.
  await page.keyboard.press('Backspace');
  await goOn.evaluate((act) => act());
  await page.keyboard.press('5');
  // In the right order Backspace takes out the 4, and 5 is left. Had it overtook the others, it
  // would have emptied the party and left 45.
  await expect(page.getByLabel('Amount', { exact: true })).toHaveValue('5');
  await expect(page.getByRole('textbox', { name: 'Account Name', exact: true })).not.toHaveValue('');
});

test('no answer takes away what is being typed', async ({ page, user, line }) => {
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  await items(page).getByRole('gridcell').nth(3).focus();
  await line.delay('FillVoucherProductDetails', 2500);
  await find(page, 'wall fan');
  await page.keyboard.type('2');
  const freight = page.getByRole('grid', { name: 'Expenses' }).getByRole('row', { name: /Freight/ });
  await freight.getByRole('gridcell').last().click();
  await page.keyboard.type('12');
  // Shows that the answer has come between the 2 and the 0, with the freight half typed. A cell
  // drawn anew would have kept just the 0.
  await expect(page.getByLabel('Sub Total')).not.toHaveValue('0.00');
  await page.keyboard.type('0');
  await user.press('Enter');
  await expect(freight.getByRole('gridcell').last()).toHaveText('120.00');
  // Goods for 3,980.00 and freight of 120.00 make 4,100.00, and with 18 % tax 4,838.00.
  await expect(page.getByLabel('Voucher Amount')).toHaveValue('4,838.00');

  await line.delay('FillVoucherProductDetails', 2500);
  await items(page).getByRole('row').nth(2).getByRole('gridcell').nth(3).click();
  await find(page, 'batten 20');
  await page.keyboard.type('1');
  const discount = page.getByLabel('Cash Disc %');
  await discount.click();
  await page.keyboard.type('1');
  // The same for a box outside the tables: the second article arrives between the 1 and the 0.
  await expect(page.getByLabel('Sub Total')).not.toHaveValue('3,980.00');
  await page.keyboard.type('0');
  await expect(discount).toHaveValue('10');
});

test('keyboards that send no keys write into the box for which somebody types', async ({ page, user, line }) => {
  // On a busy machine a page that is open already asks for one more file before anybody can hold it.
  let held = Promise.resolve();
  await page.route('**/*.js', async (route) => {
    // Looks at the variable anew for each file, so whatever promise is in it at that time decides.
    // At first it is settled, and files pass at once.
    await held;
    await route.continue();
  });
  await user.opens('/vouchers/saleInvoice');
  await findParty(page, 'murugan');
  await page.keyboard.press('Enter');
  const search = page.getByRole('combobox', { name: 'Product Search' });
  const cells = items(page).getByRole('row').nth(1).getByRole('gridcell');

  // Somebody taps elsewhere while the search is on its way.
  const file = Promise.withResolvers<void>();
  held = file.promise;
  // insertText sends an input event but no key events, as many keyboards on a screen do. Whatever
  // only listens for keys would miss it.
  await page.keyboard.insertText('FN-');
  await cells.nth(4).click();
  // The tap has moved the focus to another cell, yet these digits belong to the search that was
  // begun.
  await page.keyboard.insertText('04');
  file.resolve();
  await expect(search).toHaveValue('FN-04');

  // He goes on with the quantity before the code is found. It may be a word that is still being composed.
  const answer = await line.hold('products');
  await page.keyboard.insertText('01');
  await page.keyboard.press('Enter');
  await page.keyboard.insertText('1');
  // Playwright has no call of its own for a composed word, so this speaks to Chromium directly.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Input.imeSetComposition', { text: '2', selectionStart: 1, selectionEnd: 1 });
  // Ends the composition with the same text. The 2 must count once, so that it makes 12 with the 1
  // before it, not 122.
  await browser.send('Input.insertText', { text: '2' });
  answer();
  await expect(search).toBeHidden();
  await user.press('Enter');
  await expect(cells.nth(4).getByRole('textbox')).toHaveValue('12');
});
