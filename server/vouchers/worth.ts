import type { DatabaseSync } from 'node:sqlite';
import { roundTo } from '../../src/app/kit/numbers.ts';

/**
 * What lies there is worth what the last pieces bought have cost: first in, first out. Only what was paid is stored, so
 * late entries, edits and deletions need no recalculation. Goods are counted over all locations of a company, those in
 * batches by their batch.
 */

/** Pieces that were bought together and what was paid for them; both below zero for what went back to a supplier. */
export type Bought = readonly [quantity: number, cost: number];

/** A worth to the paisa, in whatever order it was added up; never less than nothing. */
export const paisa = (worth: number): number => Math.max(0, roundTo(roundTo(worth, 6), 2));

/**
 * The worth of so many pieces; `bought` begins with the newest. What went back to a supplier stands before its purchase and
 * lessens it. What was sold before it was bought is worth nothing.
 */
export function worthOf(count: number, bought: Iterable<Bought>): number {
  let [left, worth] = [count, 0];
  let [pieces, paid] = [0, 0];
  for (const [quantity, cost] of bought) {
    if (left <= 0) break;
    [pieces, paid] = [roundTo(pieces + quantity, 4), paid + cost];
    if (pieces < 0) continue;
    const taken = Math.min(pieces, left);
    if (pieces) worth += (paid * taken) / pieces;
    left = roundTo(left - taken, 4);
    [pieces, paid] = [0, 0];
  }
  return paisa(worth);
}

/** Goods that are worth something together: a product, or one batch of it. */
export interface Goods {
  ProductID: number;
  BatchID: number;
}

/** What was bought of some goods up to the end of a day, the newest first; returns stand before their purchase. */
export function boughtUntil(database: DatabaseSync, company: number) {
  const rows = database.prepare(
    `SELECT Owned, Cost FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate <= ? AND Cost IS NOT NULL
     ORDER BY LotDate DESC, LotVouID DESC, LotRow DESC, Owned`,
  );
  // There can be many thousands of them, and lists are read twice as fast as records.
  rows.setReturnArrays(true);
  return ({ ProductID, BatchID }: Goods, day: string): Iterable<Bought> =>
    rows.iterate(company, ProductID, BatchID, day) as unknown as Iterable<Bought>;
}

/** How many pieces of some goods a company owns at the end of a day, and what so many of them would be worth then. */
export function worthAt(database: DatabaseSync, company: number, goods: Goods, day: string) {
  const { pieces } = database
    .prepare(
      `SELECT round(coalesce(sum(Owned), 0), 4) AS pieces FROM movements
       WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate <= ?`,
    )
    .get(company, goods.ProductID, goods.BatchID, day)!;
  const bought = boughtUntil(database, company);
  return { pieces: Number(pieces), of: (count: number) => worthOf(count, bought(goods, day)) };
}

/** The worth of all goods of a company at the end of each day, by product. One question serves all days of a report. */
export function worthOn(database: DatabaseSync, company: number, days: readonly string[]): Map<number, number[]> {
  const sums = days.map((_, index) => `sum(Owned) FILTER (WHERE VouDate <= ?${index + 2}) AS day${index}`);
  const owned = database.prepare(
    `SELECT ProductID, BatchID, ${sums.join(', ')} FROM movements WHERE CompanyID = ?1 GROUP BY ProductID, BatchID`,
  );
  const bought = boughtUntil(database, company);
  const worth = new Map<number, number[]>();
  for (const row of owned.all(company, ...days)) {
    const goods = { ProductID: Number(row.ProductID), BatchID: Number(row.BatchID) };
    const before = worth.get(goods.ProductID);
    const own = days.map((day, index) => {
      const pieces = roundTo(Number(row[`day${index}`]) || 0, 4);
      return roundTo((before?.[index] ?? 0) + (pieces > 0 ? worthOf(pieces, bought(goods, day)) : 0), 2);
    });
    worth.set(goods.ProductID, own);
  }
  return worth;
}

/** The worth of everything that a company owns at the end of each day. */
export const stockWorth = (database: DatabaseSync, company: number, days: readonly string[]): number[] =>
  [...worthOn(database, company, days).values()].reduce(
    (sums, own) => sums.map((sum, index) => roundTo(sum + own[index], 2)),
    days.map(() => 0),
  );
