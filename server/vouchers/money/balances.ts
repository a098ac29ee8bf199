import { checkCrDr } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { seesBalance } from '../../masters/business/rights.ts';

/** What stands on an account, for whoever may know it. */
export const balanceText = (context: Context, account?: Data): string =>
  account && seesBalance(context, account) ? checkCrDr(balanceOf(context, account.AccountID)) : '';

/** What an account owes (a debit) or is owed, today or at the end of a day. */
export function balanceOf({ database, place }: Context, accountID: number, day = '9999-12-31'): number {
  const row = database
    .prepare(
      'SELECT coalesce(sum(Debit - Credit), 0) AS balance FROM postings WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?',
    )
    .get(accountID, place.CompanyID, day);
  return Math.round(Number(row!.balance) * 100) / 100;
}
