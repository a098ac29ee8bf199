import { expect, test } from 'vitest';
import { piecesOf } from './sums-of-rows.ts';

test.each([
  ['a third of a box of 12', 0.3333, 12, 4],
  ['what two thirds leave of it', 0.3334, 12, 4],
  ['2.99 kg in quintals', 0.0299, 100, 2.99],
  ['1,999.9 kg in tons', 1.9999, 1000, 1999.9],
])('%s is what somebody has weighed or counted', (_, Qty, Conversion, pieces) => {
  expect(piecesOf({ Qty, Conversion })).toBe(pieces);
});
