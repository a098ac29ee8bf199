import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { weightsOfOne } from '../../masters/goods/weighed-pieces.ts';
import type { Lot } from './where-goods-lie.ts';

/*
 * What lies in stock weighs what its batches say. A row bears the weight of its paper instead, which somebody may have typed,
 * and which stays when a ring is weighed anew. If stock asked the rows, rings that have gone would leave a rest behind.
 */

const weights = ['GrossWeight', 'NetWeight'] as const;

type Weights = Record<(typeof weights)[number], number>;

/** What the parts of a row weigh in stock. What it weighs beside its weighed batches belongs to its other goods, by their pieces. */
export function weightsInStock(database: DatabaseSync, row: Data, parts: readonly Lot[]): Weights[] {
  const store = new Store(database);
  const weighed = parts.map(({ BatchID }) => {
    const batch = BatchID ? store.get('Batch', BatchID) : undefined;
    return number(batch?.GrossWeight) > 0 ? weightsOfOne(store, batch!) : undefined;
  });
  const counts = parts.map(({ pieces }) => Math.abs(pieces));
  const others = counts.reduce((total, count, index) => (weighed[index] ? total : total + count), 0);
  const own = (field: keyof Weights) => {
    const known = weighed.map((each, index) => counts[index] * number(each?.[field]));
    const rest = Math.abs(number(row[field])) - known.reduce((total, weight) => total + weight, 0);
    const each = Math.max(0, rest) / (others || 1);
    return known.map((weight, index) => roundTo(weighed[index] ? weight : counts[index] * each, 4));
  };
  const [gross, net] = weights.map(own);
  return parts.map((_, index) => ({ GrossWeight: gross[index], NetWeight: net[index] }));
}
