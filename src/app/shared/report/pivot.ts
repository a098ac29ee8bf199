import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { byName } from '../../kit/grid/report-rows.ts';

export type Area = 'row' | 'column' | 'data';

/** A field of the rows, and where the person has put it; without an area it is only offered. */
export interface PivotField {
  field: string;
  caption: string;
  number?: true;
  area?: Area;
}

interface PivotOptions {
  /** Sums under each group of lines. */
  subtotals?: boolean;
  /** One more column that adds up all others of a line. */
  columnTotal?: boolean;
}

const textOf = (row: Data, { field }: PivotField) => String(row[field] ?? '');

/** Months and days stand as the rows bring them, all else by its name. */
const isTime = /Month|Date|Day/;

/** Sorts lines or columns, which are told apart by the texts of some fields. */
function sorted<Entry>(entries: ReadonlyMap<string, Entry>, fields: readonly PivotField[]): [string[], Entry][] {
  const told = [...entries].map(([key, entry]): [string[], Entry] => [JSON.parse(key), entry]);
  const places = fields.map((_, index) => [...new Set(told.map(([texts]) => texts[index]))]);
  const ranks = places.map((texts, index) => {
    const order = isTime.test(fields[index].field) ? texts : texts.sort(byName);
    return new Map(order.map((text, place) => [text, place]));
  });
  const rank = (texts: string[], index: number) => ranks[index].get(texts[index])!;
  return told.sort(([one], [other]) => {
    const first = fields.findIndex((_, index) => one[index] !== other[index]);
    return first < 0 ? 0 : rank(one, first) - rank(other, first);
  });
}

/**
 * Adds rows up by the fields in the row and column areas. The answer is a table like any other: one line for each
 * combination of the row fields, one column for each combination of the column fields.
 */
export function pivot(
  rows: readonly Data[],
  fields: readonly PivotField[],
  options: PivotOptions = {},
): { columns: Column[]; rows: Data[] } {
  const inArea = (area: Area) => fields.filter((field) => field.area === area);
  const [across, down, data] = [inArea('column'), inArea('row'), inArea('data')];
  const lines = new Map<string, Data>();
  const heads = new Map<string, string>();

  for (const row of rows) {
    const line = down.map((field) => textOf(row, field));
    const key = JSON.stringify(line);
    if (!lines.has(key))
      lines.set(key, Object.fromEntries(down.map(({ field }, index) => [`row ${field}`, line[index]])));
    const head = JSON.stringify(across.map((field) => textOf(row, field)));
    if (!heads.has(head)) heads.set(head, `column ${heads.size}`);
    const sums = lines.get(key)!;
    for (const { field } of data) {
      const value = ZeroIfNull(row[field]);
      const cell = `${heads.get(head)} ${field}`;
      sums[cell] = (sums[cell] ?? 0) + value;
      sums[`total ${field}`] = (sums[`total ${field}`] ?? 0) + value;
    }
  }

  const sum = options.subtotals ? true : 'total';
  const values = (id: string, head: string): Column[] =>
    data.map(({ field, caption }) => ({
      field: `${id} ${field}`,
      kind: 'amount',
      sum,
      caption: [head, data.length > 1 || !head ? caption : ''].filter(Boolean).join(' '),
    }));
  return {
    rows: sorted(lines, down).map(([, line]) => line),
    columns: [
      ...down.map(({ field, caption }, index): Column => ({
        field: `row ${field}`,
        caption,
        pinned: index === down.length - 1 ? 'left' : undefined,
        ...(index < down.length - 1 && { group: index }),
      })),
      ...sorted(heads, across).flatMap(([texts, id]) => values(id, texts.join(' / '))),
      ...(options.columnTotal && heads.size > 1 ? values('total', 'Total') : []),
    ],
  };
}
