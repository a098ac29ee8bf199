import type { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Column, texts } from '../../../kit/grid/column.ts';
import { fixedText } from '../../../kit/numbers.ts';
import { accountSearch } from '../../../shared/dialogs/searches.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, remarks } = headerFields;

/** An account enters a row only here. Typing goes on with its amount. */
async function chooseAccount(form: Form, row: LedgerEntryDTO, typed = row.AccountName): Promise<void> {
  const asked = { ...row.AccountDTO, VoucherType: form.VoucherType, AccountName: typed };
  const choice = await form.dialogs.open(accountSearch, asked);
  if (!choice) return;
  row.AccountDTO = { ...row.AccountDTO, ...choice };
  await form.loading.FillJournalDetails(row);
  form.toRow(row, row.DrCr === 'Cr' ? 'Credit' : 'Debit');
}

/** The amount goes along when an entry changes its side. */
function changeSide(row: LedgerEntryDTO, side: LedgerEntryDTO['DrCr']): void {
  const amount = ZeroIfNull(row.Debit) + ZeroIfNull(row.Credit);
  Object.assign(row, { DrCr: side, Debit: side === 'Cr' ? 0 : amount, Credit: side === 'Cr' ? amount : 0 });
}

const side = (form: Form, field: 'Debit' | 'Credit'): Column<LedgerEntryDTO> => ({
  field,
  kind: 'amount',
  width: 130,
  sum: true,
  editable: (row) => row.DrCr === (field === 'Debit' ? 'Dr' : 'Cr'),
  text: (row) => (row[field] ? fixedText(row[field], 2) : ''),
  changed: () => {
    form.rowKind.sum();
    form.rowKind.more();
  },
});

const entryColumns = (form: Form): Column<LedgerEntryDTO>[] => [
  {
    field: 'Delete',
    caption: 'Delete Row',
    kind: 'button',
    icon: 'remove',
    width: 50,
    run: (row) => form.rowKind.remove(row),
  },
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 44, sum: 'count' },
  {
    field: 'DrCr',
    caption: 'Dr / Cr',
    width: 64,
    editable: true,
    lookup: texts(['Dr', 'Cr']),
    put: changeSide,
  },
  { field: 'AccountName', width: 300, grows: true, run: (row, typed) => chooseAccount(form, row, typed) },
  { field: 'Balance', width: 130, align: 'right' },
  side(form, 'Debit'),
  side(form, 'Credit'),
  { field: 'Remarks', width: 300, editable: true },
];

/** Entries of the ledger whose debits and credits agree: journals, and contras between cash and banks. */
export const journal: VoucherLayout = {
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
