import type { Data } from '../src/app/kit/data.ts';

/** A number as a client may have told it; 0 for whatever is none. */
export const number = (value: unknown): number => Number(value) || 0;

/** The ids in a text such as "3,17". */
export const ids = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .map(Number)
    .filter(Boolean);

/** These fields of a record, as far as it has them. */
export const only = (fields: string, record: Data = {}): Data =>
  Object.fromEntries(
    fields
      .trim()
      .split(/\s+/)
      .filter((field) => Object.hasOwn(record, field))
      .map((field) => [field, record[field]]),
  );
