import { type Data, isOn } from '../../src/app/kit/data.ts';
import { compareLists, ids } from '../values.ts';
import { batchesOf } from './batch-filter.ts';
import { among, rowsWhere } from './clauses.ts';
import { batchAt, quantity } from './movements.ts';
import { add, type Request, round } from './request.ts';
import { type Flow, flowsOf, type Shelf, shelvesOf } from './shelves.ts';
import { beginning, salesOf, selling } from './sold.ts';
import { signOf } from './voucher-registers.ts';

/** A batch at a place, or goods without any: with which movement they came, and what is left. */
export interface Batch {
  first: Data;
  Stock: number;
  ClAmount: number;
  /** What a piece has cost. */
  CostRate: number;
  /** What was sold of it, where that is asked. */
  sold?: Data;
}

/** What each of the pieces has cost that are worth something together. */
const costOf = (worth: number, pieces: number): number => (pieces > 0 ? round(worth / pieces) : 0);

/**
 * Finds the movement with which goods came to a place, or the first of them that went. More of a batch can come later; whoever
 * asks for the batches of a purchase sees what that one brought.
 */
function beginnings(request: Request): (goods: Shelf) => Data {
  const { context, DTO, to } = request;
  const { database, place } = context;
  const [warehouses, asked] = [ids(DTO.WarehouseIDs), batchesOf(request)];
  /** The first movement of goods that is of some kind. */
  const first = (...conditions: ReturnType<typeof among>[]) => {
    const all = [...conditions, ...(warehouses.length ? [among('WarehouseID', warehouses)] : [])];
    const statement = database.prepare(
      `SELECT movements.*, VoucherType, FullNo, AccountID FROM movements JOIN vouchers USING (VouID)
       WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND movements.LocationID = ? AND movements.VouDate <= ?
         ${all.map(([sql]) => `AND ${sql}`).join(' ')}
       ORDER BY movements.VouDate, VouID, MovementID LIMIT 1`,
    );
    const values = all.flatMap(([, ...own]) => own);
    return ({ ProductID, BatchID, LocationID }: Shelf): Data | undefined =>
      statement.get(place.CompanyID, ProductID, BatchID, LocationID, to, ...values);
  };
  const [ofAsked, inward, any] = [first(['QtyIn > 0'], among('VouID', asked ?? [])), first(['QtyIn > 0']), first()];
  return (goods) => (asked?.length && ofAsked(goods)) || inward(goods) || any(goods)!;
}

/** In the order in which they came. */
function inOrder(batches: Batch[]): Batch[] {
  const order = ({ first: { VouDate, VouID, MovementID } }: Batch) => [VouDate, VouID, MovementID];
  return batches.sort((one, other) => compareLists(order(one), order(other)));
}

/** The goods of each place, those in batches by their batch. */
const goodsIn = (shelves: readonly Shelf[], tracked: boolean): [string, Shelf[]][] => [
  ...Map.groupBy(
    shelves.filter(({ BatchID }) => BatchID || !tracked),
    batchAt,
  ),
];

/**
 * Batches of which something lies there. That takes as long as there are such batches, and not as long as the book is old.
 */
export function lyingBatches(request: Request, tracked: boolean): Batch[] {
  const beginningOf = beginnings(request);
  return inOrder(
    goodsIn(shelvesOf({ ...request, from: request.to }), tracked).flatMap(([, shelves]) => {
      const Stock = quantity(add(shelves, 'ClQty'));
      if (!Stock) return [];
      const ClAmount = round(add(shelves, 'ClAmount'));
      return { first: beginningOf(shelves[0]), Stock, ClAmount, CostRate: costOf(ClAmount, add(shelves, 'Owned')) };
    }),
  );
}

/** What moves goods that were neither bought nor sold, such as returns, transfers and productions; few products know it. */
const otherwise = (type: string): boolean => !['Sale', 'Sale Challan', 'Purchase', 'Purchase Challan'].includes(type);

/** What moved otherwise until now, with its worth. */
function otherFlows(request: Request): Flow[] {
  const { context, products } = request;
  const types = rowsWhere(context, ['SELECT DISTINCT VoucherType FROM vouchers'], [['VoucherType IS NOT NULL']]);
  const others = types.map(({ VoucherType }) => VoucherType).filter(otherwise);
  const chosen = rowsWhere(
    context,
    ['SELECT DISTINCT ProductID FROM vouchers JOIN movements USING (VouID)'],
    [among('VoucherType', others)],
  ).map(({ ProductID }): number => ProductID);
  return flowsOf(
    request,
    ({ VoucherType }) => otherwise(VoucherType),
    chosen.filter((id) => products.has(id)),
  );
}

/** All batches that ever moved, with what was sold of them. */
export function movedBatches(request: Request, tracked: boolean): Batch[] {
  const { DTO } = request;
  const since = { ...request, from: beginning, DTO: { ...DTO, ExcludeStockTransferEntries: false } };
  const beginningOf = beginnings(request);
  const flows = Map.groupBy(otherFlows(since), batchAt);
  const bills = Map.groupBy(salesOf(since, isOn(DTO.ShowSummaryOnly)), batchAt);
  return inOrder(
    goodsIn(shelvesOf(since), tracked).map(([key, shelves]) => {
      const [others, billed] = [flows.get(key) ?? [], bills.get(key) ?? []];
      const back = others.filter(({ VoucherType }) => selling.includes(VoucherType));
      const uncounted = isOn(DTO.ExcludeStockTransferEntries)
        ? others.filter(({ VoucherType }) => VoucherType === 'Stock Transfer')
        : [];
      const Stock = quantity(add(shelves, 'ClQty') - add(uncounted, 'QtyIn') + add(uncounted, 'QtyOut'));
      const ClAmount = round(add(shelves, 'ClAmount'));
      // What went back to a supplier, to another place or into other goods was neither sold nor is it there.
      const SalesQty = quantity(add(shelves, 'OutQty') - add(others, 'QtyOut') - add(back, 'QtyIn'));
      const CostValue = round(add(shelves, 'OutAmount') - add(others, 'OutAmount') - add(back, 'InwAmount'));
      const SalesValue = round(add(billed, 'TaxableAmount', signOf));
      const [came, worth] = [add(shelves, 'InwQty'), add(shelves, 'InwAmount')];
      return {
        first: beginningOf(shelves[0]),
        Stock,
        ClAmount,
        CostRate: costOf(ClAmount, add(shelves, 'Owned')) || costOf(worth, came),
        sold: {
          InwQty: quantity(Stock + SalesQty),
          SalesQty,
          PurchaseValue: round(CostValue + ClAmount),
          CostValue,
          SalesValue,
          Discount: round(add(billed, 'Discount', signOf)),
          Profit: round(SalesValue - CostValue),
        },
      };
    }),
  );
}
