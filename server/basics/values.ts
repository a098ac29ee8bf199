import type { Data } from '../../src/app/kit/data.ts';

/** A number as a client may have told it; 0 for whatever is none. */
export const number = (value: unknown): number => Number(value) || 0;

/** The ids in a text such as "3,17". */
export const ids = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .map(Number)
    .filter(Boolean);

/** Compares two lists by the first of their values that differ, as a sort wants it. */
export function compareLists(one: readonly any[], other: readonly any[]): number {
  const at = one.findIndex((value, index) => value !== other[index]);
  return at < 0 ? 0 : one[at] < other[at] ? -1 : 1;
}

/** Compares names in the order in which searches list people and goods. */
export const { compare: compareNames } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** These fields of a record, as far as it has them. */
export const only = (fields: string, record: Data = {}): Data =>
  Object.fromEntries(
    fields
      .trim()
      .split(/\s+/)
      .filter((field) => Object.hasOwn(record, field))
      .map((field) => [field, record[field]]),
  );
