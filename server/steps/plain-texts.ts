import type { Records } from './records.ts';

/**
 * Forged requests could store a record in the place of a text. One that says by itself how it reads as a text keeps every list from
 * opening that shows it.
 */
export function plainTexts({ database }: Records): void {
  const found = database
    .prepare(`SELECT kind, id, data FROM records WHERE instr(data, '"toString":') OR instr(data, '"valueOf":')`)
    .all();
  const isStrange = (value: unknown) =>
    value !== null && typeof value === 'object' && ['toString', 'valueOf'].some((name) => Object.hasOwn(value, name));
  const mend = database.prepare('UPDATE records SET data = ? WHERE kind = ? AND id = ?');
  for (const { kind, id, data } of found) {
    const plain = JSON.parse(String(data), (_, value) => (isStrange(value) ? '' : value));
    mend.run(JSON.stringify(plain), kind, id);
  }
}
