import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { accountGroups, groupsBelow } from '../business/groups.ts';

/** Whether the papers of a kind belong to sales or to purchases; nothing where they can be about either, as a journal. */
function tradeOf(voucherType: unknown): 'sells' | 'buys' | undefined {
  const { trade, rows, behaviour } = kindOf({ VoucherType: voucherType }) ?? {};
  // Customers pay, and are credited what they need not pay. The business does so with vendors.
  if (rows === 'amount') return behaviour === -1 ? 'sells' : 'buys';
  return trade;
}

/**
 * Tells among whom an account stands with a balance, or with a bill: `accountGroups.customers` are those who owe the business something,
 * `accountGroups.vendors` those whom it owes. Most parties stand where they are filed, whatever they owe. Who is used as both stands among
 * customers with what was sold to him and what he paid of it, and among vendors with what was bought. A balance, and a bill that is
 * neither, stands where its sign says: `owed` is above zero where the party owes it.
 */
export function sidesOfParties(store: Store): (account: Data, owed: number, voucherType?: unknown) => number {
  const { customers, vendors } = accountGroups;
  const groups = [customers, vendors].map((group) => ({ group, below: groupsBelow(store, group) }));
  return ({ GroupID, UseAsDrCr }, owed, voucherType) => {
    const trade = isOn(UseAsDrCr) ? tradeOf(voucherType) : undefined;
    if (trade) return trade === 'sells' ? customers : vendors;
    if (isOn(UseAsDrCr) && owed) return owed > 0 ? customers : vendors;
    return groups.find(({ below }) => below.has(GroupID))?.group ?? 0;
  };
}
