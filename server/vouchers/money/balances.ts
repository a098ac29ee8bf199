import { checkCrDr } from '../../../src/app/core/session/values.ts';
import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import { type Data, isOffered, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { later, today } from '../../basics/time.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { isOwnEntry, seesBalance } from '../../masters/business/rights.ts';
import { voucherSettings } from '../../masters/business/settings.ts';
import { kindOfSeries } from '../record/series.ts';

/** What stands on an account, for whoever may know it. */
export const balanceText = (context: Context, account?: Data): string =>
  account && seesBalance(context, account) ? checkCrDr(balanceOf(context, account.AccountID)) : '';

/**
 * Where the money of the last receipt or payment that the caller has entered in a series went, or came from, at this place: his next
 * one begins with it, unless it was cash and the series takes none any more. Another one's last may have gone to the bank, while his own
 * money lies in the till. 0 where he has entered none or the account is closed, and for other vouchers.
 */
export function lastMoneyAccount(context: Context, VoucherTypeID: number): number {
  const { database, store, place } = context;
  const { type } = kindOfSeries(store, VoucherTypeID);
  if (type !== 'Receipt' && type !== 'Payment') return 0;
  const isBlocked = isOn(voucherSettings(store, VoucherTypeID).BlockCashModeOfPayments);
  const blocked = isBlocked ? store.accountsIn([accountGroups.cash]).map(({ AccountID }) => AccountID) : [];
  const last = database
    .prepare(
      `SELECT ContraID FROM vouchers
       WHERE VoucherType = ? AND VouDate > ? AND +VoucherTypeID = ? AND +CompanyID = ? AND LocationID = ? AND NOT +IsCancelled
         AND SourceVouID IS NULL AND +ContraID NOT IN (SELECT value FROM json_each(?))
         AND ${isOwnEntry(context)}
       ORDER BY VouDate DESC, VouID DESC LIMIT 1`,
    )
    .get(type, later(today(), -100), VoucherTypeID, place.CompanyID, place.LocationID, JSON.stringify(blocked));
  const account = last && store.get('Account', last.ContraID);
  return account && isMoney(account) && isOffered(account) ? account.AccountID : 0;
}

/** What an account owes (a debit) or is owed, today or at the end of a day. */
export function balanceOf({ database, place }: Context, accountID: number, day = '9999-12-31'): number {
  const row = database
    .prepare(
      'SELECT coalesce(sum(Debit - Credit), 0) AS balance FROM postings WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?',
    )
    .get(accountID, place.CompanyID, day);
  return Math.round(Number(row!.balance) * 100) / 100;
}
