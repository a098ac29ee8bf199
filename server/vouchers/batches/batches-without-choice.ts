import { directionOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { isByWeight } from '../../masters/goods/weighed-pieces.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn } from '../record/series.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import type { Lot } from '../stock/where-goods-lie.ts';
import { lockOf, lotsOf } from './batches-in-stock.ts';
import { batchesNamed, batchOf } from './batches-of-rows.ts';

/**
 * The batches of rows that were taken over from an order, where there is nothing to choose: all of a row's goods lie in one batch
 * in one place, and in no other. Rows take them one after the other. A piece that is sold by its weight leaves whole, and never weighs
 * what was ordered: somebody has to say that it is the one.
 */
export function onlyBatches(context: Context, state: ScreenState, rows: readonly Data[]): Data[] {
  const kind = kindIn(context, state);
  const taken = new Map<string, number>();
  return rows.flatMap((row) => {
    // Goods without a price get that of their batch, as soon as somebody has chosen it.
    const isPriced = number(row.Rate) || isOn(row.IsRateTyped);
    if (!isPriced || !isOn(row.EnableBatchPopup) || directionOf(kind, row) !== 1) return [];
    const isFree = ({ BatchID }: Lot) => !lockOf(kind, context.store.get('Batch', BatchID), dateOf(state));
    const [lot, ...others] = lotsOf(context, state, row).filter(isFree);
    if (!lot || others.length || isByWeight(context.store, context.store.get('Batch', lot.BatchID))) return [];
    const key = `${lot.BatchID} ${lot.WarehouseID}`;
    const pieces = roundTo((taken.get(key) ?? 0) + piecesOf(row), 4);
    if (pieces > lot.pieces) return [];
    taken.set(key, pieces);
    const { BillingID, ProductID, UnitID, Conversion, Qty, Free } = row;
    const { BatchName } = batchOf(context.store, lot.BatchID)!;
    const split = { BillingID, ProductID, UnitID, Conversion, Qty, Free };
    return [{ ...split, BatchID: lot.BatchID, BatchName, QueryWarehouseID: lot.WarehouseID }];
  });
}

/** Rows with the names of the batches over which they are divided. */
export const withBatches = (rows: readonly Data[], batches: readonly Data[]): Data[] =>
  rows.map((row) => {
    const own = batches.filter(({ BillingID }) => BillingID === row.BillingID);
    return own.length ? { ...row, ...batchesNamed(own) } : row;
  });
