import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';
import { ZeroIfNull } from './session/values.ts';

/** How many of the first unit of a product each of them holds. One that is made of no other unit of the product is missing. */
function piecesIn(units: readonly Data[]): Map<unknown, number> {
  const pieces = new Map<unknown, number>([[units[0]?.UnitID, 1]]);
  // A unit can stand before the one that it is made of. Each round finds one more at least, if there is any.
  for (let round = 1; round < units.length; round++)
    for (const { UnitID, ParentUnitID, Unit, Conversion } of units) {
      if (pieces.has(UnitID)) continue;
      const parent = pieces.get(ParentUnitID || units[0].UnitID) ?? 0;
      const held = ZeroIfNull(Conversion) || roundTo((ZeroIfNull(Unit) || 1) * parent, 4);
      if (held) pieces.set(UnitID, held);
    }
  return pieces;
}

/** The unit of which nobody can tell how many pieces it holds, if there is one: a pack of boxes where there are no boxes any more. */
export function unitWithoutSize(units: readonly Data[]): Data | undefined {
  const pieces = piecesIn(units);
  return units.find(({ UnitID }) => !pieces.has(UnitID));
}

/**
 * The units of a product with how many of its first one each of them holds, where nobody typed that: a carton of 10 boxes
 * of 100 pieces holds 1,000.
 */
export function withConversions(units: readonly Data[]): Data[] {
  const pieces = piecesIn(units);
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

/** Gives a row another unit. What was made of the one is made of the other from now on. */
export function renameUnit(units: readonly Data[], row: Data, UnitID: unknown): void {
  const before = row.UnitID;
  row.UnitID = UnitID;
  if (!before || !UnitID) return;
  // Boxes that have just become packs stay what the row of the packs is made of, while that gets another name, too.
  for (const unit of units) if (unit !== row && unit.ParentUnitID === before) unit.ParentUnitID = UnitID;
}

/** The units without a row. What was made of it holds as many pieces as before: a pack of 12 boxes of 10 is one of 120 pieces. */
export function withoutUnit(units: readonly Data[], row: Data): Data[] {
  const holds = piecesIn(units).get(row.UnitID);
  for (const unit of units) {
    if (!holds || !row.UnitID || unit.ParentUnitID !== row.UnitID) continue;
    unit.Unit = roundTo((ZeroIfNull(unit.Unit) || 1) * holds, 4);
    unit.ParentUnitID = units[0].UnitID;
  }
  return units.filter((unit) => unit !== row);
}
