import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isJeweller } from '../../masters/business/settings.ts';
import { gramsInOne, weightsOfOne } from '../../masters/goods/weighed-pieces.ts';
import { movedBy, piecesOf } from '../record/sums-of-rows.ts';

/**
 * A row weighs as much as the pieces that it takes of its batches, once all of these were weighed. At jewellers it does so even if
 * some were not.
 */
export function weightsOf(store: Store, splits: readonly Data[]): Data {
  const batches = splits.map((split) => store.get('Batch', split.BatchID) ?? split);
  if (!splits.length || !(isJeweller(store) || batches.every(({ GrossWeight }) => number(GrossWeight)))) return {};
  const each = batches.map((batch) => weightsOfOne(store, batch));
  const sum = (field: 'GrossWeight' | 'NetWeight') =>
    roundTo(
      splits.reduce((total, split, index) => total + piecesOf(split) * each[index][field], 0),
      4,
    );
  return { GrossWeight: sum('GrossWeight'), NetWeight: sum('NetWeight') };
}

/**
 * What goods by the gram weigh that have no batch, such as old gold: as much as there is of them. Somebody can have typed more, with
 * their stones. What a row of another quantity weighed before says nothing.
 */
export function looseWeights(store: Store, row: BDDTO, earlier?: BDDTO): Data {
  const grams = gramsInOne(store, store.get('Product', row.ProductID));
  if (!grams) return {};
  const NetWeight = roundTo(piecesOf(row) * grams, 4);
  const isTyped = !!number(row.GrossWeight) && (row.GrossWeight !== earlier?.GrossWeight || row.Qty === earlier?.Qty);
  return { GrossWeight: isTyped ? row.GrossWeight : NetWeight, NetWeight };
}

/** What a row weighs whose weight nobody types: as much as its batches say, or so much for each of it. */
export function weightsOfRow(store: Store, row: BDDTO, splits: readonly Data[]): Data {
  const weights = weightsOf(store, splits);
  if (isJeweller(store) || weights.GrossWeight) return weights;
  const weight = roundTo(movedBy([row]) * (number(row.Unit) || 1), 4);
  return { GrossWeight: weight, NetWeight: weight };
}

/** What a row weighs, and one of it, once it is told in a unit that holds so many pieces: a box of 5 rods weighs as much as these. */
export function weightsInUnit(row: BDDTO, holds: unknown): Data {
  const part = (number(holds) || 1) / (number(row.Conversion) || 1);
  const fields = (['Unit', 'GrossWeight', 'NetWeight'] as const).filter((field) => number(row[field]));
  return Object.fromEntries(fields.map((field) => [field, roundTo(number(row[field]) * part, 4)]));
}

/**
 * What a row weighs once somebody has typed another quantity. Nobody chooses the batch anew for what comes back at the counter, so
 * nothing else would tell.
 */
export function weightsTyped(store: Store, row: BDDTO, changed?: string): Data {
  if (!['Qty', 'Free', 'UnitID'].includes(changed ?? '')) return {};
  if (!row.BatchName) return looseWeights(store, { ...row, GrossWeight: 0 });
  return number(store.get('Batch', row.BatchID)?.GrossWeight) ? weightsOf(store, [row]) : {};
}
