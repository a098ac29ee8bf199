import type { DatabaseSync, StatementSync } from 'node:sqlite';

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

const known = new WeakMap<DatabaseSync, Map<string, StatementSync>>();

/**
 * A statement that is asked for with every voucher, so that the database need not plan it each time. Its text is always the same:
 * it would else be kept once for each voucher or person.
 */
export function prepared(database: DatabaseSync, sql: string): StatementSync {
  const own = known.get(database) ?? new Map<string, StatementSync>();
  known.set(database, own);
  const statement = own.get(sql) ?? database.prepare(sql);
  own.set(sql, statement);
  return statement;
}
