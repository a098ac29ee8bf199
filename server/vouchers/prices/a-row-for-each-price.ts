import { isDevice, withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { directionOf, isRemaking, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { isJeweller } from '../../masters/business/settings.ts';
import { batchAt, batchesHavePrices, batchRate } from '../../masters/goods/batch-prices.ts';
import { unitOfRow } from '../../masters/goods/units.ts';
import { batchesNamed } from '../batches/batches-of-rows.ts';
import { rateInRow } from '../batches/facts-from-purchases.ts';
import { currencyOf } from '../record/currency.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import { quantityOf, sum } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { weightsOf } from '../stock/weights-of-rows.ts';
import { type PriceInPiece, priceInPiece } from './price-of-a-piece.ts';
import { price } from './price-of-a-row.ts';
import { termsOf } from './price-of-all-rows.ts';
import { pricesBeside, rateFor } from './rates.ts';

/** What a row becomes once its batches are chosen, and the batches with the ids of the rows to which they now belong. */
interface Divided {
  rows: Data[];
  batches: Data[];
}

/** What one of the row costs if it is taken from a batch, and what else stands beside that. */
interface Price extends PriceInPiece {
  MRP: number;
  SalesRate: number;
}

/**
 * Batches of one product can have different prices, and a row has only one. So a row whose goods are of several batches becomes
 * a row for each price. The first of them is the row itself.
 */
export function rowsOfBatches(context: Context, state: ScreenState, row: Data, own: readonly Data[]): Divided {
  const kind = kindIn(context, state);
  const priceOf = pricesFor(context, state, row, own);
  const priced = own.map((batch) => ({ batch, price: priceOf(batch) }));
  const paid = priced.filter(({ batch }) => number(batch.Qty));
  // What is free has no price, and goes along with the first row.
  const free = priced.filter(({ batch }) => !number(batch.Qty));
  const isSold = kind.trade === 'sells' && directionOf(kind, row) === 1 && !kind.internal;
  const ownRow = ({ BatchID }: Data) => (isSold && standsAlone(context, state, row, BatchID) ? BatchID : '');
  const [first = [], ...others] = Map.groupBy(
    paid,
    ({ price: { Rate, MRP }, batch }) => `${Rate} ${MRP} ${ownRow(batch)}`,
  ).values();
  const groups = [[...first, ...free], ...others];
  const isBought = buysIn(kind, row);
  const isOther = (rate: unknown) => number(rate) > 0 && number(rate) !== number(row.Rate);
  const rows = groups.map((group, index): Data => {
    const batches = group.map(({ batch }) => batch);
    return {
      ...row,
      ...(index && { BillingID: billingID(context), OldBillingID: 0, IsUsed: false }),
      Qty: quantityOf(batches),
      Free: sum(batches, 'Free', 4),
      ...batchesNamed(batches),
      ...group[0]?.price,
      // A batch that has taken the rate of the row says nothing about it.
      ...(isBought && isOther(group[0]?.price.Rate) && { IsRateTyped: true }),
      ...weightsOf(context.store, batches),
      ...(isBought && !batchesHavePrices(context.store)
        ? soldAnew(row, batches[0])
        : { MarkUpBy: '', NewRates: undefined }),
    };
  });
  const terms = termsOf(context, state);
  return {
    rows: withSharedDiscounts(row, rows).map((filled) => ({ ...filled, ...price(filled, terms) })),
    batches: groups.flatMap((group, index) =>
      group.map(({ batch }) => ({ ...batch, BillingID: rows[index].BillingID })),
    ),
  };
}

/** Where all batches of a product are sold at one rate, the one that was typed for a batch is that. */
function soldAnew(row: Data, { SalesRate, MarkUpBy, MarkUp }: Data = {}): Data {
  if (!number(SalesRate) || number(SalesRate) === number(row.SalesRate)) return {};
  return { MarkUpBy: MarkUpBy || 'SalesRate', MarkUp, NewRates: { ...row.NewRates, SalesRate } };
}

/**
 * Whether a piece needs a row of its own, because its price is still to be said: two rings in one row would each be worth their
 * average when one comes back. A ring costs what it weighs, so the price of its article says nothing about it.
 */
export function standsAlone(context: Context, state: ScreenState, row: Data, BatchID: unknown): boolean {
  const { store, place } = context;
  const batch = batchAt(place, store.get('Batch', BatchID));
  if (!batch || batchRate(store, batch)) return false;
  if (isJeweller(store)) return true;
  return isDevice(store.get('Product', row.ProductID)) && !unitOfRow(context, row, dateOf(state)).SalesRate;
}

/** Whether goods are bought with a row: what is typed for their batches is the price of the row, then. */
const buysIn = (kind: VoucherKind, row: Data): boolean => kind.trade === 'buys' && directionOf(kind, row) === -1;

/** Tells what one of the row costs of each batch. Returned goods are worth what they were when they came or went. */
function pricesFor(context: Context, state: ScreenState, row: Data, own: readonly Data[]): (batch: Data) => Price {
  const kind = kindIn(context, state);
  const told = (field: string) => number(own[0]?.[field]) || number(row[field]);
  const asBefore = {
    Rate: number(row.Rate),
    MetalRate: number(row.MetalRate),
    MRP: told('MRP'),
    SalesRate: told('SalesRate'),
  };
  // An order was made at one price, if it had any: goods can have theirs in their batches alone.
  const isSettled = number(row.RefBillingID) && (number(row.Rate) || isOn(row.IsRateTyped));
  const isSold = kind.trade === 'sells' && directionOf(kind, row) === 1;
  const agreed = (batch: Data): Price => (isSold ? { ...asBefore, ...agreedPrice(context, row, batch) } : asBefore);
  if (isSettled && !buysIn(kind, row)) return agreed;
  const isInclusive = state.BMDDTO?.Taxation === taxIncluded;
  const paper = { kind, worth: currencyOf(context.store, state.TDTO).ForexRate, isInclusive };
  if (isRemaking(kind)) {
    // Goods that become others stay in one row: the server reckons what they are worth.
    const worth = own.reduce((total, batch) => total + number(batch.Qty) * rateInRow(paper, row, batch), 0);
    const average = buysIn(kind, row) || !state.DontUpdateRates ? roundTo(worth / (quantityOf(own) || 1), 2) : 0;
    return () => ({ ...asBefore, Rate: average || asBefore.Rate });
  }
  // What somebody has allowed for one batch is not the price of another one.
  const isTyped = isOn(row.IsRateTyped) && (kind.trade === 'buys' || mayChangeRates(context));
  if (kind.trade === 'buys') {
    const isTold = (batch: Data) => buysIn(kind, row) || !(isTyped || isNamedIn(row, batch));
    return (batch) => ({
      ...asBefore,
      Rate: (isTold(batch) && rateInRow(paper, row, batch)) || asBefore.Rate,
    });
  }
  const product = context.store.get('Product', row.ProductID);
  if (!product) return () => asBefore;
  const priceOf = (batch: Data): Price => {
    const taken = { UnitID: row.UnitID, Conversion: row.Conversion, BatchID: batch.BatchID };
    const { Rate, MetalRate } = isNamedIn(row, batch)
      ? row
      : isTyped
        ? agreed(batch)
        : rateFor(context, state, product, taken);
    return {
      Rate: number(Rate) || asBefore.Rate,
      MetalRate: number(MetalRate),
      ...pricesBeside(context, state, product, taken),
    };
  };
  // Nobody pays for goods that go to another place of the business.
  const one = kind.internal && own.length ? priceOf(own[0]) : undefined;
  return one ? () => one : priceOf;
}

/**
 * What a piece costs in a row whose price was agreed or typed. An order of a chain is made before anybody knows which one it will be: what
 * was agreed is the price of a gram, and the chain brings its own weight and charges. A rate that was typed for one holds for all of it.
 */
function agreedPrice({ store }: Context, row: Data, { BatchID }: Data): PriceInPiece {
  const [Rate, MetalRate] = [number(row.Rate), number(row.MetalRate)];
  if (row.BatchName && !MetalRate) return { Rate, MetalRate };
  const { Conversion, ForexRate: worth } = row;
  return priceInPiece(store, store.get('Batch', BatchID), MetalRate || Rate, { Conversion, worth });
}

/** Whether a row held goods of a batch before. It keeps the rate that it had for them. */
function isNamedIn({ BatchID, BatchName }: Data, batch: Data): boolean {
  if (number(BatchID) || batch.BatchID === withoutBatch.BatchID) return BatchID === batch.BatchID;
  return String(BatchName ?? '')
    .split(', ')
    .includes(String(batch.BatchName));
}

/** A discount that was typed as an amount for the whole row is shared by the rows that it becomes. */
function withSharedDiscounts(row: Data, rows: readonly Data[]): Data[] {
  const amounts = rows.map(({ Qty, Rate }) => number(Qty) * number(Rate));
  const typed = ['Discount', 'Scheme'].filter((kind) => row[`${kind}By`] === `${kind}Amount`);
  const shares = typed.map((kind) => [`${kind}Amount`, divide(number(row[`${kind}Amount`]), amounts)] as const);
  return rows.map((one, index) => ({
    ...one,
    ...Object.fromEntries(shares.map(([field, parts]) => [field, parts[index]])),
  }));
}
