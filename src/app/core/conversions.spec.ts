/*
 * Renames or removes units of one product, reckons the conversions anew and expects the units left
 * to hold as many pieces as before.
 */
import { expect, test } from 'vitest';
import type { Data } from '../kit/data.ts';
import { renameUnit, withConversions, withoutUnit } from './conversions.ts';

const [piece, box, pack, crate] = [1, 2, 3, 4];

test.each<[what: string, change: (units: Data[]) => Data[] | void, left: number[]]>([
  ['boxes become crates', (units) => renameUnit(units, units[1], crate), [1, 10, 120]],
  [
    'the boxes were packs, and the packs are crates',
    (units) => {
      renameUnit(units, units[1], pack);
      // Both rows bear the pack's number until now, and this one names it as its parent too. That
      // parent must stay, or 12 times 10 is lost.
      renameUnit(units, units[2], crate);
    },
    [1, 10, 120],
  ],
  ['pieces are called otherwise', (units) => renameUnit(units, units[0], crate), [1, 10, 120]],
  ['there are no boxes any more', (units) => withoutUnit(units, units[1]), [1, 120]],
])('a pack of 12 boxes of 10 holds as much when %s', (_, change, left) => {
  const units: Data[] = [
    { UnitID: piece, Conversion: 1 },
    { UnitID: box, ParentUnitID: piece, Unit: 10 },
    { UnitID: pack, ParentUnitID: box, Unit: 12 },
  ];
  // Renaming changes these rows in place and returns nothing; removal returns a shorter list.
  const now = change(units) ?? units;
  expect(withConversions(now).map(({ Conversion }) => Conversion)).toEqual(left);
});
