import type { Records } from './records.ts';

/**
 * A purchase says what goods have cost that became others before it came. An index finds these among all that was ever sold: movements of
 * material name their own voucher as its lot.
 */
export function goodsThatBecameOthers({ database }: Records): void {
  database.exec(`
    UPDATE movements SET LotVouID = VouID WHERE Cost IS NULL AND Owned < 0
      AND VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('Production', 'Stock Journal'));
    CREATE INDEX became_others ON movements (CompanyID, ProductID, BatchID, VouDate) WHERE Cost IS NULL AND LotVouID > 0;
  `);
}
