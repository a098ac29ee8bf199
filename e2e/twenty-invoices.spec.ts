import { expect, test } from './journey.ts';
import { items } from './voucher.ts';

test.use({ person: 'administrator' });

/** What lies beside the keyboard: who gets what. Names are as short as the clerk knows they may be. */
const list: [
  party: string,
  name: string,
  ...rows: [product: string, name: string, quantity: number, inBatches?: true][],
][] = [
  ['rajes', 'Sri Rajeswari Wires & Cables', ['bulb 9', 'LED Bulb 9 W B22 Cool White', 12]],
  ['abira', 'Sri Abirami Electricals', ['wall fan', 'Wall Fan 400 mm', 2], ['stripper', 'Wire Stripper', 3]],
  ['murugan', 'Sri Murugan Agencies', ['socket 16', 'Modular Socket 16 A 3-Pin', 6]],
  ['vaari', 'Sri Vaari Power Tools', ['plier', 'Combination Plier 8 Inch', 11]],
  ['thendral', 'Thendral Lights', ['lantern', 'Solar Lantern 3 W', 4], ['bulb 7', 'LED Bulb 7 W B22 Warm White', 20]],
  ['pon v', 'Pon Vaigai Agencies', ['tape', 'PVC Insulation Tape Red', 30]],
  [
    'neela',
    'Neelavathi Hardware',
    ['tester', 'Line Tester 5 Inch', 5],
    // Their quantity is asked for in a dialog, which opens when the clerk has typed it already.
    ['tubular', 'Tubular Battery 150 Ah', 10, true],
  ],
  ['mullai', 'Mullai Constructions', ['bend', 'PVC Bend 20 mm', 44], ['conduit 25', 'PVC Conduit 25 mm 3 m', 40]],
  // Goods that they ordered are still open. The clerk does not see it, and writes what is on the list.
  [
    'amaravathi s',
    'Amaravathi Switchgear',
    ['mcb 40', 'MCB 40 A DP C-Curve', 2],
    ['rccb', 'RCCB 40 A 30 mA 2 Pole', 1],
  ],
  ['malabar', 'Malabar Fittings', ['8 way', 'Distribution Board 8 Way SPN', 1]],
  ['periyar', 'Periyar Electric House', ['iron', 'Dry Iron 1000 W', 3]],
  ['kollidam', 'Kollidam Builders', ['mixer', 'Mixer Grinder 500 W', 2]],
  [
    'kaveri',
    'Kaveri Solar Works',
    ['panel 75', 'Solar Panel 75 W', 3],
    ['controller', 'Solar Charge Controller 20 A', 3],
  ],
  ['periyap', 'Periyapatna Traders', ['exhaust', 'Exhaust Fan 225 mm', 2]],
  ['meenaksh', 'Sri Meenakshi Constructions', ['gi modular box 4', 'GI Modular Box 4 Module', 25]],
  ['kanchana', 'Sri Kanchana Stores', ['regulator', 'Fan Regulator 5 Step', 6]],
  ['karpagam', 'Sri Karpagam Lights', ['flood', 'LED Flood Light 50 W', 2], ['panel 15 w', 'LED Panel 15 W Round', 5]],
  ['lakshmi', 'Sri Lakshmi Hardware Mart', ['extension', 'Extension Board 4 Socket 4 m', 7]],
  ['pothigai', 'Pothigai Fans', ['battery aa', 'Battery AA Pack Of 4', 10]],
  [
    'nandi',
    'Nandi Switchgear Works',
    ['tubular', 'Tubular Battery 150 Ah', 12, true],
    ['isolator', 'Isolator 63 A 4 Pole', 1],
  ],
];

test('twenty invoices are typed from a list without a look at the screen, whatever the line loses', async ({
  page,
  user,
}) => {
  await user.opens('/vouchers/saleInvoice');
  await expect(page.getByLabel('Account Name')).toBeFocused();
  const first = Number(await page.getByLabel('Invoice No').inputValue());
  let calls = 0;
  await page.route(/\/api\//, async (route) => {
    const call = ++calls;
    await new Promise((resolve) => setTimeout(resolve, 20 + ((call * 97) % 381)));
    if (call % 10) return route.continue();
    // The server has done what it was asked, and nobody hears of it.
    await route.fetch();
    await route.abort('connectionreset');
  });

  const type = async (text: string, ...keys: string[]) => {
    for (const key of [...text, ...keys]) await page.keyboard.press(key, { delay: 83 });
  };
  for (const [party, , ...rows] of list) {
    await type(party, 'ArrowDown', 'Enter', 'Enter');
    for (const [product, , quantity, inBatches] of rows) {
      await type(product, 'ArrowDown', 'Enter');
      await type(String(quantity), ...(inBatches ? ['Enter'] : []), 'ArrowDown');
    }
    await type('', 'F10');
  }
  // A slow machine is still busy with what was typed, and asks the same after each invoice.
  await expect(page.getByLabel('Invoice No')).toHaveValue(String(first + list.length), { timeout: 0 });
  await user.reads('Confirm Print ?', 'Cancel');

  await page.unroute(/\/api\//);
  for (const [, name, ...rows] of list.toReversed()) {
    await user.press('PageUp');
    await expect(page.getByLabel('Account Name')).toHaveValue(name);
    await expect(items(page).locator('kit-entry-row')).toHaveCount(rows.length);
    for (const [index, [, product, quantity]] of rows.entries()) {
      const row = items(page).locator('kit-entry-row').nth(index);
      await expect(row).toContainText(product);
      await expect(row.getByRole('gridcell', { name: String(quantity), exact: true }).first()).toBeVisible();
    }
  }
});
