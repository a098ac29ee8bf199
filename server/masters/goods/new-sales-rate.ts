import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { ids, number } from '../../basics/values.ts';
import { demand } from '../business/rights.ts';
import { setup } from '../business/settings.ts';
import { batchAt, batchSaidAt } from './batch-prices.ts';
import { batchesOf, batchRates } from './batches.ts';
import { dimensionsOf } from './matrices.ts';
import { ratesAt } from './products.ts';

/*
 * Goods in batches are sold at the prices of these, so that a new sales rate of their product changes nothing for what lies there.
 * Whoever enters one is told so, and can have the batches follow.
 */

const salesRate = (product: Data, LocationID: number): number => number(ratesAt(product, LocationID).SalesRate);

/**
 * The batches that are sold at a location for something else than their product. Sizes come back each season, medicine that is gone
 * does not.
 */
function batchesApart({ store, database, place }: Context, product: Data, LocationID: number): Data[] {
  const { ProductID } = product;
  const lying = new Set(
    database
      .prepare('SELECT BatchID FROM lying WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? AND Qty > 0')
      .all(place.CompanyID, LocationID, ProductID)
      .map(({ BatchID }) => BatchID),
  );
  const returns = dimensionsOf(store, product).length > 0;
  const usual = salesRate(product, LocationID);
  return batchesOf(store, ProductID)
    .filter((batch) => !isOn(batch.IsInactive) && (returns || lying.has(batch.BatchID)))
    .map((batch) => batchAt({ ...place, LocationID }, batch))
    .filter(({ SalesRate }) => number(SalesRate) && number(SalesRate) !== usual);
}

/** What to ask whoever has changed the sales rate of a product: where it changed, and which batches do not follow. */
export function leftBehind(context: Context, before: Data | undefined, product: Data): Data {
  const { store } = context;
  if (!before || !isOn(setup(store).Company.ApplyRatesFromProductMaster)) return {};
  const changed = store
    .list('Location')
    .map(({ LocationID }): number => LocationID)
    .filter((id) => salesRate(product, id) && salesRate(product, id) !== salesRate(before, id));
  const apart = changed.map((LocationID) => ({ LocationID, batches: batchesApart(context, product, LocationID) }));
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
  const { store, database, place } = context;
  const product = store.get('Product', ProductID);
  if (!product) throw new Refusal('This product does not exist any more.');
  transaction(database, () => {
    for (const LocationID of ids(LocationIDs)) {
      const SalesRate = salesRate(product, LocationID);
      for (const batch of batchesApart(context, product, LocationID)) {
        const { Markup: MarkUp } = batchRates({ ...batch, SalesRate }, 'SalesRate');
        const stored = store.get('Batch', batch.BatchID)!;
        const changed = batchSaidAt(context, { ...place, LocationID }, stored, { SalesRate, MarkUp });
        // Whoever has the batch open would bring the old price back.
        store.put('Batch', { ...changed, Revision: number(stored.Revision) + 1 });
      }
    }
  });
}
