import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';
import { ZeroIfNull } from './session/values.ts';

/**
 * The units of a product with how many of its first one each of them holds, where nobody typed that: a carton of 10 boxes
 * of 100 pieces holds 1,000.
 */
export function withConversions(units: readonly Data[]): Data[] {
  const pieces = new Map<unknown, number>([[units[0]?.UnitID, 1]]);
  // A unit can stand before the one that it is made of. Each round finds one more at least, if there is any.
  for (let round = 1; round < units.length; round++)
    for (const { UnitID, ParentUnitID, Unit, Conversion } of units) {
      if (pieces.has(UnitID)) continue;
      const parent = pieces.get(ParentUnitID || units[0].UnitID) ?? 0;
      const held = ZeroIfNull(Conversion) || roundTo((ZeroIfNull(Unit) || 1) * parent, 4);
      if (held) pieces.set(UnitID, held);
    }
  return units.map((unit, index) => (index ? { ...unit, Conversion: pieces.get(unit.UnitID) ?? 1 } : unit));
}

/** The units with some of these numbers reckoned anew. */
const reckonedAnew = (units: readonly Data[], isOpen: (place: number) => boolean): Data[] =>
  withConversions(units.map((unit, place) => (isOpen(place) ? { ...unit, Conversion: 0 } : unit)));

/** Whether a unit holds as many pieces as follows from what it is made of: nobody has typed another number. */
export const isReckoned = (units: readonly Data[], own: number): boolean =>
  own > 0 &&
  ZeroIfNull(units[own].Conversion) === ZeroIfNull(reckonedAnew(units, (place) => place === own)[own].Conversion);

/**
 * Changes a unit, or that of which it is made. How many pieces it holds follows, also for those that are made of it, except where
 * somebody has typed that.
 */
export function changeUnit(units: readonly Data[], change: () => void): void {
  const follows = units.map((_, place) => isReckoned(units, place));
  change();
  const now = reckonedAnew(units, (place) => follows[place]);
  units.forEach((unit, place) => {
    if (follows[place]) unit.Conversion = now[place].Conversion;
  });
}
