import { namesInList } from '../../../src/app/core/names-in-list.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { ids } from '../../basics/values.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { soldBy } from '../../vouchers/record/commission-and-interest.ts';
import { among, type Clause, rowsWhere } from './clauses.ts';
import { inPeriodOf, listed, startsIn } from './filters.ts';

/*
 * What the options of a report say of the rows of a voucher: who sold them, where their goods lay, in which ledger they stand, and
 * what people typed beside them. Of a bill of which only some rows meet all of it, these alone count.
 */

/** Whose sales are wanted: filters and options each name some people, and a sale has to meet all that were named. */
export type Sellers = readonly (readonly number[])[];

/** The ledger in which a row stands. */
const ledgerOfRow = `coalesce(nullif(items.data ->> '$.TradingAccountID', 0),
  iif(vouchers.VoucherType LIKE 'Purchase%', ${ledgers.purchase}, ${ledgers.sales}))`;

/** The rows with one of the chosen texts in a column that the business has named. Only those of the period are read for them. */
function withText(DTO: Data, context: Context, column: string): Clause[] {
  const chosen = String(DTO[`SelectedBD${column}Names`] ?? '');
  if (!chosen) return [];
  const text = `trim(items.data ->> '$.${column}')`;
  const written = () =>
    rowsWhere(
      context,
      [`SELECT DISTINCT ${text} AS text FROM vouchers CROSS JOIN items USING (VouID)`],
      [inPeriodOf(DTO, context)],
    );
  const known = new Set(chosen.includes(',') ? written().map((row) => row.text) : []);
  return [
    among(
      `${text} COLLATE NOCASE`,
      namesInList(chosen, (name) => known.has(name)),
    ),
  ];
}

/** What a row must meet to count, in a query of `items` and their `vouchers`. Where a voucher has no rows, its head decides. */
export function rowFilter(DTO: Data, context: Context, sellers: Sellers): Clause[] {
  const clauses: Clause[] = sellers.map((people) => among(soldBy, people));
  const warehouses = ids(DTO.WarehouseIDs);
  if (warehouses.length) {
    // What moved nothing, such as an order, names the warehouse in its head.
    const moved = 'SELECT 1 FROM movements WHERE movements.BillingID = items.BillingID';
    const [there, list] = among('WarehouseID', warehouses);
    const [head] = among(startsIn, warehouses);
    clauses.push([`CASE WHEN EXISTS (${moved}) THEN EXISTS (${moved} AND ${there}) ELSE ${head} END`, list, list]);
  }
  const accounts = () => context.store.list('Account');
  const isTrading = listed(DTO.SelectedRegisterTradingAccounts, () => accounts().map(({ AccountName }) => AccountName));
  if (isTrading) {
    const wanted = accounts().filter(({ AccountName }) => isTrading(AccountName));
    clauses.push(
      among(
        ledgerOfRow,
        wanted.map(({ AccountID }) => AccountID),
      ),
    );
  }
  for (let n = 1; n <= 10; n++) clauses.push(...withText(DTO, context, `Custom${n}`));
  return clauses;
}

/** All conditions as one. */
const together = (clauses: readonly Clause[]): Clause => [
  clauses.map(([sql]) => `(${sql})`).join(' AND '),
  ...clauses.flatMap(([, ...values]) => values),
];

/** The vouchers that have such a row. Receipts and the like have none at all. */
export function vouchersWith(rows: readonly Clause[]): Clause[] {
  if (!rows.length) return [];
  const [sql, ...values] = together(rows);
  return [
    [`EXISTS (SELECT 1 FROM (SELECT 1) LEFT JOIN items ON items.VouID = vouchers.VouID WHERE ${sql})`, ...values],
  ];
}

/** These rows, in a query of `items`. */
export function itemsWith(rows: readonly Clause[]): Clause[] {
  if (!rows.length) return [];
  const [sql, ...values] = together(rows);
  return [[`EXISTS (SELECT 1 FROM vouchers WHERE vouchers.VouID = items.VouID AND ${sql})`, ...values]];
}

/** How many pieces a movement is about. The bill of a delivery note moves nothing any more, but its goods change hands. */
export const piecesMoved = 'max(abs(Owned), QtyIn + QtyOut)';

/**
 * Which part of a row in `items` lay in some warehouses, as a column of a query. Of what goes from one warehouse to another, either
 * side is all of it.
 */
export function partIn(warehouses: readonly number[]): Clause {
  if (!warehouses.length) return ['1'];
  const [there, list] = among('WarehouseID', warehouses);
  return [
    `coalesce((SELECT max(part) FROM (
       SELECT total(${piecesMoved}) FILTER (WHERE ${there}) / total(${piecesMoved}) AS part FROM movements
       WHERE movements.BillingID = items.BillingID GROUP BY Owned > 0 OR QtyIn > 0)), 1)`,
    list,
  ];
}
