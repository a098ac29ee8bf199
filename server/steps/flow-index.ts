import type { Records } from './records.ts';

/** One index holds the movements of goods in their order: what lies where, and its worth, are reckoned from it alone. */
export function flowIndex({ database }: Records): void {
  database.exec(`
    DROP INDEX shelves;
    CREATE INDEX flow ON movements (CompanyID, ProductID, BatchID, VouDate, VouID, MovementID, LocationID, WarehouseID,
      QtyIn, QtyOut, Owned, Cost);
  `);
}
