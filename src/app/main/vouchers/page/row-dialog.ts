import type { Data } from '../../../kit/data.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';
import type { Form, Rows } from './layout.ts';

export interface RowQuestion {
  form: Form;
  rows: Rows;
  row: Data;
  /** Whether the row is new: it joins the voucher after Proceed. */
  joins: boolean;
  /** Where the cursor begins. */
  field?: string;
}

/** One row of a voucher as a form, for screens on which a table has no room. */
export const rowDialog = dialogKind<RowQuestion, true>({
  title: ({ rows }) => `${rows.label}: Details`,
  size: ['480px', '90vh'],
  load: () => import('./row-form.ts').then((m) => m.RowForm),
});
