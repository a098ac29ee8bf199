import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Deposit, leftToPay } from '../../src/app/core/left-to-pay.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';
import { currencyOf } from './currency.ts';
import { kindIn } from './series.ts';
import { openAdvances, unfollowedAdvances } from './used-advances.ts';

/** A bill, as far as it decides which money in advance pays it. */
interface Payable {
  kind: VoucherKind;
  AccountID: number;
  /** What one of its currency is worth. */
  ForexRate: number;
  /** The voucher in hand, if it is saved already. */
  except?: number;
}

/**
 * What a party has paid in advance for some rows of a bill, in the currency of that. A screen reckons by it what is left to pay,
 * also when a row goes that had brought money along.
 */
function depositsOn({ database, store }: Context, bill: Payable, items: readonly Data[]): Deposit[] {
  const { kind, AccountID, ForexRate, except } = bill;
  const rows = items.map((row) => number(row.RefBillingID)).filter(Boolean);
  if (!rows.length || kind.trade !== 'sells' || !kind.ledger || !(ForexRate > 0)) return [];
  const isFollowed = isOn(store.get('Account', AccountID)?.IsBillwiseOn);
  const advances = isFollowed ? openAdvances : unfollowedAdvances;
  const sources = database
    .prepare('SELECT BillingID, VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(rows));
  const found = new Map<number, Deposit>();
  // All rows of a document lead to the same money, and several documents may.
  for (const own of Map.groupBy(sources, ({ VouID }) => VouID).values()) {
    const ids = own.map(({ BillingID }) => Number(BillingID));
    for (const { VouID, open } of advances(database, [{ RefBillingID: ids[0] }], AccountID, except)) {
      const known = found.get(VouID)?.rows ?? [];
      found.set(VouID, { rows: [...known, ...ids], open: roundTo(open / ForexRate, 2) });
    }
  }
  return [...found.values()];
}

/** The state of a voucher with what its party has paid in advance for these rows. */
export function withDeposits(context: Context, state: Data, items: readonly Data[]): Data {
  const bill = {
    kind: kindIn(context, state),
    AccountID: number(state.AMDto?.AccountID),
    ForexRate: currencyOf(context.store, state.TDTO).ForexRate,
    except: number(state.TDTO?.VouID),
  };
  return { ...state, Deposits: depositsOn(context, bill, items) };
}

/** What is left to pay of a bill that comes to an amount. */
export const leftOf = (context: Context, bill: Payable, Amount: number, items: readonly Data[]): number =>
  leftToPay(Amount, depositsOn(context, bill, items), items);
