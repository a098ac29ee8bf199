import type { DatabaseSync } from 'node:sqlite';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { followCosts, touchGoods } from './cost-of-made-goods.ts';
import { boughtUntil, type Goods, ownedOn, stockWorth, worthOfLastBought, worthOfGoods } from './worth.ts';

/*
 * Whoever closes a year says what its stock is worth, and that may be more or less than the goods have cost. The difference belongs to the
 * goods that lie there: each piece of them is worth so much more or less from the next day on, wherever it is sold, sent back or used.
 */

/**
 * How much of what a stock is worth more than its goods have cost, or less, these can bear. The rest has nothing to do with them: what
 * would more than double their worth is that of other goods, which nobody counts here, and stays when these are sold.
 */
export function bearable(database: DatabaseSync, company: number, day: string, change: number): number {
  const [worth] = stockWorth(database, company, [day]);
  return change > worth ? 0 : Math.max(change, -worth);
}

/**
 * Makes the goods that lie there at the end of a day worth so much more, or less. Each gets its part, to the paisa. It belongs to the entry of
 * the year end, and goes with that.
 */
export function revalue(database: DatabaseSync, company: number, day: string, entry: number, change: number): void {
  const [all] = stockWorth(database, company, [day]);
  const owned = ownedOn(database, company, day);
  const bought = boughtUntil(database, company);
  // No row of a voucher stands behind them: they bear the number of their lot, below zero.
  const write = prepared(
    database,
    `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut, Owned,
       Cost, LotDate, LotVouID, LotRow)
     SELECT ?, -BillingID, ?, CompanyID, LocationID, WarehouseID, ProductID, BatchID, 0, 0, 0, ?, LotDate, LotVouID, LotRow FROM movements
     WHERE BillingID = ? AND ProductID = ? AND BatchID = ? AND Owned > 0 AND Cost IS NOT NULL LIMIT 1`,
  );
  let [counted, given] = [0, 0];
  followCosts(database, () => {
    for (const [key, [worth]] of worthOfGoods(database, company, [day], undefined, [owned])) {
      counted += worth;
      const part = roundTo(roundTo((change * counted) / all, 2) - given, 2);
      given += part;
      const [ProductID, BatchID] = key.split(' ').map(Number);
      const goods: Goods = { ProductID, BatchID };
      const lots: [row: number, each: number][] = [];
      let exact = 0;
      worthOfLastBought(owned.get(key)!, bought(goods, day), (row, each, pieces) => {
        lots.push([row, each]);
        exact += each * pieces;
      });
      for (const [row, each] of part ? lots : [])
        write.run(entry, day, (each * (worth + part - exact)) / exact, row, ProductID, BatchID);
    }
    touchGoods(database, entry);
  });
}
