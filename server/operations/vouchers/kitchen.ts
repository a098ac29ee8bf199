/*
 * Lists the restaurant tables with their state for today, and turns an order into a numbered text
 * ticket in the outbox. The two operations meet in `Ordered` on the table record, which maps a
 * location to the day of its last ticket. Submitting writes that day and listing compares it with
 * today, so nothing has to free a table at night. An order is checked completely before anything
 * is written.
 */
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { thisMoment, today } from '../../basics/time.ts';
import { demand, may } from '../../masters/business/rights.ts';
import { earlierTry, rememberTry } from '../../people/tries.ts';
import { rowsOfVoucher } from '../../vouchers/record/requests.ts';

/** Restaurant tables, and the tickets by which the kitchen learns what is ordered there. */
export const kitchenOperations: Record<string, Handler> = {
  /** A table is occupied from its first ticket to the end of the day. Each location has its own guests. */
  kot: (_, context) => {
    const { store, place } = context;
    // Whoever may add tickets needs the tables too, so the right to view is demanded only of the
    // others.
    if (!may(context, 'CanAdd', 'PendingKOTs')) demand(context, 'CanView', 'PendingKOTs');
    return store
      .list('RestaurantTable')
      .sort((one, other) => one.TableID - other.TableID)
      .map(({ TableID, TableNo, Seats, Ordered = {} }) => ({
        TableID,
        TableNo,
        Seats,
        IsOccupied: Number(Ordered[place.LocationID] === today()),
      }));
  },

  SubmitKOT: ({ PDTOList, IDFieldValue, SaveKey }, context) => {
    demand(context, 'CanAdd', 'PendingKOTs');
    const { store, database, place, outbox } = context;
    const table = store.get('RestaurantTable', IDFieldValue);
    if (!table) throw new Refusal('This table does not exist.');
    // Every line becomes its printed text here, so one bad product refuses the whole order before
    // a number is drawn.
    const lines = rowsOfVoucher(context, PDTOList).map((line) => orderedLine(context, line));
    if (!lines.length) throw new Refusal('Please add atleast one product');

    // Two tries are compared by table and printed lines, not by what the caller sent as names.
    const sent = { table: table.TableID, lines };
    const earlier = SaveKey && earlierTry(database, SaveKey, sent);
    // A plain repeat ends here, before the table is marked or a second letter is written.
    if (earlier?.isSame) return true;
    // A changed order under a known key keeps its number, so the kitchen can tell which ticket it
    // replaces.
    const ticket = earlier ? earlier.id : nextTicket(context);
    // The spread of `Ordered` keeps the days of the other locations.
    store.put('RestaurantTable', { ...table, Ordered: { ...table.Ordered, [place.LocationID]: today() } });
    if (SaveKey) rememberTry(database, SaveKey, sent, ticket);
    const heading = [
      `KOT ${ticket}`,
      earlier && 'This ticket replaces the earlier one of the same number.',
      `Table: ${table.TableNo}`,
      `Location: ${store.get('Location', place.LocationID)?.LocationName ?? ''}`,
      `Waiter: ${store.get('User', context.caller.id)?.UserName ?? ''}`,
      `Time: ${thisMoment().replace('T', ' ')}`,
    ];
    // Filtering drops the line about replacing when the ticket is new.
    outbox('kitchen ticket.txt', `${heading.filter(Boolean).join('\n')}\n\n${lines.join('\n')}\n`);
    return true;
  },
};

/** What the kitchen reads of a line. The dish is named by its own record. */
function orderedLine({ store }: Context, { ProductID, Qty }: Data): string {
  const product = store.get('Product', ProductID);
  if (!product) throw new Refusal('A product of this ticket does not exist any more.');
  // Nothing is converted here: 0, 0.5, a missing quantity and a number given as text are all
  // refused.
  if (!Number.isInteger(Qty) || Qty < 1) throw new Refusal(`"${product.ProductName}" has no whole quantity.`);
  return `${String(Qty).padStart(3)} x ${product.ProductName}`;
}

/**
 * Draws the next number in a single statement: the first call inserts 1, later ones run into the
 * existing name and add 1. All locations share this one series.
 */
function nextTicket({ database }: Context): number {
  const row = database
    .prepare(
      `INSERT INTO numbers VALUES ('KitchenTicket', 1)
       ON CONFLICT (name) DO UPDATE SET value = value + 1 RETURNING value`,
    )
    .get();
  return Number(row!.value);
}
