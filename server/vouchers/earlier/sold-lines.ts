import { isDevice, ProductTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { firstDayOf, today, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountsOf, isStranger } from '../../masters/business/program-ledgers.ts';
import { atOwnLocations } from '../../masters/business/rights.ts';
import { defaultLedgers, isJeweller } from '../../masters/business/settings.ts';
import { typedRowIn } from '../record/stored-rows.ts';
import { countOf, taxOnCharges } from '../record/sums-of-rows.ts';
import { partsLeft } from '../stock/where-goods-lie.ts';
import { leftAfter, takenOff } from './foot-discounts.ts';
import { openLinesIn, type OpenRow, piecesFor } from './open-lines.ts';

/*
 * What somebody has bought and not brought back, or what a supplier has sent and not got back. Whatever goes back names its line
 * here, so that it is paid back at what was paid, and once.
 */

/** A line of a bill or note of which something is still out. */
export interface SoldLine extends OpenRow {
  row: BDDTO;
}

/** A product, and the batch of it where that is known. */
export interface SoldGoods {
  ProductID?: number;
  BatchID?: number;
}

/** Who buys without a name stands for the till. */
export const buyerIn = ({ store }: Context, party: unknown): number => number(party) || defaultLedgers(store).Cash;

/** Out of which documents goods come back, as queries name them: counters take back what any bill has sold. */
const sources = (kind: VoucherKind): string =>
  (isReturn(kind) ? (kind.takesFrom ?? []) : ['Sale']).map((type) => `'${type}'`).join();

/** What was sold before the last year comes back no more. */
const since = (): string => firstDayOf(yearOf(today()) - 1);

/** A shop sells thousands of an article without a name. Nobody looks through more of these lines than so many. */
const most = 200;

/** Nor through more than so many of a good customer, who has tens of thousands. Whoever types an article finds all lines of that. */
const mostOfParty = 1000;

/** Of the lines in a query those that moved a batch. */
const movedBatch = (BatchID: number): string =>
  `EXISTS (SELECT 1 FROM movements WHERE movements.BillingID = items.BillingID AND movements.BatchID = ${BatchID})`;

/**
 * Where to look: a customer has few bills, while "Cash" has most of them, and of these few are about one article. Whoever holds an
 * article in his hand finds its bill wherever that was written; otherwise he sees those of his own places.
 */
function linesOf(
  context: Context,
  kind: VoucherKind,
  party: number,
  { ProductID, BatchID }: Required<SoldGoods>,
  except: number,
): OpenRow[] {
  const isTill = isStranger(context.store, party) && ProductID;
  const tables = isTill
    ? 'items INDEXED BY items_by_product CROSS JOIN vouchers USING (VouID)'
    : 'vouchers INDEXED BY vouchers_by_party CROSS JOIN items USING (VouID)';
  const last = isTill
    ? `LIMIT ${most}`
    : ProductID
      ? ''
      : `ORDER BY VouDate DESC, VouID DESC, BillingID LIMIT ${mostOfParty + 1}`;
  return context.database
    .prepare(
      `SELECT * FROM (${openLinesIn(tables)} AND vouchers.AccountID IN (SELECT value FROM json_each(:accounts)) AND VouDate >= :since
           AND ${isTill ? '+' : ''}vouchers.VoucherType IN (${sources(kind)}) AND items.Qty >= 0
           AND ${ProductID ? `items.ProductID = ${ProductID}` : atOwnLocations(context, 'vouchers.LocationID')}
           ${BatchID > 0 ? `AND ${movedBatch(BatchID)}` : ''}
         ${isTill ? 'ORDER BY items.BillingID DESC' : ''})
       WHERE Pending > 0 ${last}`,
    )
    .all({
      except,
      company: context.place.CompanyID,
      accounts: JSON.stringify(accountsOf(context.store, party)),
      since: since(),
    }) as unknown as OpenRow[];
}

/**
 * The lines of what a party bought in this and the last year and has not brought back, newest first; `goods` names some of it.
 * `kind` is that of the voucher that takes it back, and `except` is its id.
 */
export function soldLines(
  context: Context,
  kind: VoucherKind,
  party: unknown,
  { ProductID, BatchID }: SoldGoods = {},
  except = 0,
): SoldLine[] {
  const goods = { ProductID: number(ProductID), BatchID: number(BatchID) };
  return linesOf(context, kind, buyerIn(context, party), goods, except)
    .sort(
      (one, other) =>
        other.VouDate.localeCompare(one.VouDate) || other.VouID - one.VouID || one.BillingID - other.BillingID,
    )
    .filter(({ BillingID }) => !(goods.BatchID > 0) || isLeft(context, BillingID, goods.BatchID, except))
    .map((line) => ({ ...line, row: typedRowIn(line.data) }));
}

/** The last of all that a party can bring back, and whether there is more. */
export function lastSoldLines(
  context: Context,
  kind: VoucherKind,
  party: number,
): { lines: SoldLine[]; hasOlder: boolean } {
  const lines = soldLines(context, kind, party);
  return { lines: lines.slice(0, mostOfParty), hasOlder: lines.length > mostOfParty };
}

/** How much is left of a sold line, of which so much is open, beside the rows that take it back here. */
export const leftBeside = (open: number, sold: BDDTO, rows: readonly BDDTO[]): number =>
  roundTo(
    rows.reduce((rest, row) => rest - Math.abs(countOf(sold, [row])) * piecesFor(row, sold), open),
    4,
  );

const isLeft = ({ database }: Context, BillingID: number, BatchID: number, except: number): boolean =>
  partsLeft(database, BillingID, except).some((part) => part.BatchID === BatchID && part.pieces > 0);

/** Whether a party has bought some goods in this time at all, also if all of them are back. */
export const hasBought = (
  context: Context,
  kind: VoucherKind,
  party: unknown,
  { ProductID, BatchID }: SoldGoods,
): boolean =>
  !!context.database
    .prepare(
      `SELECT 1 FROM items INDEXED BY items_by_product CROSS JOIN vouchers USING (VouID)
       WHERE ProductID = ? AND AccountID IN (SELECT value FROM json_each(?)) AND CompanyID = ? AND Qty >= 0 AND NOT IsCancelled
         AND VoucherType IN (${sources(kind)})
         AND VouDate >= ? ${number(BatchID) > 0 ? `AND ${movedBatch(number(BatchID))}` : ''}
       LIMIT 1`,
    )
    .get(
      number(ProductID),
      JSON.stringify(accountsOf(context.store, buyerIn(context, party))),
      context.place.CompanyID,
      since(),
    );

/** Whether an article was ever sold here, or lay here when the books began and may have been sold before. */
export const wasEverSold = ({ database, place }: Context, ProductID: unknown): boolean =>
  !!database
    .prepare(
      `SELECT 1 FROM items INDEXED BY items_by_product CROSS JOIN vouchers USING (VouID)
       WHERE ProductID = ? AND CompanyID = ? AND Qty >= 0 AND NOT IsCancelled
         AND VoucherType IN ('Sale', 'Sale Challan', 'Opening Stock') LIMIT 1`,
    )
    .get(number(ProductID), place.CompanyID);

/** To whom a single piece went last, such as a telephone or a ring; 0 for goods of which there are several alike. */
export function lastBuyer({ database, store, place }: Context, { ProductID, BatchID }: SoldGoods): number {
  const product = store.get('Product', ProductID) ?? {};
  const isSingle = isDevice(product) || product.ProductType === ProductTypes.AUTOTRACKING_UNIQUE || isJeweller(store);
  if (!isSingle || !(number(BatchID) > 0)) return 0;
  // Of a heap of silver many people buy a little. Somebody has the piece if nobody else has any of its batch, and none of it lies here.
  const having = database
    .prepare(
      `SELECT AccountID FROM movements JOIN vouchers USING (VouID)
       WHERE movements.CompanyID = ?1 AND ProductID = ?2 AND BatchID = ?3
       GROUP BY AccountID HAVING round(sum(QtyOut - QtyIn), 4) > 0
       UNION ALL SELECT 0 FROM lying WHERE CompanyID = ?1 AND ProductID = ?2 AND BatchID = ?3 AND Qty > 0`,
    )
    .all(place.CompanyID, number(ProductID), number(BatchID));
  return having.length === 1 ? number(having[0].AccountID) : 0;
}

/** What the foot of a bill has left of one rupee that its goods cost. */
export const keptAtFoot = (context: Context, VouID: number): number => leftAfter(takenOff(context, VouID));

/**
 * What was paid for one of a line, with and without its tax, in the currency of its bill. All discounts are taken off: its own, those
 * on the whole bill, and what the foot of the bill took off. Its freight was paid for the way, and so was the tax on that.
 */
export function paidForOne(
  context: Context,
  { VouID, row }: Pick<SoldLine, 'VouID' | 'row'>,
): Record<'net' | 'taxable', number> {
  const kept = keptAtFoot(context, VouID) / (number(row.Qty) || 1);
  return { net: (number(row.NetAmount) - taxOnCharges(row)) * kept, taxable: number(row.TaxableAmount) * kept };
}

/** Whether it makes no difference which of some lines comes back: the same was paid for each, with the same tax. */
export function areAlike(context: Context, lines: readonly SoldLine[]): boolean {
  const worth = (line: SoldLine) => {
    const { net, taxable } = paidForOne(context, line);
    const { UnitID, GSTRate, CurrencyID }: Data = line.row;
    return [
      net.toFixed(2),
      taxable.toFixed(2),
      UnitID,
      GSTRate,
      CurrencyID,
      line.taxation,
      !!line.row.IGSTAmount,
    ].join();
  };
  return new Set(lines.map(worth)).size <= 1;
}
