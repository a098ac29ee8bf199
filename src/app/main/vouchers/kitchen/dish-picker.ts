import { dialogKind } from '../../../kit/dialog/dialog.ts';

/** So many of a dish. */
export interface TicketLine {
  ProductID: number;
  ProductName: string;
  Qty: number;
  Rate: number;
}

/** Answers a new line for each chosen dish, in the order in which they were ticked. */
export const dishPicker = dialogKind<undefined, TicketLine[]>({
  title: 'Select Group',
  size: ['480px', '620px'],
  sheet: true,
  load: () => import('./dish-picker-dialog.ts').then((m) => m.KotProductPickerDialog),
});
