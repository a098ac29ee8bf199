import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { bare } from '../live.ts';
import { captionOf, cellText, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';

/** What the person made of a report: filters, order and closed groups. Columns are known by identity. */
export interface View {
  /** Typed under a header: a part of the text, or a comparison such as "> 500". */
  texts: ReadonlyMap<Column, string>;
  /** The texts that were ticked in a header's list. */
  lists: ReadonlyMap<Column, ReadonlySet<string>>;
  sort?: { column: Column; down: boolean };
  groups: readonly Column[];
  closed: ReadonlySet<string>;
}

/** One line on the screen: a row, the heading of a group, or the sums under one. */
export interface Line {
  row?: Data;
  /** Headings and sums: which group, from the outermost. */
  group?: Group;
  sums?: Sums;
}
export interface Group {
  column: Column;
  text: string;
  count: number;
  level: number;
  /** Tells it from all other groups. */
  path: string;
}
export type Sums = ReadonlyMap<Column, number>;

/** How a group is headed: "City: Madurai". */
export const headingOf = ({ column, text }: Group): string => `${captionOf(column)}: ${text || '(Blanks)'}`;

export interface Arranged {
  lines: readonly Line[];
  /** The rows that pass the filters, in order. */
  rows: readonly Data[];
  sums: Sums;
}

const comparisons: Record<string, (one: number, other: number) => boolean> = {
  '>': (one, other) => one > other,
  '<': (one, other) => one < other,
  '>=': (one, other) => one >= other,
  '<=': (one, other) => one <= other,
  '=': (one, other) => one === other,
};

/** Texts that differ in their case only are the same to people. */
const fold = (text: string) => text.toLowerCase();

function textTest(column: Column, typed: string): (row: Data) => boolean {
  const [, sign = '', amount = ''] = /^\s*([<>]=?|=)\s*(-?[\d.,]+)\s*$/.exec(typed) ?? [];
  if (sign) {
    const limit = Number(amount.replaceAll(',', ''));
    return (row) => comparisons[sign](Number(read(row, column.field)) || 0, limit);
  }
  const wanted = fold(typed.trim());
  const { found = (row: Data) => cellText(column, row) } = column;
  return (row) => fold(found(row)).includes(wanted);
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** What a column is sorted by: numbers and days by their value, everything else as it reads. */
function sortKey(column: Column): (row: Data) => number | string {
  const { kind, field } = column;
  if (kind === 'date' || kind === 'datetime' || kind === 'month')
    return (row) => toDate(read(row, field))?.getTime() ?? -Infinity;
  if (kind && kind !== 'text' && !lookupOf(column)) return (row) => Number(read(row, field)) || 0;
  return (row) => cellText(column, row);
}

function sortRows(rows: readonly Data[], column: Column, down: boolean): Data[] {
  const keyOf = sortKey(column);
  const keys = rows.map((row, index) => ({ row, key: keyOf(row), index }));
  const direction = down ? -1 : 1;
  const compare = (one: number | string, other: number | string) =>
    typeof one === 'number' ? one - (other as number) : collator.compare(one, other as string);
  keys.sort((one, other) => compare(one.key, other.key) * direction || one.index - other.index);
  return keys.map(({ row }) => row);
}

/** Sums of some rows, or of all that a report shows: the last line may add up other fields than its columns. */
export function addUp(rows: readonly Data[], columns: readonly Column[], all = false): Sums {
  return new Map(
    columns.map((column) => {
      if (column.sum === 'count') return [column, rows.length];
      const field = (all && column.totalOf) || column.field;
      let total = 0;
      for (const row of rows) total += Number(read(row, field)) || 0;
      return [column, total];
    }),
  );
}

/** Filters, sorts, groups and sums rows. Groups stand in the order in which their rows come. */
export function arrange(all: readonly Data[], columns: readonly Column[], view: View): Arranged {
  let rows = bare(all);
  const tests = [
    ...[...view.texts].filter(([, text]) => text.trim()).map(([column, text]) => textTest(column, text)),
    ...[...view.lists].map(([column, texts]) => {
      const wanted = new Set([...texts].map(fold));
      return (row: Data) => wanted.has(fold(cellText(column, row)));
    }),
  ];
  if (tests.length) rows = rows.filter((row) => tests.every((test) => test(row)));
  if (view.sort) rows = sortRows(rows, view.sort.column, view.sort.down);

  const sums = addUp(
    rows,
    columns.filter(({ sum }) => sum && sum !== 'groups'),
    true,
  );
  if (!view.groups.length) return { rows, sums, lines: rows.map((row) => ({ row })) };

  const summed = columns.filter(({ sum }) => sum && sum !== 'total');
  const lines: Line[] = [];
  const place = (own: readonly Data[], level: number, above: string): void => {
    const column = view.groups[level];
    if (!column) {
      for (const row of own) lines.push({ row });
      return;
    }
    const parts = Map.groupBy(own, (row) => fold(cellText(column, row)));
    // A level without values is left out.
    if (parts.size === 1 && parts.has('')) return place(own, level + 1, above);
    for (const [key, part] of parts) {
      const path = `${above}\n${key}`;
      const group = { column, text: cellText(column, part[0]), count: part.length, level, path };
      lines.push({ group });
      if (view.closed.has(path)) continue;
      place(part, level + 1, path);
      if (summed.length) lines.push({ group, sums: addUp(part, summed) });
    }
  };
  place(rows, 0, '');
  return { rows, sums, lines };
}

/** The texts that a column shows, in order, for its filter list. */
export function textsOf(rows: readonly Data[], column: Column): string[] {
  const firsts = new Map<string, Data>();
  for (const row of bare(rows)) {
    const key = fold(cellText(column, row));
    if (!firsts.has(key)) firsts.set(key, row);
  }
  return sortRows([...firsts.values()], column, false).map((row) => cellText(column, row));
}
