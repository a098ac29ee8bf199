import type { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { readableBalance } from '../../../core/session/values.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { accountSearch } from '../../../shared/dialogs/searches.ts';
import type { Form } from '../page/layout.ts';

/** An account enters a row only here. Typing goes on with its amount. */
async function chooseAccount(form: Form, row: LedgerEntryDTO, next: string, typed?: string): Promise<void> {
  const AccountName = typed === undefined ? row.AccountName : '';
  const asked = { ...row.AccountDTO, VoucherType: form.VoucherType, AccountName };
  const choice = await form.dialogs.open(accountSearch, asked, typed);
  if (!choice) return;
  const isOther = choice.AccountID !== row.AccountID;
  if (isOther) form.payments.forgetBills(String(row.SNo));
  row.AccountDTO = { ...row.AccountDTO, ...choice };
  await form.loading.FillJournalDetails(row);
  form.toRow(row, next);
  // An amount that stood there already settles bills of this account now.
  if (!isOther || !(row.Debit || row.Credit)) return;
  form.row = row;
  await form.payments.ShowBillwise();
}

/** `next` names the cell that is typed into after the account. */
export const accountColumn = (form: Form, next: (row: LedgerEntryDTO) => string): Column<LedgerEntryDTO> => ({
  field: 'AccountName',
  // Upright tablets have room for the amounts beside it.
  width: 200,
  grows: true,
  // Accounts that are credited stand further in, as accountants write them.
  text: ({ AccountName, DrCr }) => (AccountName && DrCr === 'Cr' ? `\u2003\u2003${AccountName}` : AccountName),
  run: (row, typed) => chooseAccount(form, row, next(row), typed),
});

/** What stood on the account of an entry when it was chosen. */
export const balanceColumn: Column<LedgerEntryDTO> = {
  field: 'Balance',
  align: 'right',
  text: ({ Balance }) => readableBalance(Balance),
};
