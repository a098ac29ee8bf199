import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { gramsInOne, sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';

/** What one of a unit costs in a piece, and how much of that is for its metal alone; 0 for goods by the piece. */
export interface PriceInPiece {
  Rate: number;
  MetalRate: number;
}

/**
 * What a piece costs that is sold by the gram: its metal at a rate, with what is wasted of it, and what is charged for making it, its
 * stones, the hallmark and all else. The answer is for one of a unit, which holds `Conversion` of the product's first one, so that a
 * part of the piece bears its part of the charges. `worth` is what one of the currency of the rate is worth in that of the books.
 */
export function priceInPiece(
  store: Store,
  batch: Data | undefined,
  rate: number,
  { Conversion = 1, worth = 1 }: { Conversion?: number; worth?: number } = {},
): PriceInPiece {
  const grams = batch ? gramsInOne(store, store.get('Product', batch.ProductID)) : 0;
  // Goods by the piece have their whole price already, whatever was noted with them.
  if (!batch || !grams) return { Rate: rate, MetalRate: 0 };
  const { MCPerQty, MCPerPC, StoneAmount, HallmarkCharges, OtherCharges } = batch;
  const each = [MCPerPC, StoneAmount, HallmarkCharges, OtherCharges].reduce((sum, charge) => sum + number(charge), 0);
  const size = sizeOfPiece(store, batch);
  const charges = ((number(MCPerQty) * grams + (size && each / size)) * Conversion) / (worth || 1);
  const wasted = (rate * number(batch.WastageRate)) / 100;
  // Goods that have no price yet get none from their charges.
  if (!rate || !(charges || wasted)) return { Rate: rate, MetalRate: rate };
  return { Rate: exactRate(rate + wasted + charges, size / Conversion), MetalRate: rate };
}

/** A rate with as few places as can be, so that many pieces of a size still come to their price. */
function exactRate(rate: number, size: number): number {
  const isExact = (places: number) =>
    Math.abs(roundTo(rate, places) - rate) * Math.max(1, size) < 1e-4 &&
    roundTo(roundTo(rate, places) * size, 2) === roundTo(rate * size, 2);
  return roundTo(rate, [2, 3, 4, 5, 6, 7].find(isExact) ?? 8);
}
