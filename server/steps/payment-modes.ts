import type { Records } from './records.ts';

const types = ['Cash', 'Card', 'Cheque', 'Credit', 'Credit Note'];

/** Modes of payment got a type and an order. The one that stands for credit notes belongs to the program. */
export function paymentModes(records: Records): void {
  const notes = records.list('Setting')[0]?.Company?.CreditNoteMOPID;
  const accounts = new Map(records.list('Account').map(({ AccountID, AccountName }) => [AccountID, AccountName]));
  records.change('ModeOfPayment', (mode) => {
    const { ModeOfPaymentID, ModeOfPaymentName, AccountID } = mode;
    const isNotes = ModeOfPaymentID === notes;
    mode.ModeOfPaymentType ??= isNotes ? 'Credit Note' : (types.find((type) => type === ModeOfPaymentName) ?? 'Card');
    mode.SortOrder ??= ModeOfPaymentID;
    mode.AccountName ??= accounts.get(AccountID) ?? '';
    if (isNotes) mode.IsFixed = true;
  });
}
