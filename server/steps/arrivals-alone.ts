import type { Records } from './records.ts';

/**
 * The index of what came last holds goods that came or went back, and not what year ends have said of their worth: lists of stock would
 * look through that first.
 */
export function arrivalsAlone({ database }: Records): void {
  database.exec(`
    DROP INDEX arrivals;
    CREATE INDEX arrivals ON movements (CompanyID, ProductID, BatchID, LocationID, VouDate, VouID, MovementID)
      WHERE QtyIn > 0 OR QtyOut > 0 AND Cost < 0;
  `);
}
