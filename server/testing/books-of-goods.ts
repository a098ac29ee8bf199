import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { worthOn } from '../vouchers/stock/worth.ts';

/** What the books say of some goods: where they lie, how they moved, what they are worth on some days, and what each row has cost. */
export const booksOfGoods = (
  database: DatabaseSync,
  company: number,
  days: readonly string[],
  goods: readonly number[],
): Data => ({
  worth: [...worthOn(database, company, days, goods)].sort(([one], [other]) => one - other),
  moved: database
    .prepare(
      `SELECT VouID, BillingID, VouDate, LocationID, WarehouseID, ProductID, QtyIn, QtyOut, Owned, Cost FROM movements
       WHERE ProductID IN (SELECT value FROM json_each(?)) ORDER BY VouID, BillingID, LocationID, WarehouseID, QtyIn, Owned`,
    )
    .all(JSON.stringify(goods)),
  costs: database
    .prepare(
      `SELECT BillingID, data ->> '$.CostValue' AS cost, data ->> '$.CostRate' AS rate FROM items
       WHERE ProductID IN (SELECT value FROM json_each(?)) ORDER BY BillingID`,
    )
    .all(JSON.stringify(goods)),
});
