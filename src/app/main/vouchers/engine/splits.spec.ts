/*
 * Runs relink over rows whose ids overlap, then groups the splits by row with belongs.
 */
import type { BDDTO } from '../../../core/records/voucher.ts';
import { belongs, relink } from './splits.ts';

it('lets the splits of a row follow it once, whoever has its old id now', () => {
  const rows = [
    { BillingID: 2, OldBillingID: 1 },
    { BillingID: 3, OldBillingID: 2 },
    { BillingID: 4, OldBillingID: 0 },
  ] as BDDTO[];
  // The index identifies a split after relink overwrites its id: 1, 1, 2, 4 become 2, 2, 3, 4.
  const splits = [1, 1, 2, 4].map((BillingID, index) => ({ BillingID, index }));
  relink(splits, rows);
  expect(rows.map((row) => splits.filter((split) => belongs(split, row)).map(({ index }) => index))).toEqual([
    [0, 1],
    [2],
    [3],
  ]);
});
