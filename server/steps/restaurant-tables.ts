import type { Records } from './records.ts';

const seats = [2, 2, 4, 4, 4, 4, 4, 6, 6, 8];

/** Restaurants take orders by table. Ten are there from the start. */
export function restaurantTables(records: Records): void {
  seats.forEach((Seats, index) => records.add('RestaurantTable', { TableNo: `T${index + 1}`, Seats }));
}
