import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { fixedWarehouse } from '../../masters/goods/warehouses.ts';
import { inOneWarehouse } from '../batches/batches-in-stock.ts';
import { storeBatches } from '../batches/storing-batches.ts';
import { batchIn } from '../record/currency.ts';
import { rowsOf } from '../record/requests.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { mainWarehouse } from '../stock/where-goods-lie.ts';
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
  const { CompanyID, LocationID } = before ?? context.place;
  const place = { CompanyID, LocationID };
  const entered = { kind, place, VouDate: head.VouDate, items, worth: currency.ForexRate, isInclusive, before };
  const batches = storeBatches(context, entered, typed).map(inOneWarehouse(context, head.state, items, before));
  const split = new Set([...warehouses, ...batches].map(({ BillingID }) => BillingID));
  const fixedBefore = warehousesBefore(context, kind, before);
  const fixed = items.flatMap(({ BillingID, ProductID, Qty, Free }) => {
    if (split.has(BillingID)) return [];
    const WarehouseID = fixedBefore(BillingID, ProductID) ?? fixedIn(context, ProductID, kind);
    return WarehouseID ? [{ BillingID, WarehouseID, Qty, Free }] : [];
  });
  const ofBatches = batches.map((batch) => ({ ...batch, WarehouseID: batch.QueryWarehouseID }));
  return { warehouses, batches, all: [...warehouses, ...fixed, ...ofBatches] };
}

const fixedIn = (context: Context, ProductID: unknown, kind: VoucherKind): number =>
  fixedWarehouse(context, context.store.get('Product', ProductID)!, kind);

/**
 * Goods of a stored row stay in the warehouse that their product named on that day; 0 where it named none, so that they lie where the
 * header says. Undefined for new rows and for those that somebody had divided himself.
 */
function warehousesBefore({ database }: Context, kind: VoucherKind, before?: VoucherBefore) {
  const saved = rowsBefore(before);
  const { WIList = [], BIList = [], BMDDTO } = before?.records ?? {};
  const divided = new Set([...WIList, ...BIList].map((part: Data) => part.BillingID));
  const usual = number(BMDDTO?.FromWarehouseID) || mainWarehouse;
  const lay = prepared(database, 'SELECT DISTINCT WarehouseID FROM movements WHERE BillingID = ? AND VouID = ?');
  return (row: unknown, ProductID: unknown): number | undefined => {
    if (kind.internal || isReturn(kind) || saved.get(row)?.ProductID !== ProductID || divided.has(row))
      return undefined;
    const [own, other] = lay.all(number(row), before!.VouID);
    if (!own || other) return undefined;
    return own.WarehouseID === usual ? 0 : Number(own.WarehouseID);
  };
}
