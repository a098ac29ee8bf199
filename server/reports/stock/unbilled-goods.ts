import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';

const placeOf = ({ LocationID, WarehouseID }: Data): string => `${LocationID} ${WarehouseID}`;

/**
 * Goods that came with a note are the company's own only with their bill, which looks for them where they came. Whoever puts them away
 * before that moves own goods in the books: the next shelf would take a part of what others are worth. So the pieces that are not billed
 * yet are followed there, and further on. They are the first to leave: who gets goods puts them away. `shelves` are all of one article or
 * batch, and `owned` counts at the beginning or the end of a period what belongs to the company on each.
 */
export function followUnbilled(
  database: DatabaseSync,
  company: number,
  shelves: readonly Data[],
  owned: 'OpOwned' | 'ClOwned',
  day: string,
): void {
  const pieces = owned === 'OpOwned' ? 'OpQty' : 'ClQty';
  const unbilled = shelves.flatMap((shelf) => {
    const left = roundTo(shelf[pieces] - shelf[owned], 4);
    return left > 0 ? [{ shelf, left, since: dayOfNote(database, company, shelf, left, day) }] : [];
  });
  const byPlace = new Map(shelves.map((shelf) => [placeOf(shelf), shelf]));
  // Goods may go round in a circle. Each way is followed once.
  const followed = new Set<unknown>();
  for (const { shelf, left: all, since } of unbilled) {
    let left = all;
    for (const way of waysFrom(database, company, shelf, since, day)) {
      if (left <= 0) break;
      if (followed.has(way.MovementID)) continue;
      followed.add(way.MovementID);
      // A shelf that is empty again may be left out.
      const there = byPlace.get(placeOf(way)) ?? { ...shelf, ...way, [owned]: 0, [pieces]: 0 };
      byPlace.set(placeOf(way), there);
      const moved = Math.min(left, way.pieces);
      left = roundTo(left - moved, 4);
      shelf[owned] = roundTo(shelf[owned] + moved, 4);
      there[owned] = roundTo(there[owned] - moved, 4);
      unbilled.push({ shelf: there, left: moved, since: way.VouDate });
    }
  }
}

/** Since when so many pieces lie on a shelf, or lay there, that came with notes: those of the last ones are not billed yet. */
function dayOfNote(database: DatabaseSync, company: number, shelf: Data, left: number, day: string): string {
  const notes = prepared(
    database,
    `SELECT VouDate, QtyIn FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND LocationID = ? AND WarehouseID = ? AND VouDate <= ?
       AND QtyIn > 0 AND Owned = 0
     ORDER BY VouDate DESC`,
  );
  const { ProductID, BatchID, LocationID, WarehouseID } = shelf;
  let since = day;
  for (const note of notes.iterate(company, ProductID, BatchID, LocationID, WarehouseID, day)) {
    since = String(note.VouDate);
    left = roundTo(left - Number(note.QtyIn), 4);
    if (left <= 0) break;
  }
  return since;
}

/** Where goods of a shelf were put or sent since some day, the first ones first. */
const waysFrom = (database: DatabaseSync, company: number, shelf: Data, since: string, day: string): Data[] =>
  prepared(
    database,
    `SELECT came.MovementID, came.VouDate, came.LocationID, came.WarehouseID, came.Owned AS pieces
     FROM movements AS went CROSS JOIN vouchers AS paper ON paper.VouID = went.VouID CROSS JOIN movements AS came
       ON came.VouID IN (SELECT went.VouID UNION ALL SELECT VouID FROM vouchers WHERE SourceVouID = went.VouID
         UNION ALL SELECT VouID FROM vouchers WHERE CompanyID = went.CompanyID AND SentVouID = went.VouID)
     WHERE went.CompanyID = ?1 AND went.ProductID = ?2 AND went.BatchID = ?3 AND went.LocationID = ?4 AND went.WarehouseID = ?5
       AND went.VouDate BETWEEN ?6 AND ?7 AND went.Owned < 0
       AND (VoucherType IN ('Stock Transfer', 'Location Outward') OR SentVouID = 0)
       AND came.ProductID = ?2 AND came.BatchID = ?3 AND came.Owned > 0 AND came.VouDate <= ?7
     ORDER BY went.VouDate, went.VouID`,
  ).all(company, shelf.ProductID, shelf.BatchID, shelf.LocationID, shelf.WarehouseID, since, day);
