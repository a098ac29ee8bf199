import { dialogKind } from '../../../kit/dialog/dialog.ts';
import type { TicketLine } from './ticket-line.ts';

/** Answers a new line for each chosen dish, in the order in which they were ticked. */
export const dishPicker = dialogKind<undefined, TicketLine[]>({
  title: 'Select Group',
  size: ['480px', '620px'],
  sheet: true,
  load: () => import('./dish-picker-dialog.ts').then((m) => m.KotProductPickerDialog),
});
