import { bare } from '../bare.ts';
import type { Data } from '../data.ts';
import { read, words } from '../data.ts';
import type { Column, Lookup } from './column.ts';
import { entryValueText, plain, valueText } from './value-text.ts';

export const valueIn = ({ field, value }: Column, row: Data): unknown => (value ? value(row) : read(row, field));

/** What a cell shows: its own text, the name that goes with its id, or its value as the kind writes it. */
export function cellText(column: Column, row: Data, textOf = valueText): string {
  if (column.text) return column.text(row);
  const value = valueIn(column, row);
  const lookup = lookupOf(column);
  if (!lookup) return textOf(column, value);
  return plain(namesOf(lookup).get(String(value)) ?? (value || ''));
}

/** What a cell shows in a table that people fill in. What they type there may have commas, too. */
export const entryText = (column: Column, row: Data): string => cellText(column, row, entryValueText);

const names = new WeakMap<object, { kind: string; byId: Map<string, unknown> }>();

/** The names of a lookup by id. Kept as long as the list is as long as it was: thousands of cells ask for them. */
function namesOf({ rows, id, name }: Lookup): Map<string, unknown> {
  const kind = `${rows.length} ${id} ${name}`;
  const known = names.get(bare(rows));
  if (known?.kind === kind) return known.byId;
  const byId = new Map(rows.map((entry) => [String(entry[id]), entry[name]]));
  names.set(bare(rows), { kind, byId });
  return byId;
}

export const lookupOf = ({ lookup }: Column): Lookup | undefined => (typeof lookup === 'function' ? lookup() : lookup);

export const captionOf = (column: Column): string => column.caption ?? words(column.field);

/** What a cell shows where it stands alone, on phones: a second line follows the first. */
export const aloneText = (column: Column, row: Data): string =>
  [entryText(column, row), column.below?.(row)].filter(Boolean).join(' ');

/** Figures stand on one right edge. */
export const alignOf = ({ align, kind, lookup }: Column): 'left' | 'right' | 'center' =>
  align ??
  (lookup
    ? 'left'
    : kind === 'number' || kind === 'amount' || kind === 'quantity'
      ? 'right'
      : kind === 'flag' || kind === 'button'
        ? 'center'
        : 'left');

export const isShown = ({ shown = true }: Column): boolean => (typeof shown === 'function' ? shown() : shown);
