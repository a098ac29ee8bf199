import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { taxIncluded } from '../masters/gst-party.ts';
import { fixedWarehouse } from '../masters/warehouses.ts';
import { rowsOf } from './access.ts';
import { inOneWarehouse } from './batch-splits.ts';
import { batchIn } from './currency.ts';
import { storeBatches } from './entered-batches.ts';
import type { Head } from './entry.ts';
import type { Goods } from './entry-goods.ts';

/** How the rows of a voucher are divided over warehouses and batches. */
interface Splits {
  /** As they were typed, and are shown again. */
  warehouses: Data[];
  batches: Data[];
  /** With the warehouse that some products always have. */
  all: Data[];
}

export function enteredSplits(context: Context, head: Head, body: Data, goods: Goods, before?: Data): Splits {
  const { kind, currency } = head;
  const { items, ids } = goods;
  const splitsOf = (list: unknown) =>
    rowsOf(list).map((split) => ({ ...split, BillingID: ids.get(split.BillingID) ?? 0 }));
  const warehouses: Data[] = splitsOf(body.WarehouseInwardJSON);
  const typed = splitsOf(body.BatchInwardJSON)
    // Somebody may have chosen batches for a row that he then left out.
    .filter(({ BillingID }) => BillingID)
    .map((batch) => batchIn(context.store, batch, currency));
  const isInclusive = head.BMDDTO.Taxation === taxIncluded;
  const entered = { kind, VouDate: head.VouDate, items, worth: currency.ForexRate, isInclusive, before };
  const batches = storeBatches(context, entered, typed).map(inOneWarehouse(context, head.state, items, before));
  const split = new Set([...warehouses, ...batches].map(({ BillingID }) => BillingID));
  const fixed = items.flatMap(({ BillingID, ProductID, Qty, Free }) => {
    const product = context.store.get('Product', ProductID)!;
    const WarehouseID = split.has(BillingID) ? 0 : fixedWarehouse(context, product, kind);
    return WarehouseID ? [{ BillingID, WarehouseID, Qty, Free }] : [];
  });
  const ofBatches = batches.map((batch) => ({ ...batch, WarehouseID: batch.QueryWarehouseID }));
  return { warehouses, batches, all: [...warehouses, ...fixed, ...ofBatches] };
}
