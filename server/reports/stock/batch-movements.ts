import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { add, type Request, round } from '../shared/request.ts';
import { signOf } from '../shared/voucher-registers.ts';
import { type Arrival, arrivalsOf } from './arrivals.ts';
import { batchAt, quantity } from './movements.ts';
import { movedShelves } from './moved-shelves.ts';
import { type Shelf, shelvesOf, weightsOf } from './shelves.ts';
import { beginning, salesOf, selling } from './sold-goods.ts';

/** A batch at a place, or goods without any: with what those came that lie there, and what is left. */
export interface Batch {
  arrivals: Arrival[];
  /** The warehouses in which it lies. */
  warehouses: number[];
  Stock: number;
  ClAmount: number;
  /** What a piece has cost. */
  CostRate: number;
  /** What all that lies there weighs, where the business keeps weights. */
  weights: Data;
  /** What was sold of it, where that is asked. */
  sold?: Data;
}

/** What each of the pieces has cost that are worth something together. */
const costOf = (worth: number, pieces: number): number => (pieces > 0 ? round(worth / pieces) : 0);

/** In the order in which they came. */
const inOrder = (batches: Batch[]): Batch[] =>
  batches.sort(({ arrivals: [{ move: one }] }, { arrivals: [{ move: other }] }) =>
    one.VouDate === other.VouDate
      ? one.VouID - other.VouID || one.MovementID - other.MovementID
      : one.VouDate < other.VouDate
        ? -1
        : 1,
  );

/** In which warehouses some of the goods lie; where they came first, if nothing is left. */
const warehousesOf = (shelves: readonly Shelf[], [{ move }]: readonly Arrival[]): number[] => {
  const filled = shelves.filter(({ ClQty }) => ClQty).map(({ WarehouseID }) => WarehouseID);
  return filled.length ? filled : [move.WarehouseID];
};

/** The goods of each place, those in batches by their batch. */
const goodsIn = (shelves: readonly Shelf[], tracked: boolean): [string, Shelf[]][] => [
  ...Map.groupBy(
    shelves.filter(({ BatchID }) => BatchID || !tracked),
    batchAt,
  ),
];

/** Batches of which something lies there. What was sold of any is never read. */
export function lyingBatches(request: Request, tracked: boolean): Batch[] {
  const lying = shelvesOf({ ...request, from: request.to }, tracked ? 'in use, with batches' : 'in use');
  const arrivals = arrivalsOf(request, lying);
  return inOrder(
    goodsIn(lying, tracked).flatMap(([, shelves]) => {
      const Stock = quantity(add(shelves, 'ClQty'));
      if (!Stock) return [];
      const came = arrivals(shelves[0], Stock);
      if (!came.length) return [];
      const ClAmount = round(add(shelves, 'ClAmount'));
      const CostRate = costOf(ClAmount, add(shelves, 'ClOwned'));
      return {
        arrivals: came,
        warehouses: warehousesOf(shelves, came),
        Stock,
        ClAmount,
        CostRate,
        weights: weightsOf(shelves),
      };
    }),
  );
}

/** What moves goods that were neither bought nor sold, such as returns, transfers and productions; few products know it. */
const otherwise = (type: string): boolean => !['Sale', 'Sale Challan', 'Purchase', 'Purchase Challan'].includes(type);

/** Which products moved otherwise until now. */
function movedOtherwise({ context, products }: Request): number[] {
  const types = rowsWhere(context, ['SELECT DISTINCT VoucherType FROM vouchers'], [['VoucherType IS NOT NULL']]);
  const others = types.map(({ VoucherType }) => VoucherType).filter(otherwise);
  const moved = rowsWhere(
    context,
    ['SELECT DISTINCT ProductID FROM vouchers JOIN movements USING (VouID)'],
    [among('VoucherType', others)],
  );
  // Few goods come in, and so these are looked at first: there are far more that were sold.
  const exchanged = rowsWhere(
    context,
    [
      `SELECT DISTINCT ProductID FROM movements INDEXED BY movements_by_day
         CROSS JOIN vouchers ON vouchers.VouID = movements.VouID`,
    ],
    [
      [
        "movements.CompanyID = ? AND movements.VouDate <> '' AND QtyIn > 0 AND VoucherType = 'Sale'",
        context.place.CompanyID,
      ],
    ],
  );
  const sent = rowsWhere(
    context,
    ['SELECT DISTINCT ProductID FROM vouchers JOIN movements USING (VouID)'],
    [['vouchers.CompanyID = ? AND SentVouID >= 0', context.place.CompanyID]],
  );
  return [...moved, ...exchanged, ...sent].map(({ ProductID }): number => ProductID).filter((id) => products.has(id));
}

/** All batches that ever moved, with what was sold of them. */
export function movedBatches(request: Request, tracked: boolean): Batch[] {
  const { DTO } = request;
  const since = { ...request, from: beginning, DTO: { ...DTO, ExcludeStockTransferEntries: false } };
  const { shelves, flows: moved } = movedShelves(since, {
    fits: ({ VoucherType }) => otherwise(VoucherType),
    of: movedOtherwise(since),
  });
  const arrivals = arrivalsOf(request, shelves);
  const flows = Map.groupBy(moved, batchAt);
  const bills = Map.groupBy(salesOf(since, isOn(DTO.ShowSummaryOnly)), batchAt);
  return inOrder(
    goodsIn(shelves, tracked).flatMap(([key, shelves]) => {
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
      const lots = arrivals(shelves[0], Stock);
      if (!lots.length) return [];
      return {
        arrivals: lots,
        warehouses: warehousesOf(shelves, lots),
        Stock,
        ClAmount,
        CostRate: costOf(ClAmount, add(shelves, 'ClOwned')) || costOf(worth, came),
        weights: weightsOf(shelves),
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
