import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';

/** Money that a customer has paid with an order, as far as no bill has taken it. */
export interface Deposit {
  /** The rows of that order, or of what went on with it, by which a bill takes the money. */
  rows: number[];
  open: number;
  /** It is no deposit but what the customer still owes of the bill with these rows. */
  isOwed?: boolean;
  /** Of a stored bill that took of this money already: what it came to, and how much of it was paid in advance. */
  before?: { amount: number; advance: number };
}

const namesAny = (items: readonly Data[], rows: readonly number[]): Data[] =>
  items.filter((item) => item.RefBillingID && rows.includes(item.RefBillingID));

/** How much goods that come back lower what is owed of their bills. Nobody gets money for what he has not paid. */
const loweredDebts = (deposits: readonly Deposit[], items: readonly Data[]): number =>
  roundTo(
    deposits
      .filter(({ isOwed }) => isOwed)
      .reduce((total, { rows, open }) => {
        const back = namesAny(items, rows).reduce((sum, item) => sum + Math.abs(item.NetAmount || 0), 0);
        return total + Math.min(open, back);
      }, 0),
    2,
  );

/**
 * How much of the money in advance a bill can take. Whatever a stored one was paid by besides lies in the till: money that has
 * become free since pays only what the bill comes to more than before.
 */
function advanceFor(amount: number, deposits: readonly Deposit[]): number {
  const add = (some: readonly Deposit[]) => some.reduce((total, { open }) => total + open, 0);
  const known = deposits.filter(({ before }) => before);
  const before = known[0]?.before;
  const most = before ? before.advance + Math.max(0, amount - before.amount) : 0;
  return add(deposits.filter((deposit) => !deposit.before)) + Math.min(add(known), most);
}

/** What is left to pay of a bill. Money in advance pays no more than it comes to, and nothing of what is given back. */
export function leftToPay(amount: number, deposits: readonly Deposit[], items: readonly Data[]): number {
  const owed = loweredDebts(deposits, items);
  const goods = items.reduce((total, item) => total + (item.NetAmount || 0), 0);
  // What such a bill was rounded by is no money either.
  const left = owed && roundTo(goods + owed, 2) === 0 && Math.abs(amount + owed) < 1 ? 0 : roundTo(amount + owed, 2);
  const paid = advanceFor(
    amount,
    deposits.filter(({ rows, isOwed }) => !isOwed && namesAny(items, rows).length),
  );
  return roundTo(left - Math.max(0, Math.min(left, paid)), 2);
}
