import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { taxFactor } from '../business/gst.ts';
import { purchasesHoldTax } from '../business/settings.ts';

/*
 * What goods cost is told without tax, and a sales rate can hold it: then the customer pays it, and nobody earns by it. `tax` is how many
 * times higher that makes a price.
 */

/** For how much goods are sold that have cost so much, with a mark-up in per cent. Nobody may ask more than the `MRP` of a batch. */
export const soldFor = (cost: number, markUp: number, tax: number, MRP: unknown = 0): number =>
  Math.min(roundTo(cost * (1 + markUp / 100) * tax, 2), number(MRP) || Infinity);

/** What is earned on that cost at a price, in per cent. */
export const markUpOf = (cost: number, price: number, tax: number): number =>
  roundTo((price / tax / cost - 1) * 100, 2);

/** How many times higher the purchase rate of a product is than what its goods are worth, as it may hold their tax. */
export const taxInPurchases = (store: Store, taxes: Data): number => (purchasesHoldTax(store) ? taxFactor(taxes) : 1);
