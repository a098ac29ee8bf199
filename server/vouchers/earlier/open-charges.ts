import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { chargesIn } from '../record/charges.ts';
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

/** Documents that share bills, and these bills, each with the documents behind it. */
interface Sharing {
  documents: Vouchers;
  bills: Map<number, { records: Data; sources: Vouchers }>;
}

const charges = ({ ExpensesCombo }: Data): boolean => ExpensesCombo.some(({ Amount }: Data) => number(Amount));

/** A document with all others that stand in a bill beside it. `voucher` is the bill in hand. */
function sharing(context: Context, id: number, records: Data, voucher: number): Sharing {
  const documents: Vouchers = new Map([[id, records]]);
  const bills: Sharing['bills'] = new Map();
  // What is added on the way has its turn, too.
  for (const document of documents.keys())
    for (const [bill, own] of charging(context, document, 'takers')) {
      if (bill === voucher || bills.has(bill) || !charges(own)) continue;
      const sources = charging(context, bill, 'sources');
      bills.set(bill, { records: own, sources });
      for (const [source, theirs] of sources) documents.set(source, theirs);
    }
  return { documents, bills };
}

/** What some vouchers charge on an account, in the currency of another one. */
const charged = ({ store }: Context, vouchers: Iterable<Data>, AccountID: unknown, to: Currency): number =>
  [...vouchers].reduce((total: number, { TDTO, ExpensesCombo }) => {
    const charge = ExpensesCombo.find((row: Data) => row.AccountID === AccountID);
    return roundTo(total + exchanged(number(charge?.Amount), currencyOf(store, TDTO), to), 2);
  }, 0);

/** So much of an amount as lies between nothing and the whole, which is below zero for what is taken off. */
const within = (amount: number, whole: number): number =>
  whole > 0 ? Math.max(0, Math.min(amount, whole)) : Math.min(0, Math.max(amount, whole));

/**
 * What is open of the charges of some documents, by account; `voucher` is the one in hand. Nobody says for which of its orders a bill
 * charges freight: what is left of all that share bills is open, up to their own.
 */
export function openCharges(
  context: Context,
  documents: readonly number[],
  to: Currency,
  voucher = 0,
): Map<unknown, number> {
  // Hundreds of rows may come from one document, which is read once.
  const asked: Vouchers = new Map([...new Set(documents)].flatMap((id) => [...charging(context, id, 'itself')]));
  const open = new Map<unknown, number>();
  for (const [id, records] of asked) {
    const { documents: all, bills } = sharing(context, id, records, voucher);
    const own = [...asked].filter(([other]) => all.has(other));
    for (const [other] of own) asked.delete(other);
    const accounts = own.flatMap(([, { ExpensesCombo }]) => ExpensesCombo.map(({ AccountID }: Data) => AccountID));
    for (const AccountID of new Set(accounts)) {
      const sum = (vouchers: Iterable<Data>) => charged(context, vouchers, AccountID, to);
      // Who has charged more than was agreed has not paid the freight of others.
      const billed = [...bills.values()].map((bill) => within(sum([bill.records]), sum(bill.sources.values())));
      const left = billed.reduce((rest, amount) => rest - amount, sum(all.values()));
      const theirs = within(left, sum(own.map(([, document]) => document)));
      if (theirs) open.set(AccountID, roundTo((open.get(AccountID) ?? 0) + theirs, 2));
    }
  }
  return open;
}

/** The charges that the documents behind some rows of a voucher bring into it. */
function chargesBehind(context: Context, state: ScreenState, rows: readonly Data[], more: readonly number[] = []) {
  const { database, store } = context;
  const source = database.prepare('SELECT VouID FROM items WHERE BillingID = ?');
  const documents = rows.map(({ RefBillingID }) => number(source.get(number(RefBillingID))?.VouID));
  return openCharges(context, [...documents, ...more], currencyOf(store, state.TDTO), number(state.TDTO?.VouID));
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
  if (isReturn(kindIn(context, state))) return state;
  const known = chargesBehind(context, state, rows);
  const open = chargesBehind(context, state, rows, documents);
  const own = new Map((state.ExpensesCombo ?? []).map(({ AccountID, Amount }) => [AccountID, number(Amount)]));
  const charged = (AccountID: unknown): number => {
    const theirs = (open.get(AccountID) ?? 0) - (known.get(AccountID) ?? 0);
    return rows.length || !theirs ? roundTo((own.get(AccountID) ?? 0) + theirs, 2) : theirs;
  };
  const accounts = new Set([...own.keys(), ...open.keys()]);
  const ExpensesCombo = [...accounts].map((AccountID) => ({ AccountID, Amount: charged(AccountID) }));
  return { ...state, ExpensesCombo: chargesIn(context, { ...state, ExpensesCombo }) };
}

/**
 * The charges of a bill from which somebody deletes a row: those of its document go with the last one. What he has typed himself
 * stays.
 */
export function chargesWithout(context: Context, state: ScreenState, row: Data, others: readonly Data[]): Data[] {
  const charges = state.ExpensesCombo ?? [];
  if (!number(row.RefBillingID) || isReturn(kindIn(context, state))) return charges;
  const before = chargesBehind(context, state, [...others, row]);
  const left = chargesBehind(context, state, others);
  return charges.map((charge) => {
    const isTheirs = number(charge.Amount) === before.get(charge.AccountID);
    return isTheirs ? { ...charge, Amount: left.get(charge.AccountID) ?? 0 } : charge;
  });
}
