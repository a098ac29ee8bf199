import { isInBatches, withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { directionOf, isRemaking, isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { productsAt } from '../../masters/goods/products.ts';
import { checkStock, lockOf } from '../batches/batches-in-stock.ts';
import { takesFromOne } from '../batches/batches-of-rows.ts';
import { movedBy, sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import {
  dividedBy,
  hasMoved,
  type Lot,
  type Part,
  partsLeft,
  partsMoved,
  partsTaken,
} from '../stock/where-goods-lie.ts';

/** What a voucher was before it was changed. It may keep that, whatever holds for new ones. */
interface Earlier {
  rows: ReadonlyMap<unknown, BDDTO>;
  /** The rows that were divided over batches. */
  divided: ReadonlySet<unknown>;
  batches: ReadonlySet<unknown>;
}

/** All batches that a saved voucher names. */
export const batchesIn = (saved?: VoucherBefore): ReadonlySet<unknown> =>
  new Set([...(saved?.items ?? []), ...(saved?.records.BIList ?? [])].map(({ BatchID }: Data) => BatchID));

function earlierIn(before?: VoucherBefore): Earlier {
  const rows: BDDTO[] = before?.items ?? [];
  const splits: Data[] = before?.records.BIList ?? [];
  return {
    rows: new Map(rows.map((row) => [row.BillingID, row])),
    divided: new Set(splits.map(({ BillingID }) => BillingID)),
    batches: batchesIn(before),
  };
}

function refuseUndivided(context: Context, row: BDDTO, own: readonly Data[], earlier: Earlier, place: number): void {
  // Parts that went the other way would take more of one batch than the row says, and hide it in another.
  const isMixed = own.some((split) => [split.Qty, split.Free].some((pieces) => number(pieces) * movedBy([row]) < 0));
  if (own.length && (isMixed || movedBy(own) !== movedBy([row])))
    throw new Refusal(`"${row.ProductName}" is not divided over warehouses or batches to the end.`);
  const isTracked = isInBatches(productsAt(context)(context.store.get('Product', row.ProductID) ?? {}));
  // Older vouchers are from before their goods were kept in batches.
  const old = earlier.rows.get(row.BillingID);
  const hadNone = old && !old.BatchID && !earlier.divided.has(row.BillingID);
  if (isTracked && !hadNone && !row.BatchID && !own.some((split) => split.BatchID))
    throw new Refusal(`Choose the batch of "${row.ProductName}".`, { UnsaidRow: place });
}

/** Refuses more than one batch in a row where the business wants a row for each, unless the voucher had them already. */
export function refuseSeveral({ store }: Context, own: readonly Data[], earlier: ReadonlySet<unknown>): void {
  const batches = new Set(own.map(({ BatchID }) => BatchID));
  const isNew = batches.size > 1 && ![...batches].every((id) => earlier.has(id));
  if (!isNew || !takesFromOne(store)) return;
  const { ProductName } = store.get('Product', own[0].ProductID) ?? {};
  throw new Refusal(`"${ProductName}": a row takes its goods from one batch. Add a row for each.`);
}

/** Refuses batches of other goods: these would lie there no more, though nothing of them has moved. */
function refuseForeign({ store }: Context, row: BDDTO, own: readonly Data[], earlier: Earlier): void {
  const foreign = [row, ...own]
    .filter(({ BatchID }) => BatchID && !earlier.batches.has(BatchID))
    .map(({ BatchID }) => store.get('Batch', BatchID))
    .find((batch) => batch && batch.ProductID !== row.ProductID);
  if (foreign) throw new Refusal(`Batch "${foreign.BatchName}" is not one of "${row.ProductName}".`);
}

/**
 * Refuses batches that the line did not bring whose goods go back, or more of them than it has out. Lines of older books may not know
 * their batches. `goingBack` counts what other rows of the voucher have taken of the same line.
 */
function refuseOthers(
  context: Context,
  parts: readonly Part[],
  row: BDDTO,
  earlier: Earlier,
  except: number | undefined,
  goingBack: Map<string, number>,
): void {
  const left = partsLeft(context.database, row.RefBillingID, except);
  if (!left.some(({ BatchID }) => BatchID)) return;
  for (const [BatchID, own] of Map.groupBy(parts, (part) => part.BatchID)) {
    const open = sum(
      left.filter((part) => part.BatchID === BatchID),
      'pieces',
      4,
    );
    const key = `${row.RefBillingID} ${BatchID}`;
    const pieces = roundTo((goingBack.get(key) ?? 0) + Math.abs(sum(own, 'pieces', 4)), 4);
    goingBack.set(key, pieces);
    if (earlier.batches.has(BatchID) || pieces <= open) continue;
    const name = context.store.get('Batch', BatchID)?.BatchName ?? withoutBatch.BatchName;
    throw new Refusal(`Only ${Math.max(0, open)} of "${row.ProductName}", ${name}, can go back from its bill.`);
  }
}

/**
 * Refuses to take out of a saved row what others have taken from it: a telephone that came back would else lie here twice, and the
 * one that stands in its place would be gone unsold.
 */
function refuseTakenOut({ database, store }: Context, parts: readonly Part[], { BillingID, ProductName }: BDDTO): void {
  const taken = partsTaken(database, BillingID);
  const had = taken.length ? partsMoved(database, BillingID) : [];
  for (const { BatchID } of taken) {
    const [now, before, gone] = [parts, had, taken].map((all) =>
      Math.abs(
        sum(
          all.filter((part) => part.BatchID === BatchID),
          'pieces',
          4,
        ),
      ),
    );
    if (now >= Math.min(before, gone)) continue;
    const batch = BatchID ? `, ${store.get('Batch', BatchID)?.BatchName},` : '';
    throw new Refusal(`${gone} of "${ProductName}"${batch} are already imported in other voucher.`);
  }
}

/** Refuses batches that may not leave. */
function refuseBatches(
  context: Context,
  { kind, VouDate }: Voucher,
  row: BDDTO,
  own: readonly Data[],
  earlier: Earlier,
): void {
  refuseSeveral(context, own, earlier.batches);
  for (const { BatchID } of number(row.Qty) > 0 ? [row, ...own] : []) {
    const batch = BatchID && !earlier.batches.has(BatchID) ? context.store.get('Batch', BatchID) : undefined;
    const lock = lockOf(kind, batch, VouDate);
    if (lock) throw new Refusal(lock);
  }
}

/** Goods that move are divided over their warehouses or batches without a rest; some have to be. */
export function checkSplits(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { items, kind } = voucher;
  if (!kind.stock) return;
  const earlier = earlierIn(before);
  const splits = Map.groupBy(voucher.splits, ({ BillingID }) => BillingID);
  const partsOf = dividedBy(voucher);
  const taken: Lot[] = [];
  const goingBack = new Map<string, number>();
  for (const row of items) {
    // What was counted and found right stays where it is.
    if (hasMoved(context.database, row.RefBillingID, kind) || (isRemaking(kind) && !movedBy([row]))) continue;
    const own = splits.get(row.BillingID) ?? [];
    refuseUndivided(context, row, own, earlier, items.indexOf(row) + 1);
    refuseForeign(context, row, own, earlier);
    if (earlier.rows.has(row.BillingID)) refuseTakenOut(context, partsOf(row), row);
    if (number(row.RefBillingID) && (isReturn(kind) || isOn(row.IsReturn)))
      refuseOthers(context, partsOf(row), row, earlier, before?.VouID, goingBack);
    if (directionOf(kind, row) !== 1) continue;
    refuseBatches(context, voucher, row, own, earlier);
    // Older bills of the counter did not say from which warehouse a batch came.
    const old = own.length ? undefined : earlier.rows.get(row.BillingID);
    const isKept = old?.BatchID === row.BatchID && number(row.Qty) <= number(old?.Qty);
    if (!isKept && !row.NoInventory) taken.push(...partsOf(row).filter(({ BatchID }) => BatchID));
  }
  checkStock(context, voucher, taken, before?.VouID);
}
