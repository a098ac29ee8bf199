import { type Data, isOffered } from '../data.ts';
import { dateReader, monthReader, numberReader } from '../readers.ts';
import { lookupOf } from './cell-text.ts';
import type { Column, ColumnKind, Lookup } from './column.ts';

/** The entries of a list that fit a typed text, the best first: the same text, then its beginning, then any part. */
export function matches({ rows, name }: Lookup, text: string): readonly Data[] {
  const typed = text.trim().toLowerCase();
  const offered = rows.filter(isOffered);
  const rank = (entry: Data) => {
    const at = String(entry[name] ?? '')
      .toLowerCase()
      .indexOf(typed);
    return at < 0 ? 3 : at > 0 ? 2 : String(entry[name]).length > typed.length ? 1 : 0;
  };
  return [0, 1, 2].flatMap((wanted) => offered.filter((entry) => rank(entry) === wanted));
}

const readers: Partial<Record<ColumnKind, { value: (text: string, since?: Date) => unknown; complaint: string }>> = {
  number: numberReader,
  amount: numberReader,
  quantity: numberReader,
  date: dateReader,
  month: monthReader(),
  monthEnd: monthReader(true),
};

/** Understands a text that was typed into a column; answers what is wrong with it if that fails. */
export function readCell(column: Column, text: string): { value: unknown } | { complaint: string } {
  const lookup = lookupOf(column);
  if (lookup?.free) return { value: text.trim() };
  if (lookup) {
    const ids = typeof lookup.rows[0]?.[lookup.id] === 'string' ? '' : 0;
    const entry = text.trim() === '' ? { [lookup.id]: ids } : matches(lookup, text)[0];
    if (entry) return { value: entry[lookup.id] };
    return { complaint: (!lookup.rows.length && lookup.empty) || 'Choose from the list' };
  }
  const reader = readers[column.kind ?? 'text'];
  const value = reader ? reader.value(text, column.since?.()) : text;
  return value === undefined ? { complaint: reader!.complaint } : { value };
}
