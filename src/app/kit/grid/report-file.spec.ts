import { unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { archive } from './archive.ts';
import type { Column } from './column.ts';
import { sheetOf } from './report-file.ts';
import { linesOf, totalsOf } from './report-rows.ts';
import { workbook } from './xlsx.ts';

it('a workbook holds days and numbers as such, its groups, and their sums', () => {
  const city: Column = { field: 'City' };
  const columns: Column[] = [
    { field: 'Party' },
    { field: 'Day', kind: 'date' },
    { field: 'Amount', kind: 'amount', sum: true },
    { field: 'Balance', kind: 'amount', sides: ['Dr', 'Cr'] },
  ];
  const rows = [
    { City: 'Theni', Party: '=1+1', Day: '2026-04-02T00:00:00', Amount: 0.1, Balance: 0.1 },
    { City: 'theni', Party: null, Day: null, Amount: 0.2, Balance: -1234.5 },
    { City: 'Madurai', Party: 'Kaveri', Day: null, Amount: 1, Balance: 0 },
  ];
  const lines = linesOf(rows, columns, [city]);
  const sheet = sheetOf([city], columns, lines, totalsOf(rows, columns));
  expect(sheet.columns.map(({ caption }) => caption)).toEqual(['City', 'Party', 'Day', 'Amount', 'Balance', 'Dr/Cr']);
  expect(sheet.columns.map(({ format }) => format).slice(1, 5)).toEqual([undefined, 'dd/mm/yyyy', '0.00', '0.00']);
  expect(sheet.rows.map((row) => sheet.rowOf(row).cells)).toEqual([
    ['Theni', '=1+1', new Date(2026, 3, 2), 0.1, 0.1, 'Dr'],
    ['theni', '', null, 0.2, 1234.5, 'Cr'],
    ['Total Theni', null, null, 0.3, null, null],
    ['Madurai', 'Kaveri', null, 1, 0, 'Dr'],
    ['Total Madurai', null, null, 1, null, null],
    ['Total', null, null, 1.3, null, null],
  ]);
  // A spreadsheet folds the lines up to their sums.
  expect(sheet.rows.map((row) => sheet.rowOf(row).level)).toEqual([1, 1, 0, 1, 0, 0]);
});

it('every cell of a workbook says where it stands', async () => {
  const columns = Array.from({ length: 28 }, (_, index) => ({ caption: `C${index}`, width: 13 }));
  const rowOf = (row: number) => ({ cells: columns.map(() => row) });
  const file = await workbook({ name: 'Sales', columns, rows: [7, 8], rowOf, levels: 0 }, archive());
  const parts = unzipSync(new Uint8Array(await file.arrayBuffer()));
  const sheet = new TextDecoder().decode(parts['xl/worksheets/sheet1.xml']);
  const places = [...sheet.matchAll(/<c r="(\w+)"/g)].map(([, place]) => place);
  expect(places).toHaveLength(3 * 28);
  expect([places[0], places[25], places[26], places.at(-1)]).toEqual(['A1', 'Z1', 'AA1', 'AB3']);
  expect(sheet).toMatch(/<c r="Z3" s="\d+"><v>8<\/v>/);
});

it('a workbook keeps each text once, whatever signs it has', async () => {
  const names = ['Kaveri & Sons', '<b>', 'Kaveri & Sons', '', '=1+1'];
  const columns = [{ caption: 'Name', width: 13 }];
  const file = await workbook(
    { name: 'Sales', columns, rows: names, rowOf: (name) => ({ cells: [name] }), levels: 0 },
    archive(),
  );
  const parts = unzipSync(new Uint8Array(await file.arrayBuffer()));
  const read = (name: string) => new DOMParser().parseFromString(new TextDecoder().decode(parts[name]), 'text/xml');
  const texts = [...read('xl/sharedStrings.xml').querySelectorAll('t')].map(({ textContent }) => textContent);
  expect(texts).toEqual(['Name', 'Kaveri & Sons', '<b>', '=1+1']);
  const cells = [...read('xl/worksheets/sheet1.xml').querySelectorAll('c')].map(({ textContent }) => textContent);
  expect(cells.map((number) => number && texts[Number(number)])).toEqual(['Name', ...names]);
});
