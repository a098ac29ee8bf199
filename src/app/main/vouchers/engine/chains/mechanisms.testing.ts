import type { Data } from '../../../../kit/data.ts';

/** What can meet in a bill. Each pair of entries from two lines meets in one of the bills below. */
const mechanisms = {
  rows: ['typed', 'ordered', 'delivered', 'copied', 'scanned'],
  party: ['at home', 'elsewhere in India', 'abroad'],
  tax: ['on top', 'in the rates', 'under LUT'],
  currency: ['rupees', 'dollars'],
  goods: ['plain', 'in batches', 'in two batches', 'in boxes', 'a service'],
  free: ['nothing', 'a piece'],
  chosen: ['at once', 'after another party'],
  price: ['usual', 'of a list', 'typed'],
  discount: ['none', 'on the row', 'on the bill'],
  charges: ['none', 'freight', 'taxed freight', 'a rebate'],
  paid: ['later', 'in cash', 'by card'],
  then: ['nothing', 'made smaller', 'partly returned', 'returned in two parts', 'cancelled'],
} as const;
type Mechanisms = typeof mechanisms;
export type Chain = { [Name in keyof Mechanisms]: Mechanisms[Name][number] };

/** What no bill can be. Over the counter goods are paid at once, in rupees, at prices without tax. */
const isImpossible = ({ rows, party, tax, currency, paid }: Partial<Chain>): boolean =>
  (tax === 'under LUT' && !!party && party !== 'abroad') ||
  (rows === 'scanned' && (currency === 'dollars' || paid === 'later' || (!!tax && tax !== 'on top')));

export const names = Object.keys(mechanisms) as (keyof Chain)[];

/** As few bills as it takes for each possible pair to meet once. */
export function chains(): Chain[] {
  const pairs = new Set<string>();
  const pair = (one: string, a: string, other: string, b: string) =>
    [`${one}=${a}`, `${other}=${b}`].sort().join(' & ');
  for (const one of names)
    for (const other of names)
      if (one < other)
        for (const a of mechanisms[one])
          for (const b of mechanisms[other])
            if (!isImpossible({ [one]: a, [other]: b })) pairs.add(pair(one, a, other, b));
  const found: Chain[] = [];
  while (pairs.size) {
    const chain: Data = {};
    // A pair that is still missing begins the bill; what meets most missing pairs completes it.
    for (const entry of [...pairs][0].split(' & ')) chain[entry.split('=')[0]] = entry.split('=')[1];
    for (const name of names.filter((name) => !chain[name])) {
      const gain = (entry: string) =>
        Object.entries(chain).filter(([other, b]) => pairs.has(pair(name, entry, other, b))).length;
      const open = mechanisms[name].filter((entry) => !isImpossible({ ...chain, [name]: entry }));
      if (open.length) chain[name] = open.reduce((best, entry) => (gain(entry) > gain(best) ? entry : best));
    }
    const before = pairs.size;
    for (const [one, a] of Object.entries(chain))
      for (const [other, b] of Object.entries(chain)) if (one < other) pairs.delete(pair(one, a, other, b));
    if (pairs.size === before) pairs.delete([...pairs][0]);
    if (names.every((name) => chain[name])) found.push(chain as Chain);
  }
  return found;
}

/** To the paisa, away from the hair's breadth by which computers miss it. */
export const cents = (amount: number) => Math.round(amount * 100 + 1e-6) / 100;

/** What so many pieces come to, reckoned with pencil and paper, in the currency of the bill. */
export function reckon({ tax, currency, price, discount, charges, party }: Chain, pieces: number, withCharges = true) {
  const rupees = { usual: 100, 'of a list': 80, typed: 120 }[price];
  const rate = currency === 'dollars' ? rupees / 80 : rupees;
  const charge =
    !withCharges || charges === 'none' ? 0 : (charges === 'a rebate' ? -1 : 1) * (currency === 'dollars' ? 1 : 80);
  const off = discount === 'on the row' ? 0.1 : discount === 'on the bill' ? 0.05 : 0;
  const valueOf = (some: number) => cents(some * rate) - cents(some * rate * off);
  // What comes back of a bill with a discount of its own is worth its part of the four pieces.
  const isPart = !withCharges && discount === 'on the bill';
  const value = isPart ? cents((valueOf(4) / 4) * pieces) : valueOf(pieces);
  const taxable = cents(tax === 'in the rates' ? value / 1.18 : value);
  const base = taxable + (charges === 'taxed freight' && withCharges ? charge : 0);
  const taxes = tax === 'under LUT' ? 0 : party === 'at home' ? 2 * cents(base * 0.09) : cents(base * 0.18);
  const total = cents(taxable + taxes + charge);
  return { taxes: cents(taxes), total: currency === 'rupees' ? Math.round(total) : total };
}

/** How many of four pieces come back, time after time. */
export const returned = ({ then }: Chain): number[] =>
  then === 'partly returned' ? [1] : then === 'returned in two parts' ? [1, 3] : [];
