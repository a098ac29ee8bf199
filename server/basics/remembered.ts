import type { DatabaseSync } from 'node:sqlite';

/** The kinds of records of which the book says when one was changed. */
type Marked = 'Product' | 'Account';

/**
 * What was read of all records of a kind stays in memory until one of them changes: searches need it at every key. The book keeps a
 * mark for each such kind, which its triggers change.
 */
export function remembered<T>(kind: Marked, read: (database: DatabaseSync) => T): (database: DatabaseSync) => T {
  const known = new WeakMap<DatabaseSync, { mark: unknown; value: T }>();
  return (database) => {
    const mark = database.prepare('SELECT value FROM numbers WHERE name = ?').get(`${kind}Mark`)?.value;
    const before = known.get(database);
    if (before && before.mark === mark) return before.value;
    const value = read(database);
    known.set(database, { mark, value });
    return value;
  };
}
