import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';

/** The warehouses in which a location keeps its goods. One that names no location serves them all. */
export const warehousesAt = ({ store, place }: Context, location = place.LocationID): Data[] =>
  store
    .list('Warehouse')
    .filter(({ LocationID, IsInactive }) => !IsInactive && (!LocationID || LocationID === location));
