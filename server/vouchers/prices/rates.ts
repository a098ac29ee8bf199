import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { taxFactor } from '../../masters/business/gst.ts';
import { batchAt, batchRate } from '../../masters/goods/batch-prices.ts';
import { nextBatch } from '../../masters/goods/batches.ts';
import { taxInPurchases } from '../../masters/goods/mark-ups.ts';
import { productsAt, untaxedRate } from '../../masters/goods/products.ts';
import { batchInUnit, pricesOfBatch, type TradeUnit, unitOf, unitOfRow } from '../../masters/goods/units.ts';
import { isByWeight } from '../../masters/goods/weighed-pieces.ts';
import { currencyOf, exchanged, fromBooks, rowIn } from '../record/currency.ts';
import { dateOf, refuseLong } from '../record/requests.ts';
import { buysOn, counterHoldsTax, holdsTax, kindIn, usualSeries } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { listedFor, rowFor } from './price-list-of-a-voucher.ts';
import { priceInPiece } from './price-of-a-piece.ts';

/*
 * What a piece costs on a voucher. The first that applies holds: a rate that somebody typed or that came with an order, the
 * price list of the voucher, on sales the rate of the chosen batch, the rate of the unit.
 */

/** How many times its rate is paid with the tax, as an MRP holds it; 1 where rates do so, too. `taxes` are those of the goods. */
export const taxInMRP = ({ BMDDTO }: ScreenState, taxes: Data): number =>
  BMDDTO?.Taxation === taxIncluded ? 1 : taxFactor(taxes);

/** The batch by which a row is priced. Where its goods are of several, these cost the same, and it names them all. */
function batchPricing({ store, place }: Context, { ProductID }: Data, { BatchID, BatchName }: Data): Data | undefined {
  if (number(BatchID) || !BatchName) return batchAt(place, store.get('Batch', BatchID));
  const [first] = String(BatchName).split(', ');
  return batchAt(
    place,
    store.namesakes('Batch', first).find((batch) => batch.ProductID === ProductID),
  );
}

/**
 * The batch that says what a row costs. Goods that have their price in their batches alone cost what the next of them does, where
 * their own has none, or none is chosen yet: an order or a quotation never names any.
 */
function soldFrom(context: Context, state: ScreenState, product: Data, row: Data, unit: TradeUnit): Data | undefined {
  const chosen = batchPricing(context, product, row);
  const isPriced = unit.SalesRate || number(chosen?.SalesRate) || row.BatchID === withoutBatch.BatchID;
  if (isPriced || buysOn(context, state)) return chosen;
  const next = nextBatch(context, product.ProductID);
  return chosen ? { ...chosen, SalesRate: asItWeighs(context.store, next, chosen) } : next;
}

/** What a batch would cost at the price of another one. A ring costs what it weighs, and a gram what a gram does. */
function asItWeighs(store: Store, priced: Data | undefined, batch: Data): number {
  const [rate, weight, own] = [priced?.SalesRate, priced?.GrossWeight, batch.GrossWeight].map(number);
  return weight && own && !isByWeight(store, batch) ? roundTo((rate * own) / weight, 2) : rate;
}

/** The very piece that a row sells, which may cost more than its metal. What is bought costs what its supplier says. */
const pieceIn = (context: Context, state: ScreenState, product: Data, row: Data): Data | undefined =>
  buysOn(context, state) ? undefined : batchPricing(context, product, row);

/** The sales rate and the highest price of a row: those of its batch, or else of its unit. */
export function pricesBeside(
  context: Context,
  state: ScreenState,
  product: Data,
  row: Data,
): Pick<TradeUnit, 'SalesRate' | 'MRP'> {
  const unit = unitOfRow(context, { ...row, ProductID: product.ProductID }, dateOf(state));
  const batch = soldFrom(context, state, product, row, unit);
  const own = pricesOfBatch(unit, batch);
  const usual = (batchRate(context.store, batch) && own.SalesRate) || unit.SalesRate;
  const piece = pieceIn(context, state, product, row);
  const { Rate: SalesRate } = priceInPiece(context.store, piece, usual, unit);
  return { SalesRate, MRP: own.MRP || unit.MRP };
}

/** The rate of a row that nobody typed, and the price list that was asked for it. */
export function rateFor(context: Context, state: ScreenState, product: Data, row: Data = {}): Data {
  const { store } = context;
  const unit = unitOf(context, product, row.UnitID, dateOf(state));
  const buys = buysOn(context, state);
  const batch = buys ? undefined : soldFrom(context, state, product, row, unit);
  const own = pricesOfBatch(unit, batch);
  // What goes back to a supplier without a bill is worth what its batch has cost.
  const paid = isReturn(kindIn(context, state)) ? number(store.get('Batch', row.BatchID)?.PurchaseRate) : 0;
  // What lies there when the books begin is worth its price without the tax.
  const usualCost = kindIn(context, state).internal ? untaxedRate(store, unit) : unit.PurchaseRate;
  const bought = paid ? roundTo(paid * unit.Conversion, 4) : usualCost;
  const taxes = productsAt(context, dateOf(state))(product);
  const tax = taxInMRP(state, taxes);
  const MRP = own.MRP || unit.MRP;
  const sold = (batchRate(store, batch) && own.SalesRate) || unit.SalesRate;
  // Who sells at the price that is printed on his goods enters no other one.
  const isAtMRP = !buys && !sold && MRP > 0;
  const usual = buys ? bought : sold || roundTo(MRP / tax, 2);
  const currency = currencyOf(store, state.TDTO);
  const listed = listedFor(context, state, product);
  const { Conversion } = unit;
  const inPiece = (rate: number) =>
    priceInPiece(store, pieceIn(context, state, product, row), rate, { Conversion, worth: currency.ForexRate });
  const from = { PricelistID: number(listed?.list.PricelistID), ...currency, TaxInMRP: isAtMRP ? tax : 0 };
  if (!listed) return { ...inPiece(fromBooks(store, usual, currency)), ...from };

  const { list, row: terms } = listed;
  const { Method, ApplicableOn } = terms;
  // What goods have cost is told without the tax that their customer pays, unless purchase rates hold it.
  const withTax = (cost: number, held = 1) => (buys ? cost : (cost * taxFactor(taxes)) / held);
  // What a piece by the gram has cost holds its making, which is charged for once more.
  const paidFor = batch && !isByWeight(store, batch) ? batchInUnit(unit, batch) : {};
  const bases: Record<string, number> = {
    'SALES RATE': buys ? unit.SalesRate : usual,
    MRP,
    'COST RATE': withTax(number(paidFor.CostRate) || unit.CostRate),
    'PURCHASE RATE': withTax(number(paidFor.PurchaseRate) || unit.PurchaseRate, taxInPurchases(store, taxes)),
  };
  // An MRP holds the tax, and so may the price at which goods are sold here, from which a supplier can reckon his own.
  const isTaxedSale = ApplicableOn === 'SALES RATE' && buys && counterHoldsTax(context);
  const isTaxed = ApplicableOn === 'MRP' || isTaxedSale || (!buys && ApplicableOn !== 'SALES RATE');
  const base = Method === 'RATE' ? 0 : bases[ApplicableOn] / (isTaxed ? tax : 1);
  const share = Method === 'DISCOUNT %' ? 1 - terms.Rate / 100 : 1 + terms.Rate / 100;
  // Prices of a list are in its currency, the others in that of the company. A bill in the same one says what it is worth.
  const usually = currencyOf(store, { ...list, ForexRate: store.get('Currency', list.CurrencyID)?.DefaultRate });
  const ofList = usually.CurrencyID === currency.CurrencyID ? currency : usually;
  // Goods that lack the rate from which the list reckons cost what they usually do.
  const reckoned = fromBooks(store, base ? base * share : usual, ofList);
  // A box that is cheaper than its pieces is so on a list, too.
  const price = Method === 'RATE' ? terms.Rate * unit.ChargedFor[buys ? 'PurchaseRate' : 'SalesRate'] : reckoned;
  const Rate = exchanged(roundTo(price, isOn(list.IsRounded) ? 0 : 2), ofList, currency);
  // The list says what a gram costs. An MRP is the price of all.
  return {
    ...(base && ApplicableOn === 'MRP' ? { Rate, MetalRate: 0 } : inPiece(Rate)),
    ...from,
    TaxInMRP: base && isTaxed ? tax : 0,
  };
}

/** Whether a new row costs what the business says, and not what somebody typed or what was agreed in an earlier document. */
export const hasUsualRate = ({ RefBillingID, OldBillingID, IsRateTyped }: BDDTO): boolean =>
  !number(RefBillingID) && !number(OldBillingID) && !isOn(IsRateTyped);

/**
 * A stored row as its voucher is taxed now. The MRP is the same whether rates hold the tax or not, and so is what a list once made of it,
 * whatever either says today.
 */
export function underTaxation(state: ScreenState, row: BDDTO): BDDTO {
  const [before, last] = [number(row.TaxInMRP), number(row.Rate)];
  const now = before && taxInMRP(state, row);
  if (now === before || !last) return row;
  const Rate = roundTo((last * before) / now, 2);
  // What was rounded is kept here, so that whoever changes his mind comes back to the rate that he had.
  return { ...row, Rate, TaxInMRP: (last * before) / Rate };
}

/**
 * Rows whose rate came from another price list, currency or taxation than the voucher now has. What somebody typed, or what came with an
 * order, is worth the same in another currency.
 */
export function repriced(context: Context, state: ScreenState, rows: readonly BDDTO[]): Data[] {
  refuseLong(context, rows);
  const currency = currencyOf(context.store, state.TDTO);
  // While nobody knows what the currency is worth, prices stay as they are. No save passes without it.
  if (!(currency.ForexRate > 0)) return [...rows];
  return rows.map((row) => {
    const { ForexRate } = currencyOf(context.store, row);
    const told = rowIn(context.store, row, currency);
    // Vouchers from before there were lists know none.
    if (row.RefBillingID || row.PricelistID === undefined || isOn(row.IsRateTyped)) return told;
    const product = context.store.get('Product', row.ProductID);
    if (!product) return told;
    // What is stored has the list of its voucher until somebody chooses another one, and costs the same in another currency, whatever
    // the goods cost today.
    const isSaved = number(row.OldBillingID) > 0;
    const list = isSaved ? state.BMDDTO?.PricelistID : listedFor(context, state, product)?.list.PricelistID;
    const isSameList = row.PricelistID === number(list);
    if (isSaved && isSameList) return underTaxation(state, told);
    const isTaxedAsBefore = !row.TaxInMRP || row.TaxInMRP === taxInMRP(state, row);
    const isSame = isSameList && isTaxedAsBefore && ForexRate === currency.ForexRate;
    return isSame ? told : { ...told, ...rateFor(context, state, product, row) };
  });
}

/**
 * What a product costs by a price list, in the currency of the list, alone and with its tax, and how that is reckoned; nothing where the
 * list says none.
 */
export function priceIn(context: Context, list: Data, product: Data): Data | undefined {
  const { store } = context;
  const { PricelistID, AccountID, CurrencyID, PricelistVoucherType } = list;
  const row = rowFor(context, PricelistID, product);
  if (!row) return undefined;
  const VT = usualSeries(context, voucherKinds[PricelistVoucherType === 'Purchase' ? 'Purchase' : 'Sale']);
  const TDTO = { CurrencyID, ForexRate: store.get('Currency', CurrencyID)?.DefaultRate };
  const BMDDTO = { PricelistID, Taxation: Number(holdsTax(context, { VT })) };
  const state = { VT, TDTO, AMDto: { AccountID }, BMDDTO };
  const { Rate } = rateFor(context, state, product);
  const NetRate = roundTo(Rate * taxInMRP(state, productsAt(context)(product)), 2);
  return { ApplicableOn: row.ApplicableOn, Method: row.Method, Rate, NetRate };
}
