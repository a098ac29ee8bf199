import type { Records } from './records.ts';

/** What somebody does to a voucher tells from which device: he may have signed in at several. */
export function devicesOfActions({ database }: Records): void {
  database.exec("ALTER TABLE actions ADD COLUMN Workstation TEXT NOT NULL DEFAULT ''");
}
