import type { Data } from '../../../../kit/data.ts';

/** A bill, by all that meets in it. */
export interface Chain {
  trade: 'sells' | 'buys';
  /** Where, and for whom, it is written. */
  place: 'here' | 'at the branch' | 'for another company';
  rows: 'typed' | 'on a phone' | 'ordered' | 'delivered' | 'copied' | 'scanned' | 'touched';
  party: 'at home' | 'elsewhere in India' | 'abroad';
  tax: 'on top' | 'in the rates' | 'under LUT';
  currency: 'rupees' | 'dollars';
  goods:
    'plain' | 'in two warehouses' | 'in batches' | 'in two batches' | 'in boxes' | 'in boxes and batches' | 'a service';
  free: 'nothing' | 'a piece';
  chosen: 'at once' | 'after another party';
  /** Price list, taxation and discounts are chosen by hand, or come with the party. */
  terms: 'chosen' | 'of the party';
  price: 'usual' | 'of a list' | 'typed';
  discount: 'none' | 'on the row' | 'on the bill' | 'a special one';
  charges: 'none' | 'freight' | 'taxed freight' | 'a rebate';
  paid: 'later' | 'in cash' | 'by card';
  deposit: 'none' | 'with the order';
  then: 'nothing' | 'made smaller' | 'paid otherwise' | 'partly returned' | 'returned in two parts' | 'cancelled';
}
/** A plain bill of the desk, on which a test lays what it is about. */
export const plainBill: Chain = {
  trade: 'sells',
  place: 'here',
  rows: 'typed',
  party: 'at home',
  tax: 'on top',
  currency: 'rupees',
  goods: 'plain',
  free: 'nothing',
  chosen: 'at once',
  terms: 'chosen',
  price: 'usual',
  discount: 'none',
  charges: 'none',
  paid: 'later',
  deposit: 'none',
  then: 'nothing',
};

type Mechanism = Exclude<keyof Chain, 'trade'>;
type Table = { [Name in Mechanism]: readonly Chain[Name][] };

/** What can meet when something is sold. Each pair of entries from two lines meets in one of the bills that `chains` makes. */
const sales: Table = {
  place: ['here', 'at the branch', 'for another company'],
  rows: ['typed', 'on a phone', 'ordered', 'delivered', 'copied', 'scanned', 'touched'],
  party: ['at home', 'elsewhere in India', 'abroad'],
  tax: ['on top', 'in the rates', 'under LUT'],
  currency: ['rupees', 'dollars'],
  goods: [
    'plain',
    'in two warehouses',
    'in batches',
    'in two batches',
    'in boxes',
    'in boxes and batches',
    'a service',
  ],
  free: ['nothing', 'a piece'],
  chosen: ['at once', 'after another party'],
  terms: ['chosen', 'of the party'],
  price: ['usual', 'of a list', 'typed'],
  discount: ['none', 'on the row', 'on the bill', 'a special one'],
  charges: ['none', 'freight', 'taxed freight', 'a rebate'],
  paid: ['later', 'in cash', 'by card'],
  deposit: ['none', 'with the order'],
  then: ['nothing', 'made smaller', 'paid otherwise', 'partly returned', 'returned in two parts', 'cancelled'],
};

/** The same for bills of suppliers, which are written at the desk. */
const purchases: Table = {
  ...sales,
  rows: ['typed', 'on a phone', 'ordered', 'delivered', 'copied'],
  tax: ['on top', 'in the rates'],
  price: ['usual', 'typed'],
  deposit: ['none'],
};

/** Taxations in the order of their ids. */
export const taxations = sales.tax;

export const names = Object.keys(sales) as Mechanism[];

/** Whether a bill is written at a counter. */
export const isCounter = ({ rows }: Partial<Chain>): boolean => rows === 'scanned' || rows === 'touched';

/** What no bill can be. Over the counter goods are paid at once, in rupees, at prices without tax. */
function isImpossible(chain: Partial<Chain>): boolean {
  const { rows, party, tax, currency, paid, charges, deposit } = chain;
  return (
    (tax === 'under LUT' && !!party && party !== 'abroad') ||
    (deposit === 'with the order' && !!rows && rows !== 'ordered') ||
    (rows === 'touched' && !!charges && charges !== 'none') ||
    (isCounter(chain) && (currency === 'dollars' || paid === 'later' || (!!tax && tax !== 'on top')))
  );
}

/** As few bills as it takes for each possible pair to meet once. */
export function chains(trade: Chain['trade']): Chain[] {
  const table = trade === 'sells' ? sales : purchases;
  const pairs = new Set<string>();
  const pair = (one: string, a: string, other: string, b: string) =>
    [`${one}=${a}`, `${other}=${b}`].sort().join(' & ');
  for (const one of names)
    for (const other of names)
      if (one < other)
        for (const a of table[one])
          for (const b of table[other]) if (!isImpossible({ [one]: a, [other]: b })) pairs.add(pair(one, a, other, b));
  const found: Chain[] = [];
  while (pairs.size) {
    const chain: Data = {};
    // A pair that is still missing begins the bill; what meets most missing pairs completes it.
    for (const entry of [...pairs][0].split(' & ')) chain[entry.split('=')[0]] = entry.split('=')[1];
    for (const name of names.filter((name) => !chain[name])) {
      const gain = (entry: string) =>
        Object.entries(chain).filter(([other, b]) => pairs.has(pair(name, entry, other, b))).length;
      const open = table[name].filter((entry) => !isImpossible({ ...chain, [name]: entry }));
      if (open.length) chain[name] = open.reduce((best, entry) => (gain(entry) > gain(best) ? entry : best));
    }
    const before = pairs.size;
    for (const [one, a] of Object.entries(chain))
      for (const [other, b] of Object.entries(chain)) if (one < other) pairs.delete(pair(one, a, other, b));
    if (pairs.size === before) pairs.delete([...pairs][0]);
    if (names.every((name) => chain[name])) found.push({ ...chain, trade } as Chain);
  }
  return found;
}
