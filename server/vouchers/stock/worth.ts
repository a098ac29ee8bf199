import type { DatabaseSync } from 'node:sqlite';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';

/**
 * What lies there is worth what the last pieces bought have cost: first in, first out. Only what was paid is stored, so
 * late entries, edits and deletions need no recalculation. Goods are counted over all locations of a company, those in
 * batches by their batch.
 */

/**
 * Pieces that were bought and what was paid for them; both below zero for what went back to a supplier. `lot` is the row of the
 * purchase with which they came. Without pieces it is what a year end has said of that lot: each of its pieces is worth so much more.
 */
export type Bought = readonly [quantity: number, cost: number, lot: number];

/** A worth to the paisa, in whatever order it was added up; never less than nothing. */
export const paisa = (worth: number): number => Math.max(0, roundTo(roundTo(worth, 6), 2));

/** Quantities count to four places. There are so many of them here that the exact way of rounding money would take too long. */
export const toPieces = (quantity: number): number => Math.round(quantity * 10_000) / 10_000;

/** What all pieces of a lot are worth, for which so much was paid. A year end may have made `each` of them worth more, or less. */
export const worthOfLot = (pieces: number, paid: number, each: number): number =>
  each ? Math.max(0, paid + pieces * each) : paid;

/**
 * The worth of so many pieces; `bought` begins with the newest. The pieces of one purchase row are worth the same, in whatever
 * warehouses they were put, and what went back of them lessens it. If more went back, the rest is taken off the purchase before.
 * What was sold before it was bought is worth nothing. `tell` hears from which lots they are, and what one of each is worth.
 */
export function worthOfLastBought(
  count: number,
  bought: Iterable<Bought>,
  tell?: (lot: number, each: number, pieces: number) => void,
): number {
  let [left, worth] = [count, 0];
  let [pieces, paid, each, row] = [0, 0, 0, -1];
  const take = () => {
    if (pieces >= 0) {
      if (pieces && left > 0) {
        const taken = Math.min(pieces, left);
        const whole = worthOfLot(pieces, paid, each);
        worth += (whole * taken) / pieces;
        left = toPieces(left - taken);
        tell?.(row, whole / pieces, taken);
      }
      [pieces, paid] = [0, 0];
    }
    each = 0;
  };
  for (const [quantity, cost, lot] of bought) {
    if (lot !== row) take();
    if (left <= 0) break;
    if (quantity) [pieces, paid] = [toPieces(pieces + quantity), paid + cost];
    else each += cost;
    row = lot;
  }
  take();
  return paisa(worth);
}

/** Goods that are worth something together: a product, or one batch of it. */
export interface Goods {
  ProductID: number;
  BatchID: number;
}

/**
 * What was bought of some goods up to the end of a day, the newest first; returns stand before their purchase. `except` is a
 * voucher whose goods do not count yet: it has its turn before the year end of its day.
 */
export function boughtUntil(database: DatabaseSync, company: number) {
  const rows = prepared(
    database,
    `SELECT Owned, Cost, LotRow FROM movements
     WHERE CompanyID = ?1 AND ProductID = ?2 AND BatchID = ?3 AND VouDate <= ?4 AND LotVouID <> ?5 AND Cost IS NOT NULL
       AND (Owned <> 0 OR ?5 = 0 OR VouDate < ?4)
     ORDER BY LotDate DESC, LotVouID DESC, LotRow DESC, Owned`,
  );
  // There can be many thousands of them, and lists are read twice as fast as records.
  rows.setReturnArrays(true);
  return ({ ProductID, BatchID }: Goods, day: string, except = 0): Iterable<Bought> =>
    rows.iterate(company, ProductID, BatchID, day, except) as unknown as Iterable<Bought>;
}

/** Rows of a statement as lists: of many thousands, these are read in a third of the time that records or single rows take. */
function listsOf(database: DatabaseSync, sql: string, ...values: (string | number)[]): number[][] {
  const rows = database.prepare(sql);
  rows.setReturnArrays(true);
  return rows.all(...values) as unknown as number[][];
}

/** Goods as maps know them. */
export const keyOf = ({ ProductID, BatchID }: Goods): string => `${ProductID} ${BatchID}`;

/** Of which products something is asked; of all unless some are named. */
const ofProducts = (products?: readonly number[]): [sql: string, ...values: string[]] =>
  products ? ['AND ProductID IN (SELECT value FROM json_each(?))', JSON.stringify(products)] : [''];

/**
 * How many pieces of each of its goods a company owns at the end of a day: what it owns now, less what has moved since. In the
 * first days of a long book it is quicker to add up what had moved until then.
 */
export function ownedOn(
  database: DatabaseSync,
  company: number,
  day: string,
  products?: readonly number[],
): Map<string, number> {
  const { middle } = database
    .prepare(
      `SELECT date((julianday(min(VouDate)) + julianday(max(VouDate))) / 2) AS middle FROM (
         SELECT min(VouDate) AS VouDate FROM movements WHERE CompanyID = ?1 AND VouDate <> ''
         UNION ALL SELECT max(VouDate) FROM movements WHERE CompanyID = ?1 AND VouDate <> '')`,
    )
    .get(company)!;
  const isEarly = day < String(middle);
  const [chosen, ...values] = ofProducts(products);
  const now = `SELECT ProductID, BatchID, sum(Owned) FROM lying WHERE CompanyID = ? ${chosen} GROUP BY ProductID, BatchID`;
  const owned = new Map<string, number>();
  for (const [ProductID, BatchID, pieces] of isEarly ? [] : listsOf(database, now, company, ...values))
    owned.set(keyOf({ ProductID, BatchID }), pieces);
  const moved = `SELECT ProductID, BatchID, sum(Owned) FROM movements ${products ? '' : 'INDEXED BY movements_by_day'}
    WHERE CompanyID = ? AND VouDate <> '' AND VouDate ${isEarly ? '<=' : '>'} ? ${chosen} GROUP BY ProductID, BatchID`;
  for (const [ProductID, BatchID, pieces] of listsOf(database, moved, company, day, ...values)) {
    const key = keyOf({ ProductID, BatchID });
    owned.set(key, toPieces((owned.get(key) ?? 0) + (isEarly ? pieces : -pieces)));
  }
  return owned;
}

/** Goods that lie there came last. So many purchases mostly cover them, and what was sold long ago need not be read. */
const few = 8;

/**
 * What was bought of some goods and given back, beginning with the last few purchases until the first of the days: lists that begin
 * with the number of the goods, those of each together, the newest first.
 */
function boughtOf(
  database: DatabaseSync,
  company: number,
  goods: readonly string[],
  days: readonly string[],
): number[][] {
  const isOf = (movement: string) => `${movement}.CompanyID = ?1 AND ${movement}.ProductID = goods.value ->> 0
    AND ${movement}.BatchID = goods.value ->> 1 AND ${movement}.Cost IS NOT NULL`;
  const first = `(SELECT LotDate FROM movements AS early WHERE ${isOf('early')} AND early.Owned <> 0 AND early.LotDate <= ?3
    ORDER BY early.LotDate DESC LIMIT 1 OFFSET ${few - 1})`;
  const daysBefore = days.map((_, index) => `(own.VouDate > ?${index + 3})`).join(' + ');
  return listsOf(
    database,
    `SELECT goods.key, own.Owned, own.Cost, own.LotRow, ${daysBefore}
     FROM json_each(?2) AS goods CROSS JOIN movements AS own
       ON ${isOf('own')} AND own.LotDate >= coalesce(${first}, '')
     ORDER BY goods.key, own.LotDate DESC, own.LotVouID DESC, own.LotRow DESC, own.Owned`,
    company,
    `[[${goods.join('],[').replaceAll(' ', ',')}]]`,
    ...days,
  );
}

/**
 * The worth of each of the goods of a company at the end of some days. One question serves all days of a report. `owned` tells how
 * many pieces there are on each day.
 */
export function worthOfGoods(
  database: DatabaseSync,
  company: number,
  days: readonly string[],
  products?: readonly number[],
  owned: readonly ReadonlyMap<string, number>[] = days.map((day) => ownedOn(database, company, day, products)),
): Map<string, number[]> {
  const inOrder = days.toSorted();
  const places = days.map((day) => inOrder.indexOf(day));
  const worth = new Map<string, number[]>();
  const there = new Set<string>();
  for (const pieces of owned) for (const [key, count] of pieces) if (count > 0) there.add(key);

  const goods = [...there];
  const rows = goods.length ? boughtOf(database, company, goods, inOrder) : [];
  const bought = boughtUntil(database, company);
  for (let start = 0, end = 0; start < rows.length; start = end) {
    const key = goods[rows[start][0]];
    let purchases = 0;
    for (; end < rows.length && rows[end][0] === rows[start][0]; end++) if (rows[end][1]) purchases++;
    let isShort = false;
    function* until(day: number): Generator<Bought> {
      for (let at = start; at < end; at++) {
        const [, quantity, cost, lot, before] = rows[at];
        if (before <= day) yield [quantity, cost, lot];
      }
      isShort = purchases >= few;
    }
    const [ProductID, BatchID] = key.split(' ').map(Number);
    const own = days.map((day, index) => {
      const pieces = owned[index].get(key) ?? 0;
      if (pieces <= 0) return 0;
      isShort = false;
      const last = worthOfLastBought(pieces, until(places[index]));
      return isShort ? worthOfLastBought(pieces, bought({ ProductID, BatchID }, day)) : last;
    });
    if (own.some(Boolean)) worth.set(key, own);
  }
  return worth;
}

/** The worth of all goods of a company at the end of each day, by product; of some products if they are named. */
export function worthOn(
  database: DatabaseSync,
  company: number,
  days: readonly string[],
  products?: readonly number[],
): Map<number, number[]> {
  const worth = new Map<number, number[]>();
  for (const [key, own] of worthOfGoods(database, company, days, products)) {
    const product = parseInt(key);
    const before = worth.get(product);
    worth.set(product, before ? own.map((value, index) => roundTo(value + before[index], 2)) : own);
  }
  return worth;
}

/** So many products, one after the other by their ids, share a mark, which the book changes with their movements. */
const marked = 16;

/** What the products of one mark are worth at the end of a day, in paise, and the mark that they had when it was reckoned. */
interface Remembered {
  mark: unknown;
  worth: number;
}

/** By company and day, then by the number of the mark. */
const remembered = new WeakMap<DatabaseSync, Map<string, Map<number, Remembered>>>();

/** The worth of so many days is remembered: reports ask for the same few, the end of this and of the last year. */
const mostDays = 20;

/** The worth of everything that a company owns at the end of each day. Only goods that moved since it was asked are valued anew. */
export function stockWorth(database: DatabaseSync, company: number, days: readonly string[]): number[] {
  const known = remembered.get(database) ?? new Map<string, Map<number, Remembered>>();
  remembered.set(database, known);
  const asked = days.map((day) => {
    const key = `${company} ${day}`;
    const worths = known.get(key) ?? new Map<number, Remembered>();
    // Those that were asked for last stay longest.
    known.delete(key);
    known.set(key, worths);
    return { day, worths };
  });
  for (const key of [...known.keys()].slice(0, -mostDays)) known.delete(key);

  const marks = listsOf(
    database,
    "SELECT CAST(substr(name, 7) AS INTEGER), value FROM numbers WHERE name BETWEEN 'Moved ' AND 'Moved ~'",
  );
  const isOver = ({ worths }: (typeof asked)[number]) => marks.some(([own, mark]) => worths.get(own)?.mark !== mark);
  const missing = asked.filter(isOver);
  const moved = marks.filter(([own, mark]) => missing.some(({ worths }) => worths.get(own)?.mark !== mark));
  if (moved.length) {
    const products = moved.flatMap(([own]) => Array.from({ length: marked }, (_, index) => own * marked + index));
    // To read all of them in one go takes less time than to look for many.
    const isMuch = moved.length > marks.length / 4;
    const sums = new Map(moved.map(([own]) => [own, missing.map(() => 0)]));
    const daysMissing = missing.map(({ day }) => day);
    for (const [product, worth] of worthOn(database, company, daysMissing, isMuch ? undefined : products)) {
      const own = sums.get(Math.floor(product / marked));
      // In whole paise they add up without an error.
      if (own) worth.forEach((amount, index) => (own[index] += Math.round(amount * 100)));
    }
    for (const [own, mark] of moved)
      missing.forEach(({ worths }, index) => worths.set(own, { mark, worth: sums.get(own)![index] }));
  }
  return asked.map(({ worths }) => [...worths.values()].reduce((sum, { worth }) => sum + worth, 0) / 100);
}

/**
 * What the goods of a purchase have cost, less what went back: those that are still there, and those that were sold. The oldest
 * go first.
 */
export function soldOf(database: DatabaseSync, purchase: number): { Stock: number; Sales: number } {
  const { paid, stock } = database
    .prepare(
      `SELECT coalesce(sum(paid), 0) AS paid, coalesce(sum(paid * max(0, min(came, pieces - newer)) / came), 0) AS stock
       FROM (
         SELECT sum(Owned) AS came, sum(Cost) AS paid,
           (SELECT sum(Owned) FROM movements other
            WHERE (CompanyID, ProductID, BatchID) = (own.CompanyID, own.ProductID, own.BatchID)) AS pieces,
           (SELECT coalesce(sum(Owned), 0) FROM movements later
            WHERE (CompanyID, ProductID, BatchID) = (own.CompanyID, own.ProductID, own.BatchID) AND Cost IS NOT NULL
              AND (LotDate, LotVouID, LotRow) > (own.LotDate, own.LotVouID, own.LotRow)) AS newer
         FROM movements own
         WHERE LotVouID = ?1 AND Cost IS NOT NULL AND Owned <> 0 AND (CompanyID, ProductID, BatchID) IN
           (SELECT CompanyID, ProductID, BatchID FROM movements WHERE VouID = ?1)
         GROUP BY CompanyID, ProductID, BatchID, LotDate, LotVouID, LotRow HAVING came > 0)`,
    )
    .get(purchase)!;
  const Stock = paisa(Number(stock));
  return { Stock, Sales: paisa(Number(paid) - Stock) };
}
