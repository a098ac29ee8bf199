import type { Records } from './records.ts';

/**
 * The whole number of a voucher is stored with it, and what stands around the counted part ("EXP/26-27/#"), since places
 * with prefixes of their own count for themselves. Saves are known by their keys, so that none is stored twice.
 */
export function wholeNumbers(records: Records): void {
  records.database.exec(`
    ALTER TABLE vouchers ADD COLUMN FullNo TEXT NOT NULL DEFAULT '';
    ALTER TABLE vouchers ADD COLUMN Frame TEXT NOT NULL DEFAULT '#';
    UPDATE vouchers SET FullNo = VouNo;
    DROP INDEX vouchers_by_number;
    CREATE UNIQUE INDEX vouchers_by_number ON vouchers (VoucherTypeID, CompanyID, FinYear, Frame, VouNo);
    CREATE TABLE tries (
      TryID INTEGER PRIMARY KEY, Key TEXT NOT NULL UNIQUE, ID INTEGER NOT NULL, Digest TEXT NOT NULL, Entry INTEGER NOT NULL
    );`);
  // Until now people typed numbers into every series.
  records.change('VoucherType', (series) => (series.AllowManualNos = true));
}
