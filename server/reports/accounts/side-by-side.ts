import type { Data } from '../../../src/app/kit/data.ts';

/** One line on one side of a statement. A heading has no account, and no amount. */
export interface Side {
  text: string;
  amount: number;
  AccountID?: number;
}

export const sideOf = ({ AccountName, AccountID }: Data, amount: number): Side => ({
  text: AccountName,
  amount,
  AccountID,
});

/** Two lists beside each other, as statements on paper have them. */
export const sideBySide = (debits: readonly Side[], credits: readonly Side[], more: Data = {}): Data[] =>
  Array.from({ length: Math.max(debits.length, credits.length) }, (_, index) => {
    const [left, right] = [debits[index], credits[index]];
    return {
      ...more,
      DebitDescription: left?.text ?? '',
      Debit: left?.amount ?? 0,
      DrAccountID: left?.AccountID ?? 0,
      CreditDescription: right?.text ?? '',
      Credit: right?.amount ?? 0,
      CrAccountID: right?.AccountID ?? 0,
      DebitAccountName: left?.text ?? '',
      CreditAccountName: right?.text ?? '',
    };
  });
