import { expect, test } from 'vitest';
import { inGroups } from './numbering.ts';

const columns = [{ field: 'Series', group: 2 }, { field: 'Place', group: 1 }, { field: 'SNo' }];
const row = (SNo: number, Place: string, Series: string) => ({ SNo, Place, Series });

test('numbers count through the groups as they stand, unless they begin again', () => {
  const rows = [
    row(1, 'Madurai', 'Bill'),
    row(2, 'Theni', 'Bill'),
    row(3, 'Madurai', 'Note'),
    row(4, 'Madurai', 'Bill'),
  ];
  expect(inGroups(rows, columns)).toEqual([
    row(1, 'Madurai', 'Bill'),
    row(2, 'Madurai', 'Bill'),
    row(3, 'Madurai', 'Note'),
    row(4, 'Theni', 'Bill'),
  ]);
  const bills = [row(1, 'Madurai', 'Bill'), row(1, 'Theni', 'Bill')];
  expect(inGroups(bills, columns)).toBe(bills);
});
