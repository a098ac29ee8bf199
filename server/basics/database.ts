import { DatabaseSync } from 'node:sqlite';

/** Runs work that is stored whole or not at all. */
export function transaction<T>(database: DatabaseSync, work: () => T): T {
  if (database.isTransaction) return work();
  database.exec('BEGIN IMMEDIATE');
  try {
    const result = work();
    database.exec('COMMIT');
    return result;
  } catch (failure) {
    // A full disk ends the transaction by itself, and what is told is why it failed.
    if (database.isTransaction) database.exec('ROLLBACK');
    throw failure;
  }
}
