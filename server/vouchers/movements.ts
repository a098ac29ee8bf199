import type { DatabaseSync } from 'node:sqlite';
import { directionOf, isRemaking, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import { number } from '../values.ts';
import type { Lot } from './batch-splits.ts';
import type { Voucher } from './posting.ts';
import { piecesOf, sum } from './pricing.ts';
import { costOfComing } from './remaking.ts';
import { type Goods, worthAt } from './worth.ts';

/** Where goods lie of which nobody said more. */
export const mainWarehouse = 1;

/** So many pieces of a row that lie or lay in one place, in one batch. */
interface Part extends Lot {
  LocationID: number;
}

/**
 * Whether the goods of a row moved with a delivery or receipt note, and the document that takes it over only bills them. What
 * comes back of a note moves once more.
 */
export const hasMoved = (database: DatabaseSync, billingID: unknown, { unbilled }: VoucherKind): boolean =>
  !unbilled &&
  !!database.prepare('SELECT 1 FROM movements WHERE BillingID = ? AND Owned = 0 LIMIT 1').get(number(billingID));

/** Stores how the goods of a voucher move and change hands. Answers what the goods of each row have cost, by its id. */
export function storeMovements(database: DatabaseSync, id: number, voucher: Voucher): Map<number, number> {
  const { kind, items } = voucher;
  const store = (rows: readonly Data[], inward: boolean, paid?: readonly number[]) =>
    storeRows(database, id, voucher, rows, inward, paid);
  if (!isRemaking(kind))
    return store(items, kind.behaviour === -1, kind.trade === 'buys' && !kind.unbilled ? paidFor(voucher) : undefined);
  // What becomes something else goes first: it says what the new goods have cost.
  const moving = items.filter((row) => piecesOf(row));
  const come = moving.filter((row) => directionOf(kind, row) === -1);
  const costs = store(
    moving.filter((row) => directionOf(kind, row) === 1),
    false,
  );
  const gone = [...costs.values()].reduce((total, cost) => total + cost, 0);
  const paid = costOfComing(kind, come, roundTo(gone, 2), chargesOf(voucher));
  return new Map([...costs, ...store(come, true, paid)]);
}

/** Stores the rows of a voucher whose goods all come in, or all go out. `paid` is what was given for each, if anything. */
function storeRows(
  database: DatabaseSync,
  id: number,
  voucher: Voucher,
  rows: readonly Data[],
  inward: boolean,
  paid?: readonly number[],
): Map<number, number> {
  const insert = database.prepare(
    `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID,
       QtyIn, QtyOut, Owned, Cost) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  const { CompanyID, kind } = voucher;
  const day = voucher.EntryDate ?? voucher.VouDate;
  const costs = new Map<number, number>();
  const sold: { row: Data; part: Part; owned: number }[] = [];

  rows.forEach((row, index) => {
    // A service lies on no shelf.
    if (row.NoInventory) return;
    const { BillingID, RefBillingID, ProductID } = row;
    const move = (inward: boolean, { LocationID, WarehouseID, BatchID, pieces }: Part, moves: boolean, cost?: number) =>
      insert.run(
        id,
        BillingID,
        day,
        CompanyID,
        LocationID,
        WarehouseID,
        ProductID,
        BatchID,
        moves && inward ? pieces : 0,
        moves && !inward ? pieces : 0,
        kind.unbilled ? 0 : inward ? pieces : -pieces,
        cost ?? null,
      );

    const moved = hasMoved(database, RefBillingID, kind);
    const parts = moved ? billed(database, RefBillingID, piecesOf(row)) : partsOf(voucher, row);
    const shares =
      paid &&
      divide(
        inward ? paid[index] : -paid[index],
        parts.map(({ pieces }) => pieces),
      );
    parts.forEach((part, at) => {
      move(inward, part, !moved, shares?.[at]);
      if (kind.name === 'Stock Transfer') move(true, { ...part, WarehouseID: targetOf(voucher) }, true);
      else if (!shares && !kind.unbilled) sold.push({ row, part, owned: inward ? part.pieces : -part.pieces });
    });
    if (paid) costs.set(BillingID, paid[index]);
  });

  const goodsOf = ({ row, part }: (typeof sold)[number]): Goods => ({
    ProductID: row.ProductID,
    BatchID: part.BatchID,
  });
  for (const own of Map.groupBy(sold, (line) => Object.values(goodsOf(line)).join()).values()) {
    const worth = worthAt(database, CompanyID, goodsOf(own[0]), day);
    let pieces = worth.pieces - own.reduce((total, { owned }) => total + owned, 0);
    for (const { row, owned } of own) {
      const before = pieces;
      pieces = roundTo(pieces + owned, 4);
      // Of goods that were sold before they were bought nobody knows the cost yet: the product's own rate stands for it.
      const missing = Math.abs(Math.min(0, pieces) - Math.min(0, before));
      const each = number(row.CostRate) / (number(row.Conversion) || 1);
      const worthThen = Math.abs(worth.of(before) - worth.of(pieces)) + missing * each;
      // What comes back on the bill of other goods takes its cost away from it.
      const cost = owned > 0 === inward ? worthThen : -worthThen;
      costs.set(row.BillingID, roundTo((costs.get(row.BillingID) ?? 0) + cost, 2));
    }
  }
  return costs;
}

const chargesOf = ({ expenses }: Voucher): number =>
  roundTo(
    expenses.reduce((total, { AddLess, Amount }) => total + (AddLess === '-' ? -Amount : +Amount), 0),
    2,
  );

/** What was paid for each row: its taxable value and a share of the bill's charges, whatever ledger these go to. */
export function paidFor(voucher: Voucher): number[] {
  const { items } = voucher;
  const values = items.map((row) => number(row.TaxableAmount));
  const weights = sum(items, 'TaxableAmount') ? values : items.map(piecesOf);
  return divide(chargesOf(voucher), weights).map((share, index) => roundTo(values[index] + share, 2));
}

/** The warehouse into which a transfer brings its goods. */
const targetOf = ({ records }: Voucher): number => number(records.BMDDTO?.ToWarehouseID) || mainWarehouse;

/** How a row is divided over warehouses and batches. */
export function partsOf(voucher: Voucher, row: Data): Part[] {
  const { LocationID, kind, splits, records } = voucher;
  const { BillingID, BatchID = 0, Conversion } = row;
  const from = number(records.BMDDTO?.FromWarehouseID) || mainWarehouse;
  const here = kind.name === 'Location Inward' ? targetOf(voucher) : from;
  const own = splits.filter((split) => split.BillingID === BillingID);
  if (!own.length) return [{ LocationID, WarehouseID: here, BatchID: number(BatchID), pieces: piecesOf(row) }];
  return own.map((split) => ({
    LocationID,
    WarehouseID: number(split.WarehouseID) || here,
    BatchID: number(split.BatchID ?? BatchID),
    pieces: piecesOf({ ...split, Conversion }),
  }));
}

/** The goods of a note that a bill takes over, from where and in the batches in which they moved. Some came back before. */
function billed(database: DatabaseSync, note: unknown, pieces: number): Part[] {
  const open = database
    .prepare(
      `SELECT LocationID, WarehouseID, BatchID, sum(QtyIn + QtyOut) - coalesce((
         SELECT sum(max(abs(taken.Owned), taken.QtyIn + taken.QtyOut)) FROM items JOIN movements taken USING (BillingID)
         WHERE items.RefBillingID = ?1 AND taken.LocationID = movements.LocationID
           AND taken.WarehouseID = movements.WarehouseID AND taken.BatchID = movements.BatchID), 0) AS pieces
       FROM movements WHERE BillingID = ?1 GROUP BY LocationID, WarehouseID, BatchID`,
    )
    .all(number(note)) as unknown as Part[];
  let left = pieces;
  const parts = open.flatMap((part) => {
    const taken = Math.min(left, Math.max(0, part.pieces));
    left = roundTo(left - taken, 4);
    return taken ? [{ ...part, pieces: taken }] : [];
  });
  // Somebody may have changed the note since; the goods are owned all the same.
  return left ? [...parts, { ...open[0], pieces: left }] : parts;
}
