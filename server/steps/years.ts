import type { Records } from './records.ts';

const ledgers: [id: number, name: string, group: number][] = [
  [18, 'Stock', 1],
  [19, 'Profit Brought Forward', 13],
  [20, 'Difference In Opening Balances', 2],
];

/** A year opens by itself, so companies know no last one. Three ledgers carry over what the years before it left. */
export function years(records: Records): void {
  records.change('Company', (company) => delete company.LastYear);
  for (const [AccountID, name, GroupID] of ledgers) {
    // Somebody may have an account of this name already.
    const AccountName = records.find('Account', name) ? `${name} (Books)` : name;
    const names = { AccountName, PrintName: AccountName };
    records.add('Account', { AccountID, ...names, GroupID, AccountType: 'GENERAL', IsFixed: true });
  }
}
