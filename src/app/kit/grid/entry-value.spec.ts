import { entryText } from './cell-text.ts';
import { type Column, texts, unspaced } from './column.ts';
import { readCell } from './entry-value.ts';

const units = ['Piece', 'Box', 'Big box', 'Bag'].map((UnitName, index) => ({ UnitID: index + 1, UnitName }));
const unit: Column = { field: 'UnitID', lookup: { rows: units, id: 'UnitID', name: 'UnitName' } };

it.each<[Column, typed: string, value: unknown, shown: string]>([
  [{ field: 'Rate', kind: 'amount' }, '1,00,303.5', 100303.5, '1,00,303.50'],
  [{ field: 'Rate', kind: 'amount' }, '-12345678', -12345678, '-1,23,45,678.00'],
  [{ field: 'Rate', kind: 'amount' }, '-999.999', -999.999, '-1,000.00'],
  [{ field: 'Amount', kind: 'amount', decimals: 0 }, '1234567', 1234567, '12,34,567'],
  [{ field: 'Rate', ...unspaced }, '1,00,303.5', 100303.5, '100303.50'],
  [{ field: 'Qty', kind: 'quantity' }, '2.50', 2.5, '2.5'],
  [{ field: 'Date', kind: 'date' }, '5/3/27', new Date(2027, 2, 5), '05/03/2027'],
  [{ field: 'Date', kind: 'date' }, '', null, ''],
  [{ field: 'Expiry', kind: 'month' }, '3/27', new Date(2027, 2, 1), '03/2027'],
  [{ field: 'Expiry', kind: 'month' }, '31/3/2027', new Date(2027, 2, 31), '03/2027'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '2/28', new Date(2028, 1, 29), '02/2028'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '1127', new Date(2027, 10, 30), '11/2027'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '112027', new Date(2027, 10, 30), '11/2027'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '050327', new Date(2027, 2, 5), '03/2027'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '5/3/2027', new Date(2027, 2, 5), '03/2027'],
  [unit, 'box', 2, 'Box'],
  [unit, 'b', 2, 'Box'],
  [unit, 'ag', 4, 'Bag'],
  [unit, '', 0, ''],
  [{ field: 'DrCr', lookup: texts(['Dr', 'Cr']) }, 'c', 'Cr', 'Cr'],
  [{ field: 'Code', lookup: { ...texts(['998313']), free: true } }, ' 9983 ', '9983', '9983'],
])('%o understands "%s"', (column, typed, value, shown) => {
  expect(readCell(column, typed)).toEqual({ value });
  expect(entryText(column, { [column.field]: value })).toBe(shown);
});

it.each<[Column, typed: string]>([
  [{ field: 'Qty', kind: 'quantity' }, '1o'],
  [{ field: 'Date', kind: 'date' }, '31/2/2027'],
  [{ field: 'Expiry', kind: 'month' }, '13/2027'],
  [{ field: 'Expiry', kind: 'monthEnd' }, '10'],
  [unit, 'litre'],
])('%o refuses "%s"', (column, typed) => expect(readCell(column, typed)).toHaveProperty('complaint'));
