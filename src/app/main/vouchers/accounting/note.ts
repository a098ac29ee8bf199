import type { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { deleteColumn } from '../page/delete-column.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';
import { accountColumn, balanceColumn } from './entries.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, party, balance, remarks } = headerFields;

const columns = (form: Form): Column<LedgerEntryDTO>[] => [
  deleteColumn(form, 50),
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 44 },
  accountColumn(form, () => 'Amount'),
  { ...balanceColumn, width: 130 },
  { field: 'Amount', kind: 'amount', width: 130, sum: true, editable: true, changed: () => form.rowKind.sum() },
  { field: 'Remarks', width: 300, editable: true },
];

/** A debit note charges a party, a credit note relieves it. The one row names the ledger on the other side. */
export const note: VoucherLayout<'amount'> = {
  top: [
    {
      groups: [
        { columns: 4, fields: [company, series, { ...number, locked: () => true }, date] },
        { columns: 4, fields: [{ ...party, span: 2 }, moneyFields.city, balance] },
      ],
    },
  ],
  rows: { label: 'Entries', columns, brief: ['AccountName', 'Amount', 'Balance', 'Remarks'], first: 'AccountName' },
  foot: [{ groups: [{ columns: 4, fields: [{ ...remarks, span: 2 }] }] }],
  home: [party.path],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'cancel', 'next', 'previous'],
};
