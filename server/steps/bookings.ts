import type { Records } from './records.ts';

/** Whoever books an appointment asks at once when somebody is free. */
export function bookings({ database }: Records): void {
  database.exec(`
    CREATE INDEX bookings ON items (data ->> '$.DeliveryDateTime')
      WHERE data ->> '$.DeliveryDateTime' IS NOT NULL AND RefBillingID = 0;
  `);
}
