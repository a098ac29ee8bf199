import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { isRemaking, isReturn, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { isInBatches, withoutBatch } from '../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { taxIncluded, underLut } from '../masters/gst-party.ts';
import { detailsAt, insideRate, productsAt, seesCosts } from '../masters/products.ts';
import { unitNames, unitOf } from '../masters/units.ts';
import { setup, voucherSettings } from '../settings.ts';
import { number } from '../values.ts';
import { billingID } from './access.ts';
import { batchesNamed } from './batch-splits.ts';
import { currencyOf, rowIn } from './currency.ts';
import { hasMoved, openParts } from './parts.ts';
import { piecesOf, taxFactor, taxRateOf } from './pricing.ts';
import { pricesBeside, rateFor } from './rates.ts';
import { keptOf, refunded } from './refunds.ts';
import { countIn, stockHere } from './remaking.ts';
import { kindIn } from './series.ts';
import { sourceOf } from './sources.ts';
import { dateOf } from './state.ts';
import { weightsOf } from './weights.ts';

/** What a product brings into a row of this voucher, with the rate at which it is bought or sold there. */
export function productRow(context: Context, state: Data, productID: unknown, row: BDDTO = {}): Data {
  const master = context.store.get('Product', productID);
  if (!master) throw new Refusal('This product does not exist.');
  const product = productsAt(context, dateOf(state))(master);
  const { ProductID, ProductName, AliasName, UnitID, Unit = 1, HSNCode, GSTRate, Tax3Rate } = product;
  const { CostRate } = product;
  const kind = kindIn(context, state);
  // What is bought costs what will be paid for it.
  const buys = kind.trade === 'buys' && context.caller.kind === 'User';
  return {
    ProductID,
    ProductName,
    ProductCode: AliasName,
    UnitID,
    Unit,
    Conversion: 1,
    Units: unitNames(context, { ProductID, UnitID }),
    HSNCode,
    GSTRate,
    Tax3Rate,
    CessRate: Tax3Rate,
    ...pricesBeside(context, state, master, { BatchID: row.BatchID }),
    CostRate: buys || !seesCosts(context) ? 0 : CostRate,
    ...beginning(context, state, master),
    ...rateFor(context, state, master, { BatchID: row.BatchID }),
    ...(isRemaking(kind) && insideRow(context, state, product, context.store.get('Batch', row.BatchID))),
    ...(tellsStock(context) && { Stock: stockHere(context, ProductID, countIn(context, state)) }),
    IsRateTyped: false,
    EnableBatchPopup: !!kind.stock && isInBatches(product),
    ...sourceOf(context, state, ProductID),
  };
}

/** Whether rows say how much there is of their goods. Customers learn it from the search alone. */
const tellsStock = ({ store, caller }: Context): boolean =>
  caller.kind === 'User' && isOn(setup(store).Company.ShowStockBalanceInProductSearchList);

/** With which discounts a row of a sale begins, and with which mark-up one of a purchase. The product says so for each place. */
function beginning(context: Context, state: Data, product: Data): Data {
  const kind = kindIn(context, state);
  const { DiscountRate, SchemeRate, DefaultMarkup } = detailsAt(product, context.place.LocationID);
  const isSold = kind.trade === 'sells' && !isReturn(kind);
  const hasScheme = isOn(voucherSettings(context.store, state.VT?.VoucherTypeID).ApplyProductWiseDiscount2);
  return {
    DiscountBy: '',
    DiscountRate: isSold ? number(DiscountRate) : 0,
    SchemeBy: '',
    SchemeRate: isSold && hasScheme ? number(SchemeRate) : 0,
    ...(kind.trade === 'buys' && !kind.internal && number(DefaultMarkup) && { MarkUp: number(DefaultMarkup) }),
  };
}

/** Goods that stay in the business come at their cost, which a batch may know better, with what lies of them at this location. */
const insideRow = (context: Context, state: Data, product: Data, batch?: Data): Data => ({
  Rate: seesCosts(context) ? number(batch?.CostRate) || insideRate(product) : 0,
  CostRate: seesCosts(context) ? number(batch?.CostRate) || product.CostRate : 0,
  Stock: stockHere(context, product.ProductID, countIn(context, state)),
});

/** What another unit that somebody chose for a row brings into it: how much it holds, and its own rates. */
export function inUnit(context: Context, state: Data, row: BDDTO): Data {
  if (number(row.RefBillingID)) throw new Refusal('This row keeps the unit of the document from which it came.');
  const product = context.store.get('Product', row.ProductID);
  if (!product) throw new Refusal('This product does not exist.');
  const { Conversion, CostRate } = unitOf(context, product, row.UnitID, dateOf(state));
  const { SalesRate, MRP } = pricesBeside(context, state, product, row);
  const buys = kindIn(context, state).trade === 'buys' && context.caller.kind === 'User';
  const cost = seesCosts(context) && !buys ? CostRate : 0;
  // What was typed for its batches is what the row is bought for, whatever its unit is.
  if (buys && row.BatchName && isOn(row.IsRateTyped)) return { Conversion, SalesRate, MRP, CostRate: cost };
  const rate = isRemaking(kindIn(context, state))
    ? { Rate: seesCosts(context) ? CostRate : 0 }
    : rateFor(context, state, product, row);
  const priced = { Conversion, SalesRate, MRP, CostRate: cost, ...rate, IsRateTyped: false };
  // Goods that come back at the counter are worth no more by the box.
  return isOn(row.IsReturn)
    ? { ...priced, ...refunded(context, state, { ...row, ...priced }), IsRateTyped: true }
    : priced;
}

/**
 * A row of goods that came back before somebody said whose they are. As much is given back for them, whatever discounts this
 * party has on the whole bill, and no more than it paid itself.
 */
export function backFrom(context: Context, before: Data, state: Data, row: BDDTO): BDDTO {
  const product = context.store.get('Product', row.ProductID);
  if (!isOn(row.IsReturn) || number(row.RefBillingID) || !product) return row;
  const today = { ...row, ...rateFor(context, state, product, row) };
  const paid = { ...today, ...refunded(context, state, today) };
  const same = roundTo((number(row.Rate) * keptOf(before.BMDTO)) / keptOf(state.BMDTO), 4);
  return { ...row, Rate: Math.min(same, number(paid.Rate)) };
}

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
}

/**
 * A line at the price that it has in this voucher: in its currency, with rates that hold the tax where the others do. It is
 * taxed as on this day; what goes back, as on the day on which it came.
 */
export function priceTaken(context: Context, state: Data, { row, kind, inclusive }: OpenLine): Data {
  const line = rowIn(context.store, row, currencyOf(context.store, state.TDTO));
  const isInclusive = state.BMDDTO?.Taxation === taxIncluded;
  if (goesBack(context, state, kind)) return { ...line, ...asPaid(line, inclusive, isInclusive, state.BMDTO) };
  const { GSTRate, Tax3Rate } = productRow(context, state, line.ProductID);
  const tax = taxFactor({ GSTRate, Tax3Rate });
  const factor = inclusive === isInclusive ? 1 : isInclusive ? tax : 1 / tax;
  return { ...line, ...times(line, factor), GSTRate, Tax3Rate, CessRate: Tax3Rate };
}

const goesBack = (context: Context, state: Data, source: VoucherKind): boolean =>
  isReturn(kindIn(context, state)) && !isReturn(source);

/** The rate and the amounts that somebody typed into a row, so many times higher. */
const times = (line: BDDTO, factor: number): Data =>
  Object.fromEntries(
    (['Rate', 'DiscountPerQty', 'DiscountAmount', 'SchemeAmount'] as const)
      .filter((field) => factor !== 1 && number(line[field]))
      .map((field) => [field, roundTo(number(line[field]) * factor, 4)]),
  );

/** A row of a new voucher that takes over so much of an earlier one's. */
export function takeOver(context: Context, state: Data, source: OpenLine, quantity: number): Data {
  const { kind, untaxed, Pending, PendingFree } = source;
  const line = priceTaken(context, state, source);
  const { EnableBatchPopup, Source } = productRow(context, state, line.ProductID);
  // Goods that have left already are on no shelf to choose from.
  const moved = hasMoved(context.database, line.BillingID, kindIn(context, state));
  if (goesBack(context, state, kind) && untaxed && state.BMDDTO?.Taxation !== underLut)
    throw new Refusal(`"${line.ProductName}" was sold without tax. Choose "Under LUT" as taxation first.`);
  const share = line.Qty ? quantity / line.Qty : 1;
  const part = (whole: unknown, decimals = 4) => roundTo(number(whole) * share, decimals);
  // Free pieces are given once: each part brings whole ones, and the last part what is left of them.
  const free = quantity === Pending ? PendingFree : Math.min(PendingFree, Math.floor(part(line.Free)));
  const hasItsBatches = moved || goesBack(context, state, kind);
  return {
    ...line,
    GrossWeight: part(line.GrossWeight),
    NetWeight: part(line.NetWeight),
    ...(hasItsBatches && batchesTaken(context, { ...line, Qty: quantity, Free: free })),
    ...discountTaken(line, part),
    Qty: quantity,
    Free: free,
    ApprovedQty: quantity,
    BillingID: billingID(context),
    OldBillingID: 0,
    RefBillingID: line.BillingID,
    Units: unitNames(context, { ...line, RefBillingID: line.BillingID }),
    ExpenseAmount: 0,
    CostValue: 0,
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

/** The batches of so many pieces of an earlier row, and what these weigh: those of all may be more. */
export function batchesTaken({ database, store }: Context, row: BDDTO): Data {
  const parts = openParts(database, row.BillingID, piecesOf(row));
  if (!parts.some(({ BatchID }) => BatchID)) return {};
  const weights = weightsOf(
    store,
    parts.map(({ BatchID, pieces }) => ({ BatchID, Qty: pieces })),
  );
  const batches = parts.map(({ BatchID }) => store.get('Batch', BatchID) ?? withoutBatch);
  return { ...batchesNamed(batches), ...(weights.GrossWeight && weights) };
}

/** The part of a row's discounts. One that was typed as an amount for all pieces goes on as so much for each. */
function discountTaken(line: BDDTO, part: (whole: unknown, decimals: number) => number): Data {
  const isForAll = line.DiscountBy === 'DiscountAmount';
  return {
    DiscountAmount: part(line.DiscountAmount, 2),
    SchemeAmount: part(line.SchemeAmount, 2),
    ...(isForAll && {
      DiscountBy: 'DiscountPerQty',
      DiscountPerQty: roundTo(number(line.DiscountAmount) / (line.Qty || 1), 4),
    }),
  };
}

/**
 * What a piece was really paid with: discounts of the whole bill are none of the new one, and its rates may hold tax. The rate is
 * so exact that thousands of pieces come to what was paid for them. Where the new one has discounts on the whole already, which
 * take something off each of its rows, it is higher by that.
 */
function asPaid(line: BDDTO, wasInclusive: boolean, isInclusive: boolean, bill?: Data): Data {
  const kept = keptOf(bill);
  const fields = ['DiscountAmount', 'SchemeAmount', 'CDAmount', 'SPDAmount'] as const;
  const off = fields.map((field) => number(line[field]));
  const isSame = wasInclusive === isInclusive && !off[2] && !off[3] && kept === 1;
  if (isSame) return {};
  // The tax on a share of the charges belongs to these, which stay paid.
  const onCharges = (number(line.ExpenseAmount) * taxRateOf(line)) / 100;
  const paid = isInclusive ? number(line.NetAmount) - onCharges : number(line.TaxableAmount);
  const none = { DiscountBy: '', DiscountRate: 0, DiscountPerQty: 0, SchemeBy: '', SchemeRate: 0 };
  return { ...none, DiscountAmount: 0, SchemeAmount: 0, Rate: roundTo(paid / (line.Qty || 1) / kept, 8) };
}
