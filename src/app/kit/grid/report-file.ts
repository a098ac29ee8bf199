import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { roundTo } from '../numbers.ts';
import { archiveBeside } from './archive-beside.ts';
import { captionOf, cellText, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';
import type { Line, Sums } from './report-rows.ts';
import { type Cell, download, type Head, type Row, type Sheet, workbook } from './xlsx.ts';

const hasHour = ({ kind }: Pick<Column, 'kind'>) => kind === 'datetime' || kind === 'due';
const numbers = ['number', 'amount', 'quantity'];

/** Sums of many amounts miss their last place by a hair, and so may cells that are sums themselves. */
const rounded = ({ kind, decimals = kind === 'amount' ? 2 : 4 }: Column, value: number) => roundTo(value, decimals);

/** Amounts with two sides take two cells, so that the first can be reckoned with. */
function sided({ sides }: Column, value: number): Cell[] {
  const [above, below] = sides!;
  return [Math.abs(value), value < 0 ? below : above];
}

/** Reads days. Thousands of rows share a few hundred. */
function dayReader(): (value: unknown) => Date | null {
  const known = new Map<unknown, Date | null>();
  return (value) => {
    let day = known.get(value);
    if (day === undefined) known.set(value, (day = toDate(value)));
    return day;
  };
}

/** Puts the cells of a column behind others of its row. Numbers and days stay what they are, so that the workbook can reckon with them. */
function writerOf(column: Column): (row: Data, cells: Cell[]) => void {
  const { field, kind, sides } = column;
  const text = (row: Data, cells: Cell[]) => void cells.push(cellText(column, row));
  if (column.text || lookupOf(column)) return text;
  if (sides) return (row, cells) => void cells.push(...sided(column, rounded(column, Number(read(row, field)) || 0)));
  if (kind === 'date' || hasHour(column)) {
    const dayOf = kind === 'date' ? dayReader() : toDate;
    return (row, cells) => void cells.push(dayOf(read(row, field)));
  }
  if (!numbers.includes(kind ?? '')) return text;
  return (row, cells) => {
    const value = read(row, field);
    if (value === null || value === '' || isNaN(Number(value))) text(row, cells);
    else cells.push(roundTo(Number(value), 6));
  };
}

function formatOf({ kind, decimals = kind === 'amount' ? 2 : 0 }: Column): string | undefined {
  if (kind === 'date') return 'dd/mm/yyyy';
  if (hasHour({ kind })) return 'dd/mm/yyyy hh:mm';
  return decimals && kind !== 'quantity' ? `0.${'0'.repeat(decimals)}` : undefined;
}

function headsOf(column: Column): Head[] {
  const { kind = 'text' } = column;
  const width = kind === 'text' ? 28 : hasHour(column) ? 17 : 13;
  const own = { caption: captionOf(column), width, format: formatOf(column) };
  return column.sides ? [own, { caption: column.sides.join('/'), width: 6 }] : [own];
}

/**
 * What a workbook shows of a report: every row with the groups it stands in, so that it can be sorted and filtered there,
 * and below each group its sums, which begin with "Total".
 */
export function sheetOf(
  groups: readonly Column[],
  columns: readonly Column[],
  report: readonly Line[],
  totals: Sums,
): Omit<Sheet, 'name'> {
  // A group that no row names is left out.
  const named = groups.filter((column) => report.some(({ row }) => row && cellText(column, row)));
  const all = [...named, ...columns.filter(({ kind }) => kind !== 'picture')];
  const summed = (sums: Sums, title: string, place: number): Row => {
    const cells = all.flatMap((column): Cell[] => {
      const sum = sums.get(column);
      if (sum === undefined) return column.sides ? [null, null] : [null];
      return column.sides ? sided(column, rounded(column, sum)) : [rounded(column, sum)];
    });
    cells[place] ??= title;
    return { cells, sums: true, level: place };
  };
  const writers = all.map(writerOf);
  const rowOf = ({ row, group, sums }: Line): Row => {
    if (row) {
      const cells: Cell[] = [];
      for (const write of writers) write(row, cells);
      return { cells, level: named.length };
    }
    const whole = columns.find(({ totalText }) => totalText)?.totalText ?? 'Total';
    return summed(sums!, group ? `Total ${group.text}`.trim() : whole, group ? named.indexOf(group.column) : 0);
  };
  const last = columns.some((column) => totals.has(column)) ? [{ sums: totals }] : [];
  return {
    columns: all.flatMap(headsOf),
    rows: [...report.filter(({ row, sums }) => row || sums), ...last],
    rowOf,
    levels: named.length,
  };
}

/** Saves a report as a workbook of this name. */
export async function saveReport(name: string, sheet: Sheet, progress: (share: number) => void): Promise<void> {
  const archive = archiveBeside();
  try {
    download(await workbook(sheet, archive, progress), `${name}.xlsx`);
  } finally {
    archive.stop();
  }
}
