// Types into a form alone: `ng build --configuration bench` makes the page.
import { openBench } from './bench.ts';
import { checkPage, expect, test } from './journey.ts';

/** What the page offers to look at; see src/bench. */
declare const bench: { record: Record<string, unknown> };

test('Enter leads through a form, whatever its editors are', async ({ page }) => {
  await openBench(page, '?page=form');
  const form = page.locator('kit-form').first();
  await form.getByLabel('Cash Dis.', { exact: true }).focus();
  // Enter takes the first text to Rate and the second to Amount, then goes on to the radio
  // buttons.
  for (const text of ['7', '20']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await expect(form.getByRole('radio', { name: 'Receipt' })).toBeFocused();
  // The arrow chooses the neighbour of Receipt, which is Payment.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await page.keyboard.type('2.30 pm');
  await page.keyboard.press('Enter');
  await expect(form.getByLabel('Remarks')).toBeFocused();
  // The time is taken in the way people write it and shown with 24 hours.
  await expect(form.getByLabel('From Time')).toHaveValue('14:30');
  const record = await page.evaluate(() => ({ ...bench.record }));
  expect(record).toMatchObject({ Rate: 7, Amount: 20, Type: 'Payment', FromTime: '14:30' });
  await checkPage(page, 'form');
});

test('a box that asks for a text stays until it is right or given up', async ({ page }) => {
  await openBench(page, '?page=form');
  const box = page.getByRole('alertdialog');
  const editor = box.getByLabel('Enter the code given by the customer');
  await page.getByRole('button', { name: 'Close' }).click();
  // With nothing typed, Enter must not close the box; it complains and keeps the focus in the
  // editor, so typing can go on.
  await page.keyboard.press('Enter');
  await expect(box).toContainText('The code is required!');
  await expect(editor).toBeFocused();
  await page.keyboard.type('4711');
  // The complaint goes with the first text, before Enter asks again.
  await expect(box).not.toContainText('required');
  await page.keyboard.press('Enter');
  await expect(box).toBeHidden();
  expect(await page.evaluate(() => bench.record.Code)).toBe('4711');

  await page.getByRole('button', { name: 'Close' }).click();
  await box.getByRole('button', { name: 'Cancel' }).click();
  await expect(box).toBeHidden();
  // The 4711 from the first round is gone: whoever cancels leaves no old code behind.
  expect(await page.evaluate(() => bench.record.Code)).toBeUndefined();
});
