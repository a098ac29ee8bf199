import type { Deposit } from '../../src/app/core/left-to-pay.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';
import { currencyOf } from './currency.ts';
import { kindIn } from './series.ts';
import { openAdvances } from './used-advances.ts';

/**
 * What a party has paid in advance for some rows of a bill, in the currency of that. A screen reckons by it what is left to pay,
 * also when a row goes that had brought money along.
 */
export function depositsOn(context: Context, state: Data, items: readonly Data[]): Deposit[] {
  const { database, store } = context;
  const { trade, ledger } = kindIn(context, state);
  const { ForexRate } = currencyOf(store, state.TDTO);
  const rows = trade === 'sells' && ledger ? items.map((row) => number(row.RefBillingID)).filter(Boolean) : [];
  if (!rows.length || !(ForexRate > 0)) return [];
  const party = number(state.AMDto?.AccountID);
  const sources = database
    .prepare('SELECT BillingID, VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(rows));
  const found = new Map<number, Deposit>();
  // All rows of a document lead to the same money, and several documents may.
  for (const own of Map.groupBy(sources, ({ VouID }) => VouID).values()) {
    const ids = own.map(({ BillingID }) => Number(BillingID));
    for (const { VouID, open } of openAdvances(
      database,
      [{ RefBillingID: ids[0] }],
      party,
      number(state.TDTO?.VouID),
    )) {
      const known = found.get(VouID)?.rows ?? [];
      found.set(VouID, { rows: [...known, ...ids], open: roundTo(open / ForexRate, 2) });
    }
  }
  return [...found.values()];
}

export const withDeposits = (context: Context, state: Data, items: readonly Data[]): Data => ({
  ...state,
  Deposits: depositsOn(context, state, items),
});
