import type { Records } from './records.ts';

/**
 * The day on which the bank had an entry on its own statement. It is no part of the voucher, which is written anew with
 * every edit.
 */
export function bankDates({ database }: Records): void {
  database.exec(`
    CREATE TABLE bank_dates (
      VouID INTEGER NOT NULL, AccountID INTEGER NOT NULL, BankDate TEXT NOT NULL, PRIMARY KEY (VouID, AccountID)
    ) WITHOUT ROWID
  `);
}
