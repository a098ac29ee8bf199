import { type Data, read } from '../data.ts';
import { toDate } from '../dates.ts';
import { captionOf, cellText, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';
import { type Cell, download, workbook } from './xlsx.ts';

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

/** Saves rows as a workbook named after the report. */
export async function saveReport(
  name: string,
  columns: readonly Column[],
  rows: readonly Data[],
  progress: (share: number) => void,
): Promise<void> {
  const heads = columns.map((column) => ({
    caption: captionOf(column),
    width: column.kind && column.kind !== 'text' ? 13 : 28,
  }));
  const cellsOf = (row: Data) => columns.map((column) => cellOf(column, row));
  download(await workbook(name, heads, rows, cellsOf, progress), `${name}.xlsx`);
}
