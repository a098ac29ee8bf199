import type { BDDTO } from '../../../core/records/voucher.ts';
import type { Data } from '../../../kit/data.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';
import type { Form } from '../page/layout.ts';

export interface BookingQuestion {
  ProductID: number;
  ProductName: string;
  /** Who can do the work. */
  people: readonly Data[];
  /** The rows of this voucher: nobody is free at the times for which they are booked. */
  rows: readonly BDDTO[];
  /** This voucher, if it is saved already: the times that its rows have given up are free again. */
  VouID?: number;
}
export interface Booking {
  UserID: number;
  /** By the shop's clock: "2026-12-27T11:00:00". */
  time: string;
}

export const booking = dialogKind<BookingQuestion, Booking>({
  title: ({ ProductName }) => ProductName,
  size: ['1800px', '640px'],
  load: () => import('./booking-dialog.ts').then((m) => m.AppointmentPopupDialog),
});

/** Asks who does the work of a product, and when. */
export const book = (form: Form, { ProductID, ProductName }: Data): Promise<Booking | undefined> => {
  const { SalesPersonList: people, BDList: rows } = form;
  return form.dialogs.open(booking, { ProductID, ProductName, people, rows, VouID: form.VVDTO.TDTO.VouID });
};
