import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { taxFactor } from '../../masters/business/gst.ts';
import { batchesHavePrices } from '../../masters/goods/batch-prices.ts';
import { productsAt, seesCosts } from '../../masters/goods/products.ts';
import { counterHoldsTax } from '../../vouchers/record/series.ts';
import type { Request } from '../shared/request.ts';

export type RateOf = (product: Data, BatchID: number) => number;

/**
 * A rate of a piece that lies somewhere: that of its batch, or else of its product. Rings of one product have prices of their own,
 * unless the business sells all batches at one rate.
 */
export function ownRates({ context }: Request, field: string): RateOf {
  const { database, store, place } = context;
  const isShared = field === 'SalesRate' && !batchesHavePrices(store);
  const isSecret = /^(Cost|Purchase)Rate$/.test(field) && !seesCosts(context);
  let known: Map<number, number> | undefined;
  const read = () =>
    database
      .prepare(
        `SELECT id, coalesce((SELECT value ->> ?1 FROM json_each(data, '$.Prices')
             WHERE value ->> 'CompanyID' = ?2 AND value ->> 'LocationID' = ?3), data ->> ?1) AS rate
         FROM records WHERE kind = 'Batch' AND rate > 0`,
      )
      .all(`$.${field}`, place.CompanyID, place.LocationID)
      .map(({ id, rate }): [number, number] => [Number(id), Number(rate)]);
  return (product, BatchID) => {
    const usual = number(product[field]);
    if (BatchID <= 0 || isShared || isSecret) return usual;
    known ??= new Map(read());
    return known.get(BatchID) ?? usual;
  };
}

/** How many times higher the sales rate of a product is than what the business gets for it: the customer pays the tax that it may hold. */
export function taxInRates(context: Context): (ProductID: number) => number {
  if (!counterHoldsTax(context)) return () => 1;
  const complete = productsAt(context);
  return (ProductID) => taxFactor(complete(context.store.get('Product', ProductID) ?? {}));
}

/** What the business gets for a piece that lies somewhere. */
export function ownPrices(request: Request): RateOf {
  const [rateOf, taxIn] = [ownRates(request, 'SalesRate'), taxInRates(request.context)];
  return (product, BatchID) => rateOf(product, BatchID) / taxIn(product.ProductID);
}
