import { expect, it } from 'vitest';
import { pivot, type PivotField } from './pivot.ts';

const rows = [
  { Group: 'Lamps', Product: 'Bulb', Month: 'Apr', Amount: 100, Qty: 2 },
  { Group: 'Lamps', Product: 'Bulb', Month: 'May', Amount: 50.5, Qty: 1 },
  { Group: 'Lamps', Product: 'Panel', Month: 'May', Amount: 900, Qty: '3' },
  { Group: 'Fans', Product: 'Wall fan', Month: 'Apr', Amount: null, Qty: 1 },
  { Group: 'Lamps', Product: 'Bulb', Month: 'Apr', Amount: 25, Qty: 1 },
];
const fields = (areas: Record<string, PivotField['area']>): PivotField[] =>
  ['Group', 'Product', 'Month', 'Amount', 'Qty'].map((field) => ({ field, caption: field, area: areas[field] }));

it('adds rows up by line and column, each combination once', () => {
  const areas = { Group: 'row', Product: 'row', Month: 'column', Amount: 'data' } as const;
  const table = pivot(rows, fields(areas), { columnTotal: true });
  expect(table.columns.map(({ caption, group }) => [caption, group])).toEqual([
    ['Group', 0],
    ['Product', undefined],
    ['Apr', undefined],
    ['May', undefined],
    ['Total', undefined],
  ]);
  const cells = table.rows.map((row) => table.columns.map(({ field }) => row[field]));
  expect(cells).toEqual([
    ['Fans', 'Wall fan', 0, undefined, 0],
    ['Lamps', 'Bulb', 125, 50.5, 175.5],
    ['Lamps', 'Panel', undefined, 900, 900],
  ]);
});

it('stands without column fields, and with several sums', () => {
  const table = pivot(rows, fields({ Group: 'row', Amount: 'data', Qty: 'data' }), { columnTotal: true });
  expect(table.columns.map(({ caption }) => caption)).toEqual(['Group', 'Amount', 'Qty']);
  expect(table.rows.map((row) => table.columns.map(({ field }) => row[field]))).toEqual([
    ['Fans', 0, 1],
    ['Lamps', 1075.5, 7],
  ]);
  expect(pivot([], fields({ Group: 'row', Amount: 'data' })).rows).toEqual([]);
});

it('names stand by name, and months as they come', () => {
  const told = [
    { Month: 'Jun', Product: 'Wire 10' },
    { Month: 'Jul', Product: 'wire 2' },
    { Month: 'Jun', Product: 'Bulb' },
    { Month: 'Apr', Product: 'Wire 10' },
  ];
  const table = (...down: string[]) =>
    pivot(
      told,
      ['Month', 'Product'].map((field) => ({ field, caption: field, area: down.includes(field) ? 'row' : 'column' })),
    );
  expect(table('Product').rows.map((row) => row['row Product'])).toEqual(['Bulb', 'wire 2', 'Wire 10']);
  expect(table('Month', 'Product').rows.map((row) => Object.values(row).join(' '))).toEqual([
    'Jun Bulb',
    'Jun Wire 10',
    'Jul wire 2',
    'Apr Wire 10',
  ]);
});
