import type { Records } from './records.ts';

/** Money on account pays the bills that a person names, so no row of a bill tells any more because of which voucher it came. */
export function noCauses({ database }: Records): void {
  database.exec('DROP INDEX bills_by_cause; ALTER TABLE bills DROP COLUMN CauseVouID');
}
