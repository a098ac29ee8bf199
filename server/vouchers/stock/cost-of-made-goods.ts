import type { DatabaseSync } from 'node:sqlite';
import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { later } from '../../basics/time.ts';
import { storedRow } from '../record/stored-rows.ts';
import type { Moving } from '../record/voucher.ts';
import { piecesOn, stockInTurn } from './cost-of-pieces.ts';
import { costsNow } from './movements.ts';
import { type Goods, keyOf, toPieces } from './worth.ts';

/*
 * Goods that were made cost what went into them. That is stored when they are made, so here alone late entries are followed:
 * when the material has become worth something else, what was made of it is reckoned anew, and so is what was made of that.
 * Rows and papers stay as they were saved.
 */

/** Some goods that a voucher has moved. */
interface Touched extends Goods {
  CompanyID: number;
  VouID: number;
  VouDate: string;
  /** Some came, so that there are more of them on the whole day. */
  isMore: unknown;
  /** When they were bought or made, if that is what it says, or what it takes back. */
  bought: string | null;
  pieces: number;
}

export const touchedBy = (database: DatabaseSync, id: number): Touched[] =>
  prepared(
    database,
    `SELECT ProductID, BatchID, CompanyID, VouID, VouDate, max(Owned) > 0 AS isMore, sum(abs(Owned)) AS pieces,
       min(LotDate) FILTER (WHERE Cost IS NOT NULL) AS bought
     FROM movements WHERE VouID = ? AND Owned <> 0 GROUP BY ProductID, BatchID`,
  ).all(id) as unknown as Touched[];

/** Which productions may have used some goods at another cost: from the turn after a voucher on, or from a whole day, until a day. */
interface Span {
  from: string;
  after: number;
  until: string;
}

const end = '9999-12-31';
const never: Span = { from: end, after: 0, until: '' };

/** One span that holds two. */
function joined(one: Span, other: Span = never): Span {
  const [{ from, after }] = [one, other].sort((a, b) =>
    a.from < b.from ? -1 : a.from > b.from ? 1 : a.after - b.after,
  );
  return { from, after, until: one.until > other.until ? one.until : other.until };
}

/**
 * A purchase also says what pieces have cost that were missing before it. Those are the last that had gone by then; and as bills
 * are for the oldest first, the last that have gone by now are not billed still.
 */
function spanOf(database: DatabaseSync, touched: Touched): Span {
  const { CompanyID, VouID, VouDate, isMore, bought, pieces } = touched;
  if (!bought) return { from: VouDate, after: isMore ? 0 : VouID, until: end };
  const missing = -piecesOn(database, CompanyID, touched, later(bought, -1));
  if (missing <= 0) return { from: VouDate, after: 0, until: end };
  const unbilled = toPieces(-piecesOn(database, CompanyID, touched, end) - pieces);
  return {
    from: dayOfLast(database, touched, missing, bought),
    after: 0,
    until: unbilled > 0 ? dayOfLast(database, touched, unbilled, end) : end,
  };
}

/** The day on which the first went of so many pieces, which were the last to go before another day. */
function dayOfLast(database: DatabaseSync, { CompanyID, ProductID, BatchID }: Touched, count: number, before: string) {
  const went = prepared(
    database,
    `SELECT VouDate, sum(Owned) AS pieces FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate < ? AND Cost IS NULL
     GROUP BY VouDate ORDER BY VouDate DESC`,
  );
  let [left, day] = [count, before];
  for (const { VouDate, pieces } of went.iterate(CompanyID, ProductID, BatchID, before)) {
    day = String(VouDate);
    left = toPieces(left + Number(pieces));
    if (left <= 0) break;
  }
  return day;
}

/** Goods are made in so many stages on one day at most. Without an end, goods that become each other would never be done. */
const stages = 10;

/** A production or stock journal, with the goods that it has used. */
interface Making {
  VouID: number;
  uses: string[];
}

const remaking = "VoucherType IN ('Production', 'Stock Journal') AND CompanyID = ? AND NOT IsCancelled";

const makingsOn = (database: DatabaseSync, CompanyID: number, day: string): Making[] =>
  prepared(
    database,
    `SELECT VouID, (SELECT json_group_array(DISTINCT ProductID || ' ' || BatchID) FROM movements
       WHERE movements.VouID = vouchers.VouID AND Owned < 0) AS uses
     FROM vouchers WHERE ${remaking} AND VouDate = ? ORDER BY VouID`,
  )
    .all(CompanyID, day)
    .map(({ VouID, uses }) => ({ VouID: Number(VouID), uses: JSON.parse(String(uses)) }));

/** The days on which something was made, from one on. */
function* daysOfMaking(database: DatabaseSync, CompanyID: number, from: string): Generator<string> {
  const next = prepared(database, `SELECT min(VouDate) AS day FROM vouchers WHERE ${remaking} AND VouDate >= ?`);
  for (let day = from; ; day = later(day, 1)) {
    day = String(next.get(CompanyID, day)!.day ?? '');
    if (!day) return;
    yield day;
  }
}

/** Reckons anew what was made of touched goods: those that a voucher moved before it was changed, and those that it moves now. */
export function followCosts(database: DatabaseSync, touched: readonly Touched[]): void {
  // What was made may have been missing before, too, and then changes what was made of it earlier.
  for (let [open, round] = [touched, 0]; open.length && round < stages; round++) open = followOnce(database, open);
}

/** The same without looking back. Answers the goods that were made, have another cost now, and had been used before. */
function followOnce(database: DatabaseSync, touched: readonly Touched[]): Touched[] {
  const [{ CompanyID }] = touched;
  const spans = new Map<string, Span>();
  const add = (goods: Touched): Span => {
    const span = spanOf(database, goods);
    spans.set(keyOf(goods), joined(span, spans.get(keyOf(goods))));
    return span;
  };
  const [first] = touched.map((goods) => add(goods).from).sort();
  const reckon = reckoner(database, CompanyID);
  const usedBefore: Touched[] = [];
  for (const day of daysOfMaking(database, CompanyID, first)) {
    if ([...spans.values()].every(({ until }) => until < day)) break;
    const sameDay = makingsOn(database, CompanyID, day);
    const isIn = (VouID: number, { from, after, until }: Span = never) =>
      (from < day || (from === day && after < VouID)) && day <= until;
    let stale = sameDay.filter(({ VouID, uses }) => uses.some((key) => isIn(VouID, spans.get(key))));
    // One may use what another of the same day has made, in whatever order they were written.
    for (let round = 0; stale.length && round < stages; round++) {
      const made = stale.flatMap(({ VouID }) => reckon(VouID));
      usedBefore.push(...made.filter((goods) => add(goods).from < day));
      const keys = new Set(made.map(keyOf));
      stale = sameDay.filter(({ uses }) => uses.some((key) => keys.has(key)));
    }
  }
  return usedBefore;
}

/** Reckons anew what was ever made of a product: another one has become part of it. */
export function followProduct(database: DatabaseSync, product: number): void {
  const moved = database
    .prepare(
      `SELECT CompanyID, ProductID, BatchID, min(VouDate) AS VouDate, 0 AS VouID, NULL AS bought FROM movements
       WHERE ProductID = ? GROUP BY CompanyID, BatchID`,
    )
    .all(product) as unknown as Touched[];
  for (const ofCompany of Map.groupBy(moved, ({ CompanyID }) => CompanyID).values()) followCosts(database, ofCompany);
}

/** What goods that were made had cost, before that was corrected. */
interface Corrected {
  MovementID: number;
  VouDate: string;
  Cost: number;
}

/** What is corrected while somebody watches. */
const watched = new WeakMap<DatabaseSync, Corrected[]>();

/** Does some work, and tells which earlier costs it has corrected. */
export function watchCosts<T>(database: DatabaseSync, work: () => T): { result: T; corrected: Corrected[] } {
  const corrected: Corrected[] = [];
  watched.set(database, corrected);
  try {
    return { result: work(), corrected };
  } finally {
    watched.delete(database);
  }
}

/** Looks at the books as they were before some costs were corrected. */
export function beforeCorrections<T>(database: DatabaseSync, corrected: readonly Corrected[], look: () => T): T {
  const read = prepared(database, 'SELECT Cost FROM movements WHERE MovementID = ?');
  const write = prepared(database, 'UPDATE movements SET Cost = ? WHERE MovementID = ?');
  const now = corrected.map(({ MovementID }) => ({ MovementID, Cost: read.get(MovementID)!.Cost }));
  // What was corrected twice had cost at first what was noted first.
  for (const { MovementID, Cost } of corrected.toReversed()) write.run(Cost, MovementID);
  const seen = look();
  for (const { MovementID, Cost } of now) write.run(Cost, MovementID);
  return seen;
}

/** Reckons vouchers anew, one after the other, the earliest first. Answers the goods that have another cost now. */
function reckoner(database: DatabaseSync, CompanyID: number): (id: number) => Touched[] {
  const movements = prepared(database, 'SELECT * FROM movements WHERE VouID = ? ORDER BY MovementID');
  const correct = prepared(database, 'UPDATE movements SET Cost = ? WHERE MovementID = ?');
  const stock = stockInTurn(database, CompanyID);
  return (id) => {
    const costs = costsNow(voucherOf(database, id), movements.all(id) as Data[], (goods, day) => stock(goods, day, id));
    const changed = [...costs].filter(([{ Cost }, cost]) => Cost !== cost);
    for (const [{ MovementID, VouDate, Cost }, cost] of changed) {
      correct.run(cost, MovementID);
      watched.get(database)?.push({ MovementID, VouDate, Cost });
    }
    // There are as many of them as before.
    return changed.map(([movement]) => ({ ...(movement as Touched), bought: movement.VouDate, pieces: 0 }));
  };
}

/** A stored voucher, as far as it makes goods move. */
export function voucherOf(database: DatabaseSync, id: number): Moving {
  const { VoucherTypeID, CompanyID, LocationID, VouDate, data } = prepared(
    database,
    'SELECT * FROM vouchers WHERE VouID = ?',
  ).get(id) as Data;
  const records = JSON.parse(data);
  const items = prepared(database, 'SELECT data FROM items WHERE VouID = ? ORDER BY SNo').all(id);
  return {
    VoucherTypeID,
    kind: kindOf(new Store(database).get('VoucherType', VoucherTypeID))!,
    CompanyID,
    LocationID,
    VouDate,
    items: items.map((row) => storedRow(row.data)),
    expenses: records.ExpensesCombo ?? [],
    splits: [],
    records,
  };
}
