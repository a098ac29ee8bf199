import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { add, ids, number, type Request, round } from './request.ts';

/** Quantities count to four places. */
export const quantity = (value: number): number => roundTo(value, 4);

/** What a unit of a product counts for. Goods are worth what they cost, unless the report asks for another rate. */
export const rateOf = ({ DTO }: Request, product: Data): number =>
  number(
    product[
      { 'Sales Rate': 'SalesRate', MRP: 'MRP', 'Purchase Rate': 'PurchaseRate' }[DTO['ValuationBy'] as string] ??
        'CostRate'
    ],
  );
export const valuations = ['Cost Rate', 'Purchase Rate', 'Sales Rate', 'MRP'];

/** The movements of goods up to the end of the period, at the chosen locations and warehouses. */
export function movementsOf({ DTO, context, products, to }: Request): Data[] {
  const [locations, warehouses] = [ids(DTO['LocationIDs']), ids(DTO['WarehouseIDs'])];
  return (
    context.database
      .prepare(
        `SELECT movements.*, VoucherType, VouNo, AccountID, SalesPersonUserID FROM movements JOIN vouchers USING (VouID)
         WHERE CompanyID = ? AND movements.VouDate <= ? ORDER BY movements.VouDate, MovementID`,
      )
      .all(context.place.CompanyID, to) as Data[]
  )
    .filter(({ ProductID }) => products.has(ProductID))
    .filter(({ LocationID }) => !locations.length || locations.includes(LocationID))
    .filter(({ WarehouseID }) => !warehouses.length || warehouses.includes(WarehouseID))
    .filter(({ VoucherType }) => !isOn(DTO['ExcludeStockTransferEntries']) || VoucherType !== 'Stock Transfer');
}

/** Stock by product at the end of a day. */
export function balancesOf({ context: { database, place } }: Request, day: string): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT ProductID, round(sum(QtyIn - QtyOut), 4) AS stock FROM movements JOIN vouchers USING (VouID)
       WHERE CompanyID = ? AND movements.VouDate <= ? GROUP BY ProductID`,
    )
    .all(place.CompanyID, day);
  return new Map(rows.map(({ ProductID, stock }) => [Number(ProductID), Number(stock)]));
}

export function stockValue(request: Request, day: string): number {
  const stock = balancesOf(request, day);
  return round(
    [...request.products.values()].reduce(
      (sum, product) => sum + (stock.get(product['ProductID']) ?? 0) * rateOf(request, product),
      0,
    ),
  );
}

/** What is left after some movements. */
export const leftOf = (movements: readonly Data[]): number =>
  quantity(add(movements, 'QtyIn') - add(movements, 'QtyOut'));
