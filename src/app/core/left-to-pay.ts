import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';

/** Money that a customer has paid with an order, as far as no bill has taken it. */
export interface Deposit {
  /** The rows of that order, or of what went on with it, by which a bill takes the money. */
  rows: number[];
  open: number;
}

/** What is left to pay of a bill. Money in advance pays no more than it comes to, and nothing of what is given back. */
export function leftToPay(amount: number, deposits: readonly Deposit[], items: readonly Data[]): number {
  const paid = deposits
    .filter(({ rows }) => items.some((item) => item.RefBillingID && rows.includes(item.RefBillingID)))
    .reduce((total, { open }) => total + open, 0);
  return roundTo(amount - Math.max(0, Math.min(amount, paid)), 2);
}
