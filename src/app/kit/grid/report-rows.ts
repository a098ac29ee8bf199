import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { bare } from '../live.ts';
import { cellText, lookupOf } from './cell-text.ts';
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
  group?: { path: string; text: string; count: number; level: number };
  sums?: Sums;
}
export type Sums = ReadonlyMap<Column, number>;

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

function textTest(column: Column, typed: string): (row: Data) => boolean {
  const [, sign = '', amount = ''] = /^\s*([<>]=?|=)\s*(-?[\d.,]+)\s*$/.exec(typed) ?? [];
  if (sign) {
    const limit = Number(amount.replaceAll(',', ''));
    return (row) => comparisons[sign](Number(read(row, column.field)) || 0, limit);
  }
  const wanted = typed.trim().toLowerCase();
  const { found = (row: Data) => cellText(column, row) } = column;
  return (row) => found(row).toLowerCase().includes(wanted);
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

export function sortRows(rows: readonly Data[], column: Column, down: boolean): Data[] {
  const keyOf = sortKey(column);
  const keys = rows.map((row, index) => ({ row, key: keyOf(row), index }));
  const direction = down ? -1 : 1;
  const compare = (one: number | string, other: number | string) =>
    typeof one === 'number' ? one - (other as number) : collator.compare(one, other as string);
  keys.sort((one, other) => compare(one.key, other.key) * direction || one.index - other.index);
  return keys.map(({ row }) => row);
}

export function addUp(rows: readonly Data[], columns: readonly Column[]): Sums {
  return new Map(
    columns.map((column) => {
      if (column.sum === 'count') return [column, rows.length];
      let total = 0;
      for (const row of rows) total += Number(read(row, column.field)) || 0;
      return [column, total];
    }),
  );
}

/** Filters, sorts, groups and sums rows. Groups stand in the order in which their rows come. */
export function arrange(all: readonly Data[], columns: readonly Column[], view: View): Arranged {
  let rows = bare(all);
  const tests = [
    ...[...view.texts].filter(([, text]) => text.trim()).map(([column, text]) => textTest(column, text)),
    ...[...view.lists].map(
      ([column, texts]) =>
        (row: Data) =>
          texts.has(cellText(column, row)),
    ),
  ];
  if (tests.length) rows = rows.filter((row) => tests.every((test) => test(row)));
  if (view.sort) rows = sortRows(rows, view.sort.column, view.sort.down);

  const sums = addUp(
    rows,
    columns.filter(({ sum }) => sum && sum !== 'groups'),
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
    const parts = Map.groupBy(own, (row) => cellText(column, row));
    // A level without values is left out.
    if (parts.size === 1 && parts.has('')) return place(own, level + 1, above);
    for (const [text, part] of parts) {
      const path = `${above}/${text}`;
      const group = { path, text, count: part.length, level };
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
export const textsOf = (rows: readonly Data[], column: Column): string[] => [
  ...new Set(sortRows(bare(rows), column, false).map((row) => cellText(column, row))),
];
