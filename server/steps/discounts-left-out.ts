import type { Records } from './records.ts';

/**
 * Two sorts of papers did not keep what they had let their party off. Receipts that took as much too much for another bill seemed to let
 * off nothing. Notes without goods, such as for a scratch, told no bill where the business names none: there they settled what lay beside
 * them on the account.
 */
export function discountsLeftOut({ database }: Records): void {
  database.exec(`
    UPDATE vouchers SET data = json_set(data, '$.DiscountList', (
      SELECT json_group_array(json_object('RefVouID', value ->> '$.RefVouID', 'Discount', value ->> '$.Discount'))
      FROM json_each(vouchers.data, '$.OutstandingList') WHERE value ->> '$.Discount' > 0))
    WHERE VoucherType IN ('Receipt', 'Payment') AND NOT IsCancelled AND data ->> '$.DiscountList' IS NULL
      AND EXISTS (SELECT 1 FROM postings WHERE postings.VouID = vouchers.VouID)
      AND EXISTS (SELECT 1 FROM json_each(data, '$.OutstandingList') WHERE value ->> '$.Discount' > 0);

    WITH notes AS (
      SELECT VouID, AccountID, CompanyID FROM vouchers
      WHERE VoucherType IN ('Credit Note', 'Debit Note') AND NOT IsCancelled AND data ->> '$.DiscountList' IS NULL
        AND (NOT EXISTS (SELECT 1 FROM bills WHERE bills.VouID = vouchers.VouID)
          OR EXISTS (SELECT 1 FROM records WHERE kind = 'Setting' AND data ->> '$.Company.DisableBillwise'))
    ), papers AS (
      SELECT VouID, VouDate, AccountID, CompanyID, sum(Debit - Credit) AS owed FROM postings
      WHERE (AccountID, CompanyID) IN (SELECT AccountID, CompanyID FROM notes)
      GROUP BY VouID, AccountID, CompanyID HAVING abs(owed) > 0.005
    ), lined AS MATERIALIZED (
      SELECT *, sum(abs(owed)) OVER (PARTITION BY AccountID, CompanyID, owed > 0 ORDER BY VouDate, VouID) AS until FROM papers
    ), shares AS (
      SELECT note.VouID, bill.VouID AS bill,
        round(min(note.until, bill.until) - max(note.until - abs(note.owed), bill.until - abs(bill.owed)), 2) AS part
      FROM notes CROSS JOIN lined AS note USING (VouID, AccountID, CompanyID)
        CROSS JOIN lined AS bill ON bill.AccountID = note.AccountID AND bill.CompanyID = note.CompanyID AND bill.owed * note.owed < 0
    )
    UPDATE vouchers SET data = json_set(data, '$.DiscountList', json(found.list))
    FROM (
      SELECT VouID, json_group_array(json_object('RefVouID', bill, 'Discount', part)) AS list FROM shares WHERE part > 0 GROUP BY VouID
    ) AS found WHERE found.VouID = vouchers.VouID;
  `);
}
