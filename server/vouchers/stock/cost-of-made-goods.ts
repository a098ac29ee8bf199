import type { DatabaseSync } from 'node:sqlite';
import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { later } from '../../basics/time.ts';
import { storedRow } from '../record/stored-rows.ts';
import type { Moving } from '../record/voucher.ts';
import { costsNow } from './movements.ts';
import { type Goods, worthAt, worthsInTurn } from './worth.ts';

/*
 * Goods that were made cost what went into them. That is stored when they are made, so here alone late entries are followed:
 * when the material has become worth something else, what was made of it is reckoned anew, and so is what was made of that.
 * Rows and papers stay as they were saved.
 */

/** Goods that a voucher has moved, and the day from which on they may be worth something else. */
interface Touched {
  CompanyID: number;
  day: string;
  products: number[];
  /** Those that it has brought. Some may have been missing before, so that they change what was made until then. */
  brought: Goods[];
}

export function touchedBy(database: DatabaseSync, id: number): Touched | undefined {
  const rows = prepared(
    database,
    `SELECT ProductID, BatchID, VouDate, CompanyID, max(Owned) > 0 AS isBrought FROM movements
     WHERE VouID = ? AND Owned <> 0 GROUP BY ProductID, BatchID`,
  ).all(id) as Data[];
  if (!rows.length) return undefined;
  const [{ CompanyID, VouDate: day }] = rows;
  const products = [...new Set(rows.map(({ ProductID }) => ProductID))];
  return { CompanyID, day, products, brought: rows.filter(({ isBrought }) => isBrought) as Goods[] };
}

/** Goods are made in so many stages on one day at most. Without an end, goods that become each other would never be done. */
const stages = 10;

/** A production or stock journal, with what it was made from. */
interface Making {
  VouID: number;
  VouDate: string;
  uses: number[];
}

const makingsSince = (database: DatabaseSync, CompanyID: number, day: string): Making[] =>
  prepared(
    database,
    `SELECT VouID, VouDate, (SELECT json_group_array(DISTINCT ProductID) FROM movements
       WHERE movements.VouID = vouchers.VouID AND Owned < 0) AS uses
     FROM vouchers WHERE VoucherType IN ('Production', 'Stock Journal') AND VouDate >= ? AND CompanyID = ?
       AND NOT IsCancelled ORDER BY VouDate, VouID`,
  )
    .all(day, CompanyID)
    .map((row) => ({ ...row, uses: JSON.parse(String(row.uses)) }) as unknown as Making);

/** The first day on which something was made of goods that were missing still when others came on a later day; else that day. */
function missingSince(database: DatabaseSync, { CompanyID, day, brought }: Touched): string {
  const makings = prepared(
    database,
    `SELECT DISTINCT vouchers.VouDate AS day FROM vouchers JOIN movements USING (VouID)
     WHERE VoucherType IN ('Production', 'Stock Journal') AND vouchers.VouDate < ? AND vouchers.CompanyID = ?
       AND ProductID = ? AND BatchID = ? AND Owned < 0
     ORDER BY vouchers.VouDate DESC`,
  );
  const isMissing = (goods: Goods, on: string) => worthAt(database, CompanyID, goods, on).pieces < 0;
  let first = day;
  for (const goods of brought) {
    if (!isMissing(goods, later(day, -1))) continue;
    for (const making of makings.all(day, CompanyID, goods.ProductID, goods.BatchID)) {
      const own = String(making.day);
      if (!isMissing(goods, own)) break;
      if (own < first) first = own;
    }
  }
  return first;
}

/**
 * Reckons anew what was made of touched goods: those that a voucher moved before it was changed, and those that it moves now.
 * `except` is this voucher, which knows its own costs.
 */
export function followCosts(database: DatabaseSync, touched: (Touched | undefined)[], except: number): void {
  let open = touched.filter((one) => one !== undefined);
  // What was made may have been missing before, too, and then changes what was made of it earlier.
  for (let round = 0; open.length && round < stages; round++) open = followOnce(database, open, except);
}

/** The same without looking back. Answers what was made of goods that have another cost now, if it was missing before. */
function followOnce(database: DatabaseSync, touched: readonly Touched[], except: number): Touched[] {
  const [{ CompanyID }] = touched;
  const [first] = touched.map((one) => missingSince(database, one)).sort();
  const changed = new Set(touched.flatMap(({ products }) => products));
  const reckon = reckoner(database, CompanyID);
  const lookedFor: Touched[] = [];
  for (const [day, sameDay] of Map.groupBy(makingsSince(database, CompanyID, first), ({ VouDate }) => VouDate)) {
    const using = (products: ReadonlySet<number>) =>
      sameDay.filter(({ uses }) => uses.some((product) => products.has(product)));
    let stale = using(changed).filter(({ VouID }) => VouID !== except);
    // One may use what another of the same day has made, in whatever order they were written.
    for (let round = 0; stale.length && round < stages; round++) {
      const brought = stale.flatMap(({ VouID }) => reckon(VouID));
      const made = new Set(brought.map(({ ProductID }) => ProductID));
      for (const product of made) changed.add(product);
      const again = { CompanyID, day, products: [...made], brought };
      if (made.size && missingSince(database, again) < day) lookedFor.push(again);
      stale = using(made);
    }
  }
  return lookedFor;
}

/** Reckons anew what was ever made of a product: another one has become part of it. */
export function followProduct(database: DatabaseSync, product: number): void {
  const companies = database
    .prepare('SELECT CompanyID, min(VouDate) AS day FROM movements WHERE ProductID = ? GROUP BY CompanyID')
    .all(product) as Data[];
  for (const { CompanyID, day } of companies)
    followCosts(database, [{ CompanyID, day, products: [product], brought: [] }], 0);
}

/** Reckons vouchers anew, one after the other, the earliest first. Answers the goods that have another cost now. */
function reckoner(database: DatabaseSync, CompanyID: number): (id: number) => Goods[] {
  const movements = prepared(database, 'SELECT * FROM movements WHERE VouID = ? ORDER BY MovementID');
  const correct = prepared(database, 'UPDATE movements SET Cost = ? WHERE MovementID = ?');
  const worths = worthsInTurn(database, CompanyID);
  return (id) => {
    const costs = costsNow(voucherOf(database, id), movements.all(id) as Data[], (goods, day) =>
      worths(goods, day, id),
    );
    const changed = [...costs].filter(([{ Cost }, cost]) => Cost !== cost);
    for (const [{ MovementID }, cost] of changed) correct.run(cost, MovementID);
    return changed.map(([{ ProductID, BatchID }]) => ({ ProductID, BatchID }));
  };
}

/** A stored voucher, as far as it makes goods move. */
export function voucherOf(database: DatabaseSync, id: number): Moving {
  const { VoucherTypeID, CompanyID, LocationID, VouDate, data } = database
    .prepare('SELECT * FROM vouchers WHERE VouID = ?')
    .get(id) as Data;
  const records = JSON.parse(data);
  const items = database.prepare('SELECT data FROM items WHERE VouID = ? ORDER BY SNo').all(id);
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
