import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { keepsBatches } from '../../masters/goods/products.ts';
import { warehousesAt } from '../../masters/goods/warehouses.ts';
import { piecesOf, sum } from '../record/sums-of-rows.ts';
import { batchesSaid, openParts, partsLeft, piecesWanted, type Wanted } from '../stock/where-goods-lie.ts';
import { batchOf } from './batches-of-rows.ts';

/**
 * How many pieces of each batch somebody has typed in the lines that were offered of an earlier row. `except` is the voucher in
 * hand.
 */
export function piecesTyped(
  { database, store }: Context,
  row: BDDTO,
  lines: readonly Data[],
  except: number,
): Required<Wanted>[] {
  const Conversion = number(row.Conversion) || 1;
  const left = partsLeft(database, row.BillingID, except);
  const ofBatches = lines.filter((line) => number(line.BatchID));
  return [...Map.groupBy(ofBatches, (line) => number(line.BatchID))].map(([BatchID, own]) => {
    const pieces = piecesOf({ Qty: sum(own, 'ImportQty', 4), Conversion });
    const lot = left.filter((part) => part.BatchID === Math.max(0, BatchID));
    const open = Math.max(0, sum(lot, 'pieces', 4));
    if (pieces > open)
      throw new Refusal(
        `Only ${roundTo(open / Conversion, 4)} of "${row.ProductName}", ${batchOf(store, BatchID)?.BatchName}, are open.`,
      );
    return { BatchID, pieces };
  });
}

/**
 * Goods go back in the batches in which they came, and into the warehouses that they left: the splits of a row that takes
 * goods of an earlier document back. What somebody has `typed` for each batch stays that.
 */
export function splitsBack(context: Context, row: BDDTO, typed: readonly Wanted[], except: number): Data[] {
  const { database, store } = context;
  const { BillingID, ProductID, RefBillingID } = row;
  const Conversion = number(row.Conversion) || 1;
  const here = new Set(warehousesAt(context).map(({ WarehouseID }) => WarehouseID));
  let [quantity, free] = [number(row.Qty), number(row.Free)];
  const parts = openParts(
    database,
    RefBillingID,
    piecesOf(row),
    typed.length ? typed : batchesSaid(store, row),
    except,
  );
  if (!parts.some(({ BatchID }) => BatchID) && !keepsBatches(store, store.get('Product', ProductID) ?? {})) return [];
  // Free pieces come along with those that were typed, and are told apart from them.
  const said = piecesWanted(typed);
  return parts.map(({ BatchID, WarehouseID, pieces }) => {
    const part = roundTo(pieces / Conversion, 4);
    const most = typed.length ? roundTo((said.get(BatchID) ?? 0) / Conversion, 4) : quantity;
    const Qty = Math.min(part, quantity, most);
    said.set(BatchID, roundTo((most - Qty) * Conversion, 4));
    const Free = Math.min(roundTo(part - Qty, 4), free);
    quantity = roundTo(quantity - Qty, 4);
    free = roundTo(free - Free, 4);
    const batch = BatchID ? { BatchID, BatchName: store.get('Batch', BatchID)?.BatchName ?? '' } : withoutBatch;
    const QueryWarehouseID = here.has(WarehouseID) ? WarehouseID : 0;
    return { BillingID, ProductID, ...batch, QueryWarehouseID, Qty, Free, Conversion };
  });
}
