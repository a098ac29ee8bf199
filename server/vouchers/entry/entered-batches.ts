import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { fixedWarehouse } from '../../masters/goods/warehouses.ts';
import { taxIncluded } from '../../masters/parties/gst-party.ts';
import { inOneWarehouse } from '../batches/batches-in-stock.ts';
import { storeBatches } from '../batches/storing-batches.ts';
import { batchIn } from '../record/currency.ts';
import { rowsOf } from '../record/requests.ts';
import type { Goods } from './entered-goods.ts';
import type { Head } from './head.ts';
import type { VoucherBefore } from '../record/voucher.ts';

/** How the rows of a voucher are divided over warehouses and batches. */
interface Splits {
  /** As they were typed, and are shown again. */
  warehouses: Data[];
  batches: Data[];
  /** With the warehouse that some products always have. */
  all: Data[];
}

export function enteredSplits(context: Context, head: Head, body: Data, goods: Goods, before?: VoucherBefore): Splits {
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
