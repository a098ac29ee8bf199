import { consumed } from '../../../src/app/core/constants/voucher-kinds.ts';
import { isInBatches } from '../../../src/app/core/constants/vocabulary.ts';
import { usedAt } from '../../../src/app/core/production-cost.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { insideRate, seesCosts } from '../../masters/goods/products.ts';
import { unitOfRow } from '../../masters/goods/units.ts';
import { dateOf } from '../record/requests.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { stockInTurn } from './cost-of-pieces.ts';
import { toPieces } from './worth.ts';

/**
 * What one of the material in a row of a production is expected to cost, for pieces that are missing or that nobody has billed yet.
 * The rate of the row tells what all of it has cost. Where that was typed as 0, or nobody expected anything `before`, it costs nothing.
 * Undefined for other goods, and for batches: they say themselves what they have cost.
 */
export function expectedOfMaterial(context: Context, row: BDDTO, day: string, before?: BDDTO): number | undefined {
  const product = row.ListName === consumed && context.store.get('Product', row.ProductID);
  if (!product || isInBatches(product)) return undefined;
  const isKnown = isOn(row.IsRateTyped) || (before?.ProductID === row.ProductID && before?.UnitID === row.UnitID);
  return number(row.CostRate) || (isKnown ? 0 : insideRate(context.store, unitOfRow(context, row, day)));
}

/** What the material in a row of a production costs while that is typed: so much less the stock is worth without it. */
export function costOfMaterial(context: Context, state: ScreenState, row: BDDTO, changed?: string): Data {
  const { database, place } = context;
  const [day, id] = [dateOf(state), number(state.TDTO?.VouID)];
  const expected = expectedOfMaterial(context, row, day);
  if (expected === undefined || !number(row.Qty) || !seesCosts(context)) return {};
  const CostRate = changed === 'Rate' ? number(row.Rate) : expected;
  const goods = { ProductID: number(row.ProductID), BatchID: 0 };
  const stock = stockInTurn(database, place.CompanyID)(goods, day, id || Number.MAX_SAFE_INTEGER);
  // What a saved production has used is there again while it is corrected.
  const { used } = prepared(
    database,
    `SELECT coalesce(-sum(Owned), 0) AS used FROM movements
     WHERE VouID = ? AND ProductID = ? AND BatchID = 0 AND VouDate <= ? AND Owned < 0`,
  ).get(id, goods.ProductID, day)!;
  const before = toPieces(stock.pieces + Number(used) - number(row.UsedAbove));
  const { known, unbilled } = stock.between(before, toPieces(before - piecesOf(row)));
  const cost = roundTo(known + (unbilled * CostRate) / (number(row.Conversion) || 1), 2);
  return { ...usedAt(row, cost), CostRate };
}
