import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { kindIn } from './series.ts';
import type { ScreenState } from './voucher.ts';
import { settingsOf } from './written-with.ts';

/** Charges of a voucher type, with the amounts that a voucher has on them. */
export const chargesWith = (charges: readonly Data[], own: readonly Data[] = []): Data[] =>
  charges.map(({ AccountID, AccountName, Less }) => ({
    AccountID,
    OtherCharges: AccountName,
    AddLess: Less ? '-' : '+',
    Amount: own.find((charge) => charge.AccountID === AccountID)?.Amount ?? 0,
  }));

/**
 * The charges of a voucher: those of its series, and what it bears already. An order may have a charge that the series of its bill lacks,
 * and another series can be chosen after something was typed: that comes along, if any series has such a charge.
 */
export function chargesIn(context: Context, state: ScreenState): Data[] {
  const { Expenses } = settingsOf(context, state);
  const kind = kindIn(context, state);
  // What is delivered first is charged with its bill, where notes have no charges.
  const bearsAny = !isReturn(kind) && (!!kind.ledger || Expenses.length > 0);
  const missing = (state.ExpensesCombo ?? []).filter(
    ({ AccountID, Amount }) =>
      bearsAny && number(Amount) && !Expenses.some((charge: Data) => charge.AccountID === AccountID),
  );
  const ofOthers = missing.flatMap(({ AccountID }) => {
    const known: Data[] = context.store.list('VoucherType').flatMap((series) => series.Expenses ?? []);
    return known.find((charge) => charge.AccountID === AccountID) ?? [];
  });
  return chargesWith([...Expenses, ...ofOthers], state.ExpensesCombo);
}
