import { expect, type Locator, type Page } from '@playwright/test';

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

/** The search for one more article on a phone, which shows its keys only once that is there. */
export async function productSearch(page: Page): Promise<Locator> {
  const search = page.getByRole('dialog', { name: 'Product Search' });
  await expect(search.getByRole('combobox')).toBeFocused();
  return search;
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
 * What a scanner does: it types faster than anybody, ends with Enter, and waits for no answer between its keys. For the page no time
 * passes meanwhile, because a busy machine hands on the keys as slowly as a person would type them.
 */
export async function scan(page: Page, ...codes: string[]): Promise<void> {
  for (const code of codes) {
    const goOn = await page.evaluateHandle(stopTime);
    await Promise.all([...code, 'Enter'].flatMap((key) => [page.keyboard.down(key), page.keyboard.up(key)]));
    await goOn.evaluate((act) => act());
    await page.waitForTimeout(200);
  }
}

/** All keys are pressed at the same moment, and what the page puts off begins to wait when the answer is called. */
function stopTime(): () => void {
  const pressed = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!;
  const moment = performance.now() + 1e9;
  Object.defineProperty(Event.prototype, 'timeStamp', { configurable: true, get: () => moment });
  const { setTimeout, clearTimeout } = window;
  const putOff = new Map<unknown, () => unknown>();
  const begun = new Map<unknown, unknown>();
  window.setTimeout = ((act: () => void, time?: number) => {
    const id = setTimeout(() => undefined);
    putOff.set(id, () => setTimeout(act, time));
    return id;
  }) as typeof window.setTimeout;
  window.clearTimeout = (id) => {
    putOff.delete(id);
    clearTimeout((begun.get(id) ?? id) as number);
  };
  return () => {
    Object.defineProperty(Event.prototype, 'timeStamp', pressed);
    window.setTimeout = setTimeout;
    for (const [id, begin] of putOff) begun.set(id, begin());
    putOff.clear();
  };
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
