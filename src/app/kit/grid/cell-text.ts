import type { Data } from '../data.ts';
import { isOn, read, words } from '../data.ts';
import { dayText, timeText } from '../dates.ts';
import { bare } from '../live.ts';
import { fixedText, roundTo } from '../numbers.ts';
import type { Column, ColumnKind, Lookup } from './column.ts';

const plain = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

const kinds: Record<ColumnKind, (value: any, decimals?: number) => string> = {
  text: plain,
  number: (value, decimals) => (decimals === undefined ? plain(value) : fixedText(value, decimals)),
  amount: (value, decimals = 2) => fixedText(value, decimals),
  quantity: (value, decimals = 4) => (typeof value === 'number' ? String(roundTo(value, decimals)) : plain(value)),
  date: dayText,
  month: (value) => dayText(value).slice(3),
  datetime: timeText,
  flag: (value) => (isOn(value) ? 'Yes' : ''),
  button: () => '',
};

/** How a value reads in a column, whatever the row; also used for sums. */
export const valueText = (column: Column, value: unknown): string =>
  kinds[column.kind ?? 'text'](value, column.decimals);

/** What a cell shows: its own text, the name that goes with its id, or its value as the kind writes it. */
export function cellText(column: Column, row: Data): string {
  if (column.text) return column.text(row);
  const value = read(row, column.field);
  const lookup = lookupOf(column);
  if (!lookup) return valueText(column, value);
  return plain(namesOf(lookup).get(String(value)) ?? (value || ''));
}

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
