import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { lacksRate } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { voucherSettings } from '../../masters/business/settings.ts';
import { whoChangesRates } from '../../masters/business/users.ts';
import { sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';
import { openLine, piecesFor } from '../earlier/open-lines.ts';
import { priceTaken } from '../form/rows-taken-over.ts';
import { configured } from '../form/screen-state.ts';
import { givenLists } from '../prices/price-list-of-a-voucher.ts';
import { priceInPiece } from '../prices/price-of-a-piece.ts';
import { hasUsualRate, rateFor, underTaxation } from '../prices/rates.ts';
import { rateBack } from '../prices/worth-of-returns.ts';
import { type Currency, currencyOf, rowIn } from '../record/currency.ts';
import { typeOf } from '../record/requests.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { quantityOf } from '../record/sums-of-rows.ts';
import type { ScreenState, Voucher, VoucherBefore } from '../record/voucher.ts';
import { lookAgain } from './changed-prices.ts';

/*
 * Who may not change rates sells at those that the business gives: what the very goods of a row cost this customer on this day,
 * what was agreed in an order, or what stood there before. A special rate holds for as many pieces as it was meant for.
 */

/** A rate at which some pieces were ordered or billed, and whether the row asks it for no more than these. */
interface Agreed {
  Rate: number;
  most: number;
  isWithin: boolean;
  /** It was agreed before anybody knew which piece it would be, which brings its own charges. */
  isForAnyPiece?: boolean;
}

/** What is weighed or cut never meets its order exactly, so that less than one unit may go beyond. */
const agreedFor = (most: number, Rate: unknown, quantity: number, beyond = 1): Agreed => ({
  Rate: number(Rate),
  most,
  isWithin: Math.abs(quantity) < Math.abs(most) + beyond,
});

/** The batches for which a row is paid. What is free goes along with the others, whatever it costs. */
function paidBatches({ splits }: Voucher, { BillingID, BatchID }: BDDTO): Set<number> {
  const own = splits.filter((split) => split.BillingID === BillingID);
  const paid = own.filter(({ Qty }) => number(Qty));
  const parts = paid.length ? paid : own;
  // Goods without a batch have the price of their product.
  return new Set((parts.length ? parts : [{}]).map((split: Data) => Math.max(0, number(split.BatchID ?? BatchID))));
}

const isSameGoods = (one: BDDTO, other: BDDTO | undefined): other is BDDTO =>
  other?.ProductID === one.ProductID && other?.UnitID === one.UnitID;

/** What was agreed in the order from which a row comes. Goods in batches of several prices take several rows from one line. */
function ordered(
  context: Context,
  state: ScreenState,
  { items, splits }: Voucher,
  row: BDDTO,
  before?: VoucherBefore,
): Agreed[] {
  if (!row.RefBillingID) return [];
  const source = openLine(context, row.RefBillingID, before?.VouID);
  if (source.row.ProductID !== row.ProductID) return [];
  // What goes back piece by piece out of a box is worth its part of that.
  const part = piecesFor(row, source.row);
  const each = isOn(row.IsReturn) ? rateBack(context, state, source) : priceTaken(context, state, source).Rate;
  if (part !== 1) return [{ Rate: roundTo(each * part, 8), most: source.Pending, isWithin: true }];
  // What comes back is worth what was paid for it, and no other price is.
  if (isOn(row.IsReturn)) return [{ Rate: each, most: source.Pending, isWithin: true }];
  const rows = items.filter(({ RefBillingID }) => RefBillingID === row.RefBillingID);
  // Of pieces that are sold by their weight the last one may go beyond it by all that it weighs.
  const ids = new Set(rows.map(({ BillingID }) => BillingID));
  const sizes = splits
    .filter(({ BillingID }) => ids.has(BillingID))
    .map(({ BatchID }) => sizeOfPiece(context.store, context.store.get('Batch', BatchID)));
  const beyond = Math.max(1, ...sizes.map((size) => size / (number(row.Conversion) || 1)));
  const isForAnyPiece = !source.row.BatchName;
  // What was free in an order is no price for others.
  const most = number(source.row.Qty) && source.Pending;
  return [{ ...agreedFor(most, each, quantityOf(rows), beyond), isForAnyPiece }];
}

/** Tells what rows had cost before, for the batches that they had then. */
function billedIn(
  store: Store,
  state: ScreenState,
  currency: Currency,
  before?: VoucherBefore,
): (row: BDDTO, BatchID: number) => Agreed[] {
  const saved = rowsBefore(before);
  const batches = Map.groupBy((before?.records.BIList ?? []) as Data[], ({ BillingID }) => BillingID);
  return (row, BatchID) => {
    const old = saved.get(row.BillingID);
    if (!isSameGoods(row, old)) return [];
    const earlier = batches.get(row.BillingID) ?? [old];
    if (!earlier.some((split) => Math.max(0, number(split.BatchID)) === BatchID)) return [];
    // What was the usual price when the bill was written holds for whatever is corrected there.
    const isSpecial = isOn(old.IsRateTyped) || !!number(old.RefBillingID);
    const { Rate } = underTaxation(state, rowIn(store, old, currency));
    return [agreedFor(isSpecial ? number(old.Qty) : Infinity, Rate, number(row.Qty))];
  };
}

/** Refuses a bill in which goods have no price yet. The screen leads to their rate; who may not type it reads who can. */
export function refuseUnpriced(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, VoucherTypeID } = voucher;
  const settings = voucherSettings(context.store, VoucherTypeID);
  const saved = rowsBefore(before);
  const wasFree = ({ BillingID, ProductID }: BDDTO) =>
    saved.get(BillingID)?.ProductID === ProductID && !number(saved.get(BillingID)?.Rate);
  const place = items.findIndex((row) => lacksRate({ kind, settings }, row) && !wasFree(row)) + 1;
  if (!place) return;
  const mayType = kind.trade !== 'sells' || mayChangeRates(context);
  const way = mayType
    ? 'Type it, or 0 for a gift.'
    : `It can be entered by ${new Intl.ListFormat('en', { type: 'disjunction' }).format(whoChangesRates(context))}.`;
  throw new Refusal(
    `"${items[place - 1].ProductName}" has no rate. ${way}`,
    mayType ? { UnpricedRow: place } : undefined,
  );
}

export function checkRates(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { items, kind, VoucherTypeID, VouDate, AccountID, records } = voucher;
  const { store, caller } = context;
  const free = caller.kind === 'Account' || mayChangeRates(context);
  // What a service costs, or some expense, no product says.
  if (free || kind.trade !== 'sells' || kind.internal || kind.rows !== 'items') return;
  const state = configured(
    context,
    { TDTO: { ...records.TDTO, VouDate }, AMDto: { AccountID }, BMDTO: records.BMDTO, BMDDTO: records.BMDDTO },
    typeOf(context, { TDTO: { VoucherTypeID } }),
  );
  const states = givenLists(context, state, items, before).map((PricelistID) => ({
    ...state,
    BMDDTO: { ...state.BMDDTO, PricelistID },
  }));
  const currency = currencyOf(store, records.TDTO);
  const billed = billedIn(store, state, currency, before);
  const saved = rowsBefore(before);
  for (const row of items) {
    const { ProductID, ProductName, UnitID } = row;
    const product = store.get('Product', ProductID)!;
    const isBack = kind.pos && isOn(row.IsReturn);
    const priceOf = (BatchID: number) => (state: ScreenState) => {
      return number(rateFor(context, state, product, { BatchID, UnitID }).Rate);
    };
    const isNamed = isBack && number(row.RefBillingID) > 0;
    const inOrder = ordered(context, state, voucher, row, before);
    // Goods that cost different prices have a row each, so this one has to be the price of them all.
    for (const BatchID of paidBatches(voucher, row)) {
      const inPiece = (Rate: number) =>
        priceInPiece(store, store.get('Batch', BatchID), Rate, {
          Conversion: row.Conversion,
          worth: currency.ForexRate,
        }).Rate;
      const agreed = [
        ...inOrder.map((one) => (one.isForAnyPiece ? { ...one, Rate: inPiece(one.Rate) } : one)),
        ...billed(row, BatchID),
      ];
      const known = agreed.flatMap(({ Rate, isWithin }) => (isWithin ? Rate : []));
      // An old row can have a unit that its product has lost since: no other price of that is known.
      if (known.includes(number(row.Rate))) continue;
      const given = [...known, ...(isNamed ? [] : states.map(priceOf(BatchID)))];
      // Nobody minds who gives less back.
      if (given.includes(number(row.Rate)) || (isBack && number(row.Rate) <= Math.max(...given))) continue;
      const exceeded = agreed.find(({ Rate }) => Rate === number(row.Rate));
      // The screen has the price from before somebody changed it. The bill follows, and the person is told.
      if (!exceeded && !isBack && !saved.has(row.BillingID) && hasUsualRate(row))
        throw new Refusal(`"${ProductName}" has another price now. ${lookAgain}`, { ArePricesOld: true });
      throw new Refusal(
        exceeded
          ? `The rate of "${ProductName}" was agreed for ${exceeded.most}. What goes beyond has a row of its own.`
          : `You cannot change the rate of "${ProductName}".`,
      );
    }
  }
}
