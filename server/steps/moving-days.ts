import type { Records } from './records.ts';

/**
 * The index of movements by days is for those who ask for it by its condition. The database took it for others too, who want
 * one product, and read the movements of all.
 */
export function movingDays({ database }: Records): void {
  database.exec(`
    DROP INDEX movements_by_day;
    CREATE INDEX movements_by_day ON movements (CompanyID, VouDate, ProductID, BatchID, LocationID, WarehouseID, QtyIn, QtyOut,
      Owned) WHERE VouDate <> '';
  `);
}
