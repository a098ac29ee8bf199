/*
 * Gives a purchase list and a sale list the same two rows, runs the step, and checks that "SALES
 * RATE" turns into "PURCHASE RATE" in the purchase list alone, both in its rows and in its record,
 * while "MRP" stays.
 */
import { expect, test } from 'vitest';
import { openDatabase } from './open-database.ts';
import { purchaseLists } from './purchase-lists.ts';
import { Records } from './records.ts';

test('lists of suppliers reckon from what they did, and those of customers stay', () => {
  const database = openDatabase(':memory:');
  const records = new Records(database);
  const row = database.prepare("INSERT INTO price_rows VALUES (NULL, ?, ?, 0, ?, 0, 0, ?, 'DISCOUNT %', 25)");
  for (const PricelistVoucherType of ['Purchase', 'Sale']) {
    const list = { PricelistName: PricelistVoucherType, PricelistVoucherType, ApplicableOn: 'SALES RATE' };
    const { PricelistID } = records.add('PriceList', list);
    // The group is 1 for the first row and 2 for the second, because a list may not price the same
    // goods twice: `price_rows_by_goods` is unique.
    ['SALES RATE', 'MRP'].forEach((base, index) => row.run(PricelistID, index, index + 1, base));
  }
  purchaseLists(records);
  const bases = database.prepare('SELECT ApplicableOn FROM price_rows ORDER BY PricelistID, SNo').all();
  expect(bases.map(({ ApplicableOn }) => ApplicableOn)).toEqual(['PURCHASE RATE', 'MRP', 'SALES RATE', 'MRP']);
  expect(records.list('PriceList').map(({ ApplicableOn }) => ApplicableOn)).toEqual(['PURCHASE RATE', 'SALES RATE']);
  database.close();
});
