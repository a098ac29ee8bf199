import type { Data } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { reductions } from '../../vouchers/record/sums-of-rows.ts';
import { stockValues } from '../../vouchers/stock/stock-values.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { add, monthOf, type Request, round } from '../shared/request.ts';
import { atPlaces, documentOf } from './movements.ts';

/** Goods are sold once they have left; their bill may follow. */
export const selling = ['Sale', 'Sale Challan', 'Sale Return', 'Sale Challan Return'];

/** A day before all books. */
export const beginning = '1900-01-01';

/** What customers were billed in the period for each piece of a row; how much of it was billed then, and before, from 0 to 1. */
interface Price {
  price: number;
  billed: number;
  earlier: number;
}

/**
 * Prices by the row with which goods left: that of their bill, or that of a delivery note before it, less what came back of that. Free
 * pieces make the others of their row cheaper.
 */
export const pricesPaid = ({ context, from, to }: Request): Map<number, Price> =>
  new Map(
    rowsWhere(
      context,
      [
        `SELECT row, paid / pieces AS price, min(1, owned / pieces) AS billed,
           min(1, round(earlier / pieces, 9)) AS earlier FROM (
           SELECT row, paid, owned, earlier, (SELECT sum(QtyIn + QtyOut) FROM movements WHERE BillingID = row) - (
             SELECT coalesce(sum(QtyIn), 0) FROM items JOIN movements USING (BillingID) WHERE RefBillingID = row AND Owned = 0
           ) AS pieces FROM (
             SELECT iif(moved, BillingID, RefBillingID) AS row, sum(TaxableAmount * isNow) AS paid, sum(owned * isNow) AS owned,
               sum(owned * (NOT isNow)) AS earlier FROM (
               SELECT BillingID, RefBillingID, vouchers.VouDate >= ? AS isNow, abs(TaxableAmount) AS TaxableAmount,
                 sum(QtyIn + QtyOut) AS moved, sum(abs(Owned)) AS owned
               FROM vouchers JOIN items USING (VouID) JOIN movements USING (BillingID)
               WHERE VoucherType IN ('Sale', 'Sale Return') AND vouchers.CompanyID = ? AND vouchers.VouDate <= ?
                 AND (vouchers.VouDate >= ? OR RefBillingID > 0)
               GROUP BY BillingID)
             GROUP BY row))`,
        from,
        context.place.CompanyID,
        to,
        from,
      ],
      [['pieces > 0']],
    ).map(({ row, ...price }) => [row, price as Price]),
  );

/** What a row is let off altogether. */
const letOff = reductions.map((field) => `coalesce(items.data ->> '$.${field}', 0)`).join(' + ');

/**
 * What the bills of the period say of sales and returns, by the place, product and batch from which their goods came. Discounts
 * take time to read.
 */
export const salesOf = (request: Request, discounts = false): Data[] =>
  rowsWhere(
    request.context,
    [
      `SELECT LocationID, ProductID, BatchID, VoucherType, sum(TaxableAmount * part) AS TaxableAmount,
         sum(Discount * part) AS Discount FROM (
           SELECT movements.*, ${documentOf('movements')}, abs(TaxableAmount) AS TaxableAmount,
             abs(${discounts ? letOff : 0}) AS Discount, coalesce(
             abs(Owned) / (SELECT nullif(sum(abs(Owned)), 0) FROM movements AS whole WHERE whole.BillingID = items.BillingID), 1
           ) AS part
           FROM vouchers JOIN items USING (VouID) JOIN movements ON movements.BillingID = items.BillingID
           WHERE VoucherType IN ('Sale', 'Sale Return') AND SentVouID IS NULL AND NOT IsCancelled AND vouchers.CompanyID = ?
             AND vouchers.VouDate BETWEEN ? AND ?) AS movements`,
      request.context.place.CompanyID,
      request.from,
      request.to,
    ],
    atPlaces(request),
    'GROUP BY LocationID, ProductID, BatchID, VoucherType',
  );

/** What was posted to some accounts in the period, by account and month; a condition can leave vouchers out. */
const postedTo = ({ context, from, to }: Request, accounts: readonly number[], ...conditions: Clause[]): Data[] =>
  rowsWhere(
    context,
    [
      `SELECT postings.AccountID, substr(postings.VouDate, 1, 7) AS month, sum(Debit - Credit) AS amount
       FROM postings JOIN vouchers USING (VouID)`,
    ],
    [
      among('postings.AccountID', accounts),
      ['postings.CompanyID = ? AND postings.VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to],
      ...conditions,
    ],
    'GROUP BY postings.AccountID, month',
  );

/** Ledgers of what bills charge beside their goods. How they were rounded and paid says nothing of these. */
export function chargeLedgers(request: Request): number[] {
  const { store } = request.context;
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  const trade = groupsBelow(store, accountGroups.purchase, accountGroups.sales);
  const { RoundOff, Discount, ServiceCharges } = defaultLedgers(store);
  return [...request.accounts.values()]
    .filter(({ GroupID }) => nominal.has(GroupID) && !trade.has(GroupID))
    .map(({ AccountID }) => AccountID as number)
    .filter((id) => ![RoundOff, Discount, ServiceCharges].includes(id));
}

/**
 * What purchases charged beside their goods, such as freight, by account and month. The goods are worth more by it, and so it has
 * its place where they stand.
 */
export const chargesOnPurchases = (request: Request): Data[] =>
  postedTo(request, chargeLedgers(request), ["VoucherType IN ('Purchase', 'Purchase Return')"]);

/** What the goods have cost that went in each month of the period: what lay there and was bought, less what lies there then. */
export function costsByMonth(request: Request): Map<string, number> {
  const { context, accounts, from, to } = request;
  const purchases = groupsBelow(context.store, accountGroups.purchase);
  const own = [...accounts.values()].filter(({ GroupID }) => purchases.has(GroupID));
  const bought = Map.groupBy(
    [
      ...postedTo(
        request,
        own.map(({ AccountID }) => AccountID),
      ),
      ...chargesOnPurchases(request),
    ],
    ({ month }) => month as string,
  );
  const moved = rowsWhere(
    context,
    ['SELECT DISTINCT substr(VouDate, 1, 7) AS month FROM movements'],
    [["CompanyID = ? AND VouDate <> '' AND VouDate BETWEEN ? AND ?", context.place.CompanyID, from, to]],
  ).map(({ month }) => month as string);
  const months = [...new Set([...moved, ...bought.keys()])].sort();
  const worth = stockValues(
    context.database,
    context.place.CompanyID,
    months.flatMap((month) => {
      const [first, end] = [`${month}-01`, `${month}-31`];
      return [later(first < from ? from : first, -1), end > to ? to : end];
    }),
  );
  return new Map(
    months.map((month, index) => [
      monthOf(month),
      round(worth[2 * index] + add(bought.get(month) ?? [], 'amount') - worth[2 * index + 1]),
    ]),
  );
}

/**
 * A last line for reports that tell a profit: goods that were sold before their purchase was entered have cost nothing yet.
 * None where there are no such goods, or where they were sold before the period.
 */
export function unboughtNote({ context, from, to }: Request): string[] {
  const { products } = context.database
    .prepare(
      `SELECT count(DISTINCT ProductID) AS products FROM (
         SELECT ProductID FROM movements WHERE CompanyID = ? AND VouDate <= ?
         GROUP BY ProductID, BatchID HAVING round(sum(Owned), 4) < min(0, round(sum(Owned * (VouDate < ?)), 4)))`,
    )
    .get(context.place.CompanyID, to, from)!;
  const count = products === 1 ? '1 product was' : `${products} products were`;
  return products
    ? [`${count} sold without a purchase or production. The profit is too high until it is entered.`]
    : [];
}
