import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isJeweller } from '../business/settings.ts';
import { unitsOf } from './products.ts';

/*
 * Jewellers may sell by the piece or by the gram. A ring by the piece is one, and weighs what its batch says. A chain of 8.4 g by the
 * gram is 8.4, and weighs no more than that.
 */

/** How many grams one of a unit is, by the names that people and GST give it. */
const grams: Record<string, number> = Object.fromEntries([
  ...['G', 'GM', 'GMS', 'GRM', 'GRMS', 'GRAM', 'GRAMS'].map((name) => [name, 1]),
  ...['KG', 'KGS', 'KILO', 'KILOGRAM', 'KILOGRAMS'].map((name) => [name, 1000]),
]);

/** How many grams one of a product's first unit is; 0 for goods by the piece. */
export function gramsInOne(store: Store, product: Data | undefined): number {
  if (!product || !isJeweller(store)) return 0;
  const { ComboName, AliasName } = store.get('UnitName', unitsOf(product)[0].UnitID) ?? {};
  const [named] = [ComboName, AliasName].map((name) => grams[String(name ?? '').toUpperCase()]).filter(Boolean);
  return named ?? 0;
}

/** What a batch weighs without its stones. People may have told its whole weight alone. */
const netOf = ({ GrossWeight, NetWeight }: Data): number => number(NetWeight) || number(GrossWeight);

/** Whether a batch is a piece that is sold by its weight: whoever scans its label means all of it. */
export const isByWeight = (store: Store, batch: Data | undefined): batch is Data =>
  !!batch && gramsInOne(store, store.get('Product', batch.ProductID)) > 0;

/** How many of its first unit such a piece is, such as 8.4; 0 for all other goods, and where nobody has told its weight. */
export function sizeOfPiece(store: Store, batch: Data | undefined): number {
  const each = number(batch?.GrossWeight) ? gramsInOne(store, store.get('Product', batch!.ProductID)) : 0;
  return each ? roundTo(netOf(batch!) / each, 4) : 0;
}

/** What one of its product's first unit weighs in a batch. A gram weighs a gram, and its share of the stones. */
export function weightsOfOne(store: Store, batch: Data): Record<'GrossWeight' | 'NetWeight', number> {
  const [GrossWeight, NetWeight] = [batch.GrossWeight, batch.NetWeight].map(number);
  const each = GrossWeight ? gramsInOne(store, store.get('Product', batch.ProductID)) : 0;
  return each ? { GrossWeight: (each * GrossWeight) / netOf(batch), NetWeight: each } : { GrossWeight, NetWeight };
}
