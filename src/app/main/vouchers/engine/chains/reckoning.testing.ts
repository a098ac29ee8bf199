import { divide } from '../../../../kit/numbers.ts';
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
export const rateOfCurrency = ({ currency }: Chain): number => (currency === 'dollars' ? 50 : 1);

/** What a customer pays when he orders, in the currency of the bill. */
export const depositOf = (chain: Chain): number => (chain.deposit === 'none' ? 0 : 100 / rateOfCurrency(chain));

/** One piece of a bill: its price, in the currency of the bill, and what it has cost. */
interface Piece {
  rate: number;
  cost: number;
}

const usual = { sells: 100, buys: 60 };

/** The price of the first row, in the currency of the bill. A second one, of another batch, costs twice as much. */
export const rateOf = (chain: Chain): number =>
  ({ usual: usual[chain.trade], 'of a list': 80, typed: 150 })[chain.price] / rateOfCurrency(chain);

/** Whether the goods stand in two rows, because their batches have two prices. An order keeps its one price. */
export const hasTwoRows = ({ goods, rows }: Chain): boolean => goods === 'in two batches' && rows !== 'ordered';

/** The four pieces of a bill in the order in which they stand there. */
function piecesOf(chain: Chain): Piece[] {
  const rate = rateOf(chain);
  const isTracked = chain.goods.endsWith('batches');
  return [0, 1, 2, 3].map((place) => {
    const isSecond = chain.goods === 'in two batches' && place > 1;
    return { rate: isSecond && hasTwoRows(chain) ? 2 * rate : rate, cost: isSecond ? 70 : isTracked ? 50 : 60 };
  });
}

interface Reckoned {
  /** What the rows come to with their tax. */
  net: number;
  taxes: number;
  /** With charges, before and after it is rounded to whole rupees. */
  exact: number;
  total: number;
  goods: number;
}

/** What some pieces come to, reckoned with pencil and paper, in the currency of the bill. */
function reckon(chain: Chain, pieces: readonly Piece[], withCharges = true): Reckoned {
  const { trade, tax, currency, discount, charges, party } = chain;
  const told = charges === 'none' ? 0 : ((charges === 'a rebate' ? -1 : 1) * 80) / rateOfCurrency(chain);
  const isOnBill = discount === 'on the bill' || discount === 'a special one';
  const off = discount === 'on the row' ? 0.1 : isOnBill ? 0.05 : 0;
  // Nobody abroad bears the taxes of India on his bills.
  const isUntaxed = tax === 'under LUT' || (trade === 'buys' && party === 'abroad');
  const isInclusive = tax === 'in the rates' && !isUntaxed;
  const taxesOn = (base: number) => (isUntaxed ? 0 : party === 'at home' ? 2 * cents(base * 0.09) : cents(base * 0.18));
  // A price that holds the tax is the goods and their tax, to the paisa.
  const goodsOf = (value: number) => {
    const taxed = isInclusive ? value / 1.18 : value;
    return { taxed, goods: cents(isInclusive ? value - taxesOn(taxed) : value) };
  };
  const valueOf = (some: number, rate: number) => cents(some * rate) - cents(some * rate * off);

  const rows = [...Map.groupBy(pieces, ({ rate }) => rate)].map(([rate, own]) => {
    if (withCharges || !isOnBill) return goodsOf(valueOf(own.length, rate));
    // What comes back of a bill with a discount of its own is worth its part of what was paid for the row.
    const sold = hasTwoRows(chain) ? 2 : 4;
    const paid = valueOf(sold, rate);
    return goodsOf(cents((paid / sold) * own.length));
  });
  const shares = divide(
    charges === 'taxed freight' && withCharges ? told : 0,
    rows.map(({ goods }) => goods),
  );
  const taxable = rows.reduce((sum, { goods }) => sum + goods, 0);
  const taxes = rows.reduce((sum, { taxed }, index) => sum + taxesOn(taxed + shares[index]), 0);
  const net = cents(taxable + taxes);
  // Freight was paid for the way. What a rebate took off was never paid, so its part does not come back.
  const part = () => net / reckon({ ...chain, charges: 'none' }, piecesOf(chain)).net;
  const charge = withCharges ? told : charges === 'a rebate' ? cents(told * part()) : 0;
  const exact = cents(net + charge);
  return {
    net,
    taxes: cents(taxes),
    exact,
    total: currency === 'rupees' ? Math.round(exact) : exact,
    goods: cents(taxable + charge),
  };
}

/** What the books should say in the end, by what was reckoned for the bill and for the pieces that went back. */
export function expected(chain: Chain) {
  const { trade, then } = chain;
  const worth = rateOfCurrency(chain);
  const left = then === 'made smaller' ? 3 : then === 'cancelled' ? 0 : 4;
  const sold = piecesOf(chain).slice(0, left);
  // People take back from the last row first, and there from the first batch.
  const order = hasTwoRows(chain) ? sold.toReversed() : sold;
  const back = returned(chain).map((count, time, counts) => {
    const before = counts.slice(0, time).reduce((sum, some) => sum + some, 0);
    return order.slice(before, before + count);
  });
  const bill = left ? reckon(chain, sold) : { net: 0, taxes: 0, exact: 0, total: 0, goods: 0 };
  const less = (field: keyof typeof bill) =>
    cents(
      back.reduce(
        (rest, pieces) => rest - cents(reckon(chain, pieces, false)[field] * worth),
        cents(bill[field] * worth),
      ),
    );
  // Once all goods are back, what is left of a bill is its freight, in whole rupees.
  const isEmptied = back.length > 0 && back.flat().length === sold.length;
  const total = isEmptied && chain.currency === 'rupees' ? Math.round(less('exact')) + 0 : less('total');
  // An advance stays with the business, whatever becomes of the bill.
  const owed = paidIn(chain) === 'later' || !left ? cents(total - depositOf(chain) * worth) : 0;
  const kept = order.slice(back.flat().length);
  // The free piece comes back with the last of the others.
  const free = Number(chain.free === 'a piece' && kept.length > 0);
  const size = chain.goods === 'a service' ? 0 : chain.goods.startsWith('in boxes') ? 5 : 1;
  // What a delivery note took away stays away, whatever becomes of the bill.
  const isAway = chain.rows === 'delivered' && !back.length;
  const moved = size * (isAway ? 4 + Number(chain.free === 'a piece') : kept.length + free);
  const costs = kept.reduce((sum, { cost }) => sum + cost, 0) + free * piecesOf(chain)[0].cost;
  const sign = trade === 'sells' ? 1 : -1;
  return {
    owed: sign * owed + 0,
    open: sign * owed + 0,
    money: sign * cents(total - owed) + 0,
    taxes: -sign * less('taxes') + 0,
    stock: -sign * moved + 0,
    cost: trade === 'sells' ? size * costs : size && less('goods'),
    late: 0,
    missing: 0,
  };
}
