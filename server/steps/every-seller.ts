import type { Records } from './records.ts';

/**
 * Bills also keep that nothing was agreed with a seller, so the first commission that he gets is for the bills after it. Whoever is not
 * named by a bill yet gets the rate by which reports have told it until now.
 */
export function everySeller({ database }: Records): void {
  database.exec(`
    WITH sellers AS MATERIALIZED (
      SELECT VouID, SalesPersonUserID AS seller FROM vouchers
      UNION SELECT VouID, data ->> '$.SalesPersonUserID' FROM items
    ), rates AS MATERIALIZED (
      SELECT VouID, json_object(
        'SalesPersonUserID', seller,
        'CommissionRate', coalesce(records.data ->> '$.CommissionRate', 0),
        'ApplyCommissionPerPC', json(iif(records.data ->> '$.ApplyCommissionPerPC' IN (1, '1', 'true'), 'true', 'false'))
      ) AS rate
      FROM sellers JOIN records ON kind = 'User' AND id = seller JOIN vouchers USING (VouID)
      WHERE VoucherType IN ('Sale', 'Sale Return', 'Purchase', 'Purchase Return')
        AND NOT EXISTS (
          SELECT 1 FROM json_each(vouchers.data, '$.Commissions') WHERE value ->> '$.SalesPersonUserID' = seller
        )
      UNION ALL SELECT VouID, value FROM vouchers, json_each(data, '$.Commissions')
    ), agreed AS MATERIALIZED (
      SELECT VouID, json_group_array(json(rate)) AS rates FROM rates GROUP BY VouID
    )
    UPDATE vouchers SET data = json_set(data, '$.Commissions', json(agreed.rates)) FROM agreed
    WHERE agreed.VouID = vouchers.VouID;
  `);
}
