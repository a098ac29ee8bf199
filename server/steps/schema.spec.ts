/*
 * Makes one book from the documented schema and one through openDatabase, and compares their
 * tables, indexes and triggers by name. A step that changes any of them fails here until the
 * document follows.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { expect, test } from 'vitest';
import { openDatabase } from './open-database.ts';

/** What a book consists of, by name, however it is written. */
const partsOf = (database: DatabaseSync): Record<string, string> =>
  Object.fromEntries(
    database
      .prepare('SELECT name, sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY name')
      .all()
      .map(({ name, sql }) => [String(name), plain(String(sql))]),
  );

/**
 * Comments have to go while line breaks are there: on a single line, the first would swallow all
 * behind it.
 */
const plain = (sql: string): string =>
  sql
    .replaceAll(/--.*/g, '')
    .replaceAll('"', '')
    .replaceAll(/\s+/g, ' ')
    .replaceAll(/ ?([(),;]) ?/g, '$1')
    .trim();

test('docs/schema.sql shows the tables of a new book', () => {
  const [drawn, made] = [new DatabaseSync(':memory:'), openDatabase(':memory:')];
  drawn.exec(readFileSync(join(import.meta.dirname, '../../docs/schema.sql'), 'utf8'));
  expect(partsOf(drawn)).toEqual(partsOf(made));
});
