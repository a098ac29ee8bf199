import type { Records } from './records.ts';

/** What the business has a default ledger for, with the account that it is now. Those above 20 are new. */
const ledgers: [purpose: string, id: number, name: string, group: number][] = [
  ['Cash', 1, 'Cash', 18],
  ['RoundOff', 7, 'Round Off', 16],
  ['Discount', 21, 'Discount', 16],
  ['Commission', 22, 'Commission', 16],
  ['BankCharges', 23, 'Bank Charges', 16],
  ['Interest', 24, 'Interest', 16],
  ['Depreciation', 25, 'Depreciation', 16],
  ['TDS', 26, 'TDS', 12],
  ['SGST', 5, 'SGST', 12],
  ['CGST', 4, 'CGST', 12],
  ['Cess', 17, 'Cess', 12],
  ['IGST', 6, 'IGST', 12],
  ['ServiceCharges', 27, 'Service Charges', 19],
];

/** Each business chooses the ledgers that vouchers post to by themselves. It begins with those of the program. */
export function defaultLedgers(records: Records): void {
  const Ledgers: Record<string, unknown> = {};
  for (const [purpose, AccountID, AccountName, GroupID] of ledgers) {
    const added = AccountID > 20;
    const names = { AccountName, PrintName: AccountName };
    // Who has an account of this name already goes on with it.
    const account =
      added && records.add('Account', { AccountID, ...names, GroupID, AccountType: 'GENERAL', IsFixed: true });
    Ledgers[`${purpose}AccountID`] = account ? account.AccountID : AccountID;
  }
  records.change('Setting', (setting) => (setting.Ledgers = Ledgers));
}
