import { directionOf, isRemaking, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { fixedWarehouse, usualWarehouse, warehousesAt } from '../masters/warehouses.ts';
import { setup, voucherSettings } from '../settings.ts';
import { number } from '../values.ts';
import { placeOf } from './access.ts';
import type { Voucher } from './posting.ts';
import { kindIn } from './series.ts';

/** Whether the business keeps its goods here in several warehouses, and wants to say in which. */
const hasWarehouses = (context: Context, location?: number): boolean =>
  isOn(setup(context.store).Company.EnableMultipleWarehouse) && warehousesAt(context, location).length > 1;

/** Documents inside the business say in their header in which warehouse their goods lie. */
export const namesWarehouse = (context: Context, kind: VoucherKind): boolean =>
  !!kind.stock && (!!kind.opening || isRemaking(kind)) && hasWarehouses(context);

/** Whether each row of a voucher can say from which warehouses its goods come, or where they go. */
export const rowsNameWarehouses = (context: Context, kind: VoucherKind, series: unknown, location?: number): boolean =>
  !!kind.stock &&
  kind.name !== 'Stock Transfer' &&
  kind.name !== 'Physical Stock' &&
  context.caller.kind === 'User' &&
  !isOn(voucherSettings(context.store, number(series)).EnableVoucherWiseWarehouseSelection) &&
  hasWarehouses(context, location);

/** The warehouse from which an article leaves as long as nobody names another one. */
export const usualSource = (context: Context, state: Data, ProductID: number): number =>
  fixedWarehouse(context, context.store.get('Product', ProductID)!, kindIn(context, state)) ||
  number(state.BMDDTO?.FromWarehouseID) ||
  usualWarehouse(context.store, context.place.LocationID);

type Shop = Pick<Voucher, 'CompanyID' | 'LocationID'>;

/** What lies at a location of a product, by warehouse; `except` is the voucher in hand. */
export function lyingIn(
  { database }: Context,
  { CompanyID, LocationID }: Shop,
  ProductID: unknown,
  except: unknown = 0,
): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT WarehouseID, round(sum(Qty), 4) AS stock FROM (
         SELECT WarehouseID, Qty FROM lying WHERE CompanyID = ?1 AND ProductID = ?2 AND LocationID = ?3
         UNION ALL SELECT WarehouseID, QtyOut - QtyIn FROM movements
           WHERE VouID = ?4 AND CompanyID = ?1 AND ProductID = ?2 AND LocationID = ?3)
       GROUP BY WarehouseID`,
    )
    .all(CompanyID, number(ProductID), LocationID, number(except));
  return new Map(rows.map(({ WarehouseID, stock }) => [Number(WarehouseID), Number(stock)]));
}

/** The most that lies in another warehouse from which goods can leave. Damaged ones lie apart. */
const mostElsewhere = (context: Context, location: number, lying: ReadonlyMap<number, number>, from: number): number =>
  warehousesAt(context, location)
    .filter(({ WarehouseID, IsDamageWarehouse }) => WarehouseID !== from && !isOn(IsDamageWarehouse))
    .reduce((most, { WarehouseID }) => Math.max(most, lying.get(WarehouseID) ?? 0), 0);

/** What a row says of the shelf from which its goods leave, so that its screen can ask at once where there is too little. */
export function sourceOf(context: Context, state: Data, ProductID: number): Pick<BDDTO, 'Source'> {
  const kind = kindIn(context, state);
  const place = placeOf(context, state);
  const isAsked = kind.behaviour !== -1 && rowsNameWarehouses(context, kind, state.VT?.VoucherTypeID, place.LocationID);
  if (!isAsked) return {};
  const lying = lyingIn(context, place, ProductID, state.TDTO?.VouID);
  const WarehouseID = usualSource({ ...context, place }, state, ProductID);
  const elsewhere = mostElsewhere(context, place.LocationID, lying, WarehouseID);
  return { Source: { WarehouseID, pieces: lying.get(WarehouseID) ?? 0, elsewhere } };
}

/**
 * Looks at the shelves before a voucher is stored. What it answers looks once more afterwards, and refuses goods of which the
 * usual warehouse had too few while another one has some, unless somebody has said from where they leave. What was saved before
 * stays as it is. The refusal names the row, so that the screen can ask.
 */
export function watchSources(context: Context, voucher: Voucher): (VouID: number) => void {
  const { kind, items, VoucherTypeID, LocationID } = voucher;
  if (!rowsNameWarehouses(context, kind, VoucherTypeID, LocationID)) return () => undefined;
  const divided = new Set(voucher.splits.map(({ BillingID }) => BillingID));
  const rows = items.filter((row) => directionOf(kind, row) === 1 && !row.BatchID && !divided.has(row.BillingID));
  const lying = (row: BDDTO) => lyingIn(context, voucher, row.ProductID);
  const before = new Map(rows.map((row) => [row.ProductID, lying(row)]));
  return (VouID) => {
    const left = context.database.prepare(
      'SELECT WarehouseID FROM movements WHERE VouID = ? AND BillingID = ? AND LocationID = ? AND QtyOut > 0',
    );
    // The row that was typed last is the one for which too little was left.
    for (const row of rows.toReversed()) {
      const now = lying(row);
      for (const from of left.all(VouID, row.BillingID!, LocationID)) {
        const WarehouseID = Number(from.WarehouseID);
        const [had, has] = [before.get(row.ProductID)!, now].map((shelves) => shelves.get(WarehouseID) ?? 0);
        if (has >= Math.min(0, had) || !mostElsewhere(context, LocationID, now, WarehouseID)) continue;
        const { WarehouseName } = context.store.get('Warehouse', WarehouseID) ?? {};
        // What the voucher itself took before it was changed can be taken again.
        const free = lyingIn(context, voucher, row.ProductID, VouID).get(WarehouseID) ?? 0;
        const there = roundTo(Math.max(0, free) / (number(row.Conversion) || 1), 4);
        throw new Refusal(
          `"${WarehouseName}" has only ${there} of "${row.ProductName}". Say from which warehouses it leaves.`,
          { UnsaidRow: items.indexOf(row) + 1 },
        );
      }
    }
  };
}
