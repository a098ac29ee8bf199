import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { ids, number } from '../values.ts';
import { among, type Clause, type Request, round, rowsWhere } from './request.ts';

/** Quantities count to four places. */
export const quantity = (value: number): number => roundTo(value, 4);

/** What a unit of a product counts for. Goods are worth what they cost, unless the report asks for another rate. */
export const rateOf = ({ DTO }: Request, product: Data): number =>
  number(
    product[
      { 'Sales Rate': 'SalesRate', MRP: 'MRP', 'Purchase Rate': 'PurchaseRate' }[DTO.ValuationBy as string] ??
        'CostRate'
    ],
  );
export const valuations = ['Cost Rate', 'Purchase Rate', 'Sales Rate', 'MRP'];

/** Most books keep one company: it is quicker to leave out what others moved than to ask whose each movement is. */
const ownCompany = ({ place }: Context): Clause => [
  'movements.VouID NOT IN (SELECT VouID FROM vouchers WHERE CompanyID <> ?)',
  place.CompanyID,
];

/** What counts up to the end of the period: movements of the chosen goods at the chosen locations and warehouses. */
function wanted({ DTO, context, products, someProducts, to }: Request): Clause[] {
  const [locations, warehouses] = [ids(DTO.LocationIDs), ids(DTO.WarehouseIDs)];
  const transfers = "movements.VouID NOT IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Stock Transfer')";
  return [
    ownCompany(context),
    ['movements.VouDate <= ?', to],
    ...(someProducts ? [among('ProductID', products.keys())] : []),
    ...(locations.length ? [among('movements.LocationID', locations)] : []),
    ...(warehouses.length ? [among('WarehouseID', warehouses)] : []),
    ...(isOn(DTO.ExcludeStockTransferEntries) ? [[transfers] as Clause] : []),
  ];
}

/** The movements of goods with their vouchers, up to the end of the period; of all goods or only those with batches. */
export const movementsOf = (request: Request, since = '', batches = false): Data[] =>
  rowsWhere(
    request.context,
    ['SELECT movements.*, VoucherType, VouNo, AccountID, SalesPersonUserID FROM movements JOIN vouchers USING (VouID)'],
    [...wanted(request), ['movements.VouDate >= ?', since], ...(batches ? [['BatchID <> 0'] as Clause] : [])],
    'ORDER BY movements.VouDate, MovementID',
  );

/** What lay on each shelf before the period, what came and went in it, and when its goods came first. */
export const shelvesOf = (request: Request): Data[] => {
  const { context, from } = request;
  const sums = `sum((QtyIn - QtyOut) * (VouDate < ?)) AS OpQty, sum(QtyIn * (VouDate >= ?)) AS InwQty,
    sum(QtyOut * (VouDate >= ?)) AS OutQty`;
  return rowsWhere(
    context,
    [`SELECT ProductID, LocationID, WarehouseID, min(VouDate) AS since, ${sums} FROM movements`, from, from, from],
    wanted(request),
    'GROUP BY ProductID, LocationID, WarehouseID',
  );
};

/** The day on which each product was sold last. */
export const lastSales = (request: Request): Map<number, string> =>
  new Map(
    rowsWhere(
      request.context,
      ['SELECT ProductID, max(VouDate) AS day FROM movements'],
      [...wanted(request), ["VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale')"]],
      'GROUP BY ProductID',
    ).map(({ ProductID, day }) => [ProductID, day]),
  );

/** Stock by product at the end of a day. */
export function balancesOf({ context }: Request, day: string): Map<number, number> {
  const rows = rowsWhere(
    context,
    ['SELECT ProductID, round(sum(QtyIn - QtyOut), 4) AS stock FROM movements'],
    [ownCompany(context), ['VouDate <= ?', day]],
    'GROUP BY ProductID',
  );
  return new Map(rows.map(({ ProductID, stock }) => [ProductID, stock]));
}

export function stockValue(request: Request, day: string): number {
  const stock = balancesOf(request, day);
  return round(
    [...request.products.values()].reduce(
      (sum, product) => sum + (stock.get(product.ProductID) ?? 0) * rateOf(request, product),
      0,
    ),
  );
}
