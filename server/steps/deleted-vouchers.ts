import type { Records } from './records.ts';

/**
 * Deleted vouchers keep what they were, so that reports can say where and about whom they were.
 * The log tells which edits took something from the business; of earlier ones only
 * the amounts are known that became smaller, and of an order only its advance counts.
 */
export function deletedVouchers({ database }: Records): void {
  database.exec(`CREATE TABLE deleted_vouchers AS SELECT * FROM vouchers WHERE false;
    CREATE UNIQUE INDEX deleted_by_id ON deleted_vouchers (VouID);
    ALTER TABLE actions ADD COLUMN IsLoss INTEGER NOT NULL DEFAULT 0`);
  const mark = database.prepare('UPDATE actions SET IsLoss = 1 WHERE ActionID = ?');
  const edits = database
    .prepare(
      `SELECT ActionID, Remarks, VoucherType FROM actions JOIN vouchers USING (VouID)
       WHERE Action = 'Edited' AND VoucherType IN ('Sale', 'Receipt', 'Sale Order', 'Job Card')`,
    )
    .all();
  for (const { ActionID, Remarks, VoucherType } of edits) {
    const isOrder = VoucherType === 'Sale Order' || VoucherType === 'Job Card';
    const told = isOrder ? (/advance .*/.exec(String(Remarks))?.[0] ?? '') : String(Remarks);
    const isLess = [...told.matchAll(/(-?[\d,.]+) became (-?[\d,.]+)/g)].some(([, ...amounts]) => {
      const [old, now] = amounts.map((amount) => Number(amount.replaceAll(',', '')));
      return now < old;
    });
    if (isLess) mark.run(ActionID);
  }
}
