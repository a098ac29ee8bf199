import { type Data, words } from '../../../kit/data.ts';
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

/** What one of the rows is called: "ProductName" tells that they are products, "ReferenceDetails" that they are references. */
export const nameOf = ({ brief }: Rows): string => words(brief[0]).replace(/ (Name|Details)$/, '');

/** One row of a voucher as a form, for screens on which a table has no room. */
export const rowDialog = dialogKind<RowQuestion, true>({
  title: ({ rows }) => `${nameOf(rows)} Details`,
  size: ['480px', '90vh'],
  // Who scans an article types its quantity while the form is still on its way.
  expected: true,
  load: () => import('./row-form.ts').then((m) => m.RowForm),
});
