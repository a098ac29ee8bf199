import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { fieldsOf, kinds } from './kinds.ts';

/**
 * The masters of a book while its steps run. The program's own store may need columns that a later step brings; this one
 * relies on nothing but what the very first books had.
 */
export class Records {
  readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  list(kind: string): Data[] {
    const rows = this.database.prepare('SELECT data FROM records WHERE kind = ? ORDER BY id').all(kind);
    return rows.map(({ data }) => JSON.parse(String(data)));
  }

  find(kind: string, name: string): Data | undefined {
    const row = this.database.prepare('SELECT data FROM records WHERE kind = ? AND name = ?').get(kind, name);
    return row && JSON.parse(String(row.data));
  }

  /**
   * Adds a record and answers it with its id. Unless it brings an id it gets the next one. A book that has a record of this
   * name keeps its own, and that one is answered. The ids of accounts and account groups below 101 are for steps alone.
   */
  add(kind: string, record: Data): Data {
    const [id, name] = fieldsOf(kind);
    const known = this.find(kind, record[name]);
    if (known) return known;
    const added = { ...record, [id]: record[id] ?? this.nextID(kind) };
    this.database
      .prepare('INSERT INTO records (kind, id, name, data) VALUES (?, ?, ?, ?)')
      .run(kind, added[id], String(added[name]), JSON.stringify(added));
    return added;
  }

  /** Changes every record of a kind in place. One that gets another id moves there. */
  change(kind: string, change: (record: Data) => void): void {
    const [id, name] = fieldsOf(kind);
    const update = this.database.prepare('UPDATE records SET id = ?, name = ?, data = ? WHERE kind = ? AND id = ?');
    for (const record of this.list(kind)) {
      const before = record[id];
      change(record);
      update.run(record[id], String(record[name] ?? '').trim(), JSON.stringify(record), kind, before);
    }
  }

  /** The entries of all lookup lists share one row of numbers. */
  private nextID(kind: string): number {
    const others = Object.keys(kinds).map((other) => `'${other}'`);
    const among = kind in kinds ? 'kind = ?' : `? <> '' AND kind NOT IN (${others.join(', ')})`;
    const row = this.database.prepare(`SELECT coalesce(max(id), 0) + 1 AS id FROM records WHERE ${among}`).get(kind);
    // What was deleted keeps its number.
    const given = this.database.prepare('SELECT value FROM numbers WHERE name = ?').get(fieldsOf(kind)[0]);
    return Math.max(Number(row!.id), Number(given?.value ?? 0) + 1);
  }
}
