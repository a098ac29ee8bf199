import type { BDDTO } from '../../../core/records/voucher.ts';
import type { Data } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { timeText } from '../../../kit/dates.ts';
import { book, bookable, bookAnew, booksHour } from '../engine/booking.ts';
import { chooseProduct } from '../page/choose-product.ts';
import type { Form, Pane, VoucherLayout } from '../page/layout.ts';
import { counter } from './counter.ts';

const tiles: Pane = { own: () => import('./product-tiles.ts').then((m) => m.ProductTiles) };

/** Whoever does the work stands in its row, and below the name the time for which it is booked. */
function columns(form: Form): Column[] {
  const columns = [...counter.rows!.columns(form)];
  const booked: Partial<Column> = {
    width: 114,
    shown: () => bookable(form).length > 0 || form.BDList.some((row) => row.DeliveryDateTime),
    below: ({ DeliveryDateTime }) => timeText(DeliveryDateTime).replaceAll('/', '-'),
    run: (row) => bookAnew(form, row),
    runs: (row) => booksHour(row) && !form.isOnlyShown(),
  };
  const change = (name: string, more: Partial<Column>) =>
    Object.assign(
      columns.find(({ field }) => field === name)!,
      more,
    );
  change('SalesPersonUserID', booked);
  change('DeliveryDateTime', { shown: () => false });
  change('Delete', { width: 40 });
  // Names take two lines where rows are so high.
  change('ProductName', { width: 160 });
  return columns;
}

/** The counter for fingers: groups and products are tiles, and what is sold is an hour of somebody's work. */
export const touchCounter: VoucherLayout<'items'> = {
  ...counter,
  top: [...counter.top, tiles],
  rows: { ...counter.rows!, columns },
  large: 'touch',
};

/** Whoever types a service is asked who does it, and when. Goods that go along need no time: Escape leaves that out. */
function bookedColumns(form: Form): Column[] {
  const alsoBooked = async (product: Data) => {
    const booked = await book(form, product);
    return booked && { SalesPersonUserID: booked.UserID, DeliveryDateTime: booked.time, Qty: 1 };
  };
  const run = (row: BDDTO, typed?: string) => chooseProduct(form, row, typed, 'Qty', alsoBooked);
  return columns(form).map((column) => (column.field === 'ProductName' ? { ...column, run } : column));
}

/** The same for orders of services, which are never scanned: the tiles take the place of the code box. */
export const appointment: VoucherLayout<'items'> = {
  ...touchCounter,
  top: [tiles],
  rows: { ...touchCounter.rows!, columns: bookedColumns },
};
