import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { follows, isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { taxFactor } from '../../masters/business/gst.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { keptInStock, seesCosts } from '../../masters/goods/products.ts';
import { unitNames } from '../../masters/goods/units.ts';
import { batchesNamed } from '../batches/batches-of-rows.ts';
import { freeBackWith, freeWith } from '../earlier/free-beside.ts';
import { findLine, piecesFor } from '../earlier/open-lines.ts';
import { listedFor } from '../prices/price-list-of-a-voucher.ts';
import { rateFor } from '../prices/rates.ts';
import { chargesNoTax } from '../prices/tax-of-a-voucher.ts';
import { asPaid } from '../prices/worth-of-returns.ts';
import { currencyOf, rowIn } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import { countOf, movedBy, piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState, StoredVoucher } from '../record/voucher.ts';
import { sideInCopy } from '../stock/goods-in-and-out.ts';
import { weightsOf } from '../stock/weights-of-rows.ts';
import { hasMoved, openParts, type Part, type Wanted } from '../stock/where-goods-lie.ts';
import { backOnce } from './goods-back.ts';
import { productRow } from './product-rows.ts';

/** A line of an earlier voucher that is still open, as `openLine` answers it. */
interface OpenLine {
  row: BDDTO;
  kind: VoucherKind;
  inclusive: boolean;
  /** It was sold abroad or to an SEZ without tax. */
  untaxed: boolean;
  /** How much of it is open, and how many pieces that come free with it. */
  Pending: number;
  PendingFree: number;
  SoldByUserID?: number;
}

/**
 * A line at the price that it has in this voucher: in its currency, with rates that hold the tax where the others do. It is
 * taxed as on this day; what goes back, as on the day on which it came.
 */
export function priceTaken(context: Context, state: ScreenState, { row, kind, inclusive }: OpenLine): Data {
  const line = rowIn(context.store, row, currencyOf(context.store, state.TDTO));
  const isInclusive = state.BMDDTO?.Taxation === taxIncluded;
  if (goesBack(context, state, kind)) return { ...line, ...asPaid(line, inclusive, isInclusive, state.BMDTO) };
  const { GSTRate, Tax3Rate } = productRow(context, state, line.ProductID);
  const tax = chargesNoTax(context, state) ? 1 : taxFactor({ GSTRate, Tax3Rate });
  // An appointment costs what the counter asks, also one that was booked when rates were told otherwise.
  const isBooked = !!line.DeliveryDateTime && !!kindIn(context, state).pos;
  const factor = inclusive === isInclusive || isBooked ? 1 : isInclusive ? tax : 1 / tax;
  return { ...line, ...times(line, factor), GSTRate, Tax3Rate, CessRate: Tax3Rate };
}

const goesBack = (context: Context, state: ScreenState, source: VoucherKind): boolean =>
  isReturn(kindIn(context, state)) && !isReturn(source);

/** The rate and the amounts that somebody typed into a row, so many times higher. */
const times = (line: BDDTO, factor: number): Data =>
  Object.fromEntries(
    (['Rate', 'MetalRate', 'DiscountPerQty', 'DiscountAmount', 'SchemeAmount'] as const)
      .filter((field) => factor !== 1 && number(line[field]))
      .map((field) => [field, roundTo(number(line[field]) * factor, 4)]),
  );

/** How many whole ones lie here of what a purchase has brought, in the unit of its row. */
function lyingOf({ database, store, place }: Context, { BillingID, ProductID, Conversion }: BDDTO): number {
  if (keptInStock(store)(store.get('Product', ProductID) ?? {}).NoInventory) return Infinity;
  const { pieces } = prepared(
    database,
    `SELECT total(Qty) AS pieces FROM lying WHERE CompanyID = ? AND LocationID = ? AND ProductID = ?
       AND BatchID IN (SELECT BatchID FROM movements WHERE BillingID = ?)`,
  ).get(place.CompanyID, place.LocationID, number(ProductID), number(BillingID)) as { pieces: number };
  return Math.floor(pieces / (number(Conversion) || 1));
}

/** A row of a new voucher that takes over so much of an earlier one's; `batches` are those that somebody has chosen. */
export function takeOver(
  context: Context,
  state: ScreenState,
  source: OpenLine,
  quantity: number,
  batches: readonly Wanted[] = [],
): Data {
  const { kind, untaxed, SoldByUserID } = source;
  const line = priceTaken(context, state, source);
  const { EnableBatchPopup, Source } = productRow(context, state, line.ProductID);
  // Goods that have left already are on no shelf to choose from.
  const moved = hasMoved(context.database, line.BillingID, kindIn(context, state));
  if (goesBack(context, state, kind) && untaxed && state.BMDDTO?.Taxation !== underLut)
    throw new Refusal(`"${line.ProductName}" was sold without tax. Choose "Under LUT" as taxation first.`);
  const share = quantity / (countOf(line) || 1);
  const part = (whole: unknown, decimals = 4) => roundTo(number(whole) * share, decimals);
  const due = goesBack(context, state, kind) ? freeBackWith(source, quantity) : freeWith(source, quantity);
  // What came free with the others may have been sold meanwhile.
  const goesToSupplier = due > 0 && goesBack(context, state, kind) && kind.trade === 'buys';
  const left = goesToSupplier ? lyingOf(context, line) - quantity : due;
  // Where the books know of fewer than go back, they say nothing of the free ones.
  const Free = left < 0 ? due : Math.min(due, left);
  const pieces = number(line.Qty) ? { Qty: quantity, Free } : { Qty: 0, Free: quantity };
  const hasItsBatches = moved || goesBack(context, state, kind);
  const parts = () =>
    openParts(context.database, line.BillingID, piecesOf({ ...line, ...pieces }), batches, number(state.TDTO?.VouID));
  return {
    ...line,
    GrossWeight: part(line.GrossWeight),
    NetWeight: part(line.NetWeight),
    ...(hasItsBatches && batchesTaken(context, line, parts())),
    ...discountTaken(line, part),
    // Whoever takes goods back has not sold them.
    ...(SoldByUserID && goesBack(context, state, kind) && { SalesPersonUserID: SoldByUserID }),
    ...pieces,
    ApprovedQty: pieces.Qty,
    BillingID: billingID(context),
    OldBillingID: 0,
    RefBillingID: line.BillingID,
    Units: unitNames(context, { ...line, RefBillingID: line.BillingID }, goesBack(context, state, kind)),
    ExpenseAmount: 0,
    CostValue: 0,
    // What was said of the sales rate then was true of that cost.
    CostBy: '',
    MarkUpBy: '',
    NewRates: undefined,
    ...(!seesCosts(context) && { CostRate: 0, MarkUp: 0 }),
    EnableBatchPopup: !moved && EnableBatchPopup,
    EnableWarehousePopup: false,
    // What goes back comes from where it was put.
    Source: hasItsBatches ? undefined : Source,
    IsUsed: false,
    IsSaved: false,
    ...(kind.type.endsWith('Order') && { POBillingID: line.BillingID }),
  };
}

/** The batches of some parts of an earlier row, and what these weigh: those of all may be more. */
export function batchesTaken({ store }: Context, row: BDDTO, parts: readonly Part[]): Data {
  if (!row.BatchName && !parts.some(({ BatchID }) => BatchID)) return {};
  const weights = weightsOf(
    store,
    parts.map(({ BatchID, pieces }) => ({ BatchID, Qty: pieces })),
  );
  const batches = parts.map(({ BatchID }) => store.get('Batch', BatchID) ?? withoutBatch);
  return { ...batchesNamed(batches), ...(weights.GrossWeight && weights) };
}

/**
 * The part of a row's discounts. Those that were typed as an amount for all pieces go on as so much for each, or in per cent: somebody
 * may take fewer pieces.
 */
function discountTaken(line: BDDTO, part: (whole: unknown, decimals: number) => number): Data {
  const isForAll = line.DiscountBy === 'DiscountAmount';
  return {
    DiscountAmount: part(line.DiscountAmount, 2),
    SchemeAmount: part(line.SchemeAmount, 2),
    ...(line.SchemeBy === 'SchemeAmount' && { SchemeBy: 'SchemeRate' }),
    ...(isForAll && {
      DiscountBy: 'DiscountPerQty',
      DiscountPerQty: roundTo(number(line.DiscountAmount) / (line.Qty || 1), 4),
    }),
  };
}

/**
 * The same goods once more, also those that came back over the counter. Whether the old voucher is used up does not matter. Who
 * may not change rates copies at those of today.
 */
export function copied(context: Context, state: ScreenState, voucher: StoredVoucher, row: BDDTO): Data | undefined {
  if (!movedBy([row])) return undefined;
  if (isOn(row.IsReturn) && number(row.RefBillingID))
    return backOnce(context, state, [], { ...row, BillingID: billingID(context) });
  // What goes back again is what the bill has left.
  const isBound = voucher.IsCancelled || isReturn(kindIn(context, state));
  if (isBound && number(row.RefBillingID)) return takenAgain(context, state, voucher, row);
  const same = taken(context, state, voucher, row);
  // Nobody sees free pieces where the series has no column for them.
  const Free = isOn(state.VSets?.FreeQtyRequired) ? same.Free : 0;
  const product = context.store.get('Product', row.ProductID)!;
  // It keeps its price until another list holds.
  const PricelistID = number(listedFor(context, state, product)?.list.PricelistID);
  const kind = kindIn(context, state);
  const side = sideInCopy(kind, voucher.kind, row);
  const copy = { ...same, ...side, Free, RefBillingID: 0, POBillingID: 0, DeliveryDateTime: null, PricelistID };
  if (mayChangeRates(context) || kind.internal) return copy;
  return { ...copy, ...rateFor(context, state, product, row), IsRateTyped: false };
}

/** So much of a row as a new one of its own. */
function taken(
  context: Context,
  state: ScreenState,
  { kind, records }: StoredVoucher,
  row: BDDTO,
  quantity = countOf(row),
): Data {
  const { Taxation } = records.BMDDTO;
  const [Pending, PendingFree] = [countOf(row), number(row.Free)];
  const line = { row, kind, inclusive: Taxation === taxIncluded, untaxed: Taxation === underLut, Pending, PendingFree };
  return takeOver(context, state, line, quantity);
}

/**
 * What a cancelled voucher had taken of an earlier one is open there, and its copy takes that again. Goods that had moved with a
 * note would else leave, or come, a second time. Of what others have taken in the meantime nothing is left for it.
 */
function takenAgain(context: Context, state: ScreenState, voucher: StoredVoucher, row: BDDTO): Data | undefined {
  const kind = kindIn(context, state);
  const source = findLine(context, row.RefBillingID);
  const isMoved = hasMoved(context.database, row.RefBillingID, kind);
  // Of an order more may be sold than is open, and one that is gone or done binds nobody.
  const isBound = isMoved || isReturn(kind);
  // A copy of another kind is a document of its own: a delivery note does not go on with a delivery note.
  if (!source || !follows(kind, source.kind) || (!isBound && source.Pending <= 0))
    return copied(context, state, voucher, { ...row, RefBillingID: 0, POBillingID: 0 });
  if (source.Pending <= 0) return undefined;
  // Of a box some pieces may be back.
  const inOther = piecesFor(source.row, row);
  const open = inOther === 1 ? source.Pending : roundTo(source.Pending * inOther, 2);
  const before = countOf(source.row, [row]);
  const quantity = isBound ? Math.min(before, open) : before;
  if (!mayChangeRates(context) && inOther === 1) return takeOver(context, state, source, quantity);
  const { RefBillingID, POBillingID } = row;
  const popups = isMoved && { EnableBatchPopup: false, EnableWarehousePopup: false };
  return { ...taken(context, state, voucher, row, quantity), RefBillingID, POBillingID, ...popups };
}
