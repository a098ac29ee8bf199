/*
 * Builds by hand one purchase of two batches, runs the step on it and reads the batches back. Both
 * were bought at 100 for a unit that holds 10, but only batch 901 still has that rate.
 */
import { expect, test } from 'vitest';
import { batchCosts } from './batch-costs.ts';
import { openDatabase } from './open-database.ts';
import { Records } from './records.ts';

test('what a strip had cost becomes the cost of a tablet, unless somebody has corrected it', () => {
  const book = openDatabase(':memory:');
  // Rows below may then refer to records that do not exist.
  book.exec('PRAGMA foreign_keys = OFF');
  const BIList = [901, 902].map((BatchID) => ({ BatchID, BillingID: 901, PurchaseRate: 100 }));
  const voucher = JSON.stringify({ BIList });
  // Required columns are read from the table itself and get 0 unless known has a value, so the
  // insert needs no list of them.
  const columns = book
    .prepare("SELECT name, type FROM pragma_table_info('vouchers') WHERE \"notnull\" AND name <> 'VouID'")
    .all();
  const known: Record<string, string> = { VoucherType: 'Purchase', data: voucher };
  const names = columns.map(({ name }) => String(name));
  book
    .prepare(`INSERT INTO vouchers (VouID, ${names.join(', ')}) VALUES (901, ${names.map(() => '?').join(', ')})`)
    .run(...names.map((name) => known[name] ?? 0));
  book
    .prepare(
      `INSERT INTO items (BillingID, VouID, SNo, RefBillingID, ProductID, Qty, Amount, TaxableAmount, TaxAmount, data)
       VALUES (901, 901, 1, 0, 1, 1, 0, 0, 0, '{"Conversion":10}')`,
    )
    .run();
  // For 901 the rate is still what was paid, so it becomes 100 / 10 = 10. The 11 of 902 differs
  // from 100 and stays.
  for (const [BatchID, PurchaseRate] of [
    [901, 100],
    [902, 11],
  ]) {
    const data = JSON.stringify({
      BatchID,
      BatchName: `B${BatchID}`,
      PurchaseRate,
      CostRate: PurchaseRate,
      SalesRate: 15,
    });
    book.prepare("INSERT INTO records VALUES ('Batch', ?, ?, ?)").run(BatchID, `B${BatchID}`, data);
  }
  batchCosts(new Records(book));
  const rates = new Records(book).list('Batch').filter(({ BatchID }) => BatchID > 900);
  expect(rates.map(({ PurchaseRate, CostRate, SalesRate }) => [PurchaseRate, CostRate, SalesRate])).toEqual([
    [10, 10, 15],
    [11, 11, 15],
  ]);
  book.close();
});
