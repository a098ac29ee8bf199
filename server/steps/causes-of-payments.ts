import type { Records } from './records.ts';

/**
 * Money on account pays a bill when its goods come back, though nobody has said so. The bill tells from now on because of which voucher
 * that was: when it goes, the money goes back. In earlier books it was the last return of these goods.
 */
export function causesOfPayments({ database }: Records): void {
  database.exec(`
    ALTER TABLE bills ADD COLUMN CauseVouID INTEGER;
    CREATE INDEX bills_by_cause ON bills (CauseVouID) WHERE CauseVouID IS NOT NULL;
    UPDATE bills SET CauseVouID = (
      SELECT max(taken.VouID) FROM items AS sold CROSS JOIN items AS taken ON taken.RefBillingID = sold.BillingID
      WHERE sold.VouID = bills.RefVouID AND taken.RefBillingID > 0)
    WHERE RefVouID <> VouID AND VouID IN (
        SELECT VouID FROM vouchers WHERE VoucherType IN ('Receipt', 'Payment', 'Journal', 'Credit Note', 'Debit Note') AND SourceVouID IS NULL)
      AND NOT EXISTS (
        SELECT 1 FROM vouchers, json_each(data, '$.OutstandingList')
        WHERE vouchers.VouID = bills.VouID AND value ->> '$.RefVouID' = bills.RefVouID);
  `);
}
