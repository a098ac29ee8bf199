import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { ids, number } from '../../basics/values.ts';
import { taxFactor } from '../../masters/business/gst.ts';
import { demand } from '../../masters/business/rights.ts';
import { batchAt, batchesHavePrices } from '../../masters/goods/batch-prices.ts';
import { batchTypedAt } from '../../masters/goods/batches-by-hand.ts';
import { batchesOf, batchRates } from '../../masters/goods/batches.ts';
import { dimensionsOf } from '../../masters/goods/matrices.ts';
import { productsAt, ratesAt } from '../../masters/goods/products.ts';
import { gramsInOne } from '../../masters/goods/weighed-pieces.ts';
import { counterHoldsTax, taxInSales } from '../record/series.ts';

/*
 * Goods in batches are sold at the prices of these, so that a new sales rate of their product changes nothing for what lies there.
 * Whoever enters one is told so, and can have the batches follow. What is gone follows by itself, if it had the price of its product
 * until now: should it come back, it is sold at that of the day. So does gold, whose price is another one each day.
 */

const salesRate = (product: Data, LocationID: number): number => number(ratesAt(product, LocationID).SalesRate);

/** What a batch costs that follows its product. Nobody pays more than the price that is printed on it. */
function followedRate(context: Context, product: Data): (batch: Data, rate: number) => number {
  const tax = counterHoldsTax(context) ? 1 : taxFactor(productsAt(context)(product));
  return ({ MRP }, rate) => (number(MRP) && rate * tax > number(MRP) ? roundTo(number(MRP) / tax, 2) : rate);
}

/** The batches of a product that have been at a location, with their prices there, and whether some of each are left. */
function batchesAtPlace({ store, database, place }: Context, { ProductID }: Data, LocationID: number) {
  const lying = new Map(
    database
      .prepare(
        'SELECT BatchID, sum(Qty) AS Qty FROM lying WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? GROUP BY BatchID',
      )
      .all(place.CompanyID, LocationID, ProductID)
      .map(({ BatchID, Qty }) => [BatchID, Number(Qty) > 0]),
  );
  return batchesOf(store, ProductID).map((batch) => ({
    batch: batchAt({ ...place, LocationID }, batch),
    wasHere: lying.has(batch.BatchID),
    lies: !!lying.get(batch.BatchID),
  }));
}

/**
 * The batches that are sold at a location for something else than their product. Sizes come back each season, medicine that is gone
 * does not.
 */
function batchesApart(context: Context, product: Data, LocationID: number): Data[] {
  const returns = dimensionsOf(context.store, product).length > 0;
  const usual = salesRate(product, LocationID);
  const followed = followedRate(context, product);
  return batchesAtPlace(context, product, LocationID)
    .filter(({ batch, lies }) => !isOn(batch.IsInactive) && (returns || lies))
    .map(({ batch }) => batch)
    .filter((batch) => number(batch.SalesRate) && number(batch.SalesRate) !== followed(batch, usual));
}

/** The locations at which the sales rate of a product has changed. */
const changedAt = ({ store }: Context, before: Data, product: Data): number[] =>
  store
    .list('Location')
    .map(({ LocationID }): number => LocationID)
    .filter((id) => salesRate(product, id) && salesRate(product, id) !== salesRate(before, id));

/** Has a batch sold at another rate at a location. Whoever has it open would bring the old one back. */
function sellAt(context: Context, batch: Data, LocationID: number, SalesRate: number): void {
  const { store, place } = context;
  const stored = store.get('Batch', batch.BatchID)!;
  const sold = taxInSales(context, productsAt(context)(store.get('Product', batch.ProductID)!));
  const { Markup: MarkUp } = batchRates({ ...batch, SalesRate }, 'SalesRate', { bought: 1, sold });
  const changed = batchTypedAt(context, { ...place, LocationID }, stored, { SalesRate, MarkUp });
  store.put('Batch', { ...changed, Revision: number(stored.Revision) + 1 });
}

/** Has those batches follow a new sales rate of their product of which nobody has to be asked. */
export function followUnasked(context: Context, before: Data | undefined, product: Data): void {
  if (!before || !batchesHavePrices(context.store)) return;
  const returns = dimensionsOf(context.store, product).length > 0;
  const isGold = gramsInOne(context.store, product) > 0;
  const followed = followedRate(context, product);
  for (const LocationID of changedAt(context, before, product)) {
    const [last, now] = [before, product].map((one) => salesRate(one, LocationID));
    const own = batchesAtPlace(context, product, LocationID).filter(
      ({ batch, wasHere, lies }) =>
        wasHere && (isGold || (!lies && !returns)) && last && number(batch.SalesRate) === followed(batch, last),
    );
    for (const { batch } of own) sellAt(context, batch, LocationID, followed(batch, now));
  }
}

/** What to ask whoever has changed the sales rate of a product: where it changed, and which batches do not follow. */
export function leftBehind(context: Context, before: Data | undefined, product: Data): Data {
  if (!before || !batchesHavePrices(context.store)) return {};
  const apart = changedAt(context, before, product).map((LocationID) => ({
    LocationID,
    batches: batchesApart(context, product, LocationID),
  }));
  const LocationIDs = apart.filter(({ batches }) => batches.length).map(({ LocationID }) => LocationID);
  const own = new Map(apart.flatMap(({ batches }) => batches.map((batch) => [batch.BatchID, batch])));
  if (!own.size) return {};
  const [first, second, ...more] = [...own.values()].map(
    ({ BatchName, SalesRate }) => `${BatchName} at ${amountText(SalesRate)}`,
  );
  const named = [first, second, more.length && `${more.length} more`].filter(Boolean).join(', ');
  const Question = `Its batches keep their own price: ${named}. Shall they be sold at the new one?`;
  return { LocationIDs: LocationIDs.join(), Question };
}

/** Has all batches of a product sold at its own rate, at some locations. */
export function followProduct(context: Context, { ProductID, LocationIDs }: Data): void {
  demand(context, 'CanEdit', 'ProductMaster');
  const { store, database } = context;
  const product = store.get('Product', ProductID);
  if (!product) throw new Refusal('This product does not exist any more.');
  const followed = followedRate(context, product);
  transaction(database, () => {
    for (const LocationID of ids(LocationIDs))
      for (const batch of batchesApart(context, product, LocationID))
        sellAt(context, batch, LocationID, followed(batch, salesRate(product, LocationID)));
  });
}
