import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';

/** Money that a customer has paid with an order, as far as no bill has taken it. */
export interface Deposit {
  /** The rows of that order, or of what went on with it, by which a bill takes the money. */
  rows: number[];
  open: number;
  /** It is no deposit but what is still owed of the bill with these rows, whose goods come back. */
  owed?: OwedBill;
  /** It was paid since the stored bill in hand was written, or came back of it: nobody pays it once more. */
  isSettled?: boolean;
  /** Of a stored bill that took of this money already: what it came to, and how much of it was paid in advance. */
  before?: { amount: number; advance: number };
}

/** A bill whose goods come back. */
export interface OwedBill {
  bill: number;
  /** What its goods come to that were still out. */
  worth: number;
  /** What its party was let off when it paid them. */
  letOff: number;
  /** By how much earlier returns have given back more than their goods came to, because whole rupees are paid. */
  rounded: number;
  /** What the party owes of all its bills, where money on its account pays for some that it did not name. */
  inAll?: number;
}

const namesAny = (items: readonly Data[], rows: readonly number[]): Data[] =>
  items.filter((item) => item.RefBillingID && rows.includes(item.RefBillingID));

/** What the goods of some rows come to. At the counter those that come back stand below zero. */
const worthOf = (items: readonly Data[]): number =>
  roundTo(
    items.reduce((total, item) => total + (item.NetAmount || 0), 0),
    2,
  );

/** How much of what a party was let off goes with the goods that come back. */
export function letOffWith({ rows, owed }: Deposit, items: readonly Data[]): number {
  const back = Math.abs(worthOf(namesAny(items, rows)));
  return owed?.letOff ? roundTo(owed.letOff * Math.min(1, back / owed.worth), 2) : 0;
}

/**
 * What returns have been rounded by before, with the sign of the goods that come back now. It is made up for, so that goods that come
 * back one by one bring no more than all at once.
 */
export function roundedBefore(deposits: readonly Deposit[], items: readonly Data[]): number {
  const named = deposits.filter(({ owed, rows }) => owed?.rounded && namesAny(items, rows).length);
  const goods = worthOf(named.flatMap(({ rows }) => namesAny(items, rows)));
  return roundTo(Math.sign(goods) * named.reduce((total, { owed }) => total + owed!.rounded, 0), 2);
}

/**
 * How much less is given back for goods than they came to: what was let off, and what is still owed of their bills. Nobody gets money
 * for what he has not paid. It has the sign of the goods.
 */
function notPaid(deposits: readonly Deposit[], items: readonly Data[]): number {
  const bills = deposits.filter(({ owed }) => owed);
  const goods = worthOf(bills.flatMap(({ rows }) => namesAny(items, rows)));
  const letOff = bills.reduce((total, bill) => total + letOffWith(bill, items), 0);
  const lowered = bills.reduce((total, bill) => {
    const back = Math.abs(worthOf(namesAny(items, bill.rows)));
    return total + Math.min(bill.open, roundTo(back - letOffWith(bill, items), 2));
  }, 0);
  return roundTo(Math.sign(goods) * (letOff + Math.min(lowered, bills[0]?.owed?.inAll ?? lowered)), 2);
}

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
  const less = notPaid(deposits, items);
  // What such a bill was rounded by is no money either.
  const left = less && worthOf(items) === less && Math.abs(amount - less) < 1 ? 0 : roundTo(amount - less, 2);
  const settled = deposits.reduce((total, { isSettled, open }) => total + (isSettled ? open : 0), 0);
  const advances = deposits.filter(({ rows, owed, isSettled }) => !owed && !isSettled && namesAny(items, rows).length);
  const paid = settled + advanceFor(amount, advances);
  return roundTo(left - Math.max(0, Math.min(left, paid)), 2);
}
