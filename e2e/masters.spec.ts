import type { Page } from '@playwright/test';
import { checkPage, expect, test, type User } from './journey.ts';

/** Waits until the page hears keys again. */
const ready = (page: Page) => expect(page.getByRole('progressbar')).toBeHidden();

async function search(user: User): Promise<void> {
  await user.press('F8');
  await expect(user.page.getByRole('dialog')).toBeVisible();
  await ready(user.page);
}

/** Finds a record in the search, with the keyboard alone. */
async function find(user: User, text: string): Promise<void> {
  await search(user);
  await user.page.keyboard.type(text, { delay: 20 });
  await user.press('Enter');
  await expect(user.page.getByRole('dialog')).toBeHidden();
  await ready(user.page);
}

const bodies = (page: Page, operation: string): any[] => {
  const sent: any[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`/api/${operation}`)) sent.push(request.postDataJSON());
  });
  return sent;
};

test.describe('lookup lists', () => {
  test.use({ person: 'administrator' });

  test('an entry is typed and saved without leaving its box, and never twice', async ({ page, user, line }) => {
    const sent = bodies(page, 'SaveCombo');
    await user.opens('/masters/street');
    await page.keyboard.type('MG Road');
    await line.delay('SaveCombo', 300);
    await user.press('F10', 'F10');
    await user.isTold('Record Saved Successfully');
    expect(sent).toMatchObject([{ ComboType: 'Street', ComboDTO: { ComboName: 'MG Road', PrintName: 'MG Road' } }]);
    await expect(page.getByLabel('Street')).toHaveValue('');
    await expect(page.getByLabel('Street')).toBeFocused();

    await page.keyboard.type('mg road');
    await user.press('F10');
    await user.reads('"mg road" exists already.');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await line.lose('SaveCombo');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await user.press('F2', 'F10');
    await user.reads('Name is required.');
  });

  test('a record is shown, edited, and brought back as it was', async ({ page, user, line }) => {
    await user.opens('/masters/city');
    await find(user, 'Madurai');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await expect(page.getByLabel('City')).toHaveAttribute('readonly');
    await checkPage(page, 'lookup-list');

    await user.press('F9');
    await user.type({ 'Print Name': 'Madurai City' });
    await user.press('F2');
    await expect(page.getByLabel('Print Name')).toHaveValue('Madurai');

    // Another city that the server does not show leaves this one in place, id and all.
    await line.refuse('FillComboMaster', 'Locked');
    await find(user, 'Theni');
    await user.reads('Locked');
    const saved = page.waitForRequest('**/api/SaveCombo');
    await user.press('F9', 'F10');
    expect((await saved).postDataJSON().ComboDTO).toMatchObject({ ComboName: 'Madurai', PrintName: 'Madurai' });
    await user.isTold('Record Saved Successfully');

    await find(user, 'Madurai');
    await user.click('Delete');
    await user.reads('"Madurai" is in use and cannot be deleted.');
    await search(user);
    await user.press('Escape');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await user.press('F2');
    await expect(page.getByLabel('City')).toHaveValue('');
  });

  test('what other masters call by its name is found under the new one', async ({ user }) => {
    await user.opens('/masters/productGroup');
    await find(user, 'Solar');
    await user.press('F9');
    await user.type({ 'Combo Name': 'Solar Power' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'Solar Power');
    await user.click('Delete');
    await user.reads('is in use');
  });
});

test.describe('a clerk', () => {
  test.use({ person: 'clerk' });

  test('who may neither see nor add cities is sent home', async ({ page }) => {
    await page.goto('/masters/city');
    await expect(page).toHaveURL(/dashboards\/project/);
  });
});
