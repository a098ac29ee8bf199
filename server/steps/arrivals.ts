import type { Records } from './records.ts';

/**
 * What lies at a place came last. An index finds the last arrivals of some goods there, among all that was ever sold of them: else
 * lists of stock would take longer with every year.
 */
export function arrivals({ database }: Records): void {
  database.exec(`
    CREATE INDEX arrivals ON movements (CompanyID, ProductID, BatchID, LocationID, VouDate, VouID, MovementID)
      WHERE QtyIn > 0 OR Cost < 0;
  `);
}
