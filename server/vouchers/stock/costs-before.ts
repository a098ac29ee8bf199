import type { DatabaseSync } from 'node:sqlite';
import { isRemaking } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { storedRow } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { atCostOfToday } from './cost-of-made-goods.ts';
import { worthOfRows } from './goods-in-and-out.ts';

/**
 * What goods had cost when they went, by the ids of their rows. It stays so as long as the same goods go on the same day: what was
 * bought or found out since changes the profit of no old bill. What was made of others costs what all of these did, so there only all
 * rows together stay.
 */
export function costsBefore(database: DatabaseSync, voucher: Voucher): Map<number, number> {
  const { VouID = 0, VouDate, kind, items, Amount } = voucher;
  const remakes = isRemaking(kind);
  // What was bought has cost what its own row says.
  if (!VouID || (kind.trade === 'buys' && !remakes)) return new Map();
  const rows = prepared(
    database,
    `SELECT items.data, vouchers.Amount FROM items JOIN vouchers USING (VouID) WHERE VouID = ? AND VouDate = ?`,
  ).all(VouID, VouDate);
  const saved = new Map(rows.map(({ data }) => storedRow(data)).map((row) => [row.BillingID, row]));
  const goodsOf = (row: BDDTO) =>
    [row.ProductID, row.RefBillingID, row.BatchName, piecesOf(row)].map((part) => part || 0);
  const costs = new Map(
    items.flatMap((row) => {
      const before = saved.get(row.BillingID);
      const isSame = before?.CostValue !== undefined && goodsOf(before).join() === goodsOf(row).join();
      return isSame ? [[number(row.BillingID), number(before.CostValue)] as const] : [];
    }),
  );
  // A production was opened with what it costs by now, and nobody has changed that.
  const byNow = kind.parts && worthOfRows(kind, atCostOfToday(database, VouID, kind, [...saved.values()]));
  const isSame = rows[0]?.Amount === Amount || byNow === Amount;
  const isWhole = costs.size === saved.size && costs.size === items.length && isSame;
  return remakes && !isWhole ? new Map() : costs;
}
