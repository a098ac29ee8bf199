import type { DatabaseSync } from 'node:sqlite';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { number } from '../../basics/values.ts';
import { storedRow } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';

/**
 * What sold goods had cost when they went, by the ids of their rows. It stays so as long as the same goods go on the same day: what
 * was bought or found out since changes the profit of no old bill.
 */
export function costsBefore(database: DatabaseSync, { VouID = 0, VouDate, kind, items }: Voucher): Map<number, number> {
  const rows = database
    .prepare('SELECT items.data FROM items JOIN vouchers USING (VouID) WHERE VouID = ? AND VouDate = ?')
    .all(kind.trade === 'sells' ? VouID : 0, VouDate);
  const saved = new Map(rows.map(({ data }) => storedRow(data)).map((row) => [row.BillingID, row]));
  const goodsOf = (row: BDDTO) =>
    [row.ProductID, row.RefBillingID, row.BatchName, piecesOf(row)].map((part) => part || 0);
  return new Map(
    items.flatMap((row) => {
      const before = saved.get(row.BillingID);
      const isSame = before?.CostValue !== undefined && goodsOf(before).join() === goodsOf(row).join();
      return isSame ? [[number(row.BillingID), number(before.CostValue)] as const] : [];
    }),
  );
}
