import { isRemaking, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { setup, voucherSettings } from '../../masters/business/settings.ts';
import { fixedWarehouse, usualWarehouse, warehousesAt } from '../../masters/goods/warehouses.ts';
import { kindIn } from '../record/series.ts';
import type { ScreenState, Voucher } from '../record/voucher.ts';

/** Whether the business keeps its goods here in several warehouses, and wants to say in which. */
const hasWarehouses = (context: Context): boolean =>
  isOn(setup(context.store).Company.EnableMultipleWarehouse) && warehousesAt(context).length > 1;

/** Documents inside the business say in their header in which warehouse their goods lie. */
export const namesWarehouse = (context: Context, kind: VoucherKind): boolean =>
  !!kind.stock && (!!kind.opening || isRemaking(kind)) && hasWarehouses(context);

/** Whether a voucher says from which warehouses its goods leave: in its head, or in each row. Counts take nothing away. */
export const namesSource = (context: Context, kind: VoucherKind): boolean =>
  !!kind.stock && kind.name !== 'Physical Stock' && context.caller.kind === 'User' && hasWarehouses(context);

/** Whether each row of a voucher can say from which warehouses its goods come, or where they go. */
export const rowsNameWarehouses = (context: Context, kind: VoucherKind, series: unknown): boolean =>
  kind.name !== 'Stock Transfer' &&
  !isOn(voucherSettings(context.store, number(series)).EnableVoucherWiseWarehouseSelection) &&
  namesSource(context, kind);

/** The warehouse from which an article leaves as long as nobody names another one. */
export const usualSource = (context: Context, state: ScreenState, ProductID: number): number =>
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
  const rows = prepared(
    database,
    `SELECT WarehouseID, round(sum(Qty), 4) AS stock FROM (
       SELECT WarehouseID, Qty FROM lying WHERE CompanyID = ?1 AND ProductID = ?2 AND LocationID = ?3
       UNION ALL SELECT WarehouseID, QtyOut - QtyIn FROM movements
         WHERE VouID = ?4 AND CompanyID = ?1 AND ProductID = ?2 AND LocationID = ?3)
     GROUP BY WarehouseID`,
  ).all(CompanyID, number(ProductID), LocationID, number(except));
  return new Map(rows.map(({ WarehouseID, stock }) => [Number(WarehouseID), Number(stock)]));
}

/** The most that lies in another warehouse from which goods can leave. Damaged ones lie apart. */
export const mostElsewhere = (context: Context, lying: ReadonlyMap<number, number>, from: number): number =>
  warehousesAt(context)
    .filter(({ WarehouseID, IsDamageWarehouse }) => WarehouseID !== from && !isOn(IsDamageWarehouse))
    .reduce((most, { WarehouseID }) => Math.max(most, lying.get(WarehouseID) ?? 0), 0);

/** What a row says of the shelf from which its goods leave, so that its screen can ask at once where there is too little. */
export function warehouseFor(context: Context, state: ScreenState, ProductID: number): Pick<BDDTO, 'Source'> {
  const kind = kindIn(context, state);
  const { place } = context;
  const isAsked = kind.behaviour !== -1 && rowsNameWarehouses(context, kind, state.VT?.VoucherTypeID);
  if (!isAsked) return {};
  const lying = lyingIn(context, place, ProductID, state.TDTO?.VouID);
  const WarehouseID = usualSource(context, state, ProductID);
  const elsewhere = mostElsewhere(context, lying, WarehouseID);
  return { Source: { WarehouseID, pieces: lying.get(WarehouseID) ?? 0, elsewhere } };
}
