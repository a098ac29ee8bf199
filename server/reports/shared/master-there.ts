import type { Data } from '../../../src/app/kit/data.ts';
import { detailsAt, ratesAt } from '../../masters/goods/products.ts';
import type { Request } from './request.ts';

/**
 * Tells what the master of a product says at the place of a row: its rates and its usual discount. All else in reports knows those of the
 * place where somebody reads them.
 */
export function masterThere({ context: { store } }: Request): (row: Data) => Data {
  const known = new Map<string, Data>();
  return ({ ProductID, LocationID }) => {
    const key = `${ProductID} ${LocationID}`;
    let there = known.get(key);
    if (!there) {
      const product = store.get('Product', ProductID) ?? {};
      there = { ...ratesAt(product, LocationID), DiscountRate: detailsAt(product, LocationID).DiscountRate };
      known.set(key, there);
    }
    return there;
  };
}
