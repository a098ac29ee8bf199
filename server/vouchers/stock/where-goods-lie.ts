import type { DatabaseSync } from 'node:sqlite';
import { isBilled, isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { voucherSettings } from '../../masters/business/settings.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { Moving } from '../record/voucher.ts';

/*
 * Where the goods of a row lie: in which warehouses and batches, as somebody typed it, or as an earlier document knows it.
 */

/** Where goods lie of which nobody said more. */
export const mainWarehouse = 1;

/** So many pieces of a row that lie or lay in one place, in one batch. */
export interface Part extends Lot {
  LocationID: number;
  /** At what rate a batch was bought, where its row holds several. */
  rate?: number;
}

export type PartsOf = (row: Data) => Part[];

/**
 * Whether the goods of a row moved with a delivery or receipt note, and the document that takes it over only bills them. What
 * comes back of a note moves once more.
 */
export const hasMoved = (database: DatabaseSync, billingID: unknown, { unbilled }: VoucherKind): boolean =>
  !unbilled &&
  number(billingID) > 0 &&
  database.prepare('SELECT max(abs(Owned)) AS owned FROM movements WHERE BillingID = ?').get(number(billingID))!
    .owned === 0;

/** The warehouse into which a transfer brings its goods. */
export const targetOf = ({ records }: Moving): number => number(records.BMDDTO?.ToWarehouseID) || mainWarehouse;

/** Stock knows goods without a batch by 0. */
const batchIn = (BatchID: unknown): number => Math.max(0, number(BatchID));

/** How the rows of a voucher are divided over warehouses and batches, as somebody typed it. */
export function dividedBy(voucher: Moving): PartsOf {
  const { LocationID, kind, splits, records } = voucher;
  const from = number(records.BMDDTO?.FromWarehouseID) || mainWarehouse;
  const here = kind.name === 'Location Inward' ? targetOf(voucher) : from;
  const own = Map.groupBy(splits, (split) => split.BillingID);
  return (row) => {
    const { BillingID, BatchID = 0, Conversion } = row;
    const parts = own.get(BillingID);
    if (!parts) return [{ LocationID, WarehouseID: here, BatchID: batchIn(BatchID), pieces: piecesOf(row) }];
    return parts.map((split) => ({
      LocationID,
      WarehouseID: number(split.WarehouseID) || here,
      BatchID: batchIn(split.BatchID ?? BatchID),
      pieces: piecesOf({ ...split, Conversion }),
      rate: (!isBilled(kind) && number(split.CostRate)) || number(split.PurchaseRate),
    }));
  };
}

/**
 * Goods that come back go to where they were taken from, and leave again from where they were put, unless the voucher says
 * something else. Answers nothing where that is not known, or at another place.
 */
export function partsBack(database: DatabaseSync, id: number, voucher: Moving): (row: Data) => Part[] | undefined {
  const store = new Store(database);
  const settings = voucherSettings(store, voucher.VoucherTypeID);
  const isNamed = isOn(settings.EnableVoucherWiseWarehouseSelection);
  const divided = new Set(voucher.splits.map(({ BillingID }) => BillingID));
  const isOpen = ({ LocationID, WarehouseID }: Part) =>
    LocationID === voucher.LocationID && !isOn(store.get('Warehouse', WarehouseID)?.IsInactive);
  const take = takingInTurn(database, id);
  return (row) => {
    // At the counter a row below zero takes back what others have sold.
    const isBack = isReturn(voucher.kind) || isOn(row.IsReturn);
    if (!isBack || isNamed || !number(row.RefBillingID) || divided.has(row.BillingID)) return undefined;
    const pieces = piecesOf(row);
    const BatchID = batchIn(row.BatchID);
    const parts = take(row.RefBillingID, Math.abs(pieces), [{ BatchID }]);
    if (!parts.length || !parts.every((part) => isOpen(part) && part.BatchID === BatchID)) return undefined;
    return parts.map((part) => ({ ...part, pieces: Math.sign(pieces) * part.pieces }));
  };
}

/** How many pieces each place, warehouse and batch moved by some rows, or billed of what had moved before. */
const moved = `LocationID, WarehouseID, BatchID,
  round(max(sum(abs(Owned)), sum(QtyIn + QtyOut)), 4) AS pieces`;

/** Where a saved row took its goods from, or brought them. Batches come first of which it could be undone now. */
export const partsMoved = (database: DatabaseSync, row: unknown): Part[] =>
  prepared(
    database,
    `SELECT ${moved} FROM movements WHERE BillingID = ? GROUP BY LocationID, WarehouseID, BatchID
     ORDER BY BatchID > 0 AND (sum(QtyIn) > 0) <> EXISTS (
       SELECT 1 FROM lying WHERE lying.CompanyID = movements.CompanyID AND lying.ProductID = movements.ProductID
         AND lying.BatchID = movements.BatchID AND Qty > 0), LocationID, WarehouseID, BatchID`,
  ).all(number(row)) as unknown as Part[];

/**
 * What others took of an earlier row, by place and batch; `except` is the voucher in hand. A bill and a return of the same note have
 * each taken their own pieces.
 */
export const partsTaken = (database: DatabaseSync, row: unknown, except = 0): Part[] =>
  prepared(
    database,
    `SELECT LocationID, WarehouseID, BatchID, round(sum(pieces), 4) AS pieces FROM (
       SELECT ${moved} FROM items CROSS JOIN movements USING (BillingID)
       WHERE items.RefBillingID = ? AND items.VouID <> ? GROUP BY BillingID, LocationID, WarehouseID, BatchID)
     GROUP BY LocationID, WarehouseID, BatchID`,
  ).all(number(row), except) as unknown as Part[];

/**
 * What is left of an earlier row after all that others took of it, by place and batch; `except` is the voucher in hand, of which other
 * rows take what is `beside`. Those batches come first that can go back: bought ones that still lie there, and sold ones that do not.
 */
export function partsLeft(database: DatabaseSync, row: unknown, except = 0, beside: readonly Part[] = []): Part[] {
  const parts = partsMoved(database, row);
  const isSameShelf = (one: Part, other: Part) =>
    one.LocationID === other.LocationID && one.WarehouseID === other.WarehouseID;
  const taken = [...partsTaken(database, row, except), ...beside.map((part) => ({ ...part }))];
  // What came back to another shelf is back all the same, and is taken off last.
  for (const isOwnShelf of [true, false])
    for (const back of taken)
      for (const part of parts) {
        if (part.BatchID !== back.BatchID || isSameShelf(part, back) !== isOwnShelf) continue;
        const pieces = Math.min(part.pieces, back.pieces);
        part.pieces = roundTo(part.pieces - pieces, 4);
        back.pieces = roundTo(back.pieces - pieces, 4);
      }
  return parts;
}

/** A batch that somebody has named, and how many pieces of it he wants, if he has said that too. */
export interface Wanted {
  BatchID: number;
  pieces?: number;
}

/** How many pieces somebody wants of each batch, by its id in stock. */
export const piecesWanted = (wanted: readonly Wanted[]): Map<number, number> =>
  new Map(wanted.map(({ BatchID, pieces = 0 }) => [batchIn(BatchID), pieces]));

/**
 * So many pieces of an earlier row that a bill or a return takes over, from where and in the batches in which they moved. What
 * somebody has said of a batch holds; beyond that, those of the `wanted` batches come first. `except` is the voucher in hand.
 */
export function openParts(
  database: DatabaseSync,
  row: unknown,
  pieces: number,
  wanted: readonly Wanted[] = [],
  except = 0,
  beside: readonly Part[] = [],
): Part[] {
  const said = piecesWanted(wanted);
  const open = partsLeft(database, row, except, beside).toSorted(
    (one, other) => Number(said.has(other.BatchID)) - Number(said.has(one.BatchID)),
  );
  const takes = new Map<Part, number>();
  let left = pieces;
  for (const isSaid of [true, false])
    for (const part of open) {
      const before = takes.get(part) ?? 0;
      const most = isSaid ? (said.get(part.BatchID) ?? 0) : left;
      const taken = Math.max(0, Math.min(left, roundTo(part.pieces - before, 4), most));
      takes.set(part, roundTo(before + taken, 4));
      if (isSaid) said.set(part.BatchID, roundTo(most - taken, 4));
      left = roundTo(left - taken, 4);
    }
  const parts = open.flatMap((part) => (takes.get(part) ? [{ ...part, pieces: takes.get(part)! }] : []));
  // Somebody may have changed the row since; the goods are owned all the same.
  return left && open.length ? [...parts, { ...open[0], pieces: left }] : parts;
}

/**
 * Says of the rows of a voucher, one after the other, which parts of earlier ones they take over: what one of them has taken is not there
 * for the next. `except` is the id of the voucher, if it is stored already.
 */
export function takingInTurn(database: DatabaseSync, except = 0) {
  const taken = new Map<number, Part[]>();
  return (row: unknown, pieces: number, wanted: readonly Wanted[]): Part[] => {
    const beside = taken.get(number(row)) ?? [];
    const parts = openParts(database, row, pieces, wanted, except, beside);
    taken.set(number(row), [...beside, ...parts]);
    return parts;
  };
}

/** The batches that a row names: one by its id, several by their names. */
export function batchesSaid(store: Store, { ProductID, BatchID, BatchName }: Data): Wanted[] {
  if (number(BatchID)) return [{ BatchID }];
  const names = BatchName ? String(BatchName).split(', ') : [];
  return names.flatMap((name) =>
    store
      .namesakes('Batch', name)
      .flatMap(({ ProductID: own, BatchID: id }): Wanted[] => (own === ProductID ? [{ BatchID: id }] : [])),
  );
}

/** So many pieces of a batch that lie in one warehouse. */
export interface Lot {
  BatchID: number;
  WarehouseID: number;
  pieces: number;
}
