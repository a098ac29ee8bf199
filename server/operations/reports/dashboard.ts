import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { checkCrDr } from '../../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context, Handler } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { dayText, firstDayOf, lastDayOf, later, today } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { atOwnLocations, demand, ownVouchers } from '../../masters/business/rights.ts';
import { specialRights } from '../../masters/business/roles.ts';
import { sidesOfParties } from '../../masters/parties/sides-of-parties.ts';
import { balancesOn } from '../../reports/accounts/balances.ts';
import { add, type Request, requestOf } from '../../reports/shared/request.ts';
import { shelvesOf } from '../../reports/stock/shelves.ts';
import { openLines, piecesInUnit } from '../../vouchers/earlier/open-lines.ts';
import { balanceOf } from '../../vouchers/money/balances.ts';
import { kindOfSeries, seriesUnder } from '../../vouchers/record/series.ts';
import { stockValues } from '../../vouchers/stock/stock-values.ts';

/** A condition on vouchers, with its values. */
type Whose = [condition: string, ...values: number[]];

/** Whose figures may be seen: an account holder's own, a sales person's own, or all of the places and accounts of somebody. */
const whose = (context: Context): Whose => {
  const { caller, store, isAdmin } = context;
  if (caller.kind === 'Account') return ['AccountID = ?', caller.id];
  demand(context, 'CanView', 'BusinessSummary');
  const own = store.get('User', caller.id)?.IsSalesPerson && !isAdmin;
  const known = ownVouchers(context);
  return own ? [`SalesPersonUserID = ? AND ${known}`, caller.id] : [known];
};

/** The first and the last day of the financial year in which the person works. */
const daysOf = ({ place: { year } }: Context) => [firstDayOf(year), lastDayOf(year)] as const;

/** Answers what the vouchers of one of these types come to, from a day of the year on until another one. */
function totalsOf(context: Context, [condition, ...values]: Whose, types: readonly string[]) {
  const { CompanyID, year } = context.place;
  const [first, last] = daysOf(context);
  const series = new Map(types.map((type) => [type, seriesUnder(context, type)]));
  // The vouchers of the year are read once for all that is asked of them.
  const sums = context.database
    .prepare(
      `SELECT VoucherTypeID, VouDate, sum(Amount) AS total FROM vouchers
       WHERE VoucherTypeID IN (SELECT value FROM json_each(?)) AND CompanyID = ? AND FinYear = ?
         AND VouDate BETWEEN ? AND ? AND ${condition} GROUP BY VoucherTypeID, VouDate`,
    )
    .all(JSON.stringify([...series.values()].flat()), CompanyID, year, first, last, ...values) as Data[];
  return (type: string, from: string = first, to: string = last): number => {
    const own = series.get(type)!;
    const counts = ({ VoucherTypeID, VouDate }: Data) =>
      own.includes(VoucherTypeID) && VouDate >= from && VouDate <= to;
    return roundTo(
      sums.filter(counts).reduce((sum, { total }) => sum + total, 0),
      2,
    );
  };
}

/** Whether somebody was billed, for goods or a service. */
const isBill = ({ trade, behaviour, ledger }: VoucherKind): boolean => trade === 'sells' && behaviour === 1 && !!ledger;

/** The vouchers that were written last. */
function recentVouchers(context: Context, [condition, ...values]: Whose): Data[] {
  const { database, place, store } = context;
  return database
    .prepare(
      `SELECT VoucherTypeID, VoucherType, AccountID, VouDate, LogTime, Amount, SalesPersonUserID, data FROM vouchers
       WHERE CompanyID = ? AND VouDate <= ? AND ${condition} ORDER BY VouDate DESC, VouID DESC LIMIT 20`,
    )
    .all(place.CompanyID, daysOf(context)[1], ...values)
    .map((row) => ({
      AccountName: store.get('Account', row.AccountID)?.AccountName ?? '',
      Amount: row.Amount,
      VouDate: dayText(String(row.VouDate)),
      VouTime: String(row.LogTime).slice(11, 16),
      VoucherType: row.VoucherType,
      IsBill: isBill(kindOfSeries(store, row.VoucherTypeID)),
      SalesPerson: store.get('User', row.SalesPersonUserID)?.UserName ?? '',
      Remarks: JSON.parse(String(row.data)).TDTO?.Remarks ?? '',
    }));
}

/** What is still to come of all orders until the end of the year, as the list behind the card adds it up. */
function pendingWorth(context: Context, type: string, known: string): number {
  const worth = context.database
    .prepare(
      `SELECT round(Pending * ${piecesInUnit}, 4) AS pieces, items.data ->> '$.NetAmount' / (Qty * ${piecesInUnit}) AS each
       FROM (${openLines} AND vouchers.VoucherType = :type AND vouchers.VouDate <= :last AND ${known}) AS open
         JOIN items USING (BillingID)
       WHERE Pending > 0`,
    )
    .all({ except: 0, company: context.place.CompanyID, type, last: daysOf(context)[1] })
    .map(({ pieces, each }) => roundTo(Number(each) * Number(pieces), 2));
  return roundTo(
    worth.reduce((sum, amount) => sum + amount, 0),
    2,
  );
}

/** What the goods are worth at the end of a day: all of the company, or those at the places to which somebody is bound. */
function stockValue(request: Request, day: string): number {
  const { context } = request;
  if (atOwnLocations(context) === 'true') return stockValues(context.database, context.place.CompanyID, [day])[0];
  return add(shelvesOf(requestOf('StockSummary', { FromDate: day, ToDate: day }, context), 'in use'), 'ClAmount');
}

/** What stands on the accounts of a group, and what a ledger has to be asked for to explain it. */
function groupCard(store: Store, accounts: Request['accounts'], balances: ReadonlyMap<number, number>, id: number) {
  const groups = groupsBelow(store, id);
  const own = [...accounts.values()].filter(({ AccountID, GroupID }) => groups.has(GroupID) && balances.get(AccountID));
  const balance = own.reduce((sum, { AccountID }) => sum + balances.get(AccountID)!, 0);
  // The ledger of a single account tells more than that of its group.
  const [one] = own.length === 1 ? own : [];
  return {
    balance: roundTo(balance, 2),
    asked: {
      AccountIDs: one ? String(one.AccountID) : '',
      SelectedAccountNames: one?.AccountName ?? '',
      AccountGroupIDs: String(id),
      SelectedAccountGroupNames: one ? '' : store.get('AccountGroup', id)?.GroupName,
    },
  };
}

export const dashboardOperations: Record<string, Handler> = {
  /** All figures are those of the financial year that the person works in. In an earlier one no day is today. */
  GetDashboardCardSummary: (_, context) => {
    const { store, caller, isAdmin } = context;
    const visible = whose(context);
    const [first, last] = daysOf(context);
    const isWholeBusiness = caller.kind !== 'Account' && visible.length === 1;
    const total = totalsOf(context, visible, ['Sale', ...(isWholeBusiness ? ['Purchase', 'Receipt', 'Payment'] : [])]);
    const now = today();
    const monday = later(now, -((new Date(`${now}T00:00:00Z`).getUTCDay() + 6) % 7));
    // The week in which a financial year begins has days of the one before.
    const earlier = { ...context, place: { ...context.place, year: context.place.year - 1 } };
    const inMarch = monday < first ? totalsOf(earlier, visible, ['Sale'])('Sale', monday) : 0;
    const sales = {
      TodaySale: total('Sale', now, now),
      ThisWeekSale: roundTo(inMarch + total('Sale', monday, now), 2),
      ThisMonthSale: total('Sale', `${now.slice(0, 8)}01`, now),
      TotalSale: total('Sale'),
      RecentTransactions: recentVouchers(context, visible),
    };
    if (caller.kind === 'Account') return { ...sales, AccountBalance: checkCrDr(balanceOf(context, caller.id, last)) };
    if (!isWholeBusiness) return sales;
    const [known] = visible;

    const request = requestOf('StockSummary', {}, context);
    const { customers, vendors, ...money } = accountGroups;
    const told = groupsBelow(store, customers, vendors, money.cash, money.bank);
    // Most entries of a book stand on ledgers of sales and taxes, of which no card tells.
    const accounts = new Map(
      [...request.chosenAccounts].filter(([, one]) => told.has(one.GroupID) || isOn(one.UseAsDrCr)),
    );
    const balances = balancesOn(request, last, accounts);
    const [cash, bank] = [money.cash, money.bank].map((group) => groupCard(store, accounts, balances, group));
    const sideOf = sidesOfParties(store);
    const parties = [...accounts.values()].map((account): Data => {
      const balance = balances.get(account.AccountID) ?? 0;
      return { balance, side: sideOf(account, balance) };
    });
    const owedBy = (group: number) =>
      add(
        parties.filter(({ side }) => side === group),
        'balance',
      );
    const hidesStock = !isAdmin && specialRights(context).CannotViewStockValues;
    return {
      ...sales,
      Purchase: total('Purchase'),
      Receipts: total('Receipt'),
      Payments: total('Payment'),
      Debtors: owedBy(customers),
      Creditors: -owedBy(vendors),
      CashBalance: cash.balance,
      CashAccounts: cash.asked,
      BankBalance: bank.balance,
      BankAccounts: bank.asked,
      PendingSOrder: pendingWorth(context, 'Sale Order', known),
      PendingPOrder: pendingWorth(context, 'Purchase Order', known),
      StockValue: hidesStock ? 0 : stockValue(request, last),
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
        .all(place.CompanyID, ...daysOf(context), ...values)
        .map(({ month, Amount }) => [String(month), Number(Amount)]),
    );
    // Months without a sale have their place too, up to the last one with any.
    const last = [...sold.keys()].at(-1) ?? '';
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
