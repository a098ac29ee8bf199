import { checkPage, expect, test } from './journey.ts';
import { bodies, find, search, typeLines } from './record.ts';

test.describe('lookup lists', () => {
  test.use({ person: 'administrator' });

  test('an entry is typed and saved without leaving its box, and never twice', async ({ page, user, line }) => {
    const sent = bodies(page, 'SaveCombo');
    await user.opens('/masters/street');
    await page.keyboard.type('MG Road');
    const answer = await line.hold('SaveCombo');
    for (const key of ['F10', 'F10']) await page.keyboard.press(key);
    answer();
    await user.isTold('Record Saved Successfully');
    expect(sent).toMatchObject([{ ComboType: 'Street', ComboDTO: { ComboName: 'MG Road', PrintName: 'MG Road' } }]);
    await expect(page.getByLabel('Street')).toHaveValue('');
    await expect(page.getByLabel('Street')).toBeFocused();

    await page.keyboard.type('mg road');
    await user.press('F10');
    await user.reads('"mg road" exists already.');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await line.cut('SaveCombo');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await line.mend('SaveCombo');
    await expect(page.getByLabel('Street')).toHaveValue('mg road');
    await user.press('F2');
    await expect(page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' })).toBeFocused();
    await user.reads('Nobody knows yet whether this was saved.', 'Yes');
    await user.press('F10');
    await user.reads('Name is required.');
  });

  test('a record is shown, edited, and brought back as it was', async ({ page, user, line }) => {
    await user.opens('/masters/city');
    const filled = page.waitForRequest('**/api/FillComboMaster');
    await find(user, 'Madurai');
    const { ComboID } = (await filled).postDataJSON();
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await expect(page.getByLabel('City')).toHaveAttribute('readonly');
    await checkPage(page, 'lookup-list');

    await user.press('F9');
    await user.type({ City: 'Madurai North' });
    await expect(page.getByLabel('Print Name')).toHaveValue('Madurai North');
    await user.type({ 'Print Name': 'Madurai City' });
    await user.press('F2');
    await user.reads('What was typed will be lost.', 'Yes');
    await expect(page.getByLabel('Print Name')).toHaveValue('Madurai');

    // Another city that the server does not show leaves this one in place, id and all.
    await line.delay('GetMultiSelectDataForOptions', 500);
    await line.refuse('FillComboMaster', 'Locked');
    await find(user, 'Theni');
    await user.reads('Locked');
    const saved = page.waitForRequest('**/api/SaveCombo');
    await user.press('F9', 'F10');
    expect((await saved).postDataJSON().ComboDTO).toMatchObject({ ComboID, ComboName: 'Madurai' });
    await user.isTold('Record Saved Successfully');

    await find(user, 'Madurai');
    await user.click('Delete');
    await user.click('Yes');
    await user.reads('"Madurai" is in use and cannot be deleted.');
    await search(user);
    await user.press('Escape');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await user.press('F2');
    await expect(page.getByLabel('City')).toHaveValue('');
  });

  test('Enter alone leads through a record, its remarks too, and saves it', async ({ page, user }) => {
    const sent = bodies(page, 'SaveCombo');
    await user.opens('/masters/reason');
    await typeLines(page, 'Seal', 'Broken seal', '', '', 'Torn', 'or missing', '');
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeFocused();
    await user.press('Enter');
    await user.isTold('Record Saved Successfully');
    expect(sent).toMatchObject([{ ComboDTO: { PrintName: 'Broken seal', Remarks: 'Torn\nor missing' } }]);
  });

  test('what other masters call by its name is found under the new one', async ({ user }) => {
    await user.opens('/masters/productGroup');
    await find(user, 'Solar');
    await user.press('F9');
    await user.type({ 'Group Name': 'Solar Power' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'Solar Power');
    await user.click('Delete');
    await user.click('Yes');
    await user.reads('is in use');
  });
});

test.describe('a clerk', () => {
  test.use({ person: 'clerk' });

  test('who may neither see nor add cities is sent home', async ({ page }) => {
    await page.goto('/masters/city');
    await expect(page).toHaveURL(/dashboards\/project/);
  });

  test('whose rights did not arrive when the screen opened can save what he typed', async ({ page, user, line }) => {
    await line.cut('GetRoleScreenSettings');
    await page.goto('/masters/customers');
    await user.reads('Unable to connect to server.');
    await line.mend('GetRoleScreenSettings');
    const answer = await line.hold('GetRoleScreenSettings');
    await typeLines(page, 'Kumuli Spices', 'KUMULI');
    await user.type({ State: 'Kerala' });
    const saved = user.press('F10');
    await expect(page.getByRole('progressbar')).toBeVisible();
    answer();
    await saved;
    await user.isTold('Record Saved Successfully');
  });
});

test.describe('small masters', () => {
  test.use({ person: 'administrator' });

  test('a transporter is corrected, and merged away', async ({ page, user }) => {
    await user.opens('/masters/transport');
    await page.keyboard.type('Kollidam Lorries');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'kollidam');
    await expect(page.getByLabel('Alias Name')).not.toBeEditable();
    await user.press('F9');
    await user.type({ 'Alias Name': 'KOLLIDAM' });
    await user.press('F10');
    await expect(page.getByLabel('Alias Name')).toHaveValue('');
    await find(user, 'kollidam');
    await expect(page.getByLabel('Alias Name')).toHaveValue('KOLLIDAM');

    await user.click('Merge');
    for (const [side, name] of [
      ['From', 'Kollidam'],
      ['To', 'Vaigai'],
    ]) {
      await page.getByLabel(side, { exact: true }).focus();
      await page.keyboard.type(name);
      await user.press('Enter');
      await expect(page.getByLabel(side, { exact: true })).toHaveValue(new RegExp(name));
    }
    await page.getByRole('dialog').getByRole('button', { name: 'Merge' }).click();
    await user.reads('You want to merge!', 'Yes');
    await user.isTold('"Kollidam Lorries" is merged into "Vaigai Parcel Service"');
  });

  test('a group and a sales person', async ({ page, user }) => {
    await user.opens('/masters/accountGroups');
    await page.keyboard.type('Madurai Debtors');
    await user.press('F10');
    await user.reads('Parent Group is required.');
    await user.choose({ 'Parent Group': 'Sundry Debtors' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await user.opens('/masters/customers');
    await expect(page.getByLabel('Account Group').getByRole('option')).toContainText(['', 'Madurai Debtors']);

    await user.opens('/masters/salesPerson');
    await page.keyboard.type('Kayal');
    await user.choose({ City: 'Madurai', 'Sales Person Type': 'For Sales Only' });
    await user.type({ 'Birth Date': '3/2/1998' });
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'kayal');
    await expect(page.getByLabel('Birth Date', { exact: true })).toHaveValue('03/02/1998');
    await expect(page.getByLabel('City')).toHaveValue('Madurai');
    await user.click('Delete');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
  });
});
