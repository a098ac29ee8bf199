import { signedCharge } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';

/*
 * Two masters that stood side by side in a list are one after they were merged. This says what becomes of their two entries.
 */

interface Joining {
  /** The field by which an entry names its master. */
  id: string;
  /** What the one entry holds that is left. `own` is that of the master that stays. */
  join: (own: Data, other: Data) => Data;
}

const keepOwn = (own: Data): Data => own;

/** The amounts of two charges, of which one may be added and the other taken off. */
function charged(own: Data, other: Data): Data {
  const inside = (charge: Data): Data => ({ ...charge, ...charge.Typed });
  const both = (one: Data, two: Data) => roundTo(signedCharge(one) + signedCharge(two), 2);
  const Amount = both(own, other);
  const AddLess = Amount ? (Amount < 0 ? '-' : '+') : own.AddLess;
  const Typed = (own.Typed ?? other.Typed) && { Amount: Math.abs(both(inside(own), inside(other))) };
  return { ...own, AddLess, Amount: Math.abs(Amount), ...(Typed && { Typed }) };
}

/**
 * Lists that have each master once. In all others both entries stay, and whoever reads them adds them up: the rows of a voucher and
 * their parts in warehouses and batches, the entries of a journal, the materials of a recipe. Units of a product, of which nobody
 * could tell which size holds, are not merged at all, and prices of price lists are columns: there the master that stays keeps its own.
 */
const once: Readonly<Record<string, Joining>> = {
  /** The charges that a series offers, and those that a voucher bears. */
  Expenses: { id: 'AccountID', join: keepOwn },
  ExpensesCombo: { id: 'AccountID', join: charged },
  /** The groups of a customer. */
  Subgroups: { id: 'SubgroupID', join: keepOwn },
  /** What was agreed with the sellers of a bill. By now both entries say what he earns with the goods of both. */
  Commissions: { id: 'SalesPersonUserID', join: keepOwn },
};

/** Makes one entry of the two that name the masters `from` and `to`, in each list that has them once. Answers whether any did. */
export function joinEntries(record: Data, ending: string, from: unknown, to: unknown): boolean {
  let found = false;
  for (const [list, { id, join }] of Object.entries(once)) {
    if (!id.endsWith(ending) || !Array.isArray(record[list])) continue;
    const entries: Data[] = record[list];
    const [own, other] = [to, from].map((master) => entries.find((entry) => entry[id] === master));
    if (!own || !other) continue;
    record[list] = entries
      .filter((entry) => entry !== other)
      .map((entry) => (entry === own ? join(own, other) : entry));
    found = true;
  }
  return found;
}
