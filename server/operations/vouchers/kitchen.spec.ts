/*
 * Drives the kitchen operations through a running test server and reads the results from two
 * places: the letters in the outbox and the list of tables. All tests share one book. The first
 * one expects no occupied table and ticket number 1, so it must run before any other test submits
 * an order. The later ones therefore count the tickets beforehand and compare with that count.
 */
import { afterAll, expect, test, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startTestServer } from '../../testing/server.ts';

/**
 * Awaited at the top level because the product ids below, and the table of refused tickets that
 * uses them, are read while the tests are still being collected.
 */
const { ask, letters, stop, book } = await startTestServer();
afterAll(stop);

const [bulb, fan] = ['EL-0912', 'FN-1201'].map(
  (code) => book.store.list('Product').find(({ AliasName }) => AliasName === code)!.ProductID,
);
/**
 * What a case passes in `more` is spread last and so replaces the default lines or table. Without
 * a SaveKey each call counts as a new order.
 */
const submit = (more: Data, role = 'waiter') =>
  ask('SubmitKOT', { PDTOList: [{ ProductID: bulb, Qty: 2 }], IDFieldValue: '5', ...more }, role);
const tickets = () => letters().filter((letter) => letter.startsWith('KOT '));
const occupied = async (place: Data = {}): Promise<string[]> => {
  const tables: Data[] = await ask('kot', place, 'waiter');
  return tables.filter(({ IsOccupied }) => IsOccupied === 1).map(({ TableNo }) => TableNo);
};

test('a ticket reaches the kitchen once, however often it is sent, and its table is occupied for the day', async () => {
  expect(await occupied()).toEqual([]);
  const lines = [
    { ProductID: fan, ProductName: 'Free dinner', Qty: 1 },
    { ProductID: bulb, Qty: 12 },
  ];
  // The name "Free dinner" is sent on purpose: the ticket must show the name from the product
  // record instead.
  const ticket = { SaveKey: 'table 5', PDTOList: lines };
  expect([await submit(ticket), await submit(ticket)]).toEqual([true, true]);
  expect(tickets()).toHaveLength(1);
  expect(tickets()[0]).toMatch(/^KOT 1\nTable: T5\n/);
  // Quantities are padded to three characters, hence two blanks before 1 and one before 12.
  expect(tickets()[0]).toContain('\n  1 x Ceiling Fan 1200 mm Ivory\n 12 x LED Bulb 9 W B22 Cool White\n');
  expect(await occupied()).toEqual(['T5']);

  // The reply was lost, and the guests wanted something else before the waiter tried again.
  expect(await submit({ SaveKey: 'table 5' })).toBe(true);
  // Same key but other lines: a second letter is written, yet it keeps number 1.
  expect(tickets()[1]).toMatch(/^KOT 1\nThis ticket replaces the earlier one/);

  const table = book.store.get('RestaurantTable', 5)!;
  // Putting another day in place of today's entry ends the occupation without waiting for
  // midnight.
  book.store.put('RestaurantTable', { ...table, Ordered: { 1: '2026-01-01' } });
  expect(await occupied()).toEqual([]);
});

// The third value of a row is the role; rows without one are sent as a waiter.
test.each([
  [{}, 'Permission denied.', 'clerk'],
  [{}, 'Permission denied.', 'customer'],
  [{ IDFieldValue: 99 }, 'This table does not exist.'],
  [{ PDTOList: [] }, 'Please add atleast one product'],
  [{ PDTOList: [{ ProductID: bulb, Qty: 0.5 }] }, '"LED Bulb 9 W B22 Cool White" has no whole quantity.'],
  [{ PDTOList: [{ ProductID: 9999, Qty: 1 }] }, 'A product of this ticket does not exist any more.'],
])('a ticket with %j is refused: %s', async (more, Message, role = 'waiter') => {
  const before = tickets().length;
  expect(await submit(more, role)).toEqual({ Message });
  expect(tickets()).toHaveLength(before);
});

test('the kitchen keeps no ticket of an order for which the book has no room', async () => {
  const before = tickets().length;
  // The real method is bound before the spy replaces it, otherwise the mock would call itself
  // without end.
  const run = book.database.exec.bind(book.database);
  const full = vi.spyOn(book.database, 'exec').mockImplementation((sql) => {
    // Only the commit fails, so everything the operation does has run by then. 13 is SQLite's code
    // for a full database.
    if (sql === 'COMMIT') throw Object.assign(new Error('database or disk is full'), { errcode: 13 });
    run(sql);
  });
  const { Message } = await submit({ IDFieldValue: 3 });
  // The real method must be back before the same order is tried again below.
  full.mockRestore();
  expect(Message).toMatch(/^The disk is full.*Nothing was changed/);
  expect(tickets()).toHaveLength(before);
  expect(await submit({ IDFieldValue: 3 })).toBe(true);
  // Exactly one more: the failed try must not deliver its ticket late, either.
  expect(tickets()).toHaveLength(before + 1);
});

test('a role can be made a waiter, among the screens for selling', async () => {
  const { RoleID } = book.store.find('Role', 'Waiter')!;
  const { RoleScreenSettingCombo: rows } = await ask('FillRoleScreenSettings', {
    IDFieldValue: RoleID,
    RoleScreenSettingComboList: [],
  });
  expect(rows.find(({ ScreenName }: Data) => ScreenName === 'KOT')).toMatchObject({ Category: 'Sales', CanAdd: true });
  // A heading stands wherever the group changes, and each group has one.
  const headings = rows.filter(({ Category }: Data, at: number) => Category !== rows[at - 1]?.Category);
  // A split group would show here: Sales, Stock, Sales makes three headings but only two different
  // names.
  expect(new Set(headings.map(({ Category }: Data) => Category)).size).toBe(headings.length);
});
