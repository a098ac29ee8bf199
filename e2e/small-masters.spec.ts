/*
 * Takes small master records through their life with the keyboard: F10 saves, F9 starts a change,
 * and Delete asks before it acts. Two plain masters share one scenario built from a table. The
 * other tests build chains, from category to cost centre and from size list to matrix, product and
 * purchase, and check that a record which others rest on cannot be deleted. Each chain has to be
 * made from the bottom up, as every form chooses from what was saved before.
 */
import { expect, test } from './journey.ts';
import { begin, find, search } from './record.ts';
import { find as findGoods, findParty, items } from './voucher.ts';

test.use({ person: 'administrator' });

// Each row holds the address, the caption of the main field, a second caption and the text to
// save. The loop runs while the file loads and registers one test per row; text and address keep
// the titles apart.
for (const [address, name, other, text] of [
  ['/masters/ScripMaster', 'Scrip Name', 'NSE Code', 'Tamaraikulam Mills'],
  ['/masters/currencies', 'Currency Name', 'Symbol', 'Singapore Dollar'],
])
  test(`${text} is typed, found, changed and deleted at ${address}`, async ({ page, user }) => {
    await begin(user, address, name);
    await page.keyboard.type(text);
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, text);
    await user.press('F9');
    await user.type({ [other]: 'TK' });
    await user.press('F10');
    // The emptied field shows that the change has been saved and the form is ready for the next
    // search.
    await expect(page.getByLabel(name)).toHaveValue('');
    await find(user, text);
    await expect(page.getByLabel(other, { exact: true })).toHaveValue('TK');
    await user.click('Delete');
    await user.reads('You want to delete this!', 'Yes');
    await user.isTold('Record Deleted Successfully');
  });

test('a cost centre needs a category, which stays as long as it has one', async ({ page, user }) => {
  await begin(user, '/masters/costcategory', 'Category');
  await page.keyboard.type('Vehicles');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await user.opens('/masters/costcenter');
  await user.type({ Name: 'Lorry' });
  await user.press('F10');
  // The refusal leaves Lorry in the form, so only the category is added before F10 is pressed
  // again.
  await user.reads('Select Cost Category.');
  await user.choose({ 'Cost Category': 'Vehicles' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await begin(user, '/masters/costcategory', 'Category');
  await find(user, 'Vehicles');
  // Lorry still belongs to Vehicles at this point, so even a confirmed deletion has to be refused.
  await user.click('Delete');
  await user.click('Yes');
  await user.reads('"Vehicles" is in use and cannot be deleted.');
  await user.opens('/masters/costcenter');
  await find(user, 'Lorry');
  await user.click('Delete');
  await user.reads('You want to delete this!', 'Yes');
  await user.isTold('Record Deleted Successfully');
});

test('sizes have values, and goods of a matrix differ by them', async ({ page, user }) => {
  await begin(user, '/masters/matrixList', 'Name');
  await page.keyboard.type('Size');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await user.opens('/masters/matrixDetails');
  await user.press('F8');
  await user.reads('Select Matrix Name.');
  await user.choose({ 'Matrix Name': 'Size' });
  await user.type({ Name: 'Large' });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  // A search that is closed leaves the value on the screen as it was.
  await user.choose({ 'Matrix Name': 'Size' });
  await find(user, 'Large');
  await search(user);
  // F9 must change the value found before the search was opened. Finding Extra Large under Size
  // afterwards proves that the new name was stored.
  await user.press('Escape', 'F9');
  await user.type({ Name: 'Extra Large' });
  await user.press('F10');
  await expect(page.getByLabel('Name', { exact: true })).toHaveValue('');
  await user.choose({ 'Matrix Name': 'Size' });
  await find(user, 'Extra Large');

  await begin(user, '/masters/matrixMaster', 'Name');
  await page.keyboard.type('Shirts');
  await page.getByLabel('Size').check();
  await expect(page.getByLabel('Matrix 2')).toBeDisabled();
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  // Shirts come in by their size.
  await user.opens('/masters/products');
  await user.type({ 'Product Name': 'Work Shirt', 'Group Name': 'Tools', 'HSN Code': '62052000' });
  await user.choose({ 'Unit Name': 'PCS', Matrix: 'Shirts' });
  // The GST class is taken by position, the second option, so the test does not depend on its
  // wording.
  await page.getByLabel('GST Class').selectOption({ index: 1 });
  await user.press('F10');
  await user.isTold('Record Saved Successfully');
  await begin(user, '/vouchers/purchase', 'Invoice No');
  await user.type({ 'Invoice No': 'V 77' });
  await findParty(page, 'vel');
  await items(page).getByRole('gridcell').nth(3).focus();
  // This search works on the voucher's page, whereas find in this file belongs to the master
  // forms; the import renames it to keep both.
  await findGoods(page, 'work shirt');
  const batches = page.getByRole('dialog');
  await expect(batches.getByRole('columnheader', { name: 'Size' })).toBeVisible();
  // The first letters are enough to pick Extra Large, the only value that Size has left after the
  // renaming.
  await page.keyboard.type('Ext', { delay: 40 });
  await user.press('Enter');
  await page.keyboard.type('5', { delay: 40 });
  await user.press('Tab');
  await page.keyboard.type('300', { delay: 40 });
  await user.press('F10');
  // 5 pieces at 300 make 1,500.00, and the same sum is typed as the invoice amount before saving.
  await expect(items(page)).toContainText('1,500.00');
  await user.type({ 'Invoice Amt': '1500' });
  await user.press('F10');
  await user.isTold('Voucher saved successfully');

  await begin(user, '/masters/matrixList', 'Name');
  await find(user, 'Size');
  await user.click('Delete');
  await user.click('Yes');
  // Size now has a value and a matrix built on it, so it stays although Yes was clicked.
  await user.reads('"Size" is in use and cannot be deleted.');
});
