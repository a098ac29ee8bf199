import { renameSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { Failure } from '../basics/failures.ts';
import { Records } from './records.ts';
import { steps } from './steps.ts';

const versionOf = (database: DatabaseSync): number =>
  Number(database.prepare('PRAGMA user_version').get()!.user_version);

const isNew = (database: DatabaseSync): boolean => !database.prepare('SELECT 1 FROM sqlite_schema LIMIT 1').get();

/** Writes a whole copy of a book into a file, also while others work in it. */
export function copyBook(database: DatabaseSync, file: string): void {
  // Whoever has such a copy believes that his books are safe.
  if (isNew(database)) throw new Failure(`${basename(file)} is empty. Put back a copy of it: the README says how.`);
  const part = `${file}.part`;
  rmSync(part, { force: true });
  try {
    database.prepare('VACUUM INTO ?').run(part);
    renameSync(part, file);
  } finally {
    rmSync(part, { force: true });
  }
}

/**
 * Runs the steps that a book has not seen yet: all of them, or none if one fails. Before that a copy of the book is laid
 * beside it. The book's version is the number of steps it has seen. Answers whether an older book was brought up to date.
 */
export function update(database: DatabaseSync, file: string): boolean {
  const all = Object.entries(steps);
  const version = versionOf(database);
  if (version === all.length) return false;
  if (version > all.length)
    throw new Failure(
      `${basename(file)} was written by a newer version of Zorvik ERP. Start that version, or put back a copy.`,
    );
  if (!isNew(database)) copyBook(database, `${file}-before-update-${version}`);

  // Tables may be made anew while nothing checks what refers to them. It is checked at the end.
  database.exec('PRAGMA foreign_keys = OFF; BEGIN IMMEDIATE');
  try {
    const records = new Records(database);
    // Another process may have been quicker.
    for (const [name, step] of all.slice(versionOf(database))) {
      try {
        step(records);
      } catch (cause) {
        throw new Error(`"${file}" could not be updated (${name}). It is as it was.`, { cause });
      }
    }
    const [lost] = database.prepare('PRAGMA foreign_key_check').all();
    if (lost) throw new Error(`"${file}" could not be updated: rows of "${lost.table}" lead nowhere. It is as it was.`);
    database.exec(`PRAGMA user_version = ${all.length}; COMMIT`);
    return version > 0;
  } catch (failure) {
    if (database.isTransaction) database.exec('ROLLBACK');
    throw failure;
  }
}
