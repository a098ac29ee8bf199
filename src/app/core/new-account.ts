import type { Screen } from './constants/screens.ts';
import { kindsOfScreen } from './constants/voucher-kinds.ts';
import type { AMDTO } from './records/masters.ts';

/** Whoever may add on one of these screens may make an account by its name alone, while a voucher is being entered. */
export function makersOfAccount({ Type, ScreenID = 0 }: AMDTO): readonly Screen[] {
  if (Type === 'Expense') return ['OtherAccounts'];
  // Cashiers meet customers that nobody knows yet.
  return kindsOfScreen(ScreenID)[0]?.trade === 'buys' ? ['Vendor'] : ['Customer', 'POS'];
}
