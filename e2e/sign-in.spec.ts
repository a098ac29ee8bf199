import { checkPage, expect, test } from './journey.ts';

test('a wrong password says so and leaves the form as it was', async ({ page, user }) => {
  await page.goto('/');
  await user.type({ Username: 'meenakshi', Password: 'wrong' });
  await user.click('LOGIN');
  await user.reads('Invalid user name or password.');
  await expect(page.getByLabel('Username')).toHaveValue('meenakshi');
  await checkPage(page, 'sign-in');
});

test('an administrator signs in with the keyboard, chooses a location, reloads and signs out', async ({
  page,
  user,
  server,
}) => {
  await page.goto('/');
  await expect(page.getByLabel('Username')).toBeFocused();
  await page.keyboard.type(server.people.administrator.name);
  await page.keyboard.press('Tab');
  await page.keyboard.type(server.people.administrator.password);
  await page.keyboard.press('Enter');
  await page.getByLabel('Location').selectOption('Dindigul Branch');
  await user.click('Proceed');
  await expect(page).toHaveURL(/dashboards/);
  await expect(page.locator('footer')).toContainText('Dindigul Branch');
  await page.reload();
  await expect(page.locator('footer')).toContainText('Dindigul Branch');
  await page.getByRole('button', { name: /account/ }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await expect(page).toHaveURL(/auth\/login/);
  expect(await page.evaluate(() => JSON.parse(localStorage['SessionData']).User)).toEqual({});
});

for (const person of ['clerk', 'customer'] as const)
  test(`a ${person} signs in`, async ({ page, user }) => {
    await page.goto('/');
    await user.signIn(person);
    await expect(page).toHaveURL(/dashboards\/project/);
  });

test('the server refuses, is late, or is gone: the person reads why and can try again', async ({
  page,
  user,
  line,
}) => {
  await page.goto('/');
  await line.lose('ValidateLogin');
  await user.signIn('clerk');
  await user.reads('Unable to connect to server.');
  await line.refuse('GetUserVariable', 'This book is being repaired.');
  await user.click('LOGIN');
  await user.reads('This book is being repaired.');
  await line.delay('ValidateLogin', 1000);
  await user.click('LOGIN');
  await expect(page.getByRole('progressbar')).toBeVisible();
  await expect(page).toHaveURL(/dashboards\/project/);
});
