import { type Column, oneOf } from '../../../kit/grid/column.ts';
import type { Command } from '../../../kit/page/command.ts';
import { deleteColumn } from '../page/delete-column.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';

const { company, series } = headerFields;

const columns = (form: Form): Column[] => [
  deleteColumn(form, 50),
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 60 },
  {
    field: 'AccountName',
    width: 200,
    grows: true,
    run: (row, typed) => form.balances.choose(row, typed),
    // The account of a saved balance stays.
    runs: (row) => !row.VouID,
  },
  { field: 'City', width: 160 },
  {
    field: 'Amount',
    kind: 'amount',
    width: 150,
    sum: true,
    editable: true,
    changed: (row) => form.balances.typed(row),
  },
  {
    field: 'AmountDrCr',
    caption: 'Dr / Cr',
    width: 80,
    editable: true,
    lookup: oneOf('Dr', 'Cr'),
    changed: (row) => form.balances.typed(row),
  },
  { field: 'Save', kind: 'button', icon: 'save', width: 60, run: (row) => form.balances.save(row) },
];

/** Whoever is used to this key from all other vouchers saves with it here, too. */
const save = (form: Form): Command => ({
  caption: 'Save',
  key: 'F10',
  shown: () => false,
  anytime: true,
  run: () => form.balances.saveTyped(),
});

/** What accounts begin with. Each is saved by its own row, so there is no bar. */
export const openingBalance: VoucherLayout<'balances'> = {
  top: [{ groups: [{ columns: 4, fields: [company, series] }] }],
  rows: {
    label: 'Opening Balances',
    columns,
    brief: ['AccountName', 'Amount', 'City', 'AmountDrCr'],
    first: 'AccountName',
    filtered: true,
  },
  commands: [save],
};
