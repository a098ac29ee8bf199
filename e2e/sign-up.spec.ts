/*
 * Walks a new customer through registration in a browser: company form, emailed code, contract,
 * then login at the customer's own address. Each stage is first made to fail, by wrong input or by
 * a disturbed request set up through the line fixture, and is then repeated on the same page with
 * what was typed before. A second test registers while a clerk is signed in and looks at what is
 * sent and at the clerk's session afterwards.
 */
import { checkPage, expect, test } from './journey.ts';

/**
 * The two passwords differ, so this form is turned down as it stands; a test that wants it
 * accepted overrides Confirm Password.
 */
const company = {
  'Company Name': 'Vaigai Books',
  'Contact Person': 'Selvi',
  'EMail (OTP)': 'selvi@vaigai.example',
  'Mobile (OTP)': '98000 12345',
  Password: 'kavithai 7',
  'Confirm Password': 'kavithai',
};

test('a new customer registers with a code, and signs in at the new address', async ({ page, user, line, server }) => {
  await user.opens('/auth/signup');
  await user.type(company);
  await user.click('Register');
  await expect(page.getByRole('alert')).toHaveText('Password and Confirm Password do not match');
  await expect(page.getByLabel('Confirm Password')).toBeFocused();
  await checkPage(page, 'sign-up');
  await user.type({ 'Confirm Password': 'kavithai 7' });
  await line.lose('GenerateAndSendOTP');
  await user.click('Register');
  await user.reads('Unable to connect to server.');
  await user.click('Register');

  await page.getByLabel('OTP', { exact: true }).fill('12');
  await user.press('Enter');
  await user.reads('Invalid OTP');
  // A letter without six digits in a row makes exec return null, and the destructuring then throws
  // here.
  const [code] = /\d{6}/.exec(await server.lastLetter())!;
  await page.getByLabel('OTP', { exact: true }).fill(code);
  await user.press('Enter');

  await user.choose({
    Country: 'India',
    State: 'Kerala',
    'Solution Type': 'CLOUD',
    'Business Domain': 'RETAIL',
    'Business Vertical': 'Pharmacy & Surgicals',
  });
  await user.type({ 'Sub Domain': 'www' });
  await user.reads('"www" is taken');
  await expect(page.getByLabel('Sub Domain')).toHaveValue('');
  await user.type({ ReferralCode: 'NOBODY' });
  await user.reads('Invalid Referral Code');
  await checkPage(page, 'sign-up-contract');

  // The check of the code is still under way when the button is pressed.
  await line.delay('ValidateReferralCode', 500);
  await user.type({ 'Sub Domain': 'Vaigai' });
  await page.getByLabel('ReferralCode').fill('kanchana');
  // The wait starts before the click and is awaited after it; begun later, it could miss the
  // request.
  const account = page.waitForRequest('**/api/SaveAccountMaster');
  await line.refuse('SaveContract', 'Contracts are closed today.');
  await user.click('Sign Up');
  // An ID above 0 shows that saving waited for the delayed check of the referral code.
  expect((await account).postDataJSON().ADDTO.InfluenceAccountID).toBeGreaterThan(0);
  await user.reads('Contracts are closed today.');

  // Only the contract is saved again.
  await page.route('**/api/SaveAccountMaster', (route) => route.abort());
  // With SaveAccountMaster cut off, this succeeds only if the account is not sent a second time.
  await user.click('Sign Up');
  await user.reads('Sign up successful.');
  // The sub domain was typed as Vaigai and comes back in lower case as the host.
  await page.waitForURL(/^http:\/\/vaigai\.localhost:/);
  await user.type({ Username: 'selvi@vaigai.example', Password: 'kavithai 7' });
  await user.click('LOGIN');
  await expect(page.getByRole('button', { name: 'Vaigai Books' })).toBeVisible();
});

test.describe('somebody who is signed in', () => {
  test.use({ person: 'clerk' });

  test('stays so while a customer registers', async ({ page, user }) => {
    await user.opens('/auth/signup');
    const asked = page.waitForRequest('**/api/GenerateAndSendOTP');
    await user.type({ ...company, 'Confirm Password': company.Password });
    await user.click('Register');
    const { UserSessionID, User } = (await asked).postDataJSON();
    // JSON has no undefined, so this means that the session ID is absent from the request.
    expect([UserSessionID, User]).toEqual([undefined, {}]);
    await user.opens('/dashboards/project');
    await expect(page.getByRole('button', { name: 'Arun Selvam' })).toBeVisible();
  });
});
