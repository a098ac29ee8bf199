import { expect, it } from 'vitest';
import { lineAt, linesIn } from './wrap.ts';

it.each([
  ['', 1],
  ['Madurai', 1],
  ['Anna Nagar', 1],
  ['Anna Nagar East', 2],
  ['Thiruvananthapuram', 2],
  ['12 Thiruvananthapuram', 3],
])('%j takes %i lines where ten letters stand in one', (text, count) => {
  expect(linesIn(text, 10, (part) => part.length)).toBe(count);
});

it('finds the line at a height', () => {
  const tops = Float64Array.of(0, 27, 73, 100);
  expect([0, 26, 27, 72, 73, 99, 500].map((top) => lineAt(tops, top))).toEqual([0, 0, 1, 1, 2, 2, 2]);
});
