import type { Records } from './records.ts';

/**
 * Returns say themselves that their goods were exchanged, since the setting for it may change. Where it holds, those are exchanged
 * that paid nothing to their party.
 */
export function exchangeReturns({ database }: Records): void {
  database.exec(`
    WITH company AS (
      SELECT data ->> '$.Company.ExchangeAccountID' AS account,
        data ->> '$.Company.MaintainSalesReturnWithExchangeAccount' IN (1, '1', 'true') AS always
      FROM records WHERE kind = 'Setting' AND id = 1
    )
    UPDATE vouchers SET data = json_set(data, '$.BMDTO.IsExchanged', json('true')) FROM company
    WHERE VoucherType = 'Sale Return' AND account > 0 AND (always OR AccountID = account)
      AND NOT EXISTS (
        SELECT 1 FROM postings WHERE postings.VouID = vouchers.VouID AND postings.AccountID = vouchers.AccountID AND Debit > 0
      );
  `);
}
