import type { Records } from './records.ts';

/**
 * Accounts whose bills had not been followed for a while kept a list that never came to their ledger again. What is missing
 * there becomes open bills, or money on account.
 */
export function followedBills({ database }: Records): void {
  database.exec(`
    INSERT INTO bills (VouID, AccountID, RefType, RefNo, RefVouID, VouDate, DueDate, Debit, Credit)
      SELECT missing.VouID, missing.AccountID,
        iif(EXISTS (SELECT 1 FROM items WHERE items.VouID = missing.VouID) OR VoucherType = 'Opening Balance', 'NR', 'OA'),
        FullNo, missing.VouID, VouDate,
        date(VouDate, '+' || coalesce(CAST(vouchers.data ->> '$.BMDDTO.DueDays' AS INTEGER), 0) || ' days'),
        max(0, missing.amount), max(0, -missing.amount)
      FROM (
        SELECT AccountID, VouID, round(sum(part), 2) AS amount FROM (
          SELECT AccountID, VouID, Debit - Credit AS part FROM postings
          UNION ALL SELECT AccountID, VouID, Credit - Debit FROM bills)
        GROUP BY AccountID, VouID HAVING abs(sum(part)) > 0.005
      ) AS missing
      JOIN records ON kind = 'Account' AND id = missing.AccountID AND records.data ->> '$.IsBillwiseOn'
      JOIN vouchers ON vouchers.VouID = missing.VouID;
  `);
}
