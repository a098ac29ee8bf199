import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';
import { ZeroIfNull } from './session/values.ts';

/**
 * The units of a product with how many of its first one each of them holds, where nobody typed that: a carton of 10 boxes
 * of 100 pieces holds 1,000.
 */
export function withConversions(units: readonly Data[]): Data[] {
  const pieces = new Map<unknown, number>([[units[0]?.UnitID, 1]]);
  // A unit can stand before the one that it is made of.
  for (let found = 1; found;) {
    found = 0;
    for (const { UnitID, ParentUnitID, Unit, Conversion } of units) {
      const parent = pieces.get(ParentUnitID || units[0].UnitID);
      if (pieces.has(UnitID) || !(ZeroIfNull(Conversion) || parent)) continue;
      pieces.set(UnitID, ZeroIfNull(Conversion) || roundTo((ZeroIfNull(Unit) || 1) * parent!, 4));
      found++;
    }
  }
  return units.map((unit, index) => (index ? { ...unit, Conversion: pieces.get(unit.UnitID) ?? 1 } : unit));
}

/**
 * Changes a unit, or that of which it is made. How many pieces it holds follows, also for those that are made of it, except where
 * somebody has typed that.
 */
export function changeUnit(units: readonly Data[], change: () => void): void {
  const reckoned = (isOpen: (index: number) => boolean) =>
    withConversions(units.map((unit, index) => (isOpen(index) ? { ...unit, Conversion: 0 } : unit)));
  const follows = units.map(
    ({ Conversion }, own) =>
      own > 0 && ZeroIfNull(Conversion) === ZeroIfNull(reckoned((index) => index === own)[own].Conversion),
  );
  change();
  const now = reckoned((index) => follows[index]);
  units.forEach((unit, index) => {
    if (follows[index]) unit.Conversion = now[index].Conversion;
  });
}
