import { DatabaseSync } from 'node:sqlite';
import { update } from './steps/update.ts';

/**
 * Opens the book in a file, or a new one in memory, and brings it up to date. What a book holds is told by the steps that
 * make it: see steps/steps.ts. One in memory can begin as the copy of another.
 */
export function openDatabase(file: string, copied?: Uint8Array): DatabaseSync {
  const database = new DatabaseSync(file);
  if (copied) database.deserialize(copied);
  database.exec('PRAGMA journal_mode = WAL; PRAGMA busy_timeout = 2000;');
  update(database, file);
  database.exec('PRAGMA foreign_keys = ON');
  return database;
}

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
