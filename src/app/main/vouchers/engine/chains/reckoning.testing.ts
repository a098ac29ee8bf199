import { type Chain, isCounter } from './mechanisms.testing.ts';

/** To the paisa, away from the hair's breadth by which computers miss it. */
export const cents = (amount: number) => Math.round(amount * 100 + 1e-6 * Math.sign(amount)) / 100;

/** How many of four pieces come back, time after time. */
export const returned = ({ then }: Chain): number[] =>
  then === 'partly returned' ? [1] : then === 'returned in two parts' ? [1, 3] : [];

/** How a bill is paid in the end. Who changes that pays by another mode, or later after all. */
export function paidIn(chain: Chain): Chain['paid'] {
  if (chain.then !== 'paid otherwise') return chain.paid;
  const others = { later: 'in cash', 'in cash': 'by card', 'by card': isCounter(chain) ? 'in cash' : 'later' } as const;
  return others[chain.paid];
}

/** What a unit of the bill's currency is worth. */
export const worthOf = ({ currency }: Chain): number => (currency === 'dollars' ? 50 : 1);

/** What a customer pays when he orders, in the currency of the bill. */
export const depositOf = (chain: Chain): number => (chain.deposit === 'none' ? 0 : 100 / worthOf(chain));

/** What a piece costs, in the currency of the bill. */
export const rateOf = (chain: Chain): number =>
  ({ usual: chain.trade === 'sells' ? 100 : 60, 'of a list': 80, typed: 150 })[chain.price] / worthOf(chain);

/** What so many pieces come to, reckoned with pencil and paper, in the currency of the bill. */
function reckon(chain: Chain, pieces: number, withCharges = true) {
  const { trade, tax, currency, discount, charges, party } = chain;
  const rate = rateOf(chain);
  const charge = !withCharges || charges === 'none' ? 0 : ((charges === 'a rebate' ? -1 : 1) * 80) / worthOf(chain);
  const isOnBill = discount === 'on the bill' || discount === 'a special one';
  const off = discount === 'on the row' ? 0.1 : isOnBill ? 0.05 : 0;
  const valueOf = (some: number) => cents(some * rate) - cents(some * rate * off);
  // Nobody abroad bears the taxes of India on his bills.
  const isUntaxed = tax === 'under LUT' || (trade === 'buys' && party === 'abroad');
  const isInclusive = tax === 'in the rates' && !isUntaxed;
  const goodsOf = (value: number) => cents(isInclusive ? value / 1.18 : value);
  const taxesOn = (base: number) => (isUntaxed ? 0 : party === 'at home' ? 2 * cents(base * 0.09) : cents(base * 0.18));
  // What comes back of a bill with a discount of its own is worth its part of what was paid for the four pieces.
  const isPart = !withCharges && isOnBill;
  const whole = goodsOf(valueOf(4));
  const paid = isInclusive ? whole + taxesOn(whole) : whole;
  const taxable = goodsOf(isPart ? cents((paid / 4) * pieces) : valueOf(pieces));
  const taxes = taxesOn(taxable + (charges === 'taxed freight' && withCharges ? charge : 0));
  const total = cents(taxable + taxes + charge);
  return {
    taxes: cents(taxes),
    total: currency === 'rupees' ? Math.round(total) : total,
    goods: cents(taxable + charge),
  };
}

/** What each piece has cost that so many sold ones take along, free ones included, in the order in which they come back. */
function costOfEach({ goods, free }: Chain, sold: number): number[] {
  const pieces = sold && sold + Number(free === 'a piece');
  const dearer = goods === 'in two batches' ? sold - 2 : 0;
  const each = goods.endsWith('batches') ? 50 : 60;
  return Array.from({ length: pieces }, (_, index) => (index < pieces - dearer ? each : 70));
}

/** What the books should say in the end, by what was reckoned for the bill and for the pieces that went back. */
export function expected(chain: Chain) {
  const { trade, then } = chain;
  const worth = worthOf(chain);
  const left = then === 'made smaller' ? 3 : then === 'cancelled' ? 0 : 4;
  const bill = left ? reckon(chain, left) : { taxes: 0, total: 0, goods: 0 };
  const back = returned(chain).map((pieces) => reckon(chain, pieces, false));
  const less = (field: keyof typeof bill) =>
    cents(back.reduce((rest, part) => rest - cents(part[field] * worth), cents(bill[field] * worth)));
  const total = less('total');
  // An advance stays with the business, whatever becomes of the bill.
  const owed = paidIn(chain) === 'later' || !left ? cents(total - depositOf(chain) * worth) : 0;
  const costs = costOfEach(chain, left);
  const free = Number(chain.free === 'a piece');
  const pieces = returned(chain).reduce((sum, some) => sum + some, 0);
  const came = pieces === 4 ? 4 + free : pieces;
  const size = chain.goods === 'a service' ? 0 : chain.goods.startsWith('in boxes') ? 5 : 1;
  // What a delivery note took away stays away, whatever becomes of the bill.
  const moved = size * ((chain.rows === 'delivered' ? 4 + free : costs.length) - came);
  const sign = trade === 'sells' ? 1 : -1;
  return {
    owed: sign * owed + 0,
    open: sign * owed + 0,
    money: sign * cents(total - owed) + 0,
    taxes: -sign * less('taxes') + 0,
    stock: -sign * moved + 0,
    cost: trade === 'sells' ? size * costs.slice(came).reduce((sum, cost) => sum + cost, 0) : size && less('goods'),
    late: 0,
  };
}
