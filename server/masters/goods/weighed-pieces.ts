import { gramsOf } from '../../../src/app/core/constants/weights.ts';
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

/** How many grams one of a product's first unit is; 0 for goods by the piece. */
export function gramsInOne(store: Store, product: Data | undefined): number {
  if (!product || !isJeweller(store)) return 0;
  const { ComboName, AliasName } = store.get('UnitName', unitsOf(product)[0].UnitID) ?? {};
  return gramsOf(ComboName) || gramsOf(AliasName);
}

/** What is charged for such a piece beside its metal. */
export const chargesOfPiece = 'WastageRate MCPerQty MCPerPC StoneAmount HallmarkCharges OtherCharges';

/** What a batch weighs without its stones. People may have told its whole weight alone. */
const netOf = ({ GrossWeight, NetWeight }: Data): number => number(NetWeight) || number(GrossWeight);

/** Whether a batch is a piece that is sold by its weight: whoever scans its label means all of it. */
export const isByWeight = (store: Store, batch: Data | undefined): batch is Data =>
  !!batch && gramsInOne(store, store.get('Product', batch.ProductID)) > 0;

/** How many pieces a batch was when it came: one chain, or ten coins once it says what each weighs on the average. */
export const piecesIn = ({ GrossWeight, AvgWeight }: Data): number =>
  number(AvgWeight) ? Math.max(1, Math.round(number(GrossWeight) / number(AvgWeight))) : 1;

/**
 * How many of its first unit such a piece is, such as 8.4; 0 for all other goods, and where nobody has told its weight.
 */
export function sizeOfPiece(store: Store, batch: Data | undefined): number {
  const each = number(batch?.GrossWeight) ? gramsInOne(store, store.get('Product', batch!.ProductID)) : 0;
  return each ? roundTo(netOf(batch!) / each / piecesIn(batch!), 4) : 0;
}

/** How many pieces so much of a batch is, counted in its product's first unit. */
export function countOfPieces(store: Store, batch: Data, quantity: number): number {
  const size = number(batch.AvgWeight) ? sizeOfPiece(store, batch) : 0;
  return size ? Math.max(1, Math.round(quantity / size)) : 1;
}

/** How much of a batch leaves with one piece, if so much of it lies there: one coin, or all that there is of a chain. */
export const onePieceOf = (store: Store, batch: Data, lying: number): number =>
  countOfPieces(store, batch, lying) > 1 || !lying ? sizeOfPiece(store, batch) : lying;

/** What one of its product's first unit weighs in a batch. A gram weighs a gram, and its share of the stones. */
export function weightsOfOne(store: Store, batch: Data): Record<'GrossWeight' | 'NetWeight', number> {
  const [GrossWeight, NetWeight] = [batch.GrossWeight, batch.NetWeight].map(number);
  const each = gramsInOne(store, store.get('Product', batch.ProductID));
  if (!each) return { GrossWeight, NetWeight };
  return { GrossWeight: GrossWeight ? (each * GrossWeight) / netOf(batch) : each, NetWeight: each };
}
