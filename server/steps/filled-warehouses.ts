import type { Records } from './records.ts';

/** Each row of a voucher asks in which warehouses of its place goods have ever lain. There are as many shelves as goods. */
export function filledWarehouses({ database }: Records): void {
  database.exec('CREATE INDEX filled_warehouses ON lying (WarehouseID, LocationID)');
}
