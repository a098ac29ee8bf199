import type { Data } from '../../../src/app/kit/data.ts';
import { daysBetween, firstDayOf, lastDayOf, later, today, yearOf } from '../../basics/time.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isInBalance } from '../../masters/business/groups.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { counted, type Request, round } from '../shared/request.ts';
import { balancesOn } from './balances.ts';

/*
 * The rate of an asset is one of the year: so much it loses from April to March, of what it is worth without the depreciation of
 * that year. So it comes to the same whether that is entered by month, by quarter or at once.
 */

export const depreciationRemark = 'Depreciation';

/**
 * The ledgers that bear depreciation: the one of the settings, and other expenses that have their name from that. An account such as
 * "Accumulated Depreciation" stands in the balance sheet, and is debited when an asset is sold.
 */
const ledgersOfLoss = (store: Store): number[] =>
  store
    .list('Account')
    .filter(({ AccountName, GroupID }) => /depreciation/i.test(String(AccountName)) && !isInBalance(store, GroupID))
    .map(({ AccountID }) => Number(AccountID))
    .concat(defaultLedgers(store).Depreciation);

/**
 * Tells depreciation from other journals. Entries of the chart know their period, whatever is written beside them later; those that
 * somebody typed are known by their remark, or by the ledger that bears them.
 */
export const isDepreciation = (store: Store): string => `(VoucherType = 'Journal'
  AND (data ->> '$.TDTO.Remarks' = '${depreciationRemark}' OR data ->> '$.TDTO.DepreciationFrom' IS NOT NULL
    OR EXISTS (SELECT 1 FROM postings AS loss WHERE loss.VouID = vouchers.VouID AND loss.Debit > 0
      AND loss.AccountID IN (${ledgersOfLoss(store)}))))`;

interface Period {
  from: string;
  to: string;
}

/** What the depreciation of a period came to when it was entered. */
interface Entered extends Period {
  amount: number;
}

/** Something that loses value, with what was posted to it since the first day that counts here. */
export interface Asset {
  AccountID: number;
  /** Percent in a year. */
  rate: number;
  /** What it was worth before that day. */
  opening: number;
  /** What was bought, sold or corrected, by its day. */
  changes: readonly Data[];
  entered: readonly Entered[];
}

const firstDay = (day: string): string => firstDayOf(yearOf(day));
const lastDay = (day: string): string => lastDayOf(yearOf(day));
const sum = (rows: readonly Data[]): number => rows.reduce<number>((total, { amount }) => total + amount, 0);

/** A chart without a last day is one until today. */
const periodOf = ({ from, to }: Period): Period => ({ from, to: to < '9999' ? to : today() });

/** The chosen accounts that have a rate of depreciation. */
export function assetsOf(request: Request): Asset[] {
  const { context, chosenAccounts } = request;
  const { from, to } = periodOf(request);
  const accounts = context.store
    .list('Account')
    .filter(({ AccountID, Detail }) => number(Detail?.DepreciationRate) && chosenAccounts.has(AccountID));
  // An entry that reaches into the period may have begun in the year before.
  const first = firstDay(later(firstDay(from), -1));
  const ids = new Map(accounts.map((account) => [Number(account.AccountID), account]));
  const openings = balancesOn(request, later(first, -1), ids);
  const posted = rowsWhere(
    context,
    [
      `SELECT postings.AccountID, postings.VouDate AS day, Debit - Credit AS amount, data ->> '$.TDTO.DepreciationFrom' AS "from",
         data ->> '$.TDTO.DepreciationTo' AS "to", ${isDepreciation(context.store)} AS isEntry
       FROM postings JOIN vouchers USING (VouID)`,
    ],
    [
      ['postings.CompanyID = ? AND postings.VouDate BETWEEN ? AND ?', context.place.CompanyID, first, lastDay(to)],
      among('postings.AccountID', ids.keys()),
      ...counted(request, 'postings'),
    ],
    'ORDER BY postings.VouDate, VouID',
  );
  const rowsOf = Map.groupBy(posted, ({ AccountID }) => Number(AccountID));
  return accounts.map(({ AccountID, Detail }) => {
    const rows = rowsOf.get(AccountID) ?? [];
    return {
      AccountID,
      rate: number(Detail.DepreciationRate),
      opening: openings.get(AccountID) ?? 0,
      changes: rows.filter(({ isEntry }) => !isEntry),
      entered: withPeriods(rows.filter(({ isEntry }) => isEntry)),
    };
  });
}

/** An entry that somebody typed does not say for which period it is: it goes on where the one before has ended. */
function withPeriods(rows: readonly Data[]): Entered[] {
  const entered: Entered[] = [];
  for (const { day, amount, from, to } of rows) {
    const before = entered.at(-1)?.to ?? '';
    const next = before >= firstDay(day) && before < day ? later(before, 1) : firstDay(day);
    entered.push({ amount: -amount, from: from ?? next, to: to ?? day });
  }
  return entered;
}

/** What an asset is worth at the end of a day, less what was entered for the time before another day, and for nothing since. */
const worthOn = ({ opening, changes, entered }: Asset, end: string, from: string): number =>
  round(opening + sum(changes.filter(({ day }) => day <= end)) - sum(entered.filter(({ to }) => to < from)));

/** What an asset is worth at the end of a period, as if nothing had been entered for it yet. */
export function valueOn(asset: Asset, asked: Period): number {
  const { from, to } = periodOf(asked);
  return worthOn(asset, to, from);
}

/**
 * What an asset has lost since 1 April at the end of a day. What was bought meanwhile loses value from its own day on, and what was
 * sold no more: nothing loses more than it is worth. `earlier` is what it lost before that April, but since `from`.
 */
function lostUntil(asset: Asset, end: string, from = firstDay(end), earlier = 0): number {
  const start = firstDay(end);
  const valueDays = asset.changes
    .filter(({ day }) => day >= start && day <= end)
    .reduce(
      (total, { amount, day }) => total + amount * (daysBetween(day, end) + 1),
      (worthOn(asset, later(start, -1), from) - earlier) * (daysBetween(start, end) + 1),
    );
  const loss = round((valueDays * asset.rate) / (100 * (daysBetween(start, lastDay(end)) + 1)));
  return Math.max(0, Math.min(loss, round(worthOn(asset, end, from) - earlier)));
}

/** What an asset loses in a period. Its parts add up to that of the whole, to the paisa. */
export function lossIn(asset: Asset, asked: Period): number {
  const { from, to } = periodOf(asked);
  const firstEnd = lastDay(from) < to ? lastDay(from) : to;
  let loss = lostUntil(asset, firstEnd) - (from > firstDay(from) ? lostUntil(asset, later(from, -1)) : 0);
  // Each further year begins with what the one before has left.
  for (let end = firstEnd; end < to;) {
    const next = lastDay(later(end, 1));
    end = next < to ? next : to;
    loss += lostUntil(asset, end, from, loss);
  }
  return Math.max(0, round(loss));
}

/** What was entered of the loss in a period, and what is left to enter. Entries for longer periods count with all of these. */
export function restOf(asset: Asset, asked: Period): { entered: number; left: number } {
  let period = periodOf(asked);
  for (let known = 0; ;) {
    const { from, to } = period;
    const own = asset.entered.filter((entry) => entry.from <= to && entry.to >= from);
    const entered = sum(own);
    if (own.length === known) return { entered, left: round(lossIn(asset, period) - entered) };
    known = own.length;
    period = {
      from: own.reduce((first, entry) => (entry.from < first ? entry.from : first), from),
      to: own.reduce((last, entry) => (entry.to > last ? entry.to : last), to),
    };
  }
}
