import type { PMDTO } from '../../../core/records/masters.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';

/** Answers a new line for each chosen dish, in the order in which they were ticked. */
export const dishPicker = dialogKind<undefined, PMDTO[]>({
  title: 'Select Group',
  size: ['480px', '620px'],
  sheet: true,
  load: () => import('./dish-picker-dialog.ts').then((m) => m.KotProductPickerDialog),
});
