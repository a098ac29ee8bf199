import { directionOf, isRemaking } from '../../../src/app/core/constants/voucher-kinds.ts';
import { batchFields } from '../../../src/app/core/voucher-row-fields.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, type Place, Refusal } from '../../basics/context.ts';
import { dayOf } from '../../basics/time.ts';
import type { Store } from '../../basics/store.ts';
import { number, only } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { batchAt, batchSaidAt, followsOther, ofBatch, pricesOfPlaces } from '../../masters/goods/batch-prices.ts';
import { saidOfBatches, saysOther, withTyped } from '../../masters/goods/batches-by-hand.ts';
import { expiryOf, weighAnew } from '../../masters/goods/batches.ts';
import { soldFor } from '../../masters/goods/mark-ups.ts';
import { usualMarkUp } from '../../masters/goods/products.ts';
import { batchInOther, batchInUnit, type TradeUnit, unitOfRow } from '../../masters/goods/units.ts';
import { chargesOfPiece, gramsInOne } from '../../masters/goods/weighed-pieces.ts';
import { taxInSales } from '../record/series.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import { averageRate, findBatch } from './batches-of-rows.ts';
import {
  batchInBooks,
  type BatchPaper,
  isBroughtBy,
  costForOne,
  markUpIn,
  type Priced,
  rateInRow,
  takeBackSaid,
  takeBilledCosts,
} from './facts-from-purchases.ts';
import type { VoucherBefore } from '../record/voucher.ts';

/**
 * Fields that belong to one voucher: how much of a batch it moves, in which row and unit. The batch itself is stored without
 * them, with what stays true of it, such as its name and expiry date.
 */
const passing = 'Qty Free BillingID SNo Stock Amount CurrencyID ForexRate UnitID Conversion MarkUpBy QtyBy'.split(' ');

/** What a sale says of its batches. */
const moving = 'SNo BillingID ProductID QueryWarehouseID Qty Free UnitID Conversion CurrencyID ForexRate';

/** A batch as the dialog shows it again, and papers do: of goods that have left, the dialog looks into the batch itself. */
function shownOf(unit: TradeUnit, stored: Data, direction: number): Data {
  if (direction === 1) return only('BatchName MfgDate Expiry GrossWeight', stored);
  return only(Object.keys(batchFields).join(' '), batchInUnit(unit, stored));
}

interface Entered extends BatchPaper {
  /** Where it is written, which may not be where its corrector sits. */
  place: Omit<Place, 'year'>;
  before?: VoucherBefore;
}

/**
 * Gives the batches of a voucher their ids. Only goods that come in can bring new ones; those that are bought also say what a
 * known batch costs, and when it expires, from then on.
 */
export function storeBatches(context: Context, voucher: Entered, batches: readonly Data[]): Data[] {
  const { store } = context;
  const { kind, VouDate, items, before } = voucher;
  const rows = new Map(items.map((row) => [row.BillingID, row]));
  // Two rows can bring the same batch at two prices, so each is compared with what it said itself.
  const keyOf = ({ BillingID, BatchID }: Data) => `${BillingID} ${BatchID}`;
  const earlier = new Map(((before?.records.BIList ?? []) as Data[]).map((batch) => [keyOf(batch), batch]));
  const entered = batches.map((typed) => {
    const row = rows.get(typed.BillingID) ?? {};
    const direction = directionOf(kind, row);
    const isBought = kind.trade === 'buys' && direction === -1;
    const inUnit = isBought ? inUnitOfRow(context, row, typed, VouDate) : typed;
    const batch = isBought ? atRateOfRow(context, voucher, row, inUnit, batches) : inUnit;
    const stored = meant(store, batch);
    // Goods without a batch are no record.
    if (!stored) return number(batch.BatchID) ? batch : newBatch(context, voucher, row, batch);
    const { BatchID } = stored;
    if (isBought) {
      const said = correct(context, voucher, row, stored, batch, earlier.get(keyOf({ ...batch, BatchID })));
      if ('Expiry' in said) askAboutExpiry(context, voucher, row, stored, said.Expiry, batches);
    }
    // Whoever sells says which goods and how many. What these are, their batch knows.
    if (kind.trade === 'sells')
      return {
        ...shownOf(unitOfRow(context, row, VouDate), batchAt(voucher.place, stored), direction),
        ...only(moving, batch),
        // A paper that is printed again says what was charged then.
        ...(direction === 1 && only(chargesOfPiece, earlier.get(keyOf({ ...batch, BatchID })) ?? stored)),
        BatchID,
      };
    // What leaves is called as its batch is, also on papers.
    return { ...batch, ...(direction === 1 && only('BatchName MfgDate Expiry', stored)), BatchID };
  });
  const billed = takeBilledCosts(context, voucher, before);
  const stays = new Set([...entered, ...billed].map(({ BatchID }) => BatchID));
  if (before) takeBackSaid(context, before, ({ BatchID }) => !stays.has(BatchID));
  return entered;
}

/** The stored batch of which a row of the dialog tells. */
const meant = (store: Store, batch: Data): Data | undefined =>
  number(batch.BatchID) ? store.get('Batch', batch.BatchID) : findBatch(store, batch);

/**
 * Two makers can number their batches alike. Where some of a batch lies here, or stands in another row, with one expiry date, and a
 * purchase now says another one, only the person knows whether he corrects the date or has other goods in his hands: under one name
 * the older ones would be sold after their last day.
 */
function askAboutExpiry(
  context: Context,
  { before }: Entered,
  { ProductName }: Data,
  stored: Data,
  said: unknown,
  batches: readonly Data[],
): void {
  const { database, store } = context;
  const [known, day] = [expiryOf(stored), dayOf(said)];
  if (!known || known === day) return;
  const { BatchID, BatchName, ProductID } = stored;
  const others = database
    .prepare(`SELECT sum(QtyIn - QtyOut) AS pieces FROM movements WHERE ${ofBatch} AND VouID <> ?`)
    .get(number(ProductID), number(BatchID), before?.VouID ?? 0)!;
  const isOther = (batch: Data) => dayOf(batch.Expiry) === known && meant(store, batch)?.BatchID === BatchID;
  if (!(number(others.pieces) > 0 || batches.some(isOther))) return;
  const until = day ? `until ${dayText(day)}` : 'for ever';
  askFirst(
    context,
    `Batch "${BatchName}" of "${ProductName}" expires on ${dayText(known)}. All that lies here of it would be sold ${until}. If these are other goods, give their batch a name of its own, such as "${BatchName}-2".`,
  );
}

/** Stores a batch that nobody has entered before. */
function newBatch(context: Context, { kind, VouDate, worth }: Entered, row: Data, batch: Data): Data {
  if (directionOf(kind, row) === 1) throw new Refusal(`Batch "${batch.BatchName}" does not exist.`);
  const fresh = Object.fromEntries(Object.entries(batch).filter(([field]) => !passing.includes(field)));
  // What comes back of a batch that nobody knows is sold at the usual price, unless somebody may say another one.
  const isPriced = kind.trade === 'buys' || mayChangeRates(context);
  const prices = isPriced ? {} : { SalesRate: 0, MRP: 0 };
  const stored = {
    ...batchInBooks(unitOfRow(context, row, VouDate), worth, fresh),
    ...prices,
    ...weightUntold(context, row, batch),
  };
  return { ...batch, BatchID: context.store.put('Batch', stored).BatchID };
}

/** What is bought by the gram weighs as much as there is of it, where nobody has told its weight. */
function weightUntold({ store }: Context, { ProductID }: Data, batch: Data): Data {
  const weight = number(batch.GrossWeight) ? 0 : piecesOf(batch) * gramsInOne(store, store.get('Product', ProductID));
  return weight ? { GrossWeight: roundTo(weight, 4), NetWeight: roundTo(weight, 4) } : {};
}

/**
 * Stores what a purchase says of a known batch, and answers what of it is new. `last` is what it said of it before it was changed.
 */
function correct(context: Context, voucher: Entered, row: Data, stored: Data, batch: Data, last?: Data): Data {
  const { database, store } = context;
  const { VouDate, worth, before, place } = voucher;
  const shown = batchAt(place, stored);
  const unit = unitOfRow(context, row, VouDate);
  const said = last?.UnitID === batch.UnitID ? last : undefined;
  const changed = batchInBooks(unit, worth, changedIn(batch, said ?? asTold(unit, shown, worth), !!said));
  const isRenamed = last && batch.BatchName && batch.BatchName !== stored.BatchName;
  if (isRenamed && isBroughtBy(context, stored.BatchID, before?.VouID)) {
    const namesake = findBatch(store, batch);
    if (namesake && namesake.BatchID !== stored.BatchID)
      throw new Refusal(`"${row.ProductName}" has a batch "${batch.BatchName}" already.`);
    changed.BatchName = batch.BatchName;
  }
  // Whoever buys what another place has brought first sells it from now on at the prices that he has seen, whatever is typed there.
  const seen = followsOther(database, place, stored) ? only(pricesOfPlaces.join(' '), shown) : {};
  const told = { ...seen, ...changed };
  if (!Object.keys(told).length) return changed;
  // An older purchase that is corrected now says something newer than what was typed since.
  const known = before ? withTyped(database, place, stored, changed, before.VouID) : stored;
  weighAnew(database, store.put('Batch', batchSaidAt(context, place, known, told)));
  return changed;
}

/** A batch with prices for one of its row's unit, which somebody may have chosen after they were typed. */
export function inUnitOfRow(context: Context, row: Data, batch: Data, day: string): Data {
  const { ProductID, UnitID } = row;
  if (!batch.UnitID || batch.UnitID === UnitID) return batch;
  return batchInOther(unitOfRow(context, { ...batch, ProductID }, day), unitOfRow(context, row, day), batch);
}

/** Whether a row has the average rate of its batches. Older purchases have batches of several rates in one row. */
function isAverage({ BillingID, Rate }: Data, batches: readonly Data[]): boolean {
  const own = batches.filter((batch) => batch.BillingID === BillingID && number(batch.Qty));
  if (own.every(({ PurchaseRate }) => PurchaseRate === own[0].PurchaseRate)) return false;
  return roundTo(averageRate(own), 2) === roundTo(number(Rate), 2);
}

/**
 * A batch at the rate of its row, which has these batches: that is what the goods cost, also where it was typed after they were
 * chosen. What somebody wants to add to the cost stays as it is, and the sales rate follows.
 */
export function atRateOfRow(context: Context, paper: Priced, row: Data, batch: Data, batches: readonly Data[]): Data {
  const [Rate, told] = [number(row.Rate), rateInRow(paper, row, batch)];
  if (isRemaking(paper.kind) || !Rate || Rate === told || isAverage(row, batches)) return batch;
  const PurchaseRate = roundTo(number(batch.PurchaseRate) + Rate - told, 4);
  const CostRate = roundTo(number(batch.CostRate) + (Rate - told) * costForOne(paper, row), 2);
  const product = context.store.get('Product', row.ProductID) ?? {};
  const margin = usualMarkUp(context.store, product, context.place.LocationID);
  const isMarked = batch.MarkUpBy === 'MarkUp';
  const added = isMarked ? number(batch.MarkUp) : margin;
  const tax = taxInSales(context, row);
  const usual = added || isMarked ? soldFor(CostRate, added, tax, batch.MRP) : 0;
  const SalesRate = isMarked ? usual : number(batch.SalesRate) || usual;
  const MarkUp = isMarked ? added : markUpIn({ ...batch, CostRate, SalesRate }, tax);
  const Amount = roundTo(number(batch.Qty) * Rate * (1 - number(batch.Discount) / 100), 2);
  return { ...batch, PurchaseRate, Amount, CostRate, MarkUp, ...(SalesRate && { SalesRate }) };
}

/** A stored batch as the dialog has shown it, which tells what was paid in the currency of the voucher. */
function asTold(unit: TradeUnit, stored: Data, worth: number): Data {
  const { PurchaseRate, ...batch } = batchInUnit(unit, stored);
  return { ...batch, PurchaseRate: worth === 1 ? PurchaseRate : roundTo(number(PurchaseRate) / worth, 2) };
}

/**
 * What somebody has typed for a batch that was otherwise before. An empty price says something only where the same purchase had
 * one: others leave out what they do not know.
 */
function changedIn(batch: Data, before: Data, isCorrected: boolean): Data {
  return Object.fromEntries(
    saidOfBatches
      .filter((field) => (batch[field] || (isCorrected && field in batch)) && saysOther(field, batch, before))
      .map((field) => [field, batch[field]]),
  );
}
