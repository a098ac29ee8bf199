/*
 * Answers the home page with two sets of figures: a summary of cards and the sales of each month.
 * Both begin with `whose`, which gives an SQL condition and its values; the condition stands last
 * in each query that uses it, so its values must come last among the parameters. The summary works
 * out sales first and returns early for an account holder or a sales person. For the whole
 * business it goes on to ledger balances, open orders and stock, taken as of the last day of the
 * financial year.
 */
import { roundTo } from '../../src/app/kit/numbers.ts';
import { checkCrDr } from '../../src/app/core/session/values.ts';
import type { Context, Handler } from '../context.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { balancesOn, stockValues } from '../reports/balances.ts';
import { requestOf } from '../reports/request.ts';
import { demand } from '../rights.ts';
import { dayText, later, today } from '../time.ts';
import { openQuantities } from '../vouchers/pending.ts';
import { seriesUnder } from '../vouchers/series.ts';
import { balanceOf } from '../vouchers/state.ts';
import { personOf } from '../masters/roles.ts';

/** Whose figures may be seen: an account holder's own, a sales person's own, or those of the whole business. */
const whose = (context: Context): [condition: string, ...values: number[]] => {
  const { caller, store, isAdmin } = context;
  // An account holder is answered before the right is demanded, as being the account is enough to
  // see its own figures.
  if (caller.kind === 'Account') return ['AccountID = ?', caller.id];
  demand(context, 'CanView', 'BusinessSummary');
  const own = store.get('User', caller.id)?.IsSalesPerson && !isAdmin;
  // `1 = 1` keeps the SQL after `AND` valid and brings no value. The summary relies on this: an
  // empty `values` tells it that the whole business may be shown. An administrator who is also a
  // sales person gets here too.
  return own ? ['SalesPersonUserID = ?', caller.id] : ['1 = 1'];
};

export const dashboardOperations: Record<string, Handler> = {
  /** All figures are those of the financial year that the person works in. In an earlier one no day is today. */
  GetDashboardCardSummary: (_, context) => {
    const { database, place, store, caller, isAdmin } = context;
    const [condition, ...values] = whose(context);
    const now = today();
    // Year 2026 runs from 2026-04-01 to 2027-03-31. Dates are texts with the year first, so
    // `BETWEEN` puts them in the right order.
    const [first, last] = [`${place.year}-04-01`, `${place.year + 1}-03-31`];
    // The series go in as one JSON array, so a single placeholder takes however many there are.
    // `coalesce` turns the sum of no rows into 0. Without `to`, the sum runs to the end of the
    // year, including vouchers dated after today.
    const total = (type: string, from: string, to = last): number =>
      roundTo(
        Number(
          database
            .prepare(
              `SELECT coalesce(sum(Amount), 0) AS total FROM vouchers
               WHERE VoucherTypeID IN (SELECT value FROM json_each(?)) AND CompanyID = ? AND FinYear = ? AND VouDate BETWEEN ? AND ? AND ${condition}`,
            )
            .get(JSON.stringify(seriesUnder(context, type)), place.CompanyID, place.year, from, to, ...values)!.total,
        ),
        2,
      );
    // Sunday is day 0, so the shift makes Monday the start: Monday gives (1 + 6) % 7 = 0 days
    // back, Wednesday 2 and Sunday 6. Parsing and reading both in UTC keeps the server's time zone
    // from moving the day.
    const monday = later(now, -((new Date(`${now}T00:00:00Z`).getUTCDay() + 6) % 7));
    // There is no lower date, so early in a year the 20 rows reach back into the one before.
    // `VouID` settles the order within a day.
    const recent = database
      .prepare(
        `SELECT VoucherType, AccountID, VouDate, LogTime, Amount, SalesPersonUserID, data FROM vouchers
         WHERE CompanyID = ? AND VouDate <= ? AND ${condition} ORDER BY VouDate DESC, VouID DESC LIMIT 20`,
      )
      .all(place.CompanyID, last, ...values)
      .map((row) => ({
        AccountName: store.get('Account', row.AccountID)?.AccountName ?? '',
        Amount: row.Amount,
        VouDate: dayText(String(row.VouDate)),
        VouTime: String(row.LogTime).slice(11, 16),
        VoucherType: row.VoucherType,
        SalesPerson: store.get('User', row.SalesPersonUserID)?.UserName ?? '',
        Remarks: JSON.parse(String(row.data)).TDTO?.Remarks ?? '',
      }));
    const sales = {
      TodaySale: total('Sale', now, now),
      ThisWeekSale: total('Sale', monday, now),
      ThisMonthSale: total('Sale', `${now.slice(0, 8)}01`, now),
      TotalSale: total('Sale', first),
      RecentTransactions: recent,
    };
    // This has to come before the test of `values`, since an account holder has a value there as
    // well and would lose the balance.
    if (caller.kind === 'Account') return { ...sales, AccountBalance: checkCrDr(balanceOf(context, caller.id, last)) };
    if (values.length) return sales;

    const request = requestOf('StockSummary', {}, context);
    const balances = balancesOn(request, last);
    // Sums the balances of accounts whose group is among those found below `id`. Rounding comes
    // after the sum, so that tiny remainders of binary fractions don't reach the page.
    const group = (id: number): number => {
      const groups = groupsBelow(store, id);
      const own = [...balances].filter(([account]) => groups.has(request.accounts.get(account)?.GroupID));
      return roundTo(
        own.reduce((sum, [, balance]) => sum + balance, 0),
        2,
      );
    };
    /** What a ledger has to be asked for to explain the balance of a group: its account, or the group where it has several. */
    const accountsIn = (id: number) => {
      const groups = groupsBelow(store, id);
      // Accounts with a balance of zero don't count. With two bank accounts of which one is empty,
      // the other is named by itself; with two that hold money, the group is named instead.
      const own = [...request.accounts.values()].filter(
        ({ AccountID, GroupID }) => groups.has(GroupID) && balances.get(AccountID),
      );
      const [one] = own.length === 1 ? own : [];
      return {
        AccountIDs: one ? String(one.AccountID) : '',
        SelectedAccountNames: one?.AccountName ?? '',
        AccountGroupIDs: String(id),
        SelectedAccountGroupNames: one ? '' : store.get('AccountGroup', id)?.GroupName,
      };
    };
    const hidesStock = !isAdmin && personOf(context).CannotViewStockValues;
    const debtors = group(accountGroups.customers);
    /** What is still to come of all orders until now, as the list behind the card adds it up. */
    const pending = (type: string): number => {
      // An order line of 10 pieces for 500 has 50 for each; with 4 still open it adds 200. A line
      // delivered beyond its quantity counts as 0, so it can't lessen what other lines add. Each
      // line is rounded before the sum, which may differ by a cent from rounding once.
      const open = openQuantities(context, type);
      const lines = database
        .prepare(
          `SELECT BillingID, items.data->>'$.NetAmount' / Qty AS each FROM items JOIN vouchers USING (VouID)
           WHERE VoucherType = ? AND CompanyID = ? AND VouDate <= ?`,
        )
        .all(type, place.CompanyID, last)
        .map(({ BillingID, each }) => roundTo(Number(each) * Math.max(0, open.get(Number(BillingID)) ?? 0), 2));
      return roundTo(
        lines.reduce((sum, amount) => sum + amount, 0),
        2,
      );
    };
    // Vendors are owed money, which makes their balance negative, so the sign is turned for
    // `Creditors`. `Debtors` is a text such as "1,234.50", but stays the number 0 when nothing is
    // owed.
    return {
      ...sales,
      Purchase: total('Purchase', first),
      Receipts: total('Receipt', first),
      Payments: total('Payment', first),
      // The home page shows this one as it comes.
      Debtors: debtors && debtors.toLocaleString('en-US', { minimumFractionDigits: 2 }),
      Creditors: -group(accountGroups.vendors),
      CashBalance: group(accountGroups.cash),
      CashAccounts: accountsIn(accountGroups.cash),
      BankBalance: group(accountGroups.bank),
      BankAccounts: accountsIn(accountGroups.bank),
      PendingSOrder: pending('Sale Order'),
      PendingPOrder: pending('Purchase Order'),
      StockValue: hidesStock ? 0 : stockValues(request, [last])[0],
    };
  },

  monthlysales: (_, context) => {
    const { database, place } = context;
    const [condition, ...values] = whose(context);
    const sold = new Map(
      database
        .prepare(
          `SELECT substr(VouDate, 1, 7) AS month, round(sum(Amount), 2) AS Amount FROM vouchers
           WHERE VoucherType = 'Sale' AND CompanyID = ? AND VouDate BETWEEN ? AND ? AND ${condition}
           GROUP BY month ORDER BY month`,
        )
        .all(place.CompanyID, `${place.year}-04-01`, `${place.year + 1}-03-31`, ...values)
        .map(({ month, Amount }) => [String(month), Number(Amount)]),
    );
    // Months without a sale have their place too, up to the last one with any.
    const last = [...sold.keys()].at(-1) ?? '';
    // Month 3 is April in JavaScript, and indexes past 11 roll over: 3 + 9 is January of the next
    // year. With sales in April and June, May is listed with 0 and July is left out. Without any
    // sale `last` is empty, every month sorts after it, and the list is empty.
    return Array.from({ length: 12 }, (_, index) => new Date(Date.UTC(place.year, 3 + index)).toISOString().slice(0, 7))
      .filter((month) => month <= last)
      .map((month) => ({ VouMonth: monthText(month), Amount: sold.get(month) ?? 0 }));
  },
};

/** "Apr-26" */
const monthText = (month: string): string =>
  new Date(`${month}-01T00:00:00Z`)
    .toLocaleDateString('en', { month: 'short', year: '2-digit', timeZone: 'UTC' })
    .replace(' ', '-');
