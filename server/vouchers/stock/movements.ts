import type { DatabaseSync } from 'node:sqlite';
import {
  directionOf,
  isRemaking,
  tellsCosts,
  type VoucherKind,
} from '../../../src/app/core/constants/voucher-kinds.ts';
import { expensesOnMaterial } from '../../../src/app/core/production-cost.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { movedBy, piecesOf, sum } from '../record/sums-of-rows.ts';
import { dayOfEntry, type Moving } from '../record/voucher.ts';
import { costsBrought, sendingOf } from './between-own-numbers.ts';
import { type Stock, stockInTurn } from './cost-of-pieces.ts';
import { costOfComing } from './goods-in-and-out.ts';
import { weightsInStock } from './weights-in-stock.ts';
import {
  batchesSaid,
  dividedBy,
  hasMoved,
  type Part,
  partsBack,
  type PartsOf,
  takingInTurn,
  targetOf,
} from './where-goods-lie.ts';
import type { Goods } from './worth.ts';

/**
 * Stores how the goods of a voucher move and change hands. Answers what the goods of each row have cost, by its id. `partsOf`
 * tells where the goods of a row lie.
 */
export function storeMovements(
  database: DatabaseSync,
  id: number,
  voucher: Moving,
  partsOf: PartsOf = dividedBy(voucher),
): Map<number, number> {
  const { kind, items } = voucher;
  const store = (rows: readonly Data[], inward: boolean, paid?: readonly number[]) =>
    storeRows(database, id, voucher, partsOf, rows, inward, paid);
  if (!isRemaking(kind)) {
    const inward = kind.behaviour === -1;
    const sending = sendingOf(database, id);
    const paid = kind.trade === 'buys' && !kind.unbilled ? paidFor(voucher) : undefined;
    const costs = store(items, inward, sending ? undefined : paid);
    if (sending) {
      if (inward && paid) storeBrought(database, id, sending.VouID, voucher);
      // Who bills another place of his own company earns nothing.
      return new Map(items.map((row, index) => [number(row.BillingID), paid?.[index] ?? number(row.TaxableAmount)]));
    }
    if (inward && kind.trade === 'buys') moveReturns(database, id, voucher);
    return costs;
  }
  // What becomes something else goes first: it says what the new goods have cost.
  const moving = items.filter((row) => piecesOf(row));
  const come = moving.filter((row) => directionOf(kind, row) === -1);
  const gone = moving.filter((row) => directionOf(kind, row) === 1);
  const costs = new Map([...store(gone, false), ...costsOfServices(voucher)]);
  return new Map([...costs, ...store(come, true, paidWith(costs, voucher, come))]);
}

/** What work and other services cost with which goods were made. They lie on no shelf that could tell it, so their rows do. */
const costsOfServices = ({ kind, items }: Moving): Map<number, number> =>
  new Map(
    items
      .filter((row) => row.NoInventory && directionOf(kind, row) === 1)
      .map((row) => [number(row.BillingID), number(row.Amount)]),
  );

/** What goods that come have cost, when others went for them. */
function paidWith(gone: ReadonlyMap<number, number>, voucher: Moving, come: readonly BDDTO[]): number[] | undefined {
  const total = [...gone.values()].reduce((all, cost) => all + cost, 0);
  return costOfComing(voucher.kind, come, roundTo(total, 2), chargesOf(voucher));
}

/**
 * What the material of a production or stock journal costs by now, by its rows; `moved` are all movements that it has stored, and
 * `stockOf` tells what lies there of its material without them.
 */
export function materialNow(voucher: Moving, moved: readonly Data[], stockOf: StockOf): Map<number, number> {
  const rows = new Map(voucher.items.map((row) => [row.BillingID, row]));
  const gone = moved.filter(({ Owned }) => Owned < 0);
  const sold = gone.map(({ BillingID, BatchID, Owned: owned }) => ({ row: rows.get(BillingID)!, BatchID, owned }));
  return new Map([...costsOfSold(stockOf, voucher, sold, false), ...costsOfServices(voucher)]);
}

/** What the goods that such a voucher has brought cost by now, by their movements. */
export function costsNow(voucher: Moving, moved: readonly Data[], stockOf: StockOf): Map<Data, number> {
  const come = voucher.items.filter((row) => piecesOf(row) && directionOf(voucher.kind, row) === -1);
  const paid = paidWith(materialNow(voucher, moved, stockOf), voucher, come);
  // What a count has found costs nothing.
  if (!paid) return new Map();
  const parts = Map.groupBy(moved, ({ BillingID }) => BillingID);
  return new Map(
    come.flatMap((row, index) => {
      // Batches of one row share its cost as they did.
      const own = parts.get(row.BillingID) ?? [];
      const weights = own.every(({ Cost }) => Cost) ? own.map(({ Cost }) => Cost) : own.map(({ QtyIn }) => QtyIn);
      return divide(paid[index], weights).map((cost, at) => [own[at], cost] as const);
    }),
  );
}

/** Stores what goods have cost that came from another GST number of the company, where their batch does not know it. */
function storeBrought(database: DatabaseSync, id: number, sent: number, voucher: Moving): void {
  const moved = prepared(database, 'SELECT * FROM movements WHERE VouID = ? AND Owned > 0 ORDER BY MovementID').all(id);
  const costs = sent
    ? costsBrought(database, sent, moved, stockInTurn(database, voucher.CompanyID))
    : costsUnknown(database, moved, voucher);
  const store = prepared(
    database,
    'UPDATE movements SET Cost = ?, LotDate = VouDate, LotVouID = VouID, LotRow = BillingID WHERE MovementID = ?',
  );
  for (const [{ MovementID }, cost] of costs) store.run(cost, MovementID);
}

/** As long as nobody knows which paper has sent them, goods of a batch that is new have cost what their own says. */
function costsUnknown(database: DatabaseSync, moved: readonly Data[], voucher: Moving): Map<Data, number> {
  const known = prepared(
    database,
    'SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouID <> ? LIMIT 1',
  );
  const paid = paidFor(voucher);
  const parts = Map.groupBy(moved, ({ BillingID }) => BillingID);
  return new Map(
    voucher.items.flatMap(({ BillingID }, index) => {
      const own = parts.get(BillingID) ?? [];
      const shares = divide(
        paid[index],
        own.map(({ Owned }) => Owned),
      );
      return own.flatMap((row, at) =>
        known.get(row.CompanyID, row.ProductID, row.BatchID, row.VouID) ? [] : [[row, shares[at]] as const],
      );
    }),
  );
}

/** Where pieces of a row go: in or out, and whether they move now or had moved with a note. `cost` is what was paid for them. */
interface Move {
  inward: boolean;
  moves: boolean;
  cost?: number;
  weight: Data;
}

/** Writes the movements of a voucher, one at a time. */
function writer(database: DatabaseSync, id: number, voucher: Moving): (row: Data, part: Part, move: Move) => void {
  const insert = prepared(
    database,
    `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID,
       QtyIn, QtyOut, Owned, Cost, LotDate, LotVouID, LotRow, GrossWeight, NetWeight)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  const { CompanyID, kind } = voucher;
  const day = dayOfEntry(voucher);
  // Goods are the company's own from the day on which another one of its places has sent them.
  const dayOwned = sendingOf(database, id)?.day ?? day;
  return (row, { LocationID, WarehouseID, BatchID, pieces: counted }, { inward: isInward, moves, cost, weight }) => {
    // Rows below zero take goods back on a bill of others: these go the other way.
    const pieces = Math.abs(counted);
    const inward = counted < 0 ? !isInward : isInward;
    const { BillingID, RefBillingID, ProductID } = row;
    const named = cost !== undefined && !isInward && purchaseOf(database, RefBillingID, { ProductID, BatchID }, day);
    const owned = kind.unbilled ? 0 : inward ? pieces : -pieces;
    const store = (day: string, moves: boolean, owned: number) =>
      insert.run(
        ...[id, BillingID, day, CompanyID, LocationID, WarehouseID, ProductID, BatchID],
        moves && inward ? pieces : 0,
        moves && !inward ? pieces : 0,
        owned,
        cost ?? null,
        // What becomes others is found by an index, among all that was sold.
        ...(cost === undefined ? ['', isRemaking(kind) && owned < 0 ? id : 0, 0] : named || [day, id, BillingID]),
        moves ? weight.GrossWeight : 0,
        moves ? weight.NetWeight : 0,
      );
    if (dayOwned === day) store(day, moves, owned);
    else {
      if (moves) store(day, true, 0);
      store(dayOwned, false, owned);
    }
  };
}

/** Stores the rows of a voucher whose goods all come in, or all go out. `paid` is what was given for each, if anything. */
function storeRows(
  database: DatabaseSync,
  id: number,
  voucher: Moving,
  partsOf: PartsOf,
  rows: readonly Data[],
  inward: boolean,
  paid?: readonly number[],
): Map<number, number> {
  const { kind } = voucher;
  const write = writer(database, id, voucher);
  const costs = new Map<number, number>();
  const sold: Sold[] = [];
  const takenFrom = partsBack(database, id, voucher);
  const take = takingInTurn(database, id);
  const store = new Store(database);
  rows.forEach((row, index) => {
    // A service lies on no shelf.
    if (row.NoInventory) return;
    const hasGone = hasMoved(database, row.RefBillingID, kind);
    const parts = hasGone
      ? take(row.RefBillingID, piecesOf(row), batchesSaid(store, row))
      : (takenFrom(row) ?? partsOf(row));
    const weights = weightsInStock(database, row, parts);
    const shares = paid && divide(inward ? paid[index] : -paid[index], weightsOf(database, row, parts));
    parts.forEach((part, at) => {
      const weight = weights[at];
      write(row, part, { inward, moves: !hasGone, cost: shares?.[at], weight });
      if (kind.name === 'Stock Transfer')
        write(row, { ...part, WarehouseID: targetOf(voucher) }, { inward: true, moves: true, weight });
      else if (!shares && !kind.unbilled)
        sold.push({
          row,
          BatchID: part.BatchID,
          owned: inward ? part.pieces : -part.pieces,
          back: inward ? 0 : cameBack(database, row, part, dayOfEntry(voucher)),
        });
    });
    if (paid) costs.set(row.BillingID, paid[index]);
  });
  const stock = stockInTurn(database, voucher.CompanyID);
  const stockOf: StockOf = (goods, day) => stock(goods, day, id);
  return new Map([...costs, ...costsOfSold(stockOf, voucher, sold, inward)]);
}

/**
 * Batches in one row share what was paid for it by their own rates, other goods by their pieces. Of what goes back to a supplier, its
 * purchase knows what each batch has cost, whatever that is bought for by now.
 */
function weightsOf(database: DatabaseSync, { RefBillingID }: Data, parts: readonly Part[]): number[] {
  const cost = prepared(
    database,
    `SELECT sum(Cost) / sum(Owned) AS rate FROM movements
     WHERE BillingID = ? AND BatchID = ? AND Owned > 0 AND Cost IS NOT NULL`,
  );
  const bought = parts.map(({ BatchID }) => cost.get(number(RefBillingID), BatchID)!.rate);
  const rates = bought.every((rate) => rate !== null) ? bought : parts.map(({ rate }) => rate);
  return parts.map(({ pieces }, index) => (rates.every(Boolean) ? pieces * Number(rates[index]) : pieces));
}

/** Pieces of a row, of one batch or of none, that go without having a price of their own, or come back. */
interface Sold {
  row: Data;
  BatchID: number;
  /** Below zero for what went. */
  owned: number;
  /** So much of it is there again on that day. It was not when the goods went. */
  back?: number;
}

/** How many pieces that a row sold have come back until the end of a day. */
const cameBack = (database: DatabaseSync, { BillingID }: Data, { BatchID }: Part, day: string): number =>
  Number(
    prepared(
      database,
      `SELECT coalesce(sum(Owned), 0) AS pieces FROM items JOIN movements USING (BillingID)
       WHERE RefBillingID = ? AND BatchID = ? AND VouDate <= ?`,
    ).get(number(BillingID), BatchID, day)!.pieces,
  );

/** What there is of some goods on the day of a voucher, when that has had its turn. */
type StockOf = (goods: Goods, day: string) => Stock;

/** What the goods of each row have cost: so much less is there now, or so much more. */
function costsOfSold(stockOf: StockOf, voucher: Moving, sold: readonly Sold[], inward: boolean) {
  const costs = new Map<number, number>();
  for (const own of Map.groupBy(sold, ({ row, BatchID }) => `${row.ProductID} ${BatchID}`).values()) {
    const [{ row: first, BatchID }] = own;
    const stock = stockOf({ ProductID: first.ProductID, BatchID }, dayOfEntry(voucher));
    let pieces = stock.pieces - own.reduce((total, { owned, back = 0 }) => total + owned + back, 0);
    for (const { row, owned } of own) {
      const before = pieces;
      pieces = roundTo(pieces + owned, 4);
      const { known, unbilled } = stock.between(before, pieces);
      // Of what has not been billed yet nobody knows the cost: the product's own rate stands for it.
      const worthThen = known + (unbilled * number(row.CostRate)) / (number(row.Conversion) || 1);
      // What comes back on the bill of other goods takes its cost away from it.
      const cost = owned > 0 === inward ? worthThen : -worthThen;
      costs.set(row.BillingID, roundTo((costs.get(row.BillingID) ?? 0) + cost, 2));
    }
  }
  return costs;
}

const chargesOf = ({ kind, expenses, items }: Moving): number =>
  roundTo(sumOfCharges(expenses) + (kind.parts ? expensesOnMaterial(items) : 0), 2);

/** What was paid for each row: its taxable value and a share of the bill's charges, whatever ledger these go to. */
export function paidFor(voucher: Moving): number[] {
  const { items } = voucher;
  const values = items.map((row) => number(row.TaxableAmount));
  const weights = sum(items, 'TaxableAmount') ? values : items.map(piecesOf);
  return divide(chargesOf(voucher), weights).map((share, index) => roundTo(values[index] + share, 2));
}

/** The purchase from which goods go back on some day, as movements name it, if it brought such goods. */
function purchaseOf(database: DatabaseSync, row: unknown, { ProductID, BatchID }: Goods, day: string) {
  const purchase = database
    .prepare(
      `SELECT VouDate, VouID, BillingID FROM movements
       WHERE BillingID = ? AND ProductID = ? AND BatchID = ? AND VouDate <= ? AND Owned > 0 AND Cost IS NOT NULL LIMIT 1`,
    )
    .get(number(row), ProductID, BatchID, day);
  return purchase && Object.values(purchase);
}

/** What went back stands beside its purchase still when an edit has given that another date, and so does what a year end says of it. */
function moveReturns(database: DatabaseSync, id: number, voucher: Moving): void {
  prepared(
    database,
    `UPDATE movements SET LotDate = min(VouDate, ?1) WHERE LotVouID = ?2 AND VouID <> ?2 AND BillingID IN (
       SELECT -value FROM json_each(?3)
       UNION ALL SELECT BillingID FROM items WHERE RefBillingID IN (SELECT value FROM json_each(?3)))`,
  ).run(dayOfEntry(voucher), id, JSON.stringify(voucher.items.map((row) => row.BillingID)));
}

/**
 * A row keeps what its goods have cost on this day: the profit of a bill is reckoned from it ever after. What was bought also says what a
 * piece has cost, unless somebody typed that, to which a mark-up was added. All others keep the rate that was expected of their goods:
 * it stands for those that nobody has billed yet.
 */
export function withCost(kind: VoucherKind, row: BDDTO, CostValue: number | undefined): BDDTO {
  if (CostValue === undefined) return row;
  if (!tellsCosts(kind) || row.CostBy === 'CostRate') return { ...row, CostValue };
  return { ...row, CostValue, CostRate: roundTo(CostValue / (movedBy([row]) || 1), 4) || number(row.CostRate) };
}
