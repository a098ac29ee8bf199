import { createHash } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';

/*
 * A reply can get lost after the work was done, and the person sends the same thing again. So whoever enters something
 * sends a key with it that stays the same at every try, and here the server finds what it made of an earlier one.
 */

export const digestOf = (sent: unknown): string => createHash('sha256').update(JSON.stringify(sent)).digest('base64');

/** What became of an earlier try: the id of what was stored, whether the same was sent, and the log entry that it left. */
export function earlierTry(database: DatabaseSync, key: unknown, sent: unknown) {
  const row = database.prepare('SELECT ID, Digest, Entry FROM tries WHERE Key = ?').get(String(key));
  return row && { id: Number(row.ID), isSame: row.Digest === digestOf(sent), entry: Number(row.Entry) };
}

/** So many tries are remembered. Nobody sends anything again that is older. */
const remembered = 10_000;

export function rememberTry(database: DatabaseSync, key: unknown, sent: unknown, id: number, entry = 0): void {
  const { lastInsertRowid } = database
    .prepare('INSERT OR REPLACE INTO tries (Key, ID, Digest, Entry) VALUES (?, ?, ?, ?)')
    .run(String(key), id, digestOf(sent), entry);
  database.prepare('DELETE FROM tries WHERE TryID <= ?').run(Number(lastInsertRowid) - remembered);
}
