import type { DatabaseSync } from 'node:sqlite';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Deposit, leftToPay } from '../../../src/app/core/left-to-pay.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { currencyOf } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { howPaid } from './how-paid.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/*
 * What a customer paid in advance with an order stands on his account until that order is billed. The bill takes it, so that
 * nobody asks him for this money again.
 */

/** What is paid in advance with a voucher. */
export const advanceOf = ({ BMDDTO }: Data): number => roundTo(number(BMDDTO?.Advance), 2);

/** Begins a query about the documents that some lines (`?1`) belong to, and those that they go on with, also by way of others. */
const behind = `WITH RECURSIVE sources (id) AS (
  SELECT VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?1))
  UNION SELECT source.VouID FROM sources JOIN items ON items.VouID = sources.id
    JOIN items AS source ON source.BillingID = items.RefBillingID)`;

/** Begins a query about the documents that go on with a voucher (`?1`), also by way of others. It is the first of them. */
export const goingOn = `WITH RECURSIVE takers (id) AS (
  SELECT ?1 UNION SELECT taker.VouID FROM takers JOIN items ON items.VouID = takers.id
    JOIN items AS taker ON taker.RefBillingID = items.BillingID)`;

/** Finds the receipts of what a party paid in advance with the orders behind some lines, as far as no bill has taken them. */
type FindAdvances = (database: DatabaseSync, lines: readonly number[], party: number, except?: number) => Data[];

/** Those of a party whose bills are followed. `except` is the voucher in hand. */
export const openAdvances: FindAdvances = (database, lines, party, except = 0) =>
  prepared(
    database,
    // Without the sign all bills of the party would be read, at each save.
    `${behind} SELECT vouchers.VouID, FullNo, round(sum(Credit - Debit), 2) AS open
     FROM vouchers JOIN bills ON RefVouID = vouchers.VouID
     WHERE SourceVouID IN (SELECT id FROM sources) AND +bills.AccountID = ?2 AND bills.VouID <> ?3
     GROUP BY vouchers.VouID HAVING open > 0 ORDER BY vouchers.VouID`,
  ).all(JSON.stringify(lines), party, except);

/**
 * The same for a party whose bills nobody follows one by one. Whatever bills of these orders have left to pay, the money in
 * advance has paid, the oldest first. The cross joins begin with these few vouchers: "Cash" has more postings than any other account.
 */
const unfollowedAdvances: FindAdvances = (database, lines, party, except = 0) => {
  const ids = JSON.stringify(lines);
  const { owed } = database
    .prepare(
      `${behind}, takers (id) AS (
         SELECT id FROM sources
         UNION SELECT taker.VouID FROM takers JOIN items ON items.VouID = takers.id
           JOIN items AS taker ON taker.RefBillingID = items.BillingID AND taker.Qty > 0)
       SELECT coalesce(sum(Debit - Credit), 0) AS owed FROM takers CROSS JOIN postings ON VouID = id
       WHERE AccountID = ?2 AND VouID <> ?3`,
    )
    .get(ids, party, except)!;
  let taken = Math.max(0, Number(owed));
  return database
    .prepare(
      `${behind} SELECT vouchers.VouID, FullNo, sum(Credit - Debit) AS paid FROM vouchers CROSS JOIN postings USING (VouID)
       WHERE SourceVouID IN (SELECT id FROM sources) AND postings.AccountID = ?2
       GROUP BY vouchers.VouID ORDER BY vouchers.VouID`,
    )
    .all(ids, party)
    .flatMap(({ VouID, FullNo, paid }) => {
      const used = Math.min(Number(paid), taken);
      taken -= used;
      const open = roundTo(Number(paid) - used, 2);
      return open > 0 ? [{ VouID, FullNo, open }] : [];
    });
};

/** What is left of the advance of an order whose party has bills that nobody follows. */
export function unfollowedRest(database: DatabaseSync, order: number, party: number): number {
  const lines = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').all(order);
  const ids = lines.map(({ BillingID }) => Number(BillingID));
  return sum(unfollowedAdvances(database, ids, party), 'open');
}

/** What is left of the advance of some orders, by the order. */
export function advancesLeft(database: DatabaseSync, orders: readonly number[]): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT SourceVouID AS id, vouchers.AccountID AS party, round(sum(Credit - Debit), 2) AS open
       FROM vouchers LEFT JOIN bills ON RefVouID = vouchers.VouID AND bills.AccountID = vouchers.AccountID
       WHERE SourceVouID IN (SELECT value FROM json_each(?)) GROUP BY SourceVouID`,
    )
    .all(JSON.stringify(orders)) as Data[];
  return new Map(rows.map(({ id, party, open }) => [id, open ?? unfollowedRest(database, id, party)]));
}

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
function depositsOn(context: Context, bill: Payable, items: readonly Data[]): Deposit[] {
  const { database, store } = context;
  const { kind, AccountID, ForexRate, except } = bill;
  const isBack = (row: Data) => isOn(row.IsReturn);
  const rows = items.flatMap((row) => (isBack(row) ? [] : number(row.RefBillingID) || []));
  const owed = kind.pos && kind.ledger ? owedOf(context, bill, items.filter(isBack)) : [];
  // Money in advance pays nothing of what is given back.
  const isPayable = kind.trade === 'sells' && !!kind.ledger && !isReturn(kind);
  if (!rows.length || !isPayable || !(ForexRate > 0)) return owed;
  const isFollowed = isOn(store.get('Account', AccountID)?.IsBillwiseOn);
  const advances = isFollowed ? openAdvances : unfollowedAdvances;
  const sources = database
    .prepare('SELECT BillingID, VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(rows));
  const found = new Map<number, Deposit>();
  // All rows of a document lead to the same money, and several documents may.
  for (const own of Map.groupBy(sources, ({ VouID }) => VouID).values()) {
    const ids = own.map(({ BillingID }) => Number(BillingID));
    for (const { VouID, open } of advances(database, ids.slice(0, 1), AccountID, except)) {
      const known = found.get(VouID)?.rows ?? [];
      found.set(VouID, { rows: [...known, ...ids], open: roundTo(open / ForexRate, 2) });
    }
  }
  return [...owed, ...takenBefore(database, bill, [...found.values()])];
}

/**
 * The same money, with what the stored bill of the party left to it. Rows that are new to the bill bring theirs along. What was to
 * stay owed stands among the payments, though an advance may have paid it since.
 */
function takenBefore(database: DatabaseSync, { except, AccountID, ForexRate }: Payable, found: Deposit[]): Deposit[] {
  if (!except || !found.length) return found;
  const stored = database
    .prepare(
      `SELECT AccountID, Amount,
         (SELECT sum(value ->> '$.Amount') FROM json_each(vouchers.data, '$.BMPList')) AS paid
       FROM vouchers WHERE VouID = ?`,
    )
    .get(except);
  if (stored?.AccountID !== AccountID) return found;
  const amount = Number(stored.Amount);
  const taken = howPaid(database, [except]).get(except)!.advance / ForexRate;
  const advance = roundTo(stored.paid === null ? taken : amount - Number(stored.paid), 2);
  const named = database.prepare('SELECT RefBillingID FROM items WHERE VouID = ?').all(except);
  return found.map((deposit) =>
    named.some(({ RefBillingID }) => deposit.rows.includes(Number(RefBillingID)))
      ? { ...deposit, before: { amount, advance } }
      : deposit,
  );
}

/**
 * What a customer still owes of the bills whose goods he brings back. That is lowered first. Where nobody follows his bills, he
 * may have paid them since the goods came back; the money of that day stays as it was.
 */
function owedOf({ database, store }: Context, { AccountID, except = 0 }: Payable, items: readonly Data[]): Deposit[] {
  const rows = items.flatMap((row) => number(row.RefBillingID) || []);
  const party = store.get('Account', AccountID);
  if (!rows.length || !party || isMoney(party)) return [];
  const sources = database
    .prepare('SELECT BillingID, VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(rows)) as Data[];
  return [...Map.groupBy(sources, ({ VouID }) => VouID)].flatMap(([VouID, own]) => {
    const open = isOn(party.IsBillwiseOn)
      ? stillOwed(database, AccountID, VouID, except)
      : (openOfUnfollowed(database, [VouID], except || undefined).get(VouID) ?? 0);
    return open > 0 ? [{ rows: own.map(({ BillingID }) => BillingID), open, isOwed: true }] : [];
  });
}

/** What a party whose bills are followed still owes of one of them, without what the voucher in hand says of it. */
export const stillOwed = (database: DatabaseSync, party: number, bill: number, except = 0): number =>
  Number(
    database
      .prepare(
        `SELECT round(coalesce(sum(Debit - Credit), 0), 2) AS open FROM bills
         WHERE AccountID = ? AND RefVouID = ? AND VouID <> ?`,
      )
      .get(party, bill, except)!.open,
  );

/** The state of a voucher with what its party has paid in advance for these rows. */
export function withDeposits(context: Context, state: ScreenState, items: readonly Data[]): ScreenState {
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
