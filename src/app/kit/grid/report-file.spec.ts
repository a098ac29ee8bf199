import { expect, it } from 'vitest';
import type { Column } from './column.ts';
import { sheetOf } from './report-file.ts';
import { linesOf, totalsOf } from './report-rows.ts';

it('a workbook holds days and numbers as such, its groups, and their sums', () => {
  const city: Column = { field: 'City' };
  const columns: Column[] = [
    { field: 'Party' },
    { field: 'Day', kind: 'date' },
    { field: 'Amount', kind: 'amount', sum: true },
  ];
  const rows = [
    { City: 'Theni', Party: '=1+1', Day: '2026-04-02T00:00:00', Amount: 500 },
    { City: 'theni', Party: null, Day: null, Amount: 90.5 },
  ];
  const { heads, lines, rowOf } = sheetOf(columns, linesOf(rows, columns, [city]), totalsOf(rows, columns));
  expect(heads.map(({ format }) => format)).toEqual([undefined, 'dd/mm/yyyy', '0.00']);
  expect(lines.map((line) => rowOf(line).cells)).toEqual([
    ['City: Theni'],
    ['=1+1', new Date(2026, 3, 2), 500],
    ['', null, 90.5],
    [null, null, 590.5],
    [null, null, 590.5],
  ]);
});
