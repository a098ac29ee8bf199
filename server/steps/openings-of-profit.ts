import type { Records } from './records.ts';

const [income, expenses] = [3, 4];

/**
 * What was earned and spent before the books began stood on the day before them, and was missing in the profit of their first year. It
 * counts on their first day, unless a year end has signed that profit.
 */
export function openingsOfProfit({ database }: Records): void {
  database.exec(`
    WITH RECURSIVE nominal(id) AS (
      VALUES (${income}), (${expenses})
      UNION SELECT records.id FROM records JOIN nominal ON data ->> '$.ParentGroupID' = nominal.id WHERE kind = 'AccountGroup'
    ), openings AS (
      SELECT VouID, FinYear || '-04-01' AS day FROM vouchers AS opening JOIN records ON kind = 'Account' AND id = AccountID
      WHERE VoucherType = 'Opening Balance' AND records.data ->> '$.GroupID' IN (SELECT id FROM nominal) AND NOT EXISTS (
        SELECT 1 FROM vouchers WHERE CompanyID = opening.CompanyID AND FinYear = opening.FinYear
          AND data ->> '$.TDTO.IsTransferEntry' AND NOT IsCancelled)
    )
    UPDATE postings SET VouDate = openings.day FROM openings WHERE postings.VouID = openings.VouID;
  `);
}
