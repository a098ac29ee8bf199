import { isInBatches } from '../../../src/app/core/constants/vocabulary.ts';
import { isRemaking, isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { setup, voucherSettings } from '../../masters/business/settings.ts';
import { detailsAt, productsAt, seesCosts } from '../../masters/goods/products.ts';
import { type TradeUnit, unitNames, unitOf } from '../../masters/goods/units.ts';
import { openLine } from '../earlier/open-lines.ts';
import { pricesBeside, rateFor } from '../prices/rates.ts';
import { dateOf } from '../record/requests.ts';
import { buysOn, kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { countIn, stockHere } from '../stock/counted-goods.ts';
import { costsInside } from '../stock/goods-in-and-out.ts';
import { warehouseFor } from '../stock/warehouses-of-rows.ts';
import { weightsInUnit } from '../stock/weights-of-rows.ts';

/** What a product brings into a row of this voucher, with the rate at which it is bought or sold there. */
export function productRow(context: Context, state: ScreenState, productID: unknown, row: BDDTO = {}): Data {
  const master = context.store.get('Product', productID);
  if (!master) throw new Refusal('This product does not exist.');
  const product = productsAt(context, dateOf(state))(master);
  const { ProductID, ProductName, AliasName, UnitID, Unit = 1, HSNCode, GSTRate, Tax3Rate } = product;
  const { CostRate } = product;
  const kind = kindIn(context, state);
  // What is bought costs what will be paid for it.
  const buys = buysOn(context, state);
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
    ...(isRemaking(kind) && costsShown(context, unitOf(context, master, UnitID, dateOf(state)), row.BatchID)),
    ...((isRemaking(kind) || tellsStock(context)) && { Stock: stockHere(context, ProductID, countIn(context, state)) }),
    IsRateTyped: false,
    EnableBatchPopup: !!kind.stock && isInBatches(product),
    ...warehouseFor(context, state, ProductID),
  };
}

/** Whether rows say how much there is of their goods. Customers learn it from the search alone. */
const tellsStock = ({ store, caller }: Context): boolean =>
  caller.kind === 'User' && isOn(setup(store).Company.ShowStockBalanceInProductSearchList);

/** With which discounts a row of a sale begins, and with which mark-up one of a purchase. The product says so for each place. */
function beginning(context: Context, state: ScreenState, product: Data): Data {
  const kind = kindIn(context, state);
  const { DiscountRate, SchemeRate, DefaultMarkup } = detailsAt(product, context.place.LocationID);
  const isSold = kind.trade === 'sells' && !isReturn(kind);
  const settings = voucherSettings(context.store, number(state.VT?.VoucherTypeID));
  // Nobody is given what no column of his bill shows.
  const [hasDiscount, hasScheme] = [settings.ApplyProductWiseDiscount, settings.ApplyProductWiseDiscount2].map(isOn);
  return {
    DiscountBy: '',
    DiscountRate: isSold && hasDiscount ? number(DiscountRate) : 0,
    SchemeBy: '',
    SchemeRate: isSold && hasScheme ? number(SchemeRate) : 0,
    ...(kind.trade === 'buys' && !kind.internal && number(DefaultMarkup) && { MarkUp: number(DefaultMarkup) }),
  };
}

/** Goods that stay in the business come at their cost, for those who may know it. */
const costsShown = (context: Context, unit: TradeUnit, BatchID: unknown): Data =>
  seesCosts(context) ? costsInside(context.store, unit, context.store.get('Batch', BatchID)) : { Rate: 0, CostRate: 0 };

/** What another unit that somebody chose for a row brings into it: how much it holds and weighs, and its own rates. */
export function inUnit(context: Context, state: ScreenState, row: BDDTO): Data {
  const rates = ratesInUnit(context, state, row);
  return { ...rates, ...weightsInUnit(row, rates.Conversion) };
}

function ratesInUnit(context: Context, state: ScreenState, row: BDDTO): Data {
  const product = context.store.get('Product', row.ProductID);
  if (!product) throw new Refusal('This product does not exist.');
  const unit = unitOf(context, product, row.UnitID, dateOf(state));
  const { Conversion, CostRate } = unit;
  if (number(row.RefBillingID)) return backInUnit(context, state, row, Conversion);
  const { SalesRate, MRP } = pricesBeside(context, state, product, row);
  const buys = buysOn(context, state);
  const cost = seesCosts(context) && !buys ? CostRate : 0;
  // What was typed for its batches is what the row is bought for, whatever its unit is.
  if (buys && row.BatchName && isOn(row.IsRateTyped)) return { Conversion, SalesRate, MRP, CostRate: cost };
  const rate = isRemaking(kindIn(context, state))
    ? costsShown(context, unit, row.CountedBatchID)
    : rateFor(context, state, product, row);
  return { Conversion, SalesRate, MRP, CostRate: cost, ...rate, IsRateTyped: false };
}

/** Goods that go back in another unit than that in which they came, such as some pieces of a box, are worth their part of it. */
function backInUnit(context: Context, state: ScreenState, row: BDDTO, holds: number): Data {
  const source = openLine(context, row.RefBillingID).row;
  if (!isReturn(kindIn(context, state)) && !isOn(row.IsReturn)) {
    // Somebody may type the same unit once more, or come back to it.
    if (source.UnitID === row.UnitID) return { Conversion: number(source.Conversion) || 1 };
    throw new Refusal('This row keeps the unit of the document from which it came.');
  }
  const Conversion = source.UnitID === row.UnitID ? number(source.Conversion) || 1 : holds;
  const part = Conversion / (number(row.Conversion) || 1);
  const fields = ['Rate', 'DiscountPerQty', 'DiscountAmount', 'SchemeAmount', 'SalesRate', 'MRP', 'CostRate'] as const;
  const worth = fields
    .filter((field) => number(row[field]))
    .map((field) => [field, roundTo(number(row[field]) * part, 8)]);
  return { Conversion, ...Object.fromEntries(worth) };
}
