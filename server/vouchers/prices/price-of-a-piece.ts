import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { chargesOfPiece, gramsInOne, sizeOfPiece } from '../../masters/goods/weighed-pieces.ts';

/** What one of a unit costs in a piece, and how much of that is for its metal alone; 0 for goods by the piece. */
export interface PriceInPiece {
  Rate: number;
  MetalRate: number;
}

interface Terms {
  /** How many of the product's first unit one of the unit holds in which the price is told. */
  Conversion?: number;
  /** What one of its currency is worth in that of the books. */
  worth?: number;
}

/** What is paid for in each gram of a piece, by the names under which papers tell it. */
function partsOfRate(store: Store, batch: Data, grams: number, rate: number, { Conversion = 1, worth = 1 }: Terms) {
  const [wastage, each, once, stones, hallmark, others] = chargesOfPiece
    .split(' ')
    .map((field) => number(batch[field]));
  const size = sizeOfPiece(store, batch);
  const ofGram = (charge: number) => (charge * grams * Conversion) / (worth || 1);
  const ofPiece = (charge: number) => (size && (charge / size) * Conversion) / (worth || 1);
  return {
    metal: rate,
    wastage: (rate * wastage) / 100,
    making: ofGram(each) + ofPiece(once),
    stones: ofPiece(stones),
    hallmark: ofPiece(hallmark),
    others: ofPiece(others),
  };
}

/**
 * What a piece costs that is sold by the gram: its metal at a rate, with what is wasted of it, and what is charged for making it, its
 * stones, the hallmark and all else. The answer is for one of a unit, so that a part of the piece bears its part of the charges.
 */
export function priceInPiece(store: Store, batch: Data | undefined, rate: number, terms: Terms = {}): PriceInPiece {
  const grams = batch ? gramsInOne(store, store.get('Product', batch.ProductID)) : 0;
  // Goods by the piece have their whole price already, whatever was noted with them.
  if (!batch || !grams) return { Rate: rate, MetalRate: 0 };
  const parts = partsOfRate(store, batch, grams, rate, terms);
  const whole = Object.values(parts).reduce((sum, part) => sum + part, 0);
  // Goods that have no price yet get none from their charges.
  if (!rate || whole === rate) return { Rate: rate, MetalRate: rate };
  return { Rate: exactRate(whole, sizeOfPiece(store, batch) / (terms.Conversion ?? 1)), MetalRate: rate };
}

/**
 * What the amount of a row is made of that has sold a piece, as its paper tells it; nothing where it is for the metal alone, or where
 * somebody has typed another rate.
 */
export function partsOfAmount(store: Store, row: BDDTO, batch: Data): [name: string, amount: number][] {
  const { MetalRate, Qty, Conversion, ForexRate: worth } = row;
  const grams = gramsInOne(store, store.get('Product', row.ProductID));
  if (!grams || !number(MetalRate) || MetalRate === row.Rate) return [];
  const rates = Object.entries(partsOfRate(store, batch, grams, number(MetalRate), { Conversion, worth }));
  const parts = rates.filter(([, rate]) => rate).map(([name, rate]) => [name, rate * number(Qty)] as const);
  const whole = parts.reduce((sum, [, amount]) => sum + amount, 0);
  if (Math.abs(whole - number(row.Amount)) > 0.02) return [];
  const amounts = divide(
    number(row.Amount),
    parts.map(([, amount]) => amount),
  );
  return parts.map(([name], index) => [name, amounts[index]]);
}

/** A rate with as few places as can be, so that many pieces of a size still come to their price. */
function exactRate(rate: number, size: number): number {
  const isExact = (places: number) =>
    Math.abs(roundTo(rate, places) - rate) * Math.max(1, size) < 1e-4 &&
    roundTo(roundTo(rate, places) * size, 2) === roundTo(rate * size, 2);
  return roundTo(rate, [2, 3, 4, 5, 6, 7].find(isExact) ?? 8);
}
