/*
 * Stores batches at piece prices that came from strips, runs the step, and reckons each price back
 * to a strip of 12 to see that it costs what was typed.
 */
import { expect, test } from 'vitest';
import { openDatabase } from './open-database.ts';
import { packPrices } from './pack-prices.ts';
import { Records } from './records.ts';

test('batches that came in strips are still sold by the strip at what was typed', () => {
  const book = openDatabase(':memory:');
  const records = new Records(book);
  const Units = [
    { Conversion: 1, SalesRate: 9.96 },
    { Conversion: 12, SalesRate: 119.5 },
  ];
  const { ProductID } = records.add('Product', { ProductName: 'Tablet', SalesRate: 9.96, Units });
  // 119.5 / 12 and 110 / 12 are no whole paise, but whole again times 12, so the step takes them
  // for strip prices: 110 / 12 becomes 110 * 9.96 / 119.5, about 9.1682. The last, 9.96, is whole
  // and stays.
  const kept = [119.5 / 12, 110 / 12, 9.96];
  kept.forEach((SalesRate, index) => records.add('Batch', { BatchName: `S${index}`, ProductID, SalesRate }));
  packPrices(records);
  const ofStrip = records
    .list('Batch')
    .filter((batch) => batch.ProductID === ProductID)
    .map(({ SalesRate }) => Number(((SalesRate * 119.5) / 9.96).toFixed(4)));
  expect(ofStrip).toEqual([119.5, 110, 119.5]);
  book.close();
});
