import type { Records } from './records.ts';

/**
 * Goods that went back to a supplier are taken off the purchase that they came with: movements say beside which purchase
 * they stand. They also tell what their goods weigh, where a business keeps that.
 */
export function lots({ database }: Records): void {
  database.exec(`
    ALTER TABLE movements ADD COLUMN LotDate TEXT NOT NULL DEFAULT '';
    ALTER TABLE movements ADD COLUMN LotVouID INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE movements ADD COLUMN LotRow INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE movements ADD COLUMN GrossWeight REAL NOT NULL DEFAULT 0;
    ALTER TABLE movements ADD COLUMN NetWeight REAL NOT NULL DEFAULT 0;

    UPDATE movements SET LotDate = VouDate, LotVouID = VouID, LotRow = BillingID WHERE Cost IS NOT NULL;
    UPDATE movements SET (LotDate, LotVouID, LotRow) = (purchase.VouDate, purchase.VouID, purchase.BillingID)
      FROM items JOIN movements AS purchase ON purchase.BillingID = items.RefBillingID
      WHERE items.BillingID = movements.BillingID AND movements.Cost IS NOT NULL AND purchase.Cost IS NOT NULL
        AND purchase.ProductID = movements.ProductID AND purchase.BatchID = movements.BatchID
        AND purchase.VouDate <= movements.VouDate;

    UPDATE movements SET
        GrossWeight = coalesce(round((row.data ->> '$.GrossWeight') * part, 4), 0),
        NetWeight = coalesce(round((row.data ->> '$.NetWeight') * part, 4), 0)
      FROM items AS row, (
        SELECT MovementID AS moved, (QtyIn + QtyOut) / sum(QtyIn + QtyOut) OVER (PARTITION BY BillingID, QtyIn > 0) AS part
        FROM movements)
      WHERE moved = MovementID AND row.BillingID = movements.BillingID AND (row.data ->> '$.GrossWeight') > 0;

    DROP INDEX bought;
    CREATE INDEX bought ON movements
      (CompanyID, ProductID, BatchID, LotDate, LotVouID, LotRow, Owned DESC, VouDate, Cost) WHERE Cost IS NOT NULL;
  `);
}
