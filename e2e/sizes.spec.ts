/*
 * Checks how variants and weights are typed in the batch grid that opens for a product. Settings
 * are switched on through the screen, then lists, a matrix and two products are created by direct
 * calls to the server, each call using IDs that an earlier one made. The purchase takes sizes,
 * colours and a weight; the stock journal then has a quantity typed before the batches appear. All
 * of it shares one page, so the order of the steps matters.
 */
import { expect, test } from './journey.ts';
import { asksServer, find, findParty } from './voucher.ts';

test.use({ person: 'administrator' });

test('sizes and rings are typed one after the other', async ({ page, user }) => {
  const ask = await asksServer(page);
  await user.opens('/settings/Allsettings');
  await user.click('Product Master Setup');
  for (const name of ['Enable Matrix', 'Enable Metal']) {
    await page.getByRole('gridcell', { name, exact: true }).click();
    await user.press('ArrowRight', 'Y', 'Enter');
  }
  await user.press('F10');
  await user.isTold('Settings saved successfully.');
  for (const [ComboType, ...values] of [
    ['Size', 'M', 'L'],
    ['Colour', 'Red', 'Blue'],
  ]) {
    await ask('SaveMatrixList', { CTypeDTO: { ComboType } });
    const { MatrixDefinitionCombo } = await ask('LoadMatrixDetailsComboValues', {});
    // Values are saved under the ID of their list, which is looked up by name after the list has
    // been saved.
    const { ComboTypeID } = MatrixDefinitionCombo.find((list: any) => list.ComboType === ComboType);
    for (const ComboName of values) await ask('SaveMatrixDetails', { ComboDTO: { ComboTypeID, ComboName } });
  }
  // Both dimensions are required, which is why a variant later reads as a pair such as M / Red.
  await ask('SaveMatrixMaster', { MMDTO: { MatrixName: 'Clothes', Matrix1Required: true, Matrix2Required: true } });
  const { MatrixCombo } = await ask('LoadProductMasterComboValues', {});
  const [UnitID, GSTClassID] = [1, 4];
  const article = { UnitID, GSTClassID, HSNCode: '62052000', GroupName: 'Clothes', ProductType: 'GENERAL' };
  // The second element is spread last into the product, so METAL replaces GENERAL for Bangle,
  // while Shirt keeps GENERAL and gains a matrix.
  for (const [ProductName, more] of [
    ['Shirt', { MatrixID: MatrixCombo[0].MatrixID }],
    ['Bangle', { ProductType: 'METAL' }],
  ] as const)
    await ask('SaveProduct', {
      PMDTO: { ...article, ProductName, PrintName: ProductName, AliasName: ProductName, ...more },
      PDJSON: '[]',
      PUJSON: JSON.stringify([{ UnitID, Unit: 1, Conversion: 1, PurchaseRate: 100 }]),
      PULJSON: JSON.stringify([{ LocationID: 1, PurchaseRate: 100 }]),
    });

  const items = page.getByRole('grid', { name: 'Items' });
  const batches = page.getByRole('grid', { name: 'Batches' });
  // Types each text key by key with a pause and ends it with Enter, so focus must already be in
  // the right cell and move on by itself.
  const enters = async (...texts: string[]) => {
    for (const text of texts) {
      await page.keyboard.type(text, { delay: 80 });
      await page.keyboard.press('Enter');
    }
  };
  await user.opens('/vouchers/purchase');
  await findParty(page, 'malabar');
  await items.getByRole('gridcell').nth(3).click();
  await find(page, 'shirt');
  await expect(batches).toBeVisible();
  // Two rows of size, colour and quantity: 5 + 3 = 8 pieces at the purchase rate of 100 give the
  // 800.00 expected below.
  await enters('M', 'Red', '5', 'L', 'Blue', '3');
  await user.press('Enter');
  await expect(batches).toBeHidden();
  await expect(items.getByRole('row', { name: /Shirt/ })).toContainText('M / Red, L / Blue');
  await expect(items.getByRole('row', { name: /Shirt/ })).toContainText('800.00');

  // Nobody forgets what a ring weighs.
  await items.getByRole('row').nth(2).getByRole('gridcell').nth(3).click();
  await find(page, 'bangle');
  await expect(batches).toBeVisible();
  await enters('B-1', '5.25');
  await expect(batches.getByLabel('Qty')).toBeFocused();
  // The pattern fixes only the beginning, so 5.25 and 5.250 both pass.
  await expect(batches.getByLabel('AvgWgt')).toHaveValue(/^5\.25/);

  // Who types how many before he sees the sizes has not said yet which of them leave.
  await user.opens('/vouchers/stock_journal');
  await find(page, 'shirt');
  await page.keyboard.type('5');
  await expect(batches).toBeVisible();
  await user.press('Enter');
  // No quantity is typed between Red and L here, unlike in the purchase, because the 5 was typed
  // before the grid opened.
  await enters('M', 'Red', 'L', 'Blue', '3');
  await user.press('Enter');
  await expect(batches).toBeHidden();
  await user.press('F10');
  await user.isTold('Voucher saved successfully');
  await find(page, 'shirt');
  for (const key of ['ArrowRight', '2', 'Enter']) await page.keyboard.press(key);
  // The 2 typed in the row waits as unadjusted until it is given to a variant; ArrowDown goes to L
  // / Blue, and the 2 entered there uses it up and closes the grid.
  await expect(page.getByLabel('UnAdj.Qty')).toHaveValue(/^2/);
  await user.press('ArrowDown', '2', 'Enter');
  await expect(batches).toBeHidden();
  await expect(page.getByRole('row', { name: /Shirt/ })).toContainText('L / Blue');
});
