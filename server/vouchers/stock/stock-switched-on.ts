import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { rowText, storedRow } from '../record/stored-rows.ts';
import { followProduct } from './cost-of-made-goods.ts';
import { asTyped } from './moved-again.ts';
import { storeMovements, withCost } from './movements.ts';

/** Rows whose goods were billed while no stock was kept. A service lies on no shelf in any case. */
const unmoved = `
  FROM items JOIN vouchers USING (VouID) JOIN records ON kind = 'Product' AND id = items.ProductID
  WHERE items.data ->> '$.NoInventory' AND NOT coalesce(records.data ->> '$.NoInventory', 0) AND NOT IsCancelled`;

/** Moves the goods of all vouchers that were written while no stock was kept, the earliest first. */
export function moveLate(database: DatabaseSync): void {
  const rowsOf = database.prepare(`SELECT items.data ${unmoved} AND VouID = ?`);
  const change = database.prepare('UPDATE items SET data = ? WHERE BillingID = ?');
  const products = new Set<number>();
  for (const { VouID } of database.prepare(`SELECT DISTINCT VouID ${unmoved} ORDER BY VouDate, VouID`).all()) {
    const id = Number(VouID);
    const rows = rowsOf.all(id).map(({ data }): Data => ({ ...storedRow(data), NoInventory: false }));
    for (const row of rows) change.run(rowText(row), row.BillingID);
    const voucher = asTyped(database, id);
    if (!voucher.kind.stock) continue;
    const costs = storeMovements(database, id, voucher);
    for (const row of rows) {
      change.run(rowText(withCost(voucher.kind, row, costs.get(row.BillingID))), row.BillingID);
      products.add(row.ProductID);
    }
  }
  for (const product of products) followProduct(database, product);
}
