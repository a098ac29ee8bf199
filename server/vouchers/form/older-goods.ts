import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { lotsOf } from '../batches/batches-in-stock.ts';
import { batchOf } from '../batches/batches-of-rows.ts';
import { kindIn } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { weightsOfRow } from '../stock/weights-of-rows.ts';
import type { Lot } from '../stock/where-goods-lie.ts';
import { productRow } from './product-rows.ts';

/*
 * Batches that lie here and that no purchase has brought, such as medicine from before the books began. They go back to a supplier
 * like any other, at their cost, though no bill names them.
 */

/**
 * Where these batches of a product lie, without what other rows of the return take already. A batch that only a sister company has
 * bought is older than the books of this one.
 */
function olderLots(context: Context, state: ScreenState, ProductID: number, rows: readonly BDDTO[]): Lot[] {
  const kind = kindIn(context, state);
  if (kind.trade !== 'buys' || !isReturn(kind) || !kind.ledger) return [];
  const bought = prepared(
    context.database,
    `SELECT 1 FROM movements CROSS JOIN vouchers USING (VouID)
     WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ?
       AND VoucherType IN ('Purchase', 'Purchase Challan') LIMIT 1`,
  );
  const isOlder = ({ BatchID }: Lot) => !bought.get(context.place.CompanyID, ProductID, Math.max(0, BatchID));
  const taken = new Map<number, number>();
  for (const row of rows)
    if (row.ProductID === ProductID && row.BatchID)
      taken.set(row.BatchID, roundTo((taken.get(row.BatchID) ?? 0) + piecesOf(row), 4));
  return lotsOf(context, state, { ProductID })
    .filter(isOlder)
    .map((lot) => {
      const gone = Math.min(lot.pieces, taken.get(lot.BatchID) ?? 0);
      taken.set(lot.BatchID, roundTo((taken.get(lot.BatchID) ?? 0) - gone, 4));
      return { ...lot, pieces: roundTo(lot.pieces - gone, 4) };
    })
    .filter(({ pieces }) => pieces > 0);
}

/** They stand below the lines of the bills from which somebody chooses what goes back. */
export function olderLines(context: Context, state: ScreenState, ProductID: number, rows: readonly BDDTO[]): Data[] {
  const lots = Map.groupBy(olderLots(context, state, ProductID, rows), ({ BatchID }) => BatchID);
  return [...lots].map(([BatchID, own]) => {
    const { ProductName, ProductCode, UnitID, Rate } = productRow(context, state, ProductID, { BatchID });
    const Pending = roundTo(
      own.reduce((total, { pieces }) => total + pieces, 0),
      4,
    );
    return {
      ...{ ProductID, ProductName, ProductCode, UnitID, Rate, BatchID },
      BatchName: batchOf(context.store, BatchID)?.BatchName ?? '',
      UnitName: context.store.get('UnitName', UnitID)?.ComboName ?? '',
      BillingID: 0,
      DocNo: 'In stock, no bill',
      Qty: Pending,
      Pending,
      ImportQty: 0,
    };
  });
}

/** The rows with which such batches go back, and from where these leave. */
export function olderRows(
  context: Context,
  state: ScreenState,
  rows: readonly BDDTO[],
  chosen: readonly Data[],
): { rows: BDDTO[]; batches: Data[] } {
  const taken = chosen.map(({ ProductID, BatchID, ImportQty }) => {
    const { BatchName = '' } = batchOf(context.store, BatchID) ?? {};
    const row: BDDTO = {
      ...productRow(context, state, ProductID, { BatchID }),
      ...{ BillingID: billingID(context), BatchID, BatchName, Qty: ImportQty, Free: 0 },
    };
    let left = number(ImportQty);
    const splits = olderLots(context, state, number(ProductID), rows)
      .filter((lot) => lot.BatchID === BatchID)
      .map(({ WarehouseID, pieces }) => {
        const Qty = Math.min(left, pieces);
        left = roundTo(left - Qty, 4);
        const { BillingID } = row;
        return { BillingID, ProductID, BatchID, BatchName, QueryWarehouseID: WarehouseID, Qty, Free: 0, Conversion: 1 };
      })
      .filter(({ Qty }) => Qty > 0);
    if (left > 0) throw new Refusal(`Only ${roundTo(ImportQty - left, 4)} of "${row.ProductName}" are in stock.`);
    return { row: { ...row, ...weightsOfRow(context.store, row, splits) }, splits };
  });
  return { rows: taken.map(({ row }) => row), batches: taken.flatMap(({ splits }) => splits) };
}
