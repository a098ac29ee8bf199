import type { Records } from './records.ts';

/**
 * A merge skips rows that are there twice, and the database then skips in its triggers, too, what would replace something: the
 * marks of the goods stayed, and reports went on telling what these were worth before. Marks are updated by name from now on,
 * which nothing skips.
 */
export function marksAfterMerges({ database }: Records): void {
  const triggers = database.prepare("SELECT name, sql FROM sqlite_schema WHERE type = 'trigger'").all();
  for (const { name, sql } of triggers) {
    const mended = String(sql).replaceAll(
      /INSERT OR REPLACE INTO (numbers VALUES [^;]+);/g,
      'INSERT INTO $1 ON CONFLICT DO UPDATE SET value = excluded.value;',
    );
    if (mended !== sql) database.exec(`DROP TRIGGER ${name}; ${mended}`);
  }
}
