import type { Data } from '../../src/app/kit/data.ts';
import { ids } from '../values.ts';
import { batchesOf } from './batch-filter.ts';
import { among } from './clauses.ts';
import { movementsOf, quantity } from './movements.ts';
import { add, type Request, round } from './request.ts';
import { type Shelf, shelvesOf } from './shelves.ts';
import { beginning, pricesPaid, selling, soldCosts } from './sold.ts';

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

const keyOf = ({ LocationID, ProductID, BatchID }: Data): string => [LocationID, ProductID, BatchID].join();

/**
 * Batches of which something lies there, in the order in which they came. That takes as long as there are such batches, and not
 * as long as the book is old.
 */
export function lyingBatches(request: Request, tracked: boolean): Batch[] {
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
  // More of a batch can come later. Whoever asks for the batches of a purchase sees what that one brought.
  const [ofAsked, inward, any] = [first(['QtyIn > 0'], among('VouID', asked ?? [])), first(['QtyIn > 0']), first()];
  const order = ({ VouDate, VouID, MovementID }: Data) => [VouDate, VouID, MovementID];
  return [...Map.groupBy(shelvesOf({ ...request, from: to }), keyOf).values()]
    .map((shelves) => ({ shelves, Stock: quantity(add(shelves, 'ClQty')) }))
    .filter(({ shelves: [{ BatchID }], Stock }) => Stock && (BatchID || !tracked))
    .map(({ shelves, Stock }) => {
      const ClAmount = round(add(shelves, 'ClAmount'));
      const [began, came] = [any(shelves[0])!, (asked?.length && ofAsked(shelves[0])) || inward(shelves[0])];
      return { began, first: came ?? began, Stock, ClAmount, CostRate: round(ClAmount / Stock) };
    })
    .sort((one, other) => {
      const [own, others] = [order(one.began), order(other.began)];
      const differing = own.findIndex((value, index) => value !== others[index]);
      return differing < 0 ? 0 : own[differing] < others[differing] ? -1 : 1;
    });
}

/** All batches that ever moved, with what was sold of them. */
export function movedBatches(request: Request, tracked: boolean): Batch[] {
  const shelves = Map.groupBy(shelvesOf({ ...request, from: beginning }), keyOf);
  const groups = Map.groupBy(movementsOf(request, '', tracked), keyOf);
  const costs = Map.groupBy(soldCosts(request), keyOf);
  const prices = pricesPaid(request);
  const asked = batchesOf(request);
  return [...groups].map(([batchAtPlace, own]) => {
    const inward = own.filter(({ QtyIn }) => QtyIn);
    const first = inward.find(({ VouID }) => asked?.includes(VouID)) ?? inward[0] ?? own[0];
    const lying = shelves.get(batchAtPlace) ?? [];
    const [came, went] = [add(own, 'QtyIn'), add(own, 'QtyOut')];
    const Stock = quantity(came - went);
    // What went back to a supplier, to another place or into other goods was neither sold nor is it there.
    const sold = own.filter(({ VoucherType }) => selling.includes(VoucherType));
    const SalesQty = quantity(add(sold, 'QtyOut') - add(sold, 'QtyIn'));
    const [worth, ClAmount] = [round(add(lying, 'InwAmount')), round(add(lying, 'ClAmount'))];
    const CostValue = round(add(costs.get(batchAtPlace) ?? [], 'CostValue'));
    const SalesValue = round(
      sold.reduce(
        (sum, { BillingID, QtyIn, QtyOut }) => sum + (prices.get(BillingID)?.price ?? 0) * (QtyOut - QtyIn),
        0,
      ),
    );
    const CostRate = round(Stock ? ClAmount / Stock : came ? worth / came : 0);
    const PurchaseValue = round(CostValue + ClAmount);
    const Profit = round(SalesValue - CostValue);
    const InwQty = quantity(Stock + SalesQty);
    return {
      first,
      Stock,
      ClAmount,
      CostRate,
      sold: { InwQty, SalesQty, PurchaseValue, CostValue, SalesValue, Profit },
    };
  });
}
