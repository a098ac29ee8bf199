import type { Data } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';

/** What earlier papers say of the money for a bill or return: by that a screen reckons what is left to pay. */
export type EarlierMoney = Advance | DebtOfGoodsBack | PaidSince | MovedBefore;

/** Money that a customer has paid with an order, as far as no bill has taken it. */
export interface Advance {
  /** The rows of that order, or of what went on with it, by which a bill takes the money. */
  rows: number[];
  open: number;
  /** Of a stored bill that took of this money already: what it came to, and how much of it was paid in advance. */
  before?: { amount: number; advance: number };
}

/** What is still owed of a bill whose goods come back. */
export interface DebtOfGoodsBack {
  /** The rows of that bill. */
  rows: number[];
  open: number;
  owed: OwedBill;
}

/** What was paid since the stored bill in hand was written, or came back of it: nobody pays it once more. */
export interface PaidSince {
  paidSince: number;
}

/** What has happened already, when the stored voucher in hand took goods back. */
export interface MovedBefore {
  saved: {
    amount: number;
    items: readonly Data[];
    /** How much money moved by it. */
    left: number;
  };
}

const isDebt = (own: EarlierMoney): own is DebtOfGoodsBack => 'owed' in own;
const isAdvance = (own: EarlierMoney): own is Advance => 'rows' in own && !isDebt(own);

/** Some goods that came back together, and what had been let off of them by then. */
export interface TakenBack {
  worth: number;
  letOff: number;
}

/** What the party of a bill was let off when it paid that, as far as it stands on one account. */
export interface LetOff {
  /** The bill: that of the goods, or one whose goods were exchanged for them. */
  RefVouID: number;
  AccountID: number;
  /** Without what has left the account with goods that came back on other vouchers. */
  amount: number;
  /** What the stored return in hand has taken back, the first goods first. */
  taken: readonly TakenBack[];
}

/** A bill whose goods come back. */
export interface OwedBill {
  bill: number;
  /** What its goods come to that were still out, and how many pieces these are. */
  worth: number;
  pieces: number;
  /** By how much the last of them may come to more or less than is left, because each return was rounded by itself. */
  mayDiffer: number;
  /** The part of what is open that notes have paid, which are no money. */
  byNotes: number;
  letOff: readonly LetOff[];
  /** By how much earlier returns have given back more than their goods were charged at, because whole rupees are paid. */
  rounded: number;
  /** What the bill was rounded by, for each rupee of its goods. */
  roundedEach: number;
  /** What the party owes of all its bills, where money on its account pays for some that it did not name. */
  inAll?: number;
}

const namesAny = (items: readonly Data[], rows: readonly number[]): Data[] =>
  items.filter((item) => item.RefBillingID && rows.includes(item.RefBillingID));

/** What the goods of some rows come to. At the counter those that come back stand below zero. */
const worthOfRows = (items: readonly Data[]): number =>
  roundTo(
    items.reduce((total, item) => total + (item.NetAmount || 0), 0),
    2,
  );

/**
 * Which part of the goods that come back is credited. The rest pays for others on the same bill: these stand in their place, and what was
 * let off stays with them.
 */
export function creditedPart(items: readonly Data[]): number {
  const back = worthOfRows(items.filter(({ NetAmount }) => NetAmount < 0));
  return back ? Math.max(0, worthOfRows(items) / back) : 1;
}

/**
 * What a party was let off of the goods that come back. What a stored return took back first keeps its part, as a discount may have come
 * later, for the goods that were still out. Whatever comes back besides has its share of the rest. It is told in another
 * currency at its `rate`.
 */
export function letOffWith(
  { rows, owed }: DebtOfGoodsBack,
  { amount, taken }: LetOff,
  items: readonly Data[],
  rate = 1,
): TakenBack[] {
  const known = (field: keyof TakenBack) => sumOf(taken.map((part) => part[field]));
  const rest = { worth: owed.worth - known('worth'), letOff: Math.max(0, amount - known('letOff')) };
  let left = Math.abs(worthOfRows(namesAny(items, rows))) * creditedPart(items);
  return [...taken, rest].flatMap(({ worth, letOff }) => {
    const back = Math.min(left, Math.max(0, worth));
    left = roundTo(left - back, 2);
    // Somebody may have got a note for more than the bill is worth by now.
    return back ? { worth: back, letOff: roundTo(Math.min(back, (letOff * back) / worth) * rate, 2) } : [];
  });
}

const allLetOffWith = (bill: DebtOfGoodsBack, items: readonly Data[]): number =>
  roundTo(sumOf(bill.owed.letOff.flatMap((own) => letOffWith(bill, own, items)).map(({ letOff }) => letOff)), 2);

/** How many pieces of the first unit of their goods some rows take back. What is free comes along with them. */
const piecesOf = (items: readonly Data[]): number =>
  sumOf(items.map(({ Qty, Conversion }) => Math.abs(Qty || 0) * (Conversion || 1)));

/**
 * What the goods that come back of a bill come to, below zero at the counter, and how much more or less was charged for them. They
 * bring no more than the bill has left, and the last of them all of that, unless somebody has said another price for some.
 */
function chargedFor({ rows, owed }: DebtOfGoodsBack, items: readonly Data[]): { worth: number; rounding: number } {
  const named = namesAny(items, rows);
  const worth = worthOfRows(named);
  if (!named.length) return { worth, rounding: 0 };
  const back = Math.abs(worth);
  const isLast = back > owed.worth || Math.abs(piecesOf(named) - owed.pieces) < 0.01;
  const isRounded = Math.abs(owed.worth - back) <= owed.mayDiffer;
  const left = isLast && isRounded ? Math.max(0, owed.worth) : back;
  return { worth, rounding: left - back + Math.min(left, owed.worth) * owed.roundedEach - owed.rounded };
}

/**
 * By how much goods that come back are to bring less than they come to, with their sign. Their bills were rounded, and so were earlier
 * returns: goods that come back one by one, or together with others, bring what was charged for them.
 */
export function roundedBefore(earlier: readonly EarlierMoney[], items: readonly Data[]): number {
  const charged = earlier.filter(isDebt).map((bill) => chargedFor(bill, items));
  const sign = Math.sign(charged.reduce((total, { worth }) => total + worth, 0));
  return (
    0 -
    sign *
      roundTo(
        charged.reduce((total, { rounding }) => total + rounding, 0),
        2,
      )
  );
}

/**
 * How much money moves by a bill or return, before anything that was paid in advance. Goods that come back pay for others on the same
 * bill. Where they are worth more than these, what is still owed of them is lowered first, and what their party was let off is no
 * money. Nobody gets money for what he has not paid.
 */
function withoutDebts(amount: number, earlier: readonly EarlierMoney[], items: readonly Data[]): number {
  const bills = earlier.filter(isDebt).filter(({ rows }) => namesAny(items, rows).length);
  if (!bills.length) return amount;
  const sign = Math.sign(worthOfRows(bills.flatMap(({ rows }) => namesAny(items, rows))));
  const credits = bills.map((bill) => {
    const { worth, rounding } = chargedFor(bill, items);
    const letOff = allLetOffWith(bill, items);
    const credit = roundTo(Math.abs(worth) + rounding - letOff, 2);
    // A note was for what the party keeps, or for what its goods bring less now, before it stands in the way of money.
    const forRest = Math.min(bill.owed.byNotes, Math.max(0, bill.owed.worth - Math.abs(worth)));
    return { credit, owed: Math.min(bill.open - forRest, credit), letOff, byNotes: bill.owed.byNotes - forRest };
  });
  const add = (field: keyof (typeof credits)[0]) => roundTo(sumOf(credits.map((own) => own[field])), 2);
  const owed = Math.min(add('owed'), (bills[0].owed.inAll ?? Infinity) + add('byNotes'));
  const due = roundTo(amount - sign * add('letOff'), 2);
  const back = Math.max(0, sign * due);
  // What goods that nobody has paid were rounded by is no money either.
  const isUnpaid = owed === add('credit') && back - owed < 1;
  return roundTo(due - sign * (isUnpaid ? back : Math.min(owed, back)), 2);
}

const sumOf = (amounts: readonly number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/**
 * How much of the money in advance a bill can take. Whatever a stored one was paid by besides lies in the till: money that has
 * become free since pays only what the bill comes to more than before.
 */
function advanceFor(amount: number, advances: readonly Advance[]): number {
  const add = (some: readonly Advance[]) => some.reduce((total, { open }) => total + open, 0);
  const known = advances.filter(({ before }) => before);
  const before = known[0]?.before;
  const most = before ? before.advance + Math.max(0, amount - before.amount) : 0;
  return add(advances.filter(({ before }) => !before)) + Math.min(add(known), most);
}

/**
 * What is left to pay of a bill. Money in advance pays no more than it comes to, and nothing of what is given back. What has moved by a
 * stored return stays, whatever was paid, let off or returned since: only what somebody changes of it is reckoned as of today.
 */
export function leftToPay(amount: number, earlier: readonly EarlierMoney[], items: readonly Data[]): number {
  const saved = earlier.find((own) => 'saved' in own)?.saved;
  const left = leftToday(amount, earlier, items);
  if (!saved) return left;
  if (amount === saved.amount && worthOfRows(items) === worthOfRows(saved.items)) return saved.left;
  const changed = saved.left + left - leftToday(saved.amount, earlier, saved.items);
  return roundTo(Math.min(Math.max(changed, Math.min(0, amount)), Math.max(0, amount)), 2);
}

/** What is left of the money in advance with which a new bill begins, once it has paid that. */
export function leftOfAdvance(amount: number, earlier: readonly EarlierMoney[], items: readonly Data[]): number {
  const advances = advancesFor(earlier, items);
  const paid = withoutDebts(amount, earlier, items) - leftToday(amount, earlier, items);
  return roundTo(Math.max(0, sumOf(advances.map(({ open }) => open)) - paid), 2);
}

const advancesFor = (earlier: readonly EarlierMoney[], items: readonly Data[]): Advance[] =>
  earlier.filter(isAdvance).filter(({ rows }) => namesAny(items, rows).length);

function leftToday(amount: number, earlier: readonly EarlierMoney[], items: readonly Data[]): number {
  const left = withoutDebts(amount, earlier, items);
  const since = sumOf(earlier.map((own) => ('paidSince' in own ? own.paidSince : 0)));
  const paid = since + advanceFor(amount, advancesFor(earlier, items));
  return roundTo(left - Math.max(0, Math.min(left, paid)), 2);
}
