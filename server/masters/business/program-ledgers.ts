import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { defaultLedgers } from './settings.ts';

/** Ledgers that belong to the program. The business chooses the others that vouchers post to by themselves. */
export const ledgers = {
  /** Goods go here when their GST class names no ledger, and charges that name none. */
  sales: 2,
  purchase: 3,
  expenses: 8,
  /** What the goods are worth at the start of a year, and what people corrected of it. */
  stock: 18,
  /** What earlier years left. */
  broughtForward: 19,
  /** The other side of all that the books begin with. */
  openingDifference: 20,
};

export const moneyGroups: readonly number[] = [accountGroups.bank, accountGroups.cash];

/** Whether an account holds the company's own money. */
export const isMoney = ({ GroupID }: Data): boolean => moneyGroups.includes(GroupID);

/** Whether an account stands for whoever trades without a name. The business may have had another till than today. */
export const isStranger = (store: Store, party: unknown): boolean =>
  party === defaultLedgers(store).Cash || store.get('Account', party)?.GroupID === accountGroups.cash;

/** Whether the papers of two accounts are those of one party. */
export const isSameParty = (store: Store, one: unknown, other: unknown): boolean =>
  one === other || (isStranger(store, one) && isStranger(store, other));

/** Under which accounts the papers of a party stand: those of strangers under each till. */
export const accountsOf = (store: Store, party: number): number[] =>
  isStranger(store, party)
    ? [defaultLedgers(store).Cash, ...store.accountsIn([accountGroups.cash]).map(({ AccountID }) => AccountID)]
    : [party];
