import { checkPage, expect, test } from './journey.ts';
import { begin, find } from './record.ts';

test.use({ person: 'administrator' });

test('a price list is typed with the keyboard alone, and its rows keep what is theirs', async ({ page, user }) => {
  await begin(user, '/masters/pricelist', 'Pricelist Name');
  const type = async (...texts: string[]) => {
    for (const text of texts) {
      await page.keyboard.type(text);
      await page.keyboard.press('Tab');
    }
  };
  await page.keyboard.type('Contractors');
  await page.keyboard.press('Enter');
  await page.keyboard.type('CON');
  for (let n = 0; n < 13; n++) await page.keyboard.press('Enter');
  await type('Lam', '', '', '', 'disc');
  await page.keyboard.type('500');
  await user.press('F10');
  await user.reads('A discount cannot be above 100 %: "Lamps".');
  await page.keyboard.type('5');
  await user.press('Enter');
  await type('wir', '', '', '', 'disc', '12');
  await user.press('F10');
  await user.isTold('Record Saved Successfully');

  await find(user, 'Contractors');
  const prices = page.getByRole('grid', { name: 'Prices' });
  await expect(prices).toContainText(/Lamps.*5\.00.*Wires.*12\.00/);
  await checkPage(page, 'price-list');
  await user.press('F9');
  await prices.getByRole('button', { name: 'Delete Row' }).first().click();
  await expect(prices).not.toContainText('Lamps');
  await user.press('F2');
  await expect(prices).toContainText('Lamps');
});
