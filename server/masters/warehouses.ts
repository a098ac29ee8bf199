import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../context.ts';
import { setup } from '../settings.ts';
import type { Store } from '../store.ts';
import { number } from '../values.ts';
import { detailsAt } from './products.ts';

/** The warehouses in which a location keeps its goods. One that names no location serves them all. */
const warehousesOf = (store: Store, location: unknown): Data[] =>
  store
    .list('Warehouse')
    .filter(({ LocationID, IsInactive }) => !IsInactive && (!LocationID || LocationID === location));

export const warehousesAt = ({ store, place }: Context, location = place.LocationID): Data[] =>
  warehousesOf(store, location);

/**
 * The warehouse of a location in which goods lie of which nobody says more: its default one, else the first of its own, else
 * one that serves all locations. Damaged goods lie apart. 0 where there is none.
 */
export function usualWarehouse(store: Store, LocationID: number): number {
  const open = warehousesOf(store, LocationID)
    .filter(({ SetAsDefault, IsDamageWarehouse }) => isOn(SetAsDefault) || !isOn(IsDamageWarehouse))
    .sort((one, other) => one.WarehouseID - other.WarehouseID);
  const usual = open.find(({ SetAsDefault }) => isOn(SetAsDefault)) ?? open.find((own) => own.LocationID) ?? open[0];
  return usual?.WarehouseID ?? 0;
}

/** The same for goods that move now. A location without any gets one: else its goods would lie at another location. */
export function warehouseInUse(store: Store, LocationID: number): number {
  const WarehouseName = store.get('Location', LocationID)?.LocationName;
  return usualWarehouse(store, LocationID) || store.put('Warehouse', { WarehouseName, LocationID }).WarehouseID;
}

/** A warehouse that served all locations can't become that of one while goods of another lie in it. */
export function refuseStrangeGoods(
  { store, database }: Context,
  { WarehouseID, WarehouseName, LocationID }: Data,
): void {
  if (!LocationID) return;
  const other = database
    .prepare('SELECT LocationID FROM lying WHERE WarehouseID = ? AND LocationID <> ? AND Qty <> 0 LIMIT 1')
    .get(number(WarehouseID), number(LocationID));
  const place = other && store.get('Location', other.LocationID)?.LocationName;
  if (place) throw new Refusal(`Goods of "${place}" lie in "${WarehouseName}". Transfer them first.`);
}

/** The warehouse that a product names for what comes in or goes out here, where the business keeps to that. */
export function fixedWarehouse(
  { store, place }: Context,
  product: Data,
  { trade, behaviour, internal }: VoucherKind,
): number {
  const { FixInwardWarehouseAsPerProductMaster, FixOutwardWarehouseAsPerProductMaster } = setup(store).Company;
  const details = detailsAt(product, place.LocationID);
  const isOpen = (id: unknown) => warehousesOf(store, place.LocationID).some(({ WarehouseID }) => WarehouseID === id);
  const named = (id: unknown) => (isOpen(id) ? number(id) : 0);
  if (internal) return 0;
  if (trade === 'buys' && behaviour === -1 && isOn(FixInwardWarehouseAsPerProductMaster))
    return named(details.InwardWarehouseID);
  if (trade === 'sells' && behaviour === 1 && isOn(FixOutwardWarehouseAsPerProductMaster))
    return named(details.OutwardWarehouseID);
  return 0;
}

/** The ids of the warehouses in which damaged goods lie. */
export const damageWarehouses = (store: Store): number[] =>
  store
    .list('Warehouse')
    .filter((warehouse) => isOn(warehouse.IsDamageWarehouse))
    .map(({ WarehouseID }) => WarehouseID);
