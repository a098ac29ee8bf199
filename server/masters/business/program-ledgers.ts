import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import type { Data } from '../../../src/app/kit/data.ts';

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
