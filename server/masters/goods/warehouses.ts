import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { kindOf, type Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../business/settings.ts';
import { detailsAt } from './products.ts';

/** All warehouses that a location has or had: older vouchers name those, too, that are closed by now. */
export const warehousesEver = (store: Store, location: unknown): Data[] =>
  store.list('Warehouse').filter(({ LocationID }) => !LocationID || LocationID === location);

/** The warehouses in which a location keeps its goods. One that names no location serves them all. */
const warehousesOf = (store: Store, location: unknown): Data[] =>
  warehousesEver(store, location).filter(({ IsInactive }) => !isOn(IsInactive));

export const warehousesAt = ({ store, place }: Context, location = place.LocationID): Data[] =>
  warehousesOf(store, location);

/**
 * The warehouse of a location in which goods lie of which nobody says more: its default one, else the oldest of those in which
 * goods have moved there. So a new one changes nothing until somebody makes it the default. Before any goods have moved, it is
 * the first of the location's own, else one that serves all locations. Damaged goods lie apart. 0 where there is none.
 */
export function usualWarehouse(store: Store, LocationID: number): number {
  const open = warehousesOf(store, LocationID)
    .filter(({ SetAsDefault, IsDamageWarehouse }) => isOn(SetAsDefault) || !isOn(IsDamageWarehouse))
    .sort((one, other) => one.WarehouseID - other.WarehouseID);
  if (open.length < 2) return open[0]?.WarehouseID ?? 0;
  const named = open.filter((warehouse) => warehouse.LocationID);
  // A business with one location need not say that a warehouse belongs to it.
  const own = named.length && hasLocations(store) ? named : open;
  const isDefault = ({ SetAsDefault }: Data) => isOn(SetAsDefault);
  const usual =
    named.find(isDefault) ??
    open.find(isDefault) ??
    open.find(({ WarehouseID }) => store.hasMovedGoods(WarehouseID, LocationID)) ??
    own[0];
  return usual.WarehouseID;
}

const hasLocations = (store: Store): boolean => store.names('Location').size > 1;

/**
 * Whoever makes a warehouse the default of its location takes that from the one that was it. One that serves all locations
 * stays the default of the others.
 */
export function onlyDefaultWarehouse(store: Store, { WarehouseID, LocationID, SetAsDefault }: Data): void {
  if (!isOn(SetAsDefault)) return;
  for (const other of store.list('Warehouse')) {
    const isSame = other.WarehouseID === WarehouseID;
    const isReplaced = !LocationID || other.LocationID === LocationID || !hasLocations(store);
    if (isOn(other.SetAsDefault) && !isSame && isReplaced) store.put('Warehouse', { ...other, SetAsDefault: false });
  }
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

/**
 * Goods are not offered from a warehouse that is inactive, nor from one of a location or company that is. Whoever closes one of
 * these while some lie there says first that he means it.
 */
export function askAboutGoods(context: Context, kind: 'Warehouse' | 'Location' | 'Company', record: Data): void {
  const { database, store } = context;
  const { id, name } = kindOf(kind);
  if (!isOn(record.IsInactive) || isOn(store.get(kind, record[id])?.IsInactive)) return;
  const lying = database
    .prepare(`SELECT ProductID FROM lying WHERE ${id} = ? AND Qty > 0 LIMIT 1`)
    .get(number(record[id]));
  if (!lying) return;
  const { ProductName } = store.get('Product', lying.ProductID) ?? {};
  askFirst(
    context,
    `Goods lie in "${record[name]}", such as "${ProductName}". Nobody sells them while it is inactive.`,
  );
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
