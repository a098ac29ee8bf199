import { bare } from '../bare.ts';
import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { captionOf, cellText, isShown, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';

/** Typed under the headers: a part of the text, or a comparison such as "> 500". */
export type Texts = ReadonlyMap<Column, string>;
/** The texts that were ticked in the headers' lists. */
export type Lists = ReadonlyMap<Column, ReadonlySet<string>>;
export interface Sort {
  column: Column;
  down: boolean;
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

/** Names as people look for them: "Wire 2" stands before "Wire 10". */
export const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

/** What a column is sorted by: numbers and days by their value, everything else as it reads. */
function sortKey(column: Column): (row: Data) => number | string {
  const { kind, field } = column;
  if (kind && /^date|^month/.test(kind)) return (row) => toDate(read(row, field))?.getTime() ?? -Infinity;
  if (kind && kind !== 'text' && !lookupOf(column)) return (row) => Number(read(row, field)) || 0;
  return (row) => cellText(column, row);
}

/** Numbers that stand in the order of their texts. Texts repeat in a long report, so each is compared only once. */
function ranksOf(texts: readonly string[]): number[] {
  const ranks = new Map<string, number>();
  let before: string | undefined;
  for (const text of [...new Set(texts)].sort(byName)) {
    const same = before !== undefined && byName(before, text) === 0;
    ranks.set(text, same ? ranks.get(before!)! : ranks.size);
    before = text;
  }
  return texts.map((text) => ranks.get(text)!);
}

/** Rows in the order of a column; those that are equal there stay as they came. */
export function sortRows(rows: readonly Data[], sort?: Sort): readonly Data[] {
  if (!sort) return rows;
  const found = rows.map(sortKey(sort.column));
  const keys = typeof found[0] === 'string' ? ranksOf(found as string[]) : (found as number[]);
  const direction = sort.down ? -1 : 1;
  const places = rows.map((_, place) => place);
  places.sort((one, other) => (keys[one] - keys[other]) * direction || one - other);
  return places.map((place) => rows[place]);
}

/** Sums of some rows, or of all that a report shows: the last line may add up other fields than its columns. */
export function addUp(rows: readonly Data[], columns: readonly Column[], all = false): Sums {
  const sums = columns.map(({ sum, field, totalOf }) => ({
    field: (all && totalOf) || field,
    total: sum === 'count' ? rows.length : 0,
  }));
  const added = sums.filter((_, index) => columns[index].sum !== 'count');
  // Each row is fetched once for all columns: in a long report that is what takes the time.
  for (const row of rows) for (const sum of added) sum.total += Number(read(row, sum.field)) || 0;
  return new Map(columns.map((column, index) => [column, sums[index].total]));
}

/** The rows that pass all filters. */
export function findRows(all: readonly Data[], texts: Texts, lists: Lists): readonly Data[] {
  const tests = [
    ...[...texts].filter(([, text]) => text.trim()).map(([column, text]) => textTest(column, text)),
    ...[...lists].map(([column, texts]) => {
      const wanted = new Set([...texts].map(fold));
      return (row: Data) => wanted.has(fold(cellText(column, row)));
    }),
  ];
  const rows = bare(all);
  return tests.length ? rows.filter((row) => tests.every((test) => test(row))) : rows;
}

/** Filters and order of a table in words that travel: its columns by their fields. */
export interface Search {
  texts: [field: string, text: string][];
  lists: [field: string, texts: string[]][];
  sort?: { field: string; down: boolean };
}

export const searchOf = (texts: Texts, lists: Lists, sort?: Sort): Search => ({
  texts: [...texts].map(([{ field }, text]) => [field, text]),
  lists: [...lists].map(([{ field }, chosen]) => [field, [...chosen]]),
  sort: sort && { field: sort.column.field, down: sort.down },
});

/** The rows that such a search leaves, in its order, where the same table is made anew. */
export function searchRows(all: readonly Data[], columns: readonly Column[], search: Search): readonly Data[] {
  const named = <Value>(field: string, value: Value): [Column, Value][] => {
    const column = columns.find((one) => one.field === field);
    return column ? [[column, value]] : [];
  };
  const texts = new Map(search.texts.flatMap(([field, text]) => named(field, text)));
  const lists = new Map(search.lists.flatMap(([field, chosen]) => named(field, new Set(chosen))));
  const [sort] = search.sort ? named(search.sort.field, search.sort.down) : [];
  return sortRows(findRows(all, texts, lists), sort && { column: sort[0], down: sort[1] });
}

/** The sums of a report's last line. */
export const totalsOf = (rows: readonly Data[], columns: readonly Column[]): Sums =>
  addUp(
    rows,
    columns.filter(({ sum }) => sum && sum !== 'groups'),
    true,
  );

/**
 * The lines of a report: rows in their groups, each with its sums. Groups stand in the order in which their rows come. Where
 * there is only one, the line below says the same, unless it leaves a column out or adds up another field.
 */
export function linesOf(
  rows: readonly Data[],
  columns: readonly Column[],
  groups: readonly Column[],
  closed: ReadonlySet<string> = new Set(),
): readonly Line[] {
  if (!groups.length) return rows.map((row) => ({ row }));

  const summed = columns.filter((column) => column.sum && column.sum !== 'total' && isShown(column));
  const lines: Line[] = [];
  const place = (own: readonly Data[], level: number, above: string): void => {
    const column = groups[level];
    if (!column) {
      for (const row of own) lines.push({ row });
      return;
    }
    const parts = Map.groupBy(own, (row) => fold(cellText(column, row)));
    // A level without values is left out.
    if (parts.size === 1 && parts.has('')) return place(own, level + 1, above);
    const isRepeated = parts.size === 1 && summed.every(({ sum, totalOf }) => level || (sum !== 'groups' && !totalOf));
    for (const [key, part] of parts) {
      const path = `${above}\n${key}`;
      const group = { column, text: cellText(column, part[0]), count: part.length, level, path };
      lines.push({ group });
      if (closed.has(path)) continue;
      place(part, level + 1, path);
      if (summed.length && !isRepeated) lines.push({ group, sums: addUp(part, summed) });
    }
  };
  place(rows, 0, '');
  return lines;
}

/** The first line that begins with what was typed over the columns: "m" and Enter mean Madurai, not Coimbatore. */
export function bestLine(lines: readonly Line[], texts: Texts): number {
  const typed = [...texts].filter(([, text]) => text.trim());
  if (!typed.length) return 0;
  const begins = (row: Data) =>
    typed.every(([column, text]) => fold(cellText(column, row)).startsWith(fold(text.trim())));
  return Math.max(
    0,
    lines.findIndex(({ row }) => row && begins(row)),
  );
}

/** The texts that a column shows, in order, for its filter list. */
export function textsOf(rows: readonly Data[], column: Column): string[] {
  const firsts = new Map<string, Data>();
  for (const row of bare(rows)) {
    const key = fold(cellText(column, row));
    if (!firsts.has(key)) firsts.set(key, row);
  }
  return sortRows([...firsts.values()], { column, down: false }).map((row) => cellText(column, row));
}
