import { checkPage, expect, test } from './journey.ts';
import { find, items, payments } from './voucher.ts';

test.use({ person: 'administrator' });

test.describe('on a device that has the time of another country', () => {
  test.use({ timezoneId: 'Europe/Lisbon' });

  test('an hour of somebody is booked with a touch, and only once', async ({ page, user, line }) => {
    const book = async () => {
      await page.getByRole('button', { name: 'Fans' }).click();
      await page.getByRole('button', { name: /Wall Fan/ }).click();
      const dialog = page.getByRole('dialog', { name: 'Wall Fan 400 mm' });
      await dialog.getByRole('button', { name: 'Arun Selvam' }).click();
      await dialog.getByRole('button', { name: 'Farida Begum' }).click();
      await dialog.getByRole('button', { name: /Sun/ }).last().click();
      return dialog.getByRole('button', { name: '11:00 - 12:00' });
    };
    // Tiles that get lost on their way are asked for again.
    for (const tiles of ['LoadProductGroupGallery', 'LoadProductGallery']) await line.lose(tiles);
    await user.opens('/vouchers/touchpos');
    // Whoever is touched last counts, although the first answer comes later.
    await line.delay('GetUserSchedule', 300);
    await (await book()).click();
    const row = items(page).getByRole('row', { name: /Wall Fan/ });
    await expect(row).toContainText(/Farida Begum\s*\d\d-\d\d-\d{4} 11:00/);
    await expect(await book()).toBeDisabled();
    await checkPage(page, 'booking');
    await user.press('Escape');
    await checkPage(page, 'touch-counter');
    await user.press('F10');
    await expect(row).toHaveCount(0);

    await user.opens('/vouchers/appointment');
    await expect(await book()).toBeDisabled();
    await user.press('Escape');
    // Whoever types the service is asked for its time as well.
    await page.getByLabel('Product Name').focus();
    await find(page, 'wall fan');
    const dialog = page.getByRole('dialog', { name: 'Wall Fan 400 mm' });
    await dialog.getByRole('button', { name: 'Farida Begum' }).click();
    await dialog.getByRole('tab', { name: 'Next Week' }).click();
    await dialog.getByRole('button', { name: /Mon/ }).click();
    await dialog.getByRole('button', { name: '12:00 - 13:00' }).click();
    await expect(row).toContainText(/Farida Begum\s*\d\d-\d\d-\d{4} 12:00/);

    // The customer pays something at once. The counter asks for the rest alone, whatever way it is paid.
    await page.getByLabel('Account Name').press('k');
    await find(page, 'arpagam');
    await expect(page.getByLabel('Balance')).not.toHaveValue('');
    await user.type({ Advance: '200' });
    await user.press('F10');
    await expect(payments(page).getByLabel('Balance')).toHaveValue('200.00');
    await page.keyboard.type('200', { delay: 40 });
    await user.press('F10');
    await expect(row).toHaveCount(0);
    await user.press('PageUp');
    await user.click('Cancel');
    await user.reads('The advance of 200.00 stays on the account.', 'Cancel');
    await user.click('Make Invoice');
    await expect(page.getByRole('heading', { name: 'POS' })).toBeVisible();
    await expect(row).toContainText('12:00');
    // Somebody else has served her in the end.
    await row.getByRole('gridcell', { name: 'Farida Begum' }).click();
    await page.keyboard.type('Aru', { delay: 80 });
    await user.press('Enter');
    await expect(row.getByRole('gridcell', { name: 'Arun Selvam' })).toBeVisible();
    await user.press('F7');
    const left = await page.getByLabel('Left To Pay').inputValue();
    await expect(payments(page).getByLabel('Balance')).toHaveValue(left);
    await payments(page).getByRole('row', { name: /UPI/ }).getByRole('button').click();
    await user.press('F10');
    await expect(row).toHaveCount(0);
  });
});
