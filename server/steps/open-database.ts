import { DatabaseSync } from 'node:sqlite';
import { update } from './update.ts';

/**
 * Opens the book in a file, or a new one in memory, and brings it up to date. What a book holds is told by the steps that
 * make it: see steps/steps.ts. One in memory can begin as the copy of another. `finish` does with an older book what follows from
 * these steps, and needs the rules by which vouchers are written now.
 */
export function openDatabase(
  file: string,
  copied?: Uint8Array,
  finish: (database: DatabaseSync) => void = () => undefined,
): DatabaseSync {
  const database = new DatabaseSync(file);
  if (copied) database.deserialize(copied);
  database.exec('PRAGMA journal_mode = WAL; PRAGMA busy_timeout = 2000;');
  const isUpdated = update(database, file);
  database.exec('PRAGMA foreign_keys = ON');
  if (isUpdated) finish(database);
  return database;
}
