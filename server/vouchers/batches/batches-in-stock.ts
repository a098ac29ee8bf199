import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, type Place, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { voucherSettings } from '../../masters/business/settings.ts';
import { expiryOf } from '../../masters/goods/batches.ts';
import { pieceNameOf } from '../../masters/goods/units.ts';
import { kindIn } from '../record/series.ts';
import { namesWarehouse } from '../stock/warehouses-of-rows.ts';
import type { Lot } from '../stock/where-goods-lie.ts';
import type { ScreenState, StoredVoucher } from '../record/voucher.ts';

/** Why no more of a batch can leave. Where the row in hand may count in another unit, `unit` says in which one the stock is told. */
export const tooFew = (stock: number, BatchName: unknown, unit = ''): string =>
  stock > 0
    ? `Only ${`${roundTo(stock, 4)} ${unit}`.trim()} of batch "${BatchName}" are in stock.`
    : `Nothing of batch "${BatchName}" is in stock.`;

/** The one warehouse from which all goods of a voucher come, if it has one; 0 where each row can have its own. */
export function onlyWarehouse(context: Context, state: ScreenState): number {
  const settings = voucherSettings(context.store, number(state.VT?.VoucherTypeID));
  const kind = kindIn(context, state);
  const isTransfer = kind.name === 'Stock Transfer';
  // What is counted is one warehouse, and so is the difference.
  const isCount = kind.name === 'Physical Stock' && namesWarehouse(context, kind);
  const isNamed = isTransfer || isCount || isOn(settings.EnableVoucherWiseWarehouseSelection);
  return isNamed ? number(state.BMDDTO?.FromWarehouseID) : 0;
}

/**
 * Where a voucher names one warehouse for all its goods, batches follow that, also those that were chosen before somebody
 * named another. What comes from a document that moved goods is where that says, and a saved voucher stays as it was until
 * its warehouse changes.
 */
export function inOneWarehouse(
  context: Context,
  state: ScreenState,
  items: readonly Data[],
  before?: StoredVoucher,
): (batch: Data) => Data {
  const WarehouseID = kindIn(context, state).name === 'Location Inward' ? 0 : onlyWarehouse(context, state);
  if (!WarehouseID || before?.records.BMDDTO?.FromWarehouseID === WarehouseID) return (batch) => batch;
  const moved = context.database.prepare('SELECT 1 FROM movements WHERE BillingID = ? LIMIT 1');
  const sources = new Map(items.map((row) => [row.BillingID, number(row.RefBillingID)]));
  return (batch) =>
    moved.get(sources.get(batch.BillingID) ?? 0) ? batch : { ...batch, QueryWarehouseID: WarehouseID };
}

export const isSameLot = (lot: Lot, batch: Data): boolean =>
  batch.BatchID === lot.BatchID && batch.QueryWarehouseID === lot.WarehouseID;

/** Whether goods are sold by a kind of voucher, and so leave only if they are offered. */
const isSold = ({ trade, behaviour, internal }: VoucherKind): boolean =>
  !internal && trade === 'sells' && behaviour === 1;

/**
 * Where the batches of a product lie at this location, without what the voucher in hand has taken; empty ones on demand. What
 * lies there without one is a lot of its own. Nothing is sold from a warehouse that is inactive. `own` are batches that stay
 * where they are, whatever warehouse the voucher names.
 */
export function lotsOf(
  context: Context,
  state: ScreenState,
  { ProductID }: Data,
  emptyToo = false,
  own: readonly Data[] = [],
): Lot[] {
  const { database, store, place } = context;
  const only = onlyWarehouse(context, state);
  const sells = isSold(kindIn(context, state));
  const lots = database
    .prepare(
      `SELECT iif(BatchID, BatchID, ${withoutBatch.BatchID}) AS BatchID, WarehouseID,
         round(sum(QtyIn - QtyOut), 4) AS pieces FROM movements
       WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? AND VouID <> ?
       GROUP BY movements.BatchID, WarehouseID HAVING pieces > 0 OR (? AND movements.BatchID)
       ORDER BY movements.BatchID, WarehouseID`,
    )
    .all(
      place.CompanyID,
      number(ProductID),
      place.LocationID,
      number(state.TDTO?.VouID),
      Number(emptyToo),
    ) as unknown as Lot[];
  const isOffered = ({ WarehouseID }: Lot) =>
    (!only || WarehouseID === only) && !(sells && isOn(store.get('Warehouse', WarehouseID)?.IsInactive));
  return lots.filter((lot) => isOffered(lot) || own.some((batch) => isSameLot(lot, batch)));
}

/**
 * Why a batch can't leave on a day: one that is locked, inactive or expired is not sold. It can be sent back, moved and
 * written off.
 */
export function lockOf(kind: VoucherKind, batch: Data | undefined, day: string): string | undefined {
  if (!batch || !isSold(kind)) return undefined;
  if (isOn(batch.Locked)) return `Batch "${batch.BatchName}" is locked.`;
  const expiry = expiryOf(batch);
  if (expiry && expiry < (day || today())) return `Batch "${batch.BatchName}" expired on ${dayText(expiry)}.`;
  return isOn(batch.IsInactive) ? `Batch "${batch.BatchName}" is inactive.` : undefined;
}

/** Refuses more of a batch than lies in its warehouse. `except` is the voucher in hand. */
export function checkStock(
  { database, store }: Context,
  { CompanyID, LocationID }: Pick<Place, 'CompanyID' | 'LocationID'>,
  taken: readonly Lot[],
  except = 0,
): void {
  const lying = prepared(
    database,
    `SELECT round(coalesce(sum(QtyIn - QtyOut), 0), 4) AS stock FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND WarehouseID = ? AND LocationID = ? AND VouID <> ?`,
  );
  for (const own of Map.groupBy(taken, (lot) => `${lot.BatchID} ${lot.WarehouseID}`).values()) {
    const { BatchID, WarehouseID } = own[0];
    const { ProductID = 0, BatchName } = store.get('Batch', BatchID) ?? {};
    const stock = Number(lying.get(CompanyID, ProductID, BatchID, WarehouseID, LocationID, except)!.stock);
    const pieces = roundTo(
      own.reduce((total, lot) => total + lot.pieces, 0),
      4,
    );
    if (pieces > stock) throw new Refusal(tooFew(stock, BatchName, pieceNameOf(store, ProductID)));
  }
}
