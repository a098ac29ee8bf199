/*
 * Follows a task from its first entry to its closing, and checks that it can be opened and deleted
 * from other screens. A clerk writes the task, finds it again by number and closes it with a code
 * taken from the last letter the server sent. The administrator's test works with tasks that
 * already exist, each of which opens in a window of its own.
 */
import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';

const response = (page: Page, text: string) => page.getByRole('grid', { name: 'Responses' }).getByText(text);

test.describe('tasks', () => {
  test.use({ person: 'clerk' });

  test('a task is written, found by its number, and closed with the customer’s code', async ({
    page,
    user,
    line,
    server,
  }) => {
    await user.opens('/vouchers/TaskMaster');
    const search = page.getByRole('textbox', { name: 'Search' });
    await expect(search).toBeFocused();
    await user.press('F10');
    await user.reads('Contract is required.');
    await page.keyboard.type('vaigai');
    // Waiting for the narrowed list matters, as ArrowDown and Enter would otherwise choose from
    // the longer one.
    await expect(page.getByRole('dialog').getByRole('row')).toHaveCount(2);
    await user.press('ArrowDown', 'Enter');
    await expect(page.getByLabel('Contact Person')).toHaveValue('P. Vaigai');
    await expect(page.getByLabel('EMail')).not.toBeEditable();
    await expect(page.getByRole('grid', { name: 'Task History' })).toContainText('Replace 4 faulty MCBs');
    await user.press('Enter', 'Enter', 'Enter');
    await page.keyboard.type('Two panel lights flicker');
    await user.choose({ Category: 'Repair' });
    // Points and priority are not typed; they follow from the category Repair.
    await expect(page.getByLabel('Points')).toHaveValue('8');
    await expect(page.getByLabel('Priority')).toHaveValue('High');
    await checkPage(page, 'task');
    await user.choose({ Status: 'Open', 'Assigned To': 'Arun Selvam' });
    await page.getByLabel('Assigned To').focus();
    await user.press('Enter');
    await page.keyboard.type('Spare panels are here.');
    await user.press('F10');
    await user.isTold('Record Saved Successfully');

    await search.fill('99999');
    await user.press('Enter');
    await user.reads('This task does not exist.');
    await expect(search).toBeFocused();
    await expect(search).toHaveValue('');
    // The new task is expected to be number 8, which depends on the tasks present when the test
    // starts.
    await page.keyboard.type('8');
    await user.press('Enter');
    await expect(response(page, 'Spare panels are here.')).toBeVisible();
    await expect(page.getByRole('grid', { name: 'Task History' })).toBeHidden();

    await user.press('F9');
    await user.choose({ Status: 'Closed' });
    await line.lose('GenerateAndSendOTP');
    await user.press('F10');
    await user.reads('Unable to connect to server.');
    // The lost request left the task open for editing with its new status, so F10 alone asks for
    // the code again.
    await user.press('F10');
    const prompt = page.getByRole('alertdialog');
    await expect(prompt.getByRole('textbox')).toBeFocused();
    // An empty answer keeps the prompt open, while a wrong code ends it and F10 has to call it up
    // once more.
    await user.press('Enter');
    await expect(prompt).toContainText('Happy Code is required!');
    await page.keyboard.type('1');
    await user.press('Enter');
    await user.reads('This is not the code that the customer got.');
    await user.press('F10');
    await expect(prompt.getByLabel('Enter Happy Code given by customer (Email)')).toBeFocused();
    // The letter is read only after the prompt has returned, so the code is the one sent last.
    await page.keyboard.type(/\d{6}/.exec(await server.lastLetter())![0]);
    await user.press('Enter');
    await user.isTold('Record Saved Successfully');
    await expect(search).toBeFocused();
  });
});

test.describe('tasks of everybody', () => {
  test.use({ person: 'administrator' });

  test('tasks open from the home page and the register, and can be deleted', async ({ page, user }) => {
    await user.opens('/dashboards/project');
    // The wait for the window begins before the double click, because the event could otherwise
    // pass unseen.
    const opened = page.waitForEvent('popup');
    await page.getByText('Confirm delivery to Theni godown').dblclick();
    const task = await opened;
    await expect(task.getByLabel('Task', { exact: true })).toHaveValue('Confirm delivery to Theni godown');
    await task.getByRole('button', { name: 'Delete' }).click();
    // The user fixture acts on the first page, so everything in the new window goes through its
    // own page object.
    await task.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
    await expect(task.getByText('Record Deleted Successfully')).toBeVisible();
    await user.opens('/vouchers/TaskRegister');
    await user.click('Show');
    const again = page.waitForEvent('popup');
    await page.getByText('Prepare quotation for site wiring').dblclick();
    await expect((await again).getByLabel('Task', { exact: true })).toHaveValue('Prepare quotation for site wiring');
    // Loading the home page again makes it fetch its list, from which the deleted task must be
    // gone.
    await user.opens('/dashboards/project');
    await expect(page.getByText('Return empty cable drums')).toBeHidden();
    await expect(page.getByText('Confirm delivery to Theni godown')).toBeHidden();
  });
});
