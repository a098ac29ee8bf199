import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isJeweller } from '../../masters/business/settings.ts';
import { piecesOf } from '../record/sums-of-rows.ts';

/** Jewellers sell by weight: a row weighs as much as the pieces that it takes of its batches. */
export function weightsOf(store: Store, splits: readonly Data[]): Data {
  if (!isJeweller(store) || !splits.length) return {};
  const sum = (field: string) =>
    roundTo(
      splits.reduce((total, split) => {
        const batch = store.get('Batch', split.BatchID) ?? split;
        return total + piecesOf(split) * number(batch[field]);
      }, 0),
      4,
    );
  return { GrossWeight: sum('GrossWeight'), NetWeight: sum('NetWeight') };
}

/** What a row weighs whose weight nobody types: at jewellers as much as its batches say, elsewhere so much for each of it. */
export function weightsOfRow(store: Store, { Qty, Unit }: BDDTO, splits: readonly Data[]): Data {
  if (isJeweller(store)) return weightsOf(store, splits);
  const weight = roundTo(number(Qty) * (number(Unit) || 1), 4);
  return { GrossWeight: weight, NetWeight: weight };
}

/**
 * What a row weighs once somebody has typed another quantity. Nobody chooses the batch anew for what comes back at the counter, so
 * nothing else would tell.
 */
export function weightsTyped(store: Store, row: BDDTO, changed?: string): Data {
  const batch = store.get('Batch', row.BatchID);
  if (!['Qty', 'Free', 'UnitID'].includes(changed ?? '') || !number(batch?.GrossWeight)) return {};
  return weightsOf(store, [row]);
}
