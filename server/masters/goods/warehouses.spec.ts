import { expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { Books } from '../../books.ts';
import { onlyDefaultWarehouse, usualWarehouse } from './warehouses.ts';

/** A business that began with its first warehouse, which names no location. */
function begin() {
  const books = new Books(undefined, true);
  onTestFinished(() => books.close());
  const { store, database } = books.open(books.names[0])!;
  const add = (WarehouseName: string, LocationID = 0, more: Data = {}) =>
    store.put('Warehouse', { WarehouseName, LocationID, ...more });
  const move = (WarehouseID: number, LocationID: number) =>
    database.prepare('INSERT INTO lying VALUES (1, 1, 0, ?, ?, 0, 0)').run(LocationID, WarehouseID);
  const nameAt = (LocationID: number) => store.get('Warehouse', usualWarehouse(store, LocationID))?.WarehouseName;
  return { store, add, move, nameAt };
}

test('a second warehouse draws no goods to itself, until it is the default', () => {
  const { store, add, move, nameAt } = begin();
  const godown = add('Godown', 1);
  expect(nameAt(1)).toBe('Main Store');
  move(godown.WarehouseID, 1);
  move(1, 1);
  expect(nameAt(1)).toBe('Main Store');
  // The last one that was made the default counts, whether or not it names its location.
  for (const { WarehouseID } of [godown, store.get('Warehouse', 1)!]) {
    const chosen = { ...store.get('Warehouse', WarehouseID), WarehouseID, SetAsDefault: true };
    onlyDefaultWarehouse(store, chosen);
    const { WarehouseName } = store.put('Warehouse', chosen);
    expect(nameAt(1)).toBe(WarehouseName);
  }
});

test('a branch begins with its own warehouse, and stays in the one where its goods are', () => {
  const { store, add, move, nameAt } = begin();
  const [shop, yard] = ['Shop', 'Yard'].map((LocationName) => store.put('Location', { LocationName }).LocationID);
  add('Shop Floor', shop);
  expect([nameAt(shop), nameAt(yard)]).toEqual(['Shop Floor', 'Main Store']);
  move(1, yard);
  add('Shed', yard);
  add('Torn Bags', yard, { IsDamageWarehouse: true });
  expect([nameAt(shop), nameAt(yard)]).toEqual(['Shop Floor', 'Main Store']);
});
