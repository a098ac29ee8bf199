import type { DatabaseSync } from 'node:sqlite';
import { kindOf, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { storedRow } from '../record/stored-rows.ts';
import type { Moving } from '../record/voucher.ts';
import { costsBrought, sendingOf } from './between-own-numbers.ts';
import { stockInTurn } from './cost-of-pieces.ts';
import { daysOfMaking, daysOfUse, inCircles, makingsOn } from './makings.ts';
import { atCostOfBooks } from './goods-in-and-out.ts';
import { costsNow, materialNow } from './movements.ts';
import { type Goods, keyOf, toPieces } from './worth.ts';

/*
 * Goods that were made cost what went into them. That is stored when they are made, so here alone late entries are followed:
 * when the material has become worth something else, what was made of it is reckoned anew, and so is what was made of that.
 * Rows and papers stay as they were saved.
 */

/** Some goods that a save has touched, and the first day on which something about them is different now. */
interface Touched extends Goods {
  CompanyID: number;
  day: string;
  /** The first of the purchases among that, if there is one: it also says what goods had cost that were used before they came. */
  bought: string | null;
  /** Some of them went back to a supplier without a purchase to stand beside: they lessen the one before, whichever that is. */
  lessens?: number;
}

/** What the save in hand has touched. */
const touchedNow = new WeakMap<DatabaseSync, Touched[]>();

/**
 * Does some work, and reckons anew at its end what was made of the goods that it touched: once, however many vouchers it has written or
 * taken away. What stands between two of these is nobody's cost.
 */
export function followCosts<T>(database: DatabaseSync, work: () => T): T {
  if (touchedNow.has(database)) return work();
  const touched: Touched[] = [];
  touchedNow.set(database, touched);
  try {
    const result = work();
    for (const ofCompany of Map.groupBy(touched, ({ CompanyID }) => CompanyID).values())
      reckonAnew(database, ofCompany);
    return result;
  } finally {
    touchedNow.delete(database);
  }
}

const isLooseReturn = '(Cost IS NOT NULL AND Owned < 0 AND LotVouID = VouID)';

/** Names the goods that a voucher moves: before it is changed or taken away, and when it is written. */
export function touchGoods(database: DatabaseSync, voucher: number): void {
  const goods = prepared(
    database,
    `SELECT ProductID, BatchID, CompanyID, min(VouDate) AS day, min(LotDate) FILTER (WHERE Cost IS NOT NULL AND Owned <> 0) AS bought,
       max(${isLooseReturn}) AS lessens FROM movements WHERE VouID = ? AND (Owned <> 0 OR Cost IS NOT NULL) GROUP BY ProductID, BatchID`,
  ).all(voucher);
  touchedNow.get(database)!.push(...(goods as unknown as Touched[]));
}

/** Reckons anew what was ever made of a product: another one has become part of it. */
export function followProduct(database: DatabaseSync, product: number): void {
  const goods = database
    .prepare(
      `SELECT CompanyID, ProductID, BatchID, min(VouDate) AS day, NULL AS bought FROM movements
       WHERE ProductID = ? GROUP BY CompanyID, BatchID`,
    )
    .all(product);
  followCosts(database, () => touchedNow.get(database)!.push(...(goods as unknown as Touched[])));
}

/**
 * The first day on which touched goods may have been used at another cost. A purchase also says what pieces have cost that were used
 * before it, as far as those did not suffice that came between.
 */
function firstDayOf(database: DatabaseSync, touched: Touched): string {
  const { CompanyID, ProductID, BatchID, day, bought } = touched;
  if (!bought) return day;
  const first = day < bought ? day : bought;
  const used = daysOfUse(database, CompanyID, touched, bought);
  if (!used.length) return first;
  const goods = [CompanyID, ProductID, BatchID, bought] as const;
  const of = 'FROM movements WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?';
  const moved = prepared(
    database,
    `SELECT VouDate AS day, sum(Owned) AS pieces ${of} AND VouDate < ? GROUP BY VouDate ORDER BY VouDate`,
  ).all(...goods);
  const lots = prepared(
    database,
    `SELECT LotDate AS day, sum(Owned) AS pieces ${of} AND LotDate < ? AND Cost IS NOT NULL GROUP BY LotDate ORDER BY LotDate`,
  ).all(...goods);
  const untilDay = (rows: readonly Data[]) => {
    let [at, pieces] = [0, 0];
    return (day: string): number => {
      for (; at < rows.length && rows[at].day <= day; at++) pieces += rows[at].pieces;
      return pieces;
    };
  };
  const [there, came] = [untilDay(moved), untilDay(lots)];
  // Where a return changes what earlier pieces have cost, none of them suffices for what was used before it came.
  const lessens =
    touched.lessens ||
    prepared(
      database,
      `SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND LotDate >= ? AND ${isLooseReturn} LIMIT 1`,
    ).get(...goods);
  const all = lots.reduce((sum, { pieces }) => sum + Number(pieces), 0);
  const missing = used.find((day) => toPieces(there(day) + (lessens ? 0 : all - came(day))) < 0);
  return missing && missing < first ? missing : first;
}

/** Goods are made in so many stages on one day at most, and so often used before they are made. */
const [stages, returns] = [100, 10];

/** Reckons anew what was made of some goods of a company, from the earliest day on. */
function reckonAnew(database: DatabaseSync, touched: readonly Touched[]): void {
  // What was made may have been missing before, too, and then changes what was made of it earlier.
  for (let [open, round] = [touched, 0]; open.length && round < returns; round++) open = reckonOnce(database, open);
}

/** The same without looking back. Answers the goods that were made, have another cost now, and had been used before. */
function reckonOnce(database: DatabaseSync, touched: readonly Touched[]): Touched[] {
  const [{ CompanyID }] = touched;
  /** From which day on goods may have been used at another cost. */
  const from = new Map<string, string>();
  const add = (goods: Touched): string => {
    const [key, day] = [keyOf(goods), firstDayOf(database, goods)];
    const known = from.get(key);
    if (!known || day < known) from.set(key, day);
    return day;
  };
  const [first] = touched.map(add).sort();
  const reckon = reckoner(database, CompanyID);
  const usedBefore: Touched[] = [];
  for (const day of daysOfMaking(database, CompanyID, first)) {
    const sameDay = makingsOn(database, CompanyID, day);
    let stale = sameDay.filter(({ uses }) => uses.some((key) => from.has(key) && from.get(key)! <= day));
    const circle = stale.length ? inCircles(sameDay) : [];
    if (circle.length) {
      // Goods that become each other have no first cost. They begin with none, or each save would go on where the last one has stopped.
      for (const { VouID } of circle) reckon(VouID, true).forEach(add);
      stale = sameDay;
    }
    // One may use what another of the same day has made, in whatever order they were written.
    for (let round = 0; stale.length && round < stages; round++) {
      const made = stale.flatMap(({ VouID }) => reckon(VouID));
      usedBefore.push(...made.filter((goods) => add(goods) < day));
      const keys = new Set(made.map(keyOf));
      stale = sameDay.filter(({ uses }) => uses.some((key) => keys.has(key)));
    }
  }
  return usedBefore;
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

/**
 * Reckons vouchers anew, one after the other, the earliest first, or takes away what their goods have cost. Answers the goods that have
 * another cost now.
 */
function reckoner(database: DatabaseSync, CompanyID: number): (id: number, isForgotten?: boolean) => Touched[] {
  const movements = prepared(database, 'SELECT * FROM movements WHERE VouID = ? ORDER BY MovementID');
  const correct = prepared(database, 'UPDATE movements SET Cost = ? WHERE MovementID = ?');
  const stock = stockInTurn(database, CompanyID);
  const costsOf = (id: number, moved: readonly Data[]): Map<Data, number> => {
    const sending = sendingOf(database, id);
    return sending
      ? costsBrought(database, sending.VouID, moved, stockInTurn(database, CompanyID))
      : costsNow(voucherOf(database, id), moved, (goods, day) => stock(goods, day, id));
  };
  return (id, isForgotten) => {
    const moved = movements.all(id) as Data[];
    const costs = isForgotten
      ? new Map(moved.flatMap((row) => (row.Cost === null ? [] : [[row, 0] as const])))
      : costsOf(id, moved);
    const changed = [...costs].filter(([{ Cost }, cost]) => Cost !== cost);
    for (const [{ MovementID, VouDate, Cost }, cost] of changed) {
      correct.run(cost, MovementID);
      watched.get(database)?.push({ MovementID, VouDate, Cost });
    }
    return changed.map(([{ ProductID, BatchID, VouDate }]) => ({
      ...{ CompanyID, ProductID, BatchID },
      ...{ day: VouDate, bought: VouDate },
    }));
  };
}

/** The rows of a stored production with what its goods cost by now: the bill of its material may have come since. */
export function atCostOfToday(database: DatabaseSync, id: number, kind: VoucherKind, rows: BDDTO[]): BDDTO[] {
  if (!kind.parts) return rows;
  const voucher = voucherOf(database, id);
  const moved = prepared(database, 'SELECT * FROM movements WHERE VouID = ? ORDER BY MovementID').all(id) as Data[];
  const stock = stockInTurn(database, voucher.CompanyID);
  const costs = materialNow(voucher, moved, (goods, day) => stock(goods, day, id));
  for (const { BillingID, Owned, Cost } of moved)
    if (Owned > 0) costs.set(BillingID, roundTo((costs.get(BillingID) ?? 0) + number(Cost), 2));
  return atCostOfBooks(rows, costs);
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
