import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { ids } from '../../basics/values.ts';
import { atOwnLocations, isBoundElsewhere } from '../../masters/business/rights.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { type Request, round } from '../shared/request.ts';
import { ownRates } from './own-rates.ts';

/** Quantities count to four places. */
export const quantity = (value: number): number => roundTo(value, 4);

/** Services lie nowhere, and so none can run out. */
export const isService = ({ context }: Request, ProductID: unknown): boolean =>
  isOn(context.store.get('Product', ProductID)?.NoInventory);

/** By what the stock summary can count goods. What they are worth is what was paid for them, first in, first out. */
const rates: Record<string, string> = {
  'Cost Rate': 'CostRate',
  'Purchase Rate': 'PurchaseRate',
  'Sales Rate': 'SalesRate',
  MRP: 'MRP',
};
export const valuations = ['FIFO', ...Object.keys(rates)];

/** By which rate of goods the report wants them counted; undefined where it asks for their worth. */
export const fixedRates = (request: Request): ReturnType<typeof ownRates> | undefined =>
  request.DTO.ValuationBy in rates ? ownRates(request, rates[request.DTO.ValuationBy]) : undefined;

/**
 * The rate on one side of a row: "Inw" for what came, "Out" for what went, and so on. An amount is the worth of the pieces that are
 * the business's own, of which some can be out on a note. It is the rate of a piece, or of a box that holds so many.
 */
export function rateIn(row: Data, side: string, holds = 1): number {
  const pieces = row[`${side}Owned`] ?? row[`${side}Qty`];
  return pieces ? round((row[`${side}Amount`] * holds) / pieces) : 0;
}

/** The chosen locations, as far as the caller works there; all of these unless some were chosen. */
export function locationsAsked({ DTO, context }: Request): ReadonlySet<unknown> {
  const chosen = ids(DTO.LocationIDs);
  const all = context.store.list('Location').map(({ LocationID }): number => LocationID);
  return new Set(all.filter((id) => (!chosen.length || chosen.includes(id)) && !isBoundElsewhere(context, id)));
}

/** The chosen locations and warehouses, as far as the caller works there; all of these unless some were chosen. */
export function atPlaces({ DTO, context }: Request): Clause[] {
  const [locations, warehouses] = [ids(DTO.LocationIDs), ids(DTO.WarehouseIDs)];
  return [
    [atOwnLocations(context, 'movements.LocationID')],
    ...(locations.length ? [among('movements.LocationID', locations)] : []),
    ...(warehouses.length ? [among('WarehouseID', warehouses)] : []),
  ];
}

/** What counts up to the end of the period: movements of the chosen goods at the chosen locations and warehouses. */
function wanted(request: Request): Clause[] {
  const { DTO, context, products, someProducts, to } = request;
  const transfers = "movements.VouID NOT IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Stock Transfer')";
  return [
    ['movements.CompanyID = ? AND movements.VouDate <= ?', context.place.CompanyID, to],
    ...(someProducts ? [among('ProductID', products.keys())] : []),
    ...atPlaces(request),
    ...(isOn(DTO.ExcludeStockTransferEntries) ? [[transfers] as Clause] : []),
  ];
}

/**
 * What kind of document a movement belongs to. A bill also takes goods back that others are exchanged for: these are returns, as
 * if they had a document of their own. Between GST numbers of one company bills only bring goods to another place.
 */
export const documentOf = (goods: string): string =>
  `CASE WHEN SentVouID IS NOT NULL THEN iif(${goods}.QtyOut > 0 OR ${goods}.Owned < 0, 'Location Outward', 'Location Inward')
     WHEN VoucherType = 'Sale' AND ${goods}.Owned > 0 THEN 'Sale Return' ELSE VoucherType END AS VoucherType`;

/** The movements of goods with their vouchers, up to the end of the period. */
export const movementsOf = (request: Request, since = ''): Data[] =>
  rowsWhere(
    request.context,
    [
      `SELECT VouID, BillingID, ProductID, BatchID, movements.LocationID, movements.VouDate, QtyIn, QtyOut, VoucherType, FullNo,
         AccountID, SalesPersonUserID FROM movements JOIN vouchers USING (VouID)`,
    ],
    // A year end says what goods are worth, and moves none.
    [...wanted(request), ['movements.VouDate >= ? AND (Owned <> 0 OR Cost IS NULL)', since]],
    'ORDER BY movements.VouDate, VouID, MovementID',
  );

/** The day on which each product was sold last. */
export const lastSales = (request: Request): Map<number, string> =>
  new Map(
    rowsWhere(
      request.context,
      ['SELECT ProductID, max(VouDate) AS day FROM movements'],
      [...wanted(request), ["QtyOut > 0 AND VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale')"]],
      'GROUP BY ProductID',
    ).map(({ ProductID, day }) => [ProductID, day]),
  );

/** Goods at a location, by both ids. */
export const atLocation = ({ LocationID, ProductID }: Data): string => `${LocationID} ${ProductID}`;

/** The same for each batch of them. Goods without any are one more. */
export const batchAt = (goods: Data): string => `${atLocation(goods)} ${goods.BatchID}`;

/** The stock of each product at each place that the report asks for, at the end of a day. */
export const stockAt = (request: Request, day: string): Data[] =>
  rowsWhere(
    request.context,
    ['SELECT LocationID, ProductID, round(sum(QtyIn - QtyOut), 4) AS stock FROM movements'],
    [['CompanyID = ? AND VouDate <= ?', request.context.place.CompanyID, day], ...atPlaces(request)],
    'GROUP BY ProductID, LocationID',
  );

/** The same for all these places together, by product. */
export function balancesOf(request: Request, day: string): Map<number, number> {
  const balances = new Map<number, number>();
  for (const { ProductID, stock } of stockAt(request, day))
    balances.set(ProductID, quantity((balances.get(ProductID) ?? 0) + stock));
  return balances;
}
