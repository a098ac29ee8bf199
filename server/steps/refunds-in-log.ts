import type { Records } from './records.ts';

/**
 * The log tells of new bills by which goods came back, so that owners read them in their list. Of earlier ones it tells that they
 * did. Counters take goods back in rows below zero.
 */
export function refundsInLog({ database }: Records): void {
  database.exec(`
    UPDATE actions SET IsLoss = 1, Remarks = 'Goods came back' WHERE Action = 'Saved' AND VouID IN (
      SELECT VouID FROM vouchers WHERE VoucherType IN ('Sale Return', 'Sale Challan Return')
      UNION ALL
      SELECT items.VouID FROM items JOIN vouchers USING (VouID) WHERE items.Qty < 0 AND VoucherType = 'Sale'
    )`);
}
