import type { Records } from './records.ts';

/** Each save asks which years are closed. An index names the few entries that say so, among all journals. */
export function yearEnds({ database }: Records): void {
  database.exec(`
    CREATE INDEX year_ends ON vouchers (CompanyID, FinYear) WHERE data ->> '$.TDTO.IsTransferEntry';
  `);
}
