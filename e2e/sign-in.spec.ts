import { checkPage, expect, test, User } from './journey.ts';

test('a wrong password says so and leaves the form as it was', async ({ page, user }) => {
  await page.goto('/');
  await page.getByLabel('Username').fill('meenakshi');
  await user.press('Enter');
  await expect(page.getByLabel('Password')).toBeFocused();
  await page.keyboard.type('wrong');
  await user.click('LOGIN');
  await user.reads('Invalid user name or password.');
  await expect(page.getByLabel('Username')).toHaveValue('meenakshi');
  await checkPage(page, 'sign-in');
});

test('the next try replaces a wrong password, and going back does not end the session', async ({
  page,
  user,
  server,
}) => {
  await page.goto('/auth/forgot-password');
  await page.goto('/');
  await expect(page.getByText('Enter your username and password.')).toBeVisible();
  await user.type({ Username: server.people.clerk.name });
  await expect(page.getByText('Enter your password.')).toBeVisible();
  await user.type({ Password: 'wrong' });
  await user.click('LOGIN');
  await user.reads('Invalid user name or password.');
  await expect(page.getByLabel('Password')).toBeFocused();
  await page.keyboard.type(server.people.clerk.password);
  await user.press('Enter');
  await expect(page).toHaveURL(/dashboards/);
  await page.goBack();
  await expect(page).toHaveURL(/forgot-password/);
  await page.goForward();
  await expect(page.locator('footer')).toContainText('Madurai Main');
});

test('who works at several places says where he is before any screen opens', async ({ page, user }) => {
  await page.goto('/auth/login');
  await user.signIn('administrator');
  await expect(page).toHaveURL(/companyselection/);
  for (const address of ['/vouchers/saleInvoice', '/settings/companies']) {
    await page.goto(address);
    await expect(page).toHaveURL(/companyselection/);
  }
  await user.click('Proceed');
  await expect(page).toHaveURL(/dashboards/);
});

test('Enter sends what was typed, however slowly the page is drawn', async ({ page, user }) => {
  await page.clock.install();
  await user.opens('/');
  await expect(page.getByLabel('Username')).toBeFocused();
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.keyboard.type('meenakshi');
  await page.keyboard.press('Tab');
  await page.keyboard.type('wrong');
  await page.keyboard.press('Enter');
  await page.clock.resume();
  await user.reads('Invalid user name or password.');
});

test('an administrator signs in with the keyboard, chooses a location, reloads and signs out', async ({
  page,
  user,
  server,
}) => {
  await page.goto('/');
  await expect(page.getByLabel('Username')).toBeFocused();
  await page.keyboard.type(server.people.administrator.name);
  await user.press('Tab');
  await page.keyboard.type(server.people.administrator.password);
  await user.press('Enter');
  await expect(page.getByLabel('Location')).toBeFocused();
  await user.press('ArrowUp', 'Enter');
  await expect(page).toHaveURL(/dashboards/);
  await expect(page.locator('footer')).toContainText('Dindigul Branch');
  await page.reload();
  await expect(page.locator('footer')).toContainText('Dindigul Branch');
  await page.getByRole('button', { name: /account/ }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await expect(page).toHaveURL(/auth\/login/);
  await expect.poll(() => page.evaluate(() => JSON.parse(localStorage.SessionData)?.User)).toEqual({});

  // Whoever comes next on the same page has nothing of the administrator.
  const sent = page.waitForRequest('**/api/GetCompanyVariable');
  await user.signIn('customer');
  const { User, Company, IsAccountLogin } = (await sent).postDataJSON();
  expect([User.IsAdmin, Company, IsAccountLogin]).toEqual([undefined, { LocationCompanyID: 0 }, true]);
  await expect(page).toHaveURL(/dashboards\/project/);
});

test('who signs in before the books were found is let in once they are', async ({ page, user, line, server }) => {
  const found = await line.hold('GetAPIURL');
  await page.goto('/');
  await expect(page.getByLabel('Username')).toBeFocused();
  await page.keyboard.type(server.people.clerk.name);
  await user.press('Enter');
  await page.keyboard.type(server.people.clerk.password);
  await user.press('Enter');
  found();
  await expect(page).toHaveURL(/dashboards\/project/);
});

test('the server refuses, is late, or is gone at any step: the person reads why and can try again', async ({
  page,
  user,
  line,
}) => {
  await line.cut('GetAPIURL');
  await page.goto('/');
  await expect(page.getByRole('status').getByText('Unable to connect to server.')).toBeVisible();
  await line.mend('GetAPIURL');
  await user.click('Try again');

  await line.lose('ValidateLogin');
  await user.signIn('clerk');
  await user.reads('Unable to connect to server.');
  for (const step of ['GetUserVariable', 'GetRoleScreenDetails', 'GetCompanyList', 'GetLocationList']) {
    await line.refuse(step, `No ${step} today.`);
    await user.click('LOGIN');
    await user.reads(`No ${step} today.`);
  }
  await line.cut('GetCompanyVariable');
  await user.click('LOGIN');
  await user.reads('Unable to connect to server.');
  await line.mend('GetCompanyVariable');
  // Half a session lets nobody in.
  await expect.poll(() => page.evaluate(() => localStorage.SessionData)).toBe('null');

  const answer = await line.hold('ValidateLogin');
  await user.click('LOGIN');
  await expect(page.getByRole('progressbar')).toBeVisible();
  answer();
  await expect(page).toHaveURL(/dashboards\/project/);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 } });

  test("the sub-domain leads to the customer's books and own server, which alone hears the password", async ({
    page,
    user,
    server,
  }) => {
    // This address names no customer.
    const address = server.address.replace('127.0.0.1', 'www.localhost');
    const own = `${address}/own/`;
    const heard: string[] = [];
    await page.route('**/api/*', async (route) => {
      const request = route.request();
      const { SubDomain, BookName, SelfHostAPIEnabled } = request.postDataJSON();
      heard.push([request.url().slice(address.length), SubDomain, BookName, SelfHostAPIEnabled].join(' '));
      if (request.url().startsWith(own)) return route.fulfill({ json: { Message: 'Closed on Sundays.' } });
      if (SubDomain === 'shop') return route.fulfill({ json: { APIURL: own, ReportTypeCombo: ['Old', 'New'] } });
      return route.fallback();
    });
    await page.goto(address);
    await expect(page.getByLabel('Subdomain')).toBeFocused();
    await user.type({ Subdomain: 'shop' });
    await page.getByLabel('Book').selectOption('New');
    await user.signIn('clerk');
    await user.reads('Closed on Sundays.');
    await user.type({ Subdomain: 'other' });
    await expect(page.getByLabel('Book')).toBeHidden();
    await user.click('LOGIN');
    await expect(page).toHaveURL(/dashboards\/project/);
    expect(heard.slice(0, 4)).toEqual([
      '/api/GetAPIURL shop  false',
      '/own/api/ValidateLogin shop New true',
      '/api/GetAPIURL other  false',
      '/api/ValidateLogin other Marudham Traders false',
    ]);
  });

  test("the number of a shop's own server needs no sub-domain", async ({ page, user }) => {
    await page.goto('/');
    await expect(page.getByLabel('Username')).toBeFocused();
    await expect(page.getByLabel('Subdomain')).toBeHidden();
    await user.signIn('clerk');
    await expect(page).toHaveURL(/dashboards\/project/);
  });
});

test('a company is chosen again when the first choice is refused', async ({ page, user, line }) => {
  const companies = [1, 2].map((CompanyID) => ({ CompanyID, CompanyName: `Company ${CompanyID}` }));
  await page.route('**/api/GetCompanyList', (route) => route.fulfill({ json: companies }));
  await page.goto('/');
  await line.cut('GetLocationList');
  await user.signIn('clerk');
  await user.reads('Unable to connect to server.', 'Cancel');
  await line.mend('GetLocationList');
  await user.click('Try again');
  // There is one location only, which needs no choice.
  await expect(page.getByLabel('Location')).toBeHidden();
  await user.choose({ Company: 'Company 2' });
  await user.click('Proceed');
  await user.reads('You do not work for this company');
  await user.choose({ Company: 'Company 1' });
  await user.click('Proceed');
  await expect(page.locator('footer')).toContainText('Madurai Main');
});

test('a session message has to be confirmed', async ({ page, user }) => {
  await page.route('**/api/ValidateLogin', async (route) => {
    const reply = await route.fetch();
    await route.fulfill({ json: { ...(await reply.json()), SessionMessage: 'You are signed in elsewhere.' } });
  });
  await page.goto('/');
  await user.signIn('clerk');
  await user.reads('You are signed in elsewhere.', 'Cancel');
  await user.click('LOGIN');
  await user.reads('You are signed in elsewhere.', 'Yes');
  await expect(page).toHaveURL(/dashboards\/project/);
});

test('what was typed when the session ended is saved after signing in again in another window', async ({
  user,
  server,
  context,
}) => {
  const other = await context.newPage();
  const elsewhere = new User(other, server);
  const signInAt = async (Location: string) => {
    await other.goto('/');
    await elsewhere.signIn('administrator');
    await elsewhere.choose({ Location });
    await elsewhere.click('Proceed');
    await expect(other.locator('footer')).toContainText(Location);
  };
  const signOut = async () => {
    await other.getByRole('button', { name: /account/ }).click();
    await other.getByRole('menuitem', { name: 'Logout' }).click();
    await expect(other).toHaveURL(/auth\/login/);
  };
  await signInAt('Madurai Main');
  await user.opens('/masters/transport');
  await user.type({ 'Transport Name': 'Kodai Lorries' });
  await signOut();
  await user.press('F10');
  await user.reads('Please sign in again. Do so in another window');
  // Elsewhere the same record could mean something else.
  await signInAt('Dindigul Branch');
  await user.press('F10');
  await user.reads('for the same location');
  await signOut();
  await signInAt('Madurai Main');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
});

test('the support chat answers word for word', async ({ page, user }) => {
  await user.opens('/auth/zorvikcare/K12');
  await expect(page.getByLabel('Your message')).toBeFocused();
  await page.keyboard.type('Hi');
  await user.press('Enter');
  await page.keyboard.type('hi');
  await user.press('Enter');
  await expect(page.getByRole('log').getByRole('paragraph')).toHaveText([
    'Hi',
    'hi',
    'Hello',
    "I can't understand. Can you please repeat",
  ]);
  await expect(page.getByLabel('Total messages: 4')).toHaveValue('');
  await checkPage(page, 'support-chat');
});

test('pages that everybody may open, and addresses that lead back to sign-in', async ({ page, user }) => {
  const titles = {
    '/auth/forgot-password': 'FORGOT PASSWORD',
    '/auth/auth/lock': 'PAUSED',
    '/auth/lock': 'LOGIN',
    '/auth/zorvikcare': 'LOGIN',
    '/auth': 'LOGIN',
    '/vouchers': 'LOGIN',
  };
  for (const [address, title] of Object.entries(titles)) {
    await user.opens(address);
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(title);
  }
  await user.opens('/auth/forgot-password');
  await checkPage(page, 'forgot-password');
});

test.describe('the remote address', () => {
  test.use({ person: 'clerk' });

  test('is followed only to a web page, and leaves a signed-in person alone', async ({ page, user, server }) => {
    let APIURL = 'javascript:document.title="unsafe"';
    await page.route('**/api/GetRemoteURL', (route) => route.fulfill({ json: { APIURL } }));
    await user.opens('/dashboards/project');
    const session = () => page.evaluate(() => JSON.parse(localStorage.SessionData));
    // The home page fetches how products are set up after it is drawn, and keeps that in the session.
    await expect.poll(async () => Object.keys((await session()).PMSetup)).not.toEqual([]);
    const before = { ...(await session()), API_ENDPOINT: 'http://own.example/' };
    await page.evaluate((record) => (localStorage.SessionData = JSON.stringify(record)), before);
    await user.opens('/remote');
    await expect(page).toHaveTitle('ZorvikERP');
    expect(await session()).toEqual(before);
    APIURL = `${server.address}/auth/forgot-password`;
    await page.goto('/remote');
    await expect(page).toHaveURL(APIURL);
  });
});

test('who has too old a browser is told so', async ({ page }) => {
  await page.addInitScript(() => Reflect.deleteProperty(Promise, 'withResolvers'));
  // It understands nothing of the program itself.
  await page.route('**/*.js', (route) => route.abort());
  await page.goto('/');
  await expect(page.getByText('This browser is too old for Zorvik ERP.')).toBeVisible();
});
