import type { Records } from './records.ts';

const places = ['CompanyID', 'ProductID', 'BatchID', 'LocationID', 'WarehouseID'];

/**
 * A shelf that no movement names any more is forgotten. It stayed with nothing on it, and once its product was deleted, no
 * report about stock opened again.
 */
export function emptiedShelves({ database }: Records): void {
  const unnamed = `NOT EXISTS (
    SELECT 1 FROM movements WHERE ${places.map((field) => `movements.${field} = lying.${field}`).join(' AND ')})`;
  database.exec(`
    DELETE FROM lying WHERE ${unnamed};
    CREATE TRIGGER shelf_emptied AFTER UPDATE ON lying WHEN new.Qty = 0 AND new.Owned = 0 BEGIN
      DELETE FROM lying WHERE ${places.map((field) => `${field} = new.${field}`).join(' AND ')} AND ${unnamed};
    END;
  `);
}
