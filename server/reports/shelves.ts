import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { later } from '../time.ts';
import { ids } from '../values.ts';
import { divide } from '../vouchers/movements.ts';
import { type Bought, boughtUntil, worthOf } from '../vouchers/worth.ts';
import { among, type Request, rowsWhere } from './request.ts';

/*
 * What lay on each shelf before a period, what came and went in it, and what lies there after it: pieces and their worth.
 * A shelf is a warehouse of a location with one product, or with one batch of it. Goods are worth something together,
 * wherever they lie, and the shelves share that by the pieces that they hold.
 */

export interface Shelf {
  ProductID: number;
  BatchID: number;
  LocationID: number;
  WarehouseID: number;
  /** The day on which its goods came first. */
  since: string;
  OpQty: number;
  OpAmount: number;
  InwQty: number;
  InwAmount: number;
  OutQty: number;
  OutAmount: number;
  ClQty: number;
  ClAmount: number;
  /** What goods of which none went are worth less, because others of them were bought at other prices. */
  Revaluation: number;
}

/** One movement of goods with what came in or went out by it, and the voucher to which it belongs. */
export type Flow = Data & { InwAmount: number; OutAmount: number };

const transfers = ['Stock Transfer', 'Location Outward', 'Location Inward'];
const transferred = `movements.VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('${transfers.join("', '")}'))`;

const goodsOf = ({ ProductID, BatchID }: Data): string => `${ProductID} ${BatchID}`;
const shelfOf = (row: Data): string => `${goodsOf(row)} ${row.LocationID} ${row.WarehouseID}`;

/** Whether the report asks for this place. */
function isShown({ DTO }: Request): (row: Data) => boolean {
  const [locations, warehouses] = [ids(DTO.LocationIDs), ids(DTO.WarehouseIDs)];
  return ({ LocationID, WarehouseID }) =>
    (!locations.length || locations.includes(LocationID)) && (!warehouses.length || warehouses.includes(WarehouseID));
}

/** The shelves with the chosen products at the chosen places. */
export function shelvesOf(request: Request): Shelf[] {
  const { DTO, context, products, someProducts, from, to } = request;
  const company = context.place.CompanyID;
  const counts = DTO.ExcludeStockTransferEntries ? ` AND NOT ${transferred}` : '';
  const rows = rowsWhere(
    context,
    [
      `SELECT ProductID, BatchID, LocationID, WarehouseID, min(VouDate) AS since,
         sum((QtyIn - QtyOut) * (VouDate < ?)) AS OpQty, sum(QtyIn * (VouDate >= ?${counts})) AS InwQty,
         sum(QtyOut * (VouDate >= ?${counts})) AS OutQty, sum(QtyIn - QtyOut) AS ClQty,
         sum(Owned * (VouDate < ?)) AS before, sum(Owned) AS after,
         max(VouDate >= ? AND (Owned < 0 OR QtyOut <> 0)) AS went FROM movements`,
      ...Array<string>(5).fill(from),
    ],
    [['CompanyID = ? AND VouDate <= ?', company, to], ...(someProducts ? [among('ProductID', products.keys())] : [])],
    'GROUP BY ProductID, BatchID, LocationID, WarehouseID',
  );
  const bought = boughtUntil(context.database, company);
  const came = worthOfInward(request);
  return [...Map.groupBy(rows, goodsOf).values()]
    .flatMap((own) => {
      const worth = (field: 'before' | 'after', day: string) => {
        const pieces = roundTo(
          own.reduce((total, row) => total + row[field], 0),
          4,
        );
        const weights = own.map((row) => Math.max(0, row[field]));
        return divide(pieces > 0 ? worthOf(pieces, bought(own[0] as Shelf, day)) : 0, weights);
      };
      const [opening, closing] = [worth('before', later(from, -1)), worth('after', to)];
      return own.map(({ before: _, after: __, went, ...row }, index) => {
        const [OpAmount, ClAmount, InwAmount] = [opening[index], closing[index], came.get(shelfOf(row)) ?? 0];
        const rest = roundTo(OpAmount + InwAmount - ClAmount, 2);
        return { ...row, OpAmount, InwAmount, OutAmount: went ? rest : 0, ClAmount, Revaluation: went ? 0 : rest };
      });
    })
    .filter(isShown(request)) as Shelf[];
}

/** What came in on each shelf in the period: bought goods at what was paid, others at their worth. */
function worthOfInward(request: Request): Map<string, number> {
  const { context, products, someProducts, from, to } = request;
  const period = ['CompanyID = ? AND VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to] as const;
  const chosen = someProducts ? [among('ProductID', products.keys())] : [];
  const paid = rowsWhere(
    context,
    ['SELECT ProductID, BatchID, LocationID, WarehouseID, sum(Cost) AS paid FROM movements'],
    [[...period], ['Cost IS NOT NULL AND Owned > 0'], ...chosen],
    'GROUP BY ProductID, BatchID, LocationID, WarehouseID',
  );
  const came = new Map(paid.map((row) => [shelfOf(row), roundTo(row.paid, 2)]));
  // What customers bring back and what comes from another place has no price of its own.
  const others = rowsWhere(
    context,
    ['SELECT DISTINCT ProductID FROM movements'],
    [[...period], ['Cost IS NULL AND Owned > 0'], ...chosen],
  );
  if (others.length)
    for (const flow of flowsOf(
      request,
      others.map(({ ProductID }) => ProductID),
    ))
      if (flow.Cost === null && flow.InwAmount)
        came.set(shelfOf(flow), roundTo((came.get(shelfOf(flow)) ?? 0) + flow.InwAmount, 2));
  return came;
}

/** The movements of some products in the period, in their order, each with the worth of what moved by it. */
export function flowsOf(request: Request, products: Iterable<number> = request.products.keys()): Flow[] {
  const { context, from, to } = request;
  const company = context.place.CompanyID;
  const wanted = among('ProductID', products);
  const rows = rowsWhere(
    context,
    ['SELECT movements.*, VoucherType, VouNo, AccountID FROM movements JOIN vouchers USING (VouID)'],
    [['movements.CompanyID = ? AND movements.VouDate BETWEEN ? AND ?', company, from, to], wanted],
    'ORDER BY movements.VouDate, VouID, MovementID',
  );
  const before = rowsWhere(
    context,
    ['SELECT ProductID, BatchID, LocationID, WarehouseID, sum(Owned) AS owned FROM movements'],
    [['CompanyID = ? AND VouDate < ?', company, from], wanted],
    'GROUP BY ProductID, BatchID, LocationID, WarehouseID',
  );
  const lying = Map.groupBy(before, goodsOf);
  const bought = boughtUntil(context.database, company);
  for (const [goods, own] of Map.groupBy(rows, goodsOf)) {
    const pile = new Pile([...bought(own[0] as Shelf, later(from, -1))].reverse(), lying.get(goods) ?? []);
    for (const row of own) pile.move(row as Flow);
  }
  return rows.filter(isShown(request)) as Flow[];
}

/** Goods that are worth something together, followed from one movement to the next. */
class Pile {
  /** The oldest first. */
  private readonly bought: Bought[];
  private readonly owned = new Map<string, number>();
  /** Pieces that have left one shelf and not yet come to another. */
  private underway = 0;
  private worth: number;

  constructor(bought: Bought[], lying: readonly Data[]) {
    this.bought = bought;
    for (const row of lying) this.owned.set(shelfOf(row), row.owned);
    this.worth = this.reckon();
  }

  /** Writes into a movement what came in or went out by it. */
  move(row: Flow): void {
    const { Owned, Cost, VoucherType } = row;
    const shelf = shelfOf(row);
    const moves = () => this.owned.set(shelf, roundTo((this.owned.get(shelf) ?? 0) + Owned, 4));
    let change: number;
    if (transfers.includes(VoucherType)) {
      const all = this.lying() + this.underway;
      change = all > 0 ? (this.worth * Owned) / all : 0;
      moves();
      this.underway = roundTo(this.underway - Owned, 4);
    } else {
      const before = this.shareOf(shelf);
      moves();
      if (Cost !== null) this.bought.push([Owned, Cost]);
      this.worth = this.reckon();
      change = this.shareOf(shelf) - before;
    }
    row.InwAmount = Owned > 0 ? roundTo(Cost ?? change, 2) : 0;
    row.OutAmount = Owned < 0 ? roundTo(-change, 2) : 0;
  }

  private lying(): number {
    let all = 0;
    for (const pieces of this.owned.values()) if (pieces > 0) all += pieces;
    return all;
  }

  private shareOf(shelf: string): number {
    const all = this.lying() + this.underway;
    return all > 0 ? (this.worth * Math.max(0, this.owned.get(shelf) ?? 0)) / all : 0;
  }

  private reckon(): number {
    let pieces = this.underway;
    for (const own of this.owned.values()) pieces += own;
    return worthOf(roundTo(pieces, 4), newestFirst(this.bought));
  }
}

function* newestFirst(bought: readonly Bought[]): Generator<Bought> {
  for (let index = bought.length; index--;) yield bought[index];
}
