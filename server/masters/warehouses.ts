import { type Data, isOn } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import type { Store } from '../store.ts';

/** The warehouses in which a location keeps its goods. One that names no location serves them all. */
export const warehousesAt = ({ store, place }: Context, location = place.LocationID): Data[] =>
  store
    .list('Warehouse')
    .filter(({ LocationID, IsInactive }) => !IsInactive && (!LocationID || LocationID === location));

/** The ids of the warehouses in which damaged goods lie. */
export const damageWarehouses = (store: Store): number[] =>
  store
    .list('Warehouse')
    .filter((warehouse) => isOn(warehouse.IsDamageWarehouse))
    .map(({ WarehouseID }) => WarehouseID);
