import { blankOf, type Data } from '../../../src/app/kit/data.ts';
import { damageWarehouses } from '../../masters/goods/warehouses.ts';
import { add, type Report, round } from '../shared/request.ts';
import { placesOf, signOf } from '../shared/voucher-registers.ts';
import { fixedRates, quantity, rateIn, atLocation as shelf } from './movements.ts';
import { movedShelves } from './moved-shelves.ts';
import { ownPrices } from './own-rates.ts';
import { type Shelf, weightsOf, worthBy } from './shelves.ts';
import { salesOf } from './sold-goods.ts';

/** What lay there, came, went and lies there. */
export const sides = ['Op', 'Inw', 'Out', 'Cl'];

const nothing: Data = {
  ...blankOf(sides.flatMap((side) => [`${side}Qty`, `${side}Amount`, `${side}Owned`, `${side}Rate`])),
  Revaluation: 0,
};

/**
 * Some shelves together, with the rate of what lay there, came, went and lies there. They are worth what was paid for them,
 * or as much as their rates say, if the report asks for some.
 */
export function valued(fixed: ReturnType<typeof fixedRates>, product: Data, shelves: readonly Shelf[]): Data {
  const row: Data = { ...nothing, ...weightsOf(shelves) };
  const [rate, another] = new Set(shelves.map(({ BatchID }) => fixed?.(product, BatchID)));
  for (const side of sides) {
    const pieces = (row[`${side}Qty`] = add(shelves, `${side}Qty`));
    row[`${side}Amount`] = round(
      fixed ? worthBy(fixed, product, shelves, `${side}Qty` as keyof Shelf) : add(shelves, `${side}Amount`),
    );
    row[`${side}Owned`] = fixed ? pieces : add(shelves, `${side}Owned`);
    row[`${side}Rate`] = another === undefined ? (rate ?? rateIn(row, side)) : rateIn(row, side);
  }
  if (!fixed) row.Revaluation = round(add(shelves, 'Revaluation'));
  return row;
}

/** The parts of this report, and the vouchers that each of them counts. Whatever else went out was sold. */
const parts: Record<string, string[]> = {
  Purchase: ['Purchase', 'Purchase Challan'],
  SalesReturn: ['Sale Return', 'Sale Challan Return'],
  StockInward: ['Stock Inward', 'Opening Stock'],
  LocationInward: ['Location Inward'],
  StockOutward: ['Stock Outward'],
  LocationOutward: ['Location Outward'],
  PurchaseReturn: ['Purchase Return', 'Purchase Challan Return'],
};
const sales = ['Sale', 'Sale Challan'];
/** Whether goods became others, or were counted. */
export const isRemade = ({ VoucherType }: Data): boolean =>
  VoucherType === 'Stock Journal' || VoucherType === 'Production';

/** What came in and went out by each kind of voucher, and what was earned by it. */
export const stockAndSales: Report = (request) => {
  const { products, context } = request;
  const places = placesOf(request);
  const fixed = fixedRates(request);
  const priceOf = ownPrices(request);
  const forDamage = damageWarehouses(context.store);
  const { shelves: all, flows } = movedShelves(request, {
    fits: ({ VoucherType }) => !sales.includes(VoucherType),
  });
  const others = Map.groupBy(flows, shelf);
  const billed = Map.groupBy(salesOf(request, true), shelf);
  return [...Map.groupBy(all, shelf)].map(([key, shelves]) => {
    const product = products.get(shelves[0].ProductID)!;
    const row: Data = { ...places(shelves[0].LocationID), ...product, ...valued(fixed, product, shelves) };
    const [moved, bills] = [others.get(key) ?? [], billed.get(key) ?? []];
    for (const [name, kinds] of Object.entries(parts)) {
      const own = moved.filter(({ VoucherType }) => kinds.includes(VoucherType));
      row[`${name}Qty`] = Math.abs(quantity(add(own, 'QtyIn') - add(own, 'QtyOut')));
      row[`${name}Value`] = Math.abs(round(add(own, 'InwAmount') - add(own, 'OutAmount')));
    }
    // A journal can take out and put in the same goods, so both sides count.
    const remade = moved.filter(isRemade);
    Object.assign(row, {
      ProducedQty: quantity(add(remade, 'QtyIn')),
      ProducedValue: round(add(remade, 'InwAmount')),
      ConsumedQty: quantity(add(remade, 'QtyOut')),
      ConsumedValue: round(add(remade, 'OutAmount')),
    });
    // What lies in another warehouse of the place by now has neither come nor gone, unless the report knows only one of both.
    const shelved = moved.filter(({ VoucherType }) => VoucherType === 'Stock Transfer');
    const stayed = Math.min(add(shelved, 'QtyIn'), add(shelved, 'QtyOut'));
    const worthOfStayed = Math.min(add(shelved, 'InwAmount'), add(shelved, 'OutAmount'));
    const damaged = shelves.filter(({ WarehouseID }) => forDamage.includes(WarehouseID));
    const CostValue = round(add(shelves, 'OutAmount') - add(moved, 'OutAmount'));
    return {
      ...row,
      LocationID: shelves[0].LocationID,
      InwQty: quantity(row.InwQty - stayed),
      InwAmount: round(row.InwAmount - worthOfStayed),
      DamagedQty: quantity(add(damaged, 'ClQty')),
      DamagedValue: round(add(damaged, 'ClAmount')),
      Discount: round(add(bills, 'Discount', signOf)),
      SalesQty: quantity(row.OutQty - add(moved, 'QtyOut')),
      SalesValue: round(add(bills, 'TaxableAmount', (line) => Number(signOf(line) > 0))),
      CostValue,
      // What came back was neither sold nor did it cost anything.
      Profit: round(add(bills, 'TaxableAmount', signOf) - CostValue + row.SalesReturnValue),
      ExpectedProfit: round(worthBy(priceOf, product, shelves, 'ClQty') - row.ClAmount),
    };
  });
};
