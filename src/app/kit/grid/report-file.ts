import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { captionOf, cellText, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';
import { headingOf, type Line, type Sums } from './report-rows.ts';
import { type Cell, download, type Head, type Row, workbook } from './xlsx.ts';

const numbers = ['number', 'amount', 'quantity'];

/** Numbers and days stay what they are, so that the workbook can reckon with them. */
function cellOf(column: Column, row: Data): Cell {
  if (!column.text && !lookupOf(column)) {
    const value = read(row, column.field);
    if (column.kind === 'date' || column.kind === 'datetime') return toDate(value);
    if (numbers.includes(column.kind ?? '') && value !== null && value !== '' && !isNaN(Number(value)))
      return Number(value);
  }
  return cellText(column, row);
}

function formatOf({ kind, decimals = kind === 'amount' ? 2 : 0 }: Column): string | undefined {
  if (kind === 'date') return 'dd/mm/yyyy';
  if (kind === 'datetime') return 'dd/mm/yyyy hh:mm';
  return decimals && kind !== 'quantity' ? `0.${'0'.repeat(decimals)}` : undefined;
}

/** What a workbook shows of a report: its rows with the heads and sums of their groups, and the last line. */
export function sheetOf(columns: readonly Column[], lines: readonly Line[], totals: Sums) {
  const heads = columns.map((column): Head => ({
    caption: captionOf(column),
    width: column.kind && column.kind !== 'text' ? 13 : 28,
    format: formatOf(column),
  }));
  const sumOf = (sums: Sums, column: Column): Cell => {
    const sum = sums.get(column);
    return sum === undefined ? null : (column.sumText?.(sum) ?? sum);
  };
  const rowOf = ({ row, group, sums }: Line): Row => {
    if (row) return { cells: columns.map((column) => cellOf(column, row)) };
    return { cells: sums ? columns.map((column) => sumOf(sums, column)) : [headingOf(group!)], bold: true };
  };
  const last = columns.some((column) => totals.has(column)) ? [{ sums: totals }] : [];
  return { heads, lines: [...lines, ...last], rowOf };
}

/** Saves a report as a workbook named after it. */
export async function saveReport(
  name: string,
  columns: readonly Column[],
  report: readonly Line[],
  totals: Sums,
  progress: (share: number) => void,
): Promise<void> {
  const { heads, lines, rowOf } = sheetOf(columns, report, totals);
  download(await workbook(name, heads, lines, rowOf, progress), `${name}.xlsx`);
}
