import type { VoucherType } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { isSameParty } from '../../masters/business/program-ledgers.ts';
import { atOwnLocations } from '../../masters/business/rights.ts';
import { scopeOf } from '../../masters/business/roles.ts';
import { soldBy } from '../record/commission-and-interest.ts';
import { kindOfSeries } from '../record/series.ts';
import { typedRowIn } from '../record/stored-rows.ts';
import type { StoredVoucher } from '../record/voucher.ts';
import { hasMoved } from '../stock/where-goods-lie.ts';

/** How many of the product's first unit one of a row's own unit holds. */
const holds = (table: string): string => `coalesce(nullif(${table}.data ->> '$.Conversion', 0), 1)`;

/** How many of the product's first unit one of a line's own unit holds. */
export const piecesInUnit = holds('items');

/** The documents by which goods go back to whom they came from. Counters take them back in rows below zero. */
const returns = Object.values(voucherKinds).flatMap((kind) => (isReturn(kind) ? `'${kind.type}'` : []));

/** How much there is of the lines `items`, or how much a row takes of them, as `countOf` says it. */
const counted = (table: string): string =>
  `(${table}.Qty + CASE WHEN items.Qty THEN 0 ELSE coalesce(${table}.data ->> '$.Free', 0) END)`;

/**
 * How much the rows `taken` have of the lines `items`, in the unit of these: what was sold by the box may go back piece by piece, and
 * an order of boxes may have become one of pieces since some of it was billed.
 */
const takenIn = (field: string): string => `
  sum(abs(${field}) * CASE WHEN taken.data ->> '$.UnitID' <> items.data ->> '$.UnitID'
    THEN 1.0 * ${holds('taken')} / ${piecesInUnit} ELSE 1 END)`;

/** The rows that take from a line. */
const takenFrom = `
  FROM items taken JOIN vouchers taker USING (VouID) JOIN items ON items.BillingID = taken.RefBillingID
  WHERE taken.RefBillingID = ? AND NOT taker.IsCancelled`;

/** How many times more one of a row's unit holds than one of another's. */
export const piecesFor = (row: BDDTO, other: BDDTO): number =>
  row.UnitID === other.UnitID ? 1 : (number(row.Conversion) || 1) / (number(other.Conversion) || 1);

/**
 * What is left of a line after all vouchers that took from it; `except` is the voucher in hand. At the counter goods come back in
 * rows below zero, which take as much. A line with nothing but free pieces is open like any other.
 */
export const leftOfLine = (except: string): string => `
  round(${counted('items')} - coalesce((
    SELECT ${takenIn(counted('taken'))} FROM items taken JOIN vouchers taker USING (VouID)
    WHERE taken.RefBillingID = items.BillingID AND NOT taker.IsCancelled AND taker.VouID <> ${except}), 0), 4)`;

/** The lines of earlier documents with what is left of them. Whoever looks for goods or a party says from which table on. */
export const openLinesIn = (tables: string): string => `
  SELECT items.BillingID, items.VouID, items.ProductID, items.data, vouchers.LocationID, vouchers.VoucherType,
    vouchers.VoucherTypeID, vouchers.FullNo, vouchers.VouDate, vouchers.data ->> '$.BMDDTO.Taxation' AS taxation,
    ${soldBy} AS SoldByUserID,
    ${leftOfLine(':except')} AS Pending
  FROM ${tables}
  WHERE NOT vouchers.IsCancelled AND vouchers.CompanyID = :company`;

/** The lines of all parties and goods. */
export const openLines = openLinesIn('items JOIN vouchers USING (VouID)');

/** A line as `openLinesIn` finds it. */
export interface OpenRow {
  BillingID: number;
  VouID: number;
  ProductID: number;
  LocationID: number;
  VoucherType: string;
  VoucherTypeID: number;
  FullNo: string;
  VouDate: string;
  /** The taxation of its document. */
  taxation: number;
  SoldByUserID: number;
  Pending: number;
  /** The row itself, as it is stored. */
  data: string;
}

/** What came by a stock inward is billed later only if the business worked so then. Other goods are its own at once. */
export const isOpenToBills = `(+vouchers.VoucherType <> 'Stock Inward'
  OR EXISTS (SELECT 1 FROM movements WHERE movements.BillingID = items.BillingID AND Owned = 0))`;

/**
 * The open lines of orders, notes and the like of a party that a bill can take, oldest first: those of the caller's own places, or
 * all that are about one article. Goods that have left or come already stand before what is only ordered: whoever billed the order
 * in their place would count them twice.
 */
export const linesToBill = (context: Context, types: readonly VoucherType[], party: number, ProductID = 0): OpenRow[] =>
  context.database
    .prepare(
      // Without the sign the orders of all parties would be read, to find those of one.
      `SELECT * FROM (${openLines} AND vouchers.AccountID = :party
           AND +vouchers.VoucherType IN (${types.map((type) => `'${type}'`)})
           AND ${ProductID ? `items.ProductID = ${ProductID}` : atOwnLocations(context, 'vouchers.LocationID')}
           AND ${isOpenToBills})
       WHERE Pending > 0 ORDER BY VoucherType IN ('Sale Order', 'Job Card', 'Purchase Order'), VouDate, VouID, BillingID`,
    )
    .all({ except: 0, company: context.place.CompanyID, party }) as unknown as OpenRow[];

/** The invoices whose goods a voucher takes back: a return by all of its rows, a bill of the counter by those that say so. */
export const invoicesBehind = ({ database }: Context, { VouID, kind }: Pick<StoredVoucher, 'VouID' | 'kind'>): Data[] =>
  database
    .prepare(
      `SELECT DISTINCT invoice.VouID, invoice.FullNo, invoice.VouDate, invoice.data ->> '$.TDTO.DocNo' AS DocNo,
         invoice.data ->> '$.BMDTO.InvoiceDate' AS InvoiceDate FROM items
       JOIN items AS sold ON sold.BillingID = items.RefBillingID JOIN vouchers AS invoice ON invoice.VouID = sold.VouID
       WHERE items.VouID = ? AND (? OR items.data ->> '$.IsReturn')
       ORDER BY invoice.VouDate, invoice.VouID`,
    )
    .all(VouID, Number(isReturn(kind)));

/** The line with what is left of it. */
export function openLine(context: Context, billingID: unknown, except = 0) {
  const line = findLine(context, billingID, except);
  if (!line) throw new Refusal('This line does not exist any more.');
  return line;
}

/** The same, or undefined where its voucher is gone or cancelled. */
export function findLine({ database, store, place }: Context, billingID: unknown, except = 0) {
  const line = database
    .prepare(`${openLines} AND items.BillingID = :line`)
    .get({ except, company: place.CompanyID, line: number(billingID) });
  if (!line) return undefined;
  const row = typedRowIn(line.data);
  const series = kindOfSeries(store, line.VoucherTypeID);
  const unbilled = series.unbilled || (series.name === 'Stock Inward' && hasMoved(database, billingID, series));
  const kind = unbilled ? { ...series, unbilled } : series;
  return {
    row,
    PendingFree: Math.max(0, roundTo((Number(row.Free) || 0) - takenFreeOf({ database }, billingID, except), 4)),
    VouID: Number(line.VouID),
    VouDate: String(line.VouDate),
    Pending: Number(line.Pending),
    kind,
    taxation: line.taxation,
    SoldByUserID: Number(line.SoldByUserID),
    /** Whether its rate holds the tax already. */
    inclusive: line.taxation === taxIncluded,
    untaxed: line.taxation === underLut,
  };
}

/** The rows that go on with a document of somebody else, with the name of that document, if the caller may know whose it is. */
export function foreignRows(context: Context, rows: readonly Data[], party: number): Data[] {
  const { database, store } = context;
  const source = prepared(
    database,
    'SELECT AccountID, VoucherTypeID, FullNo FROM items JOIN vouchers USING (VouID) WHERE BillingID = ?',
  );
  return rows.flatMap(({ BillingID, RefBillingID, ProductName }) => {
    const document = number(RefBillingID) ? source.get(number(RefBillingID)) : undefined;
    if (!document || isSameParty(store, document.AccountID, party)) return [];
    const series = store.get('VoucherType', document.VoucherTypeID)?.VoucherName;
    const other = store.get('Account', document.AccountID);
    const isKnown = other && scopeOf(context).account(other);
    const Source = isKnown ? `${series} ${document.FullNo} of "${other.AccountName}"` : 'a document of another party';
    return [{ BillingID, ProductName, Source }];
  });
}

/** How much of a line other vouchers have taken over. */
export const takenOf = ({ database }: Context, billingID: unknown): number =>
  Number(
    prepared(database, `SELECT round(coalesce(${takenIn(counted('taken'))}, 0), 4) AS taken ${takenFrom}`).get(
      number(billingID),
    )!.taken,
  );

/** How many of its free pieces others have taken over; `except` is the voucher in hand. */
export const takenFreeOf = ({ database }: Pick<Context, 'database'>, billingID: unknown, except = 0): number =>
  Number(
    prepared(
      database,
      `SELECT round(coalesce(${takenIn("taken.data ->> '$.Free'")}, 0), 4) AS free ${takenFrom} AND taker.VouID <> ?`,
    ).get(number(billingID), except)!.free,
  );

/** On which day the first goods of a line went back, at its price; undefined where all are still out. */
export const firstBack = ({ database }: Context, billingID: unknown): string | undefined =>
  prepared(
    database,
    `SELECT VouDate FROM items JOIN vouchers USING (VouID)
     WHERE RefBillingID = ? AND NOT IsCancelled AND (Qty < 0 OR VoucherType IN (${returns})) ORDER BY VouDate LIMIT 1`,
  ).get(number(billingID))?.VouDate as string | undefined;

/**
 * What goods are worth that have left with delivery notes to a customer and wait to be billed, tax included. What the voucher
 * in hand bills or changes of them is left out: `except` is its id, `rows` are its rows.
 */
export function unbilledWorth(context: Context, party: number, rows: readonly Data[] = [], except = 0): number {
  const { database, place } = context;
  const lines = database
    .prepare(
      `SELECT * FROM (${openLines} AND vouchers.AccountID = :party AND vouchers.VoucherType = 'Sale Challan'
         AND vouchers.VouID <> :except AND items.Qty > 0)
       WHERE Pending > 0`,
    )
    .all({ except, company: place.CompanyID, party }) as unknown as OpenRow[];
  return lines.reduce((worth, { BillingID, Pending, data }) => {
    const line = typedRowIn(data);
    const here = rows.filter((row) => row.RefBillingID === BillingID);
    const billed = here.reduce((sum, row) => sum + row.Qty * piecesFor(row, line), 0);
    return roundTo(worth + (number(line.NetAmount) * Math.max(0, Pending - billed)) / number(line.Qty), 2);
  }, 0);
}

/** A voucher that was made from another as a whole, such as the receipt of a passed cheque. */
export const madeFrom = ({ database }: Context, { VouID }: Data): Data | undefined =>
  prepared(
    database,
    `SELECT VouID, VoucherType, FullNo, data ->> '$.TDTO.IsChequeReturn' AS isChequeReturn FROM vouchers
     WHERE data ->> '$.TDTO.ReferenceVouID' = ? AND NOT IsCancelled AND SourceVouID IS NULL LIMIT 1`,
  ).get(VouID);

/** A document on which others stand can't be taken away beneath them. */
export function refuseIfUsed({ database }: Context, id: number): void {
  const user = database
    .prepare(
      `SELECT taker.VoucherType, taker.FullNo FROM items own JOIN items taken ON taken.RefBillingID = own.BillingID
       JOIN vouchers taker ON taker.VouID = taken.VouID WHERE own.VouID = ? AND NOT taker.IsCancelled LIMIT 1`,
    )
    .get(id);
  if (user) throw new Refusal(`This voucher is already used in ${user.VoucherType} ${user.FullNo}.`);
}

/** What is still to come of the lines of a voucher type, by the line's id, in the first unit of its product. */
export const openQuantities = ({ database, place }: Context, type: string): Map<number, number> =>
  new Map(
    database
      .prepare(
        `SELECT BillingID, round(Pending * ${piecesInUnit}, 4) AS Pending
         FROM (${openLines} AND vouchers.VoucherType = :type) AS items WHERE Pending > 0`,
      )
      .all({ except: 0, company: place.CompanyID, type })
      .map(({ BillingID, Pending }) => [Number(BillingID), Number(Pending)]),
  );
