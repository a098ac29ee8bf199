import type { Column } from '../../../kit/grid/column.ts';
import type { Form } from './layout.ts';

/** The buttons that take rows out of a voucher. What is only looked at offers none. */
export const deleteColumn = (form: Form, width: number): Column => ({
  field: 'Delete',
  caption: 'Delete Row',
  kind: 'button',
  icon: 'remove',
  width,
  runs: () => !form.isOnlyShown(),
  run: (row) => form.rowKind.remove(row),
});
