import type { Records } from './records.ts';

/**
 * Bills keep what their sellers earn with them, and the interest that their party owes. What exists gets the rates by which reports
 * have told it until now.
 */
export function agreedRates({ database }: Records): void {
  database.exec(`
    WITH rates AS MATERIALIZED (
      SELECT id, json_object(
        'SalesPersonUserID', id,
        'CommissionRate', data ->> '$.CommissionRate',
        'ApplyCommissionPerPC', json(iif(data ->> '$.ApplyCommissionPerPC' IN (1, '1', 'true'), 'true', 'false'))
      ) AS rate
      FROM records WHERE kind = 'User' AND data ->> '$.CommissionRate' > 0
    ), sellers AS MATERIALIZED (
      SELECT VouID, SalesPersonUserID AS id FROM vouchers
      UNION SELECT VouID, data ->> '$.SalesPersonUserID' FROM items
    ), agreed AS MATERIALIZED (
      SELECT VouID, json_group_array(json(rate)) AS rates FROM sellers JOIN rates USING (id) GROUP BY VouID
    )
    UPDATE vouchers SET data = json_set(data, '$.Commissions', json(agreed.rates)) FROM agreed
    WHERE agreed.VouID = vouchers.VouID AND VoucherType IN ('Sale', 'Sale Return', 'Purchase', 'Purchase Return');

    UPDATE vouchers SET data = json_set(vouchers.data, '$.InterestRate', records.data ->> '$.Detail.InterestRate') FROM records
    WHERE kind = 'Account' AND id = AccountID AND records.data ->> '$.Detail.InterestRate' > 0;
  `);
}
