import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { type Currency, currencyOf, exchanged, readTyped } from '../record/currency.ts';
import { kindIn, kindOfSeries } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';

/*
 * Freight and other charges of an order or note are billed like its goods: each bill brings what is open of them. So the
 * first one brings them whole, unless somebody leaves a part of them to the next. Where delivery notes have no charges, those
 * of the order wait for the bills of these notes.
 */

/** The records of vouchers by their id. */
type Vouchers = Map<number, Data>;

const next = {
  itself: '?',
  sources:
    'SELECT own.VouID FROM items taken JOIN items own ON own.BillingID = taken.RefBillingID WHERE taken.VouID = ?',
  takers:
    'SELECT taken.VouID FROM items own JOIN items taken ON taken.RefBillingID = own.BillingID WHERE own.VouID = ?',
};

/** The voucher itself, what it was made from or what was made from it. Those that know no charges lead on to the next ones. */
function charging(context: Context, id: number, where: keyof typeof next): Vouchers {
  const { database, store } = context;
  const onwards = where === 'takers' ? where : 'sources';
  return new Map(
    database
      .prepare(`SELECT VouID, VoucherTypeID, data FROM vouchers WHERE NOT IsCancelled AND VouID IN (${next[where]})`)
      .all(id)
      // Goods that came back of a note have billed nothing.
      .filter(({ VoucherTypeID }) => !isReturn(kindOfSeries(store, VoucherTypeID)))
      .flatMap(({ VouID, data }): [number, Data][] => {
        const records = readTyped(data);
        return records.ExpensesCombo?.length
          ? [[Number(VouID), records]]
          : [...charging(context, Number(VouID), onwards)];
      }),
  );
}

/** What a voucher charges on an account, in another one's currency. */
function chargedBy({ store }: Context, { TDTO, ExpensesCombo }: Data, AccountID: unknown, to: Currency): number {
  const charge = ExpensesCombo.find((row: Data) => row.AccountID === AccountID);
  return exchanged(number(charge?.Amount), currencyOf(store, TDTO), to);
}

/**
 * What is open of the charges of some documents, by account. `voucher` is the one in hand, and `known` are documents whose
 * charges it has already.
 */
export function openCharges(
  context: Context,
  documents: readonly number[],
  to: Currency,
  voucher = 0,
  known: readonly number[] = [],
): Map<unknown, number> {
  // Hundreds of rows may come from one document, which is read once.
  const sourcesOf = (ids: readonly number[]): Vouchers =>
    new Map([...new Set(ids)].flatMap((id) => [...charging(context, id, 'itself')]));
  const had = sourcesOf(known);
  const open = new Map<unknown, number>();
  for (const [id, records] of sourcesOf(documents)) {
    if (had.has(id)) continue;
    const bills = [...charging(context, id, 'takers')].filter(([bill]) => bill !== voucher);
    for (const { AccountID } of records.ExpensesCombo) {
      const whole = chargedBy(context, records, AccountID, to);
      const left = bills.reduce((rest, [, bill]) => rest - chargedBy(context, bill, AccountID, to), whole);
      if (left * whole > 0) open.set(AccountID, roundTo((open.get(AccountID) ?? 0) + left, 2));
    }
  }
  return open;
}

/**
 * A bill with the open charges of the documents from which it takes over rows. An empty one goes on with theirs in place of
 * its own; `rows` are those that it has already.
 */
export function withOpenCharges(
  context: Context,
  state: ScreenState,
  rows: readonly Data[],
  documents: readonly number[],
): ScreenState {
  const { database, store } = context;
  if (isReturn(kindIn(context, state))) return state;
  const source = database.prepare('SELECT VouID FROM items WHERE BillingID = ?');
  const known = rows.map(({ RefBillingID }) => number(source.get(number(RefBillingID))?.VouID));
  const open = openCharges(context, documents, currencyOf(store, state.TDTO), number(state.TDTO?.VouID), known);
  const charged = ({ AccountID, Amount }: Data): number => {
    const theirs = open.get(AccountID) ?? 0;
    return rows.length || !theirs ? roundTo(number(Amount) + theirs, 2) : theirs;
  };
  return { ...state, ExpensesCombo: state.ExpensesCombo?.map((row) => ({ ...row, Amount: charged(row) })) };
}
