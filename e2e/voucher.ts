import { expect, type Page } from '@playwright/test';

/** The goods of a voucher. */
export const items = (page: Page) => page.getByRole('grid', { name: 'Items' });
/** The dialog that divides a row over its batches. */
export const batches = (page: Page) => page.getByRole('grid', { name: 'Batches' });
/** Where payments are typed at the counter. */
export const payments = (page: Page) => page.getByRole('dialog', { name: 'Payment Details' });

/** Finds a party or product by typing, as fast as a practised person does. */
export async function find(page: Page, text: string): Promise<void> {
  await page.keyboard.type(text, { delay: 80 });
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
}

/** Finds the party of a new voucher, and waits until it stands there. */
export async function findParty(page: Page, text: string): Promise<void> {
  await page.getByLabel('Account Name').press(text[0]);
  await find(page, text.slice(1));
  await expect(page.getByLabel('Account Details')).not.toHaveValue('');
}

/** Types product, quantity and discount of one row and goes down to the next. */
export async function typeRow(page: Page, product: string, quantity: string, discount: string): Promise<void> {
  await find(page, product);
  await page.keyboard.type(quantity, { delay: 80 });
  for (let n = 0; n < 2; n++) await page.keyboard.press('Enter');
  await page.keyboard.type(discount, { delay: 80 });
  await page.keyboard.press('ArrowDown');
}

/**
 * What a scanner does: it types faster than anybody, ends with Enter, and waits for no answer between its keys. The page's
 * clock stands still meanwhile, because a busy machine hands on the keys as slowly as a person would type them.
 */
export async function scan(page: Page, ...codes: string[]): Promise<void> {
  const pressed = await page.evaluateHandle(() => Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!);
  await page.clock.install();
  for (const code of codes) {
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000);
    await page.evaluate(() => {
      const moment = performance.now() + 1e9;
      Object.defineProperty(Event.prototype, 'timeStamp', { get: () => moment });
    });
    await Promise.all([...code, 'Enter'].flatMap((key) => [page.keyboard.down(key), page.keyboard.up(key)]));
    // What somebody types by hand is told by the time at which he does.
    await pressed.evaluate((time) => Object.defineProperty(Event.prototype, 'timeStamp', time));
    await page.clock.resume();
    await page.waitForTimeout(200);
  }
}

/** Asks the server as the page does, to set up a shop and to look at its shelves. */
export async function asksServer(page: Page): Promise<(operation: string, more: object) => Promise<any>> {
  const asked = page.waitForRequest(/\/api\//);
  await page.goto('/settings/companysetting');
  const request = await asked;
  return async (operation, more) => {
    const address = request.url().replace(/\w+$/, operation);
    const reply = await page.request.post(address, { data: { ...request.postDataJSON(), ...more } });
    const answer = await reply.json();
    expect(answer.Message ?? '').toBe('');
    return answer;
  };
}
