import { checkPage, expect, test } from './journey.ts';
import { begin, find } from './record.ts';

test.describe('news, questions and projects', () => {
  test.use({ person: 'administrator' });

  test('news need a text that says something, and are found by their title', async ({ page, user }) => {
    await begin(user, '/masters/news', 'News Date');
    await user.press('Enter', 'Enter', 'Enter');
    await page.keyboard.type('Closed on Friday');
    await user.press('Enter', 'Enter');
    const text = page.getByRole('textbox', { name: 'News Description' });
    await expect(text).toBeFocused();
    await page.keyboard.type('Oh');
    await user.press('Backspace', 'Backspace', 'F10');
    await user.reads('News description is required.');
    await expect(text).toBeFocused();
    await page.keyboard.type('The counter opens again on Saturday.');
    await checkPage(page, 'news-master');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await expect(text).toHaveText('');

    // The cursor stands in the date, which is no title.
    await user.press('F8');
    await expect(page.getByRole('dialog')).toContainText('Closed on Friday');
    await user.press('ArrowDown', 'Enter');
    await expect(text).toHaveText('The counter opens again on Saturday.');
    await expect(text).toHaveAttribute('contenteditable', 'false');
    await user.click('Delete');
    await user.isTold('Record Deleted Successfully');
  });

  test('a question names its product and its screen', async ({ page, user, line }) => {
    await begin(user, '/masters/faq', 'Product ID');
    await page.keyboard.type('wire stripper', { delay: 40 });
    await expect(page.getByRole('gridcell', { name: 'Wire Stripper' })).toBeVisible();
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Product ID')).toHaveValue('Wire Stripper');
    await user.choose({ 'Screen ID': 'Journal' });
    await user.press('F10');
    await user.reads('Subject is required.');
    await page.keyboard.type('How is it returned?');
    await line.lose('SaveFAQ');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await find(user, 'returned');
    await expect(page.getByLabel('Product ID')).toHaveValue('Wire Stripper');
    await expect(page.getByLabel('Screen ID')).toHaveValue('Journal');
  });

  test('a project keeps its categories, which cannot be deleted then', async ({ page, user }) => {
    await begin(user, '/masters/ProjectCategory', 'Combo Name');
    await page.keyboard.type('Inspection');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');
    await begin(user, '/masters/ProjectMaster', 'Name');
    await user.press('F10');
    await user.reads('Name is required.');
    await page.keyboard.type('Street Lights');
    await user.press('Enter', 'Enter', 'Enter');
    await user.choose({ Owner: 'Meenakshi' });
    await page.getByLabel('Categories:').press('i');
    await page.getByLabel('Inspection').check();
    await user.press('Escape', 'F10');
    await user.isTold('Record Saved Successfully');
    await expect(page.getByLabel('Categories:')).toHaveValue('');
    await find(user, 'street');
    await expect(page.getByLabel('Categories:')).toHaveValue('Inspection');
    await expect(page.getByLabel('Owner')).toHaveValue('Meenakshi');
    await checkPage(page, 'project-master');
    await begin(user, '/masters/ProjectCategory', 'Combo Name');
    await find(user, 'inspection');
    await user.click('Delete');
    await user.reads('"Inspection" is in use and cannot be deleted.');
  });
});
