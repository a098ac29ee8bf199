/*
 * Checks wrapping and line heights with a width function that counts characters, so the expected
 * numbers can be worked out by hand without a canvas.
 */
import { expect, it } from 'vitest';
import { planColumns } from './plan.ts';
import { lineAt, linesIn, topsOf } from './wrap.ts';

it.each([
  ['', 1],
  ['Madurai', 1],
  ['Anna Nagar', 1],
  ['Anna Nagar East', 2],
  ['Thiruvananthapuram', 2],
  ['12 Thiruvananthapuram', 3],
])('%j takes %i lines where ten letters stand in one', (text, count) => {
  // In the last case the long word starts a second line, and its 18 letters, cut at 10, run into a
  // third.
  expect(linesIn(text, 10, (part) => part.length)).toBe(count);
});

it('finds the line at a height', () => {
  const tops = Float64Array.of(0, 27, 73, 100);
  expect([0, 26, 27, 72, 73, 99, 500].map((top) => lineAt(tops, top))).toEqual([0, 0, 1, 1, 2, 2, 2]);
});

it('gives room to long texts and pictures, and to no line more than it needs', () => {
  const { places } = planColumns([{ field: 'Name' }, { field: 'Picture', kind: 'picture' }]);
  const rows = [{ Name: 'Lamp' }, { Name: 'A lamp with a long name' }, { Name: 'Lamp', Picture: 'lamp.jpg' }];
  const lines = rows.map((row) => ({ row }));
  // The long name needs two lines, 27 + 19 = 46; the picture raises its line to 84.
  const tops = topsOf(lines, places, { height: 27, step: 19, rooms: [12, 90], widthOf: (part) => part.length });
  expect([...tops]).toEqual([0, 27, 73, 157]);
});

it.each([
  ['the words that a cell says in place of its own', { text: 'Creditors' }, 27],
  ['bold letters', { bold: true }, 46],
  ['what stands to the right', { inset: true }, 65],
])('a line is as high as its cells look: %s', (_, look, height) => {
  const { places } = planColumns([{ field: 'Name' }]);
  const lines = [{ row: { Name: 'text' in look ? 'Creditors: 1846616.00' : 'Sundry Creditors' } }];
  // "Sundry Creditors" just fills 16; bold makes it 16.96, so two lines, and an inset leaves 6, so
  // three.
  const wrapping = { height: 27, step: 19, rooms: [16], widthOf: (part: string) => part.length };
  expect([...topsOf(lines, places, { ...wrapping, paint: () => look })]).toEqual([0, height]);
});
