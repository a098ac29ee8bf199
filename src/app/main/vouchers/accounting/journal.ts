import type { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { balanceText, RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Column, oneOf } from '../../../kit/grid/column.ts';
import { amountText } from '../../../kit/numbers.ts';
import { deleteColumn } from '../page/delete-column.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';
import { accountColumn, balanceColumn } from './entries.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, remarks } = headerFields;

/** The amount goes along when an entry changes its side. It settles other bills there. */
function changeSide(form: Form, row: LedgerEntryDTO, side: LedgerEntryDTO['DrCr']): void {
  const amount = ZeroIfNull(row.Debit) + ZeroIfNull(row.Credit);
  if (side === row.DrCr) return;
  Object.assign(row, { DrCr: side, Debit: side === 'Cr' ? 0 : amount, Credit: side === 'Cr' ? amount : 0 });
  form.payments.forgetBills(String(row.SNo));
  if (amount) void enterAmount(form, row);
}

/** What the sides still lack to agree, signed as the entry that would close them. */
const missing = ({ Debit = 0, Credit = 0 }: Readonly<Record<string, number>>): number => RoundValue(Credit - Debit, 2);

const side = (form: Form, field: 'Debit' | 'Credit'): Column<LedgerEntryDTO> => ({
  field,
  kind: 'amount',
  width: 110,
  sum: true,
  editable: (row) => row.DrCr === (field === 'Debit' ? 'Dr' : 'Cr'),
  text: (row) => (row[field] ? amountText(row[field]) : ''),
  closing: (sums) => (sums[field] && !missing(sums) ? { look: 'final' } : undefined),
  changed: (row) => void enterAmount(form, row),
});

/** An amount belongs to an account, and settles bills of it where these are followed. */
async function enterAmount(form: Form, row: LedgerEntryDTO): Promise<void> {
  if (!row.AccountID) {
    Object.assign(row, { Debit: 0, Credit: 0 });
    await form.messages.alert('Account is required.');
    return form.toRow(row, 'AccountName');
  }
  form.rowKind.sum();
  form.rowKind.more();
  form.row = row;
  await form.payments.ShowBillwise();
}

const entryColumns = (form: Form): Column<LedgerEntryDTO>[] => [
  deleteColumn(form, 50),
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 44, sum: 'count' },
  {
    field: 'DrCr',
    caption: 'Dr / Cr',
    width: 64,
    editable: true,
    lookup: oneOf('Dr', 'Cr'),
    put: (row, side) => changeSide(form, row, side),
  },
  accountColumn(form, ({ DrCr }) => (DrCr === 'Cr' ? 'Credit' : 'Debit')),
  {
    ...balanceColumn,
    width: 190,
    closing: (sums) =>
      missing(sums) ? { text: `Difference ${balanceText(missing(sums))}`, look: 'wrong' } : undefined,
  },
  side(form, 'Debit'),
  side(form, 'Credit'),
  { field: 'Remarks', width: 300, editable: true },
];

/** Entries of the ledger whose debits and credits agree: journals, and contras between cash and banks. */
export const journal: VoucherLayout<'ledger'> = {
  top: [
    { groups: [{ columns: 4, fields: [company, series, { ...number, caption: 'Ref.No', locked: () => true }, date] }] },
  ],
  rows: {
    label: 'Entries',
    columns: entryColumns,
    brief: ['AccountName', 'Debit', 'DrCr', 'Credit'],
    first: 'AccountName',
  },
  foot: [{ groups: [{ columns: 4, fields: [moneyFields.bankName, moneyFields.chequeNo, { ...remarks, span: 2 }] }] }],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'billwise', 'next', 'previous'],
};
