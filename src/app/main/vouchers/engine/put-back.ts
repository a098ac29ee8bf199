import type { Data } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';

const isRecord = (value: unknown): value is Data =>
  value !== null && typeof value === 'object' && !(value instanceof Date);

/** Whether two values read the same, however deep. */
export function same(one: unknown, other: unknown): boolean {
  if (!isRecord(one) || !isRecord(other))
    return Object.is(one instanceof Date ? +one : one, other instanceof Date ? +other : other);
  const fields = Object.keys(one);
  return fields.length === Object.keys(other).length && fields.every((field) => same(one[field], other[field]));
}

/** The rows of a reply, in the records that are on the screen already: a cell that is being typed into keeps its text. */
export const inPlace = (shown: Data[], rows: Data[]): Data[] =>
  shown.length === rows.length ? shown.map((row, index) => Object.assign(row, bare(rows[index]))) : rows;

/**
 * A reply that replaces a record knows nothing of what was typed since its request left. This writes it into the new
 * record: all in which `now` differs from `sent`, a copy of the old record from that moment.
 */
export function putBack(record: Data, sent: Data, now: Data): void {
  for (const field of Object.keys(now)) {
    if (same(sent[field], now[field])) continue;
    if (isRecord(record[field]) && isRecord(sent[field]) && isRecord(now[field]))
      putBack(record[field], sent[field], now[field]);
    else record[field] = now[field];
  }
}
