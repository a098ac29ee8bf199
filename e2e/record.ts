import type { Page } from '@playwright/test';
import { expect, type User } from './journey.ts';

/** Waits until the page hears keys again. */
export const ready = (page: Page) => expect(page.getByRole('progressbar')).toBeHidden();

/** Opens a record's screen and waits until its first editor has the cursor. */
export async function begin(user: User, address: string, first: string): Promise<void> {
  await user.opens(address);
  await expect(user.page.getByLabel(first, { exact: true })).toBeFocused();
}

export async function search(user: User): Promise<void> {
  await user.press('F8');
  await expect(user.page.getByRole('dialog')).toBeVisible();
  await ready(user.page);
}

/** Finds a record in the search, with the keyboard alone. */
export async function find(user: User, text: string): Promise<void> {
  await ready(user.page);
  await user.press('F8');
  await user.page.keyboard.type(text);
  await user.press('Enter');
  await expect(user.page.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
}

/** Types one line after the other, Enter between them; an empty line leaves its editor as it is. */
export async function typeLines(page: Page, ...lines: string[]): Promise<void> {
  for (const line of lines) {
    // Typed faster, a line would be a code for a voucher beneath.
    await page.keyboard.type(line, { delay: 40 });
    await page.keyboard.press('Enter');
  }
}

/** What the page sends to an operation from now on. */
export const bodies = (page: Page, operation: string): any[] => {
  const sent: any[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`/api/${operation}`)) sent.push(request.postDataJSON());
  });
  return sent;
};
