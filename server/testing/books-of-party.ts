import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';

const told = {
  postings: `SELECT VouID, postings.AccountID, round(sum(Debit - Credit), 2) AS amount FROM postings JOIN vouchers USING (VouID)
    WHERE vouchers.AccountID = ?1 GROUP BY 1, 2 HAVING abs(sum(Debit - Credit)) > 0.005`,
  bills: `SELECT VouID, RefVouID, round(sum(Debit - Credit), 2) AS amount FROM bills
    WHERE AccountID = ?1 GROUP BY 1, 2 HAVING abs(sum(Debit - Credit)) > 0.005`,
  rows: 'SELECT BillingID, items.data FROM items JOIN vouchers USING (VouID) WHERE AccountID = ?1 ORDER BY BillingID',
  vouchers: `SELECT VouID, VoucherType AS type, Amount, IsCancelled, data ->> '$.TDTO.Discount' AS discount, (
      SELECT json_group_array(told) FROM (
        SELECT json_array(value ->> '$.RefVouID', value ->> '$.AccountID', round(sum(value ->> '$.Amount'), 2)) AS told
        FROM json_each(vouchers.data, '$.LetOffList') GROUP BY value ->> '$.RefVouID', value ->> '$.AccountID')) AS takenBack
    FROM vouchers WHERE AccountID = ?1 ORDER BY VouID`,
};

/** All that the books say of a party, and of the money that it has paid or got. */
export const booksOf = (database: DatabaseSync, party: number): Data =>
  Object.fromEntries(
    Object.entries(told).map(([name, sql]) => [
      name,
      database
        .prepare(sql)
        .all(party)
        .map(({ data, ...row }) => (data ? { ...row, ...JSON.parse(String(data)) } : row)),
    ]),
  );
