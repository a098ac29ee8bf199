import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Advance, type EarlierMoney, leftToPay, roundedBefore } from '../../../src/app/core/left-to-pay.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { currencyOf } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { linesBilled, openAdvances, paidInAdvance, rateInAdvance, unfollowedAdvances } from './advances.ts';
import { movedByReturn, owedOfGoodsBack, type Payable, rowsBack, settledSince } from './paid-of-goods-back.ts';

/** What a bill need not be paid for any more, so that nobody pays it twice. */

/**
 * What a party has paid in advance for some rows of a bill, in the currency of that. A screen reckons by it what is left to pay,
 * also when a row goes that had brought money along.
 */
function depositsOn(context: Context, bill: Payable, items: readonly Data[]): EarlierMoney[] {
  const { database, store } = context;
  const { kind, AccountID, ForexRate, except } = bill;
  const rows = linesBilled(items);
  const moved = kind.ledger ? movedByReturn(context, bill) : [];
  // Those that came back before somebody changes them count as well.
  const back = [...rowsBack(kind, items), ...moved.flatMap(({ saved }) => rowsBack(kind, saved.items))];
  const owed = kind.ledger ? [...owedOfGoodsBack(context, bill, back), ...settledSince(context, bill), ...moved] : [];
  // Money in advance pays nothing of what is given back.
  const isPayable = kind.trade === 'sells' && !!kind.ledger && !isReturn(kind);
  if (!rows.length || !isPayable || !(ForexRate > 0)) return owed;
  const isFollowed = isOn(store.get('Account', AccountID)?.IsBillwiseOn);
  const advances = isFollowed ? openAdvances : unfollowedAdvances;
  const sources = database
    .prepare('SELECT BillingID, VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(rows));
  const found = new Map<number, Advance>();
  // All rows of a document lead to the same money, and several documents may.
  for (const own of Map.groupBy(sources, ({ VouID }) => VouID).values()) {
    const ids = own.map(({ BillingID }) => Number(BillingID));
    const line = ids.slice(0, 1);
    const rate = rateInAdvance(database, line, bill);
    for (const { VouID, open } of advances(database, line, AccountID, except)) {
      const known = found.get(VouID)?.rows ?? [];
      found.set(VouID, { rows: [...known, ...ids], open: roundTo(open / rate, 2) });
    }
  }
  return [...owed, ...takenBefore(context, bill, [...found.values()])];
}

/**
 * The same money, with what the stored bill of the party left to it. Rows that are new to the bill bring theirs along. What was to
 * stay owed stands among the payments, though an advance may have paid it since.
 */
function takenBefore(context: Context, bill: Payable, found: Advance[]): Advance[] {
  const { database } = context;
  const { except, AccountID, ForexRate } = bill;
  if (!except || !found.length) return found;
  const stored = database
    .prepare(
      `SELECT AccountID, Amount,
         (SELECT sum(value ->> '$.Amount') FROM json_each(vouchers.data, '$.BMPList')) AS paid
       FROM vouchers WHERE VouID = ?`,
    )
    .get(except);
  if (stored?.AccountID !== AccountID) return found;
  const typed = (booked: unknown) => roundTo(Number(booked) / ForexRate, 2);
  const amount = typed(stored.Amount);
  const settled = sum(settledSince(context, bill), 'paidSince');
  const advance =
    stored.paid === null
      ? paidInAdvance(database, except, bill).advance
      : roundTo(amount - typed(stored.paid) - settled, 2);
  const named = database.prepare('SELECT RefBillingID FROM items WHERE VouID = ?').all(except);
  return found.map((deposit) =>
    named.some(({ RefBillingID }) => deposit.rows.includes(Number(RefBillingID)))
      ? { ...deposit, before: { amount, advance } }
      : deposit,
  );
}

/** The state of a voucher with what its party has paid in advance for these rows. */
export function withDeposits(context: Context, state: ScreenState, items: readonly Data[]): ScreenState {
  const bill = {
    kind: kindIn(context, state),
    AccountID: number(state.AMDto?.AccountID),
    ...currencyOf(context.store, state.TDTO),
    except: number(state.TDTO?.VouID),
  };
  return { ...state, Deposits: depositsOn(context, bill, items) };
}

/** What is left to pay of a bill that comes to an amount. */
export const leftOf = (context: Context, bill: Payable, Amount: number, items: readonly Data[]): number =>
  leftToPay(Amount, depositsOn(context, bill, items), items);

/** What the rounding of a return makes up for: earlier ones have given back a little more or less than these goods came to. */
export const madeUpFor = (context: Context, bill: Payable, items: readonly Data[]): number =>
  roundedBefore(depositsOn(context, bill, items), items);
