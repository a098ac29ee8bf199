import { firstDayOf, later, yearOf } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { booksBegin } from '../../masters/parties/company.ts';
import { borneByGoods } from '../../vouchers/record/closed-years.ts';
import { stockWorth } from '../../vouchers/stock/worth.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { counted, type Request, round } from '../shared/request.ts';
import { postedUntil } from './posted-until.ts';

/** The first day of the financial year in which a report begins. Incomes and expenses count from there. */
export function yearStart({ from, context: { store, place } }: Request): string {
  const [year, books] = [firstDayOf(yearOf(from)), booksBegin(store, place.CompanyID)];
  return year < books ? books : year;
}

/** The ledgers whose balance follows from the other ones and from the stock. */
const reckoned = [ledgers.stock, ledgers.broughtForward, ledgers.openingDifference];

/**
 * Balances of these accounts, or of all, at the end of a day; debit positive. Incomes and expenses begin anew with the
 * year in which the report begins. What earlier years left stands in "Profit Brought Forward", the goods with their worth
 * at the start of the year in "Stock".
 */
export const balancesOn = (request: Request, day: string, only = request.accounts): Map<number, number> =>
  balancesOnDays(request, [day], only)[0];

/** The balances at the end of some days. The book is read once for all of them. */
export function balancesOnDays(
  request: Request,
  days: readonly string[],
  only = request.accounts,
): Map<number, number>[] {
  const { context, accounts } = request;
  const { database, store, place } = context;
  const start = yearStart(request);
  const reckons = reckoned.some((id) => only.has(id));
  const some = !reckons && only.size < accounts.size;
  const before = later(start, -1);
  const earlierThan = (day: string) => (day < before ? day : before);
  // Reports ask for few different days, and the last one is all that the condition lets through.
  const [last, ...others] = [...new Set([...days, ...days.map(earlierThan)])].sort().reverse();
  const until = (day: string) => `until ${day}`;
  const sums = others.map((day) => `sum((Debit - Credit) * (VouDate <= ?)) AS "${until(day)}"`);
  const [posted, ...values] = postedUntil(request, [last, ...others]);
  const rows = rowsWhere(
    context,
    [
      `SELECT ${['AccountID', `sum(Debit - Credit) AS "${until(last)}"`, ...sums].join()} FROM ${posted}`,
      ...others,
      ...values,
    ],
    [
      ['CompanyID = ? AND VouDate <= ?', place.CompanyID, last],
      ...(some ? [among('AccountID', only.keys())] : []),
      ...counted(request, 'postings'),
    ],
    'GROUP BY AccountID',
  );
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  // Goods belong to the whole company. Some of its vouchers alone say nothing of their worth.
  const whole = reckons && !request.vouchers.length;
  const beginnings = whole ? [before, later(booksBegin(store, place.CompanyID), -1)] : [];
  // What year ends have entered for the goods stands in the ledger, too.
  const [worth = 0, opening = 0] = stockWorth(database, place.CompanyID, beginnings).map(
    (own, index) => own - borneByGoods(database, place.CompanyID, beginnings[index]),
  );
  return days.map((day) => {
    let profit = 0;
    const balances = new Map<number, number>();
    for (const { AccountID, [until(day)]: balance, [until(earlierThan(day))]: earlier } of rows) {
      const begins = nominal.has(accounts.get(AccountID)?.GroupID);
      if (begins) profit -= earlier;
      balances.set(AccountID, round(begins ? balance - earlier : balance));
    }
    if (!reckons) return balances;
    const add = (id: number, amount: number) => balances.set(id, round((balances.get(id) ?? 0) + amount));
    add(ledgers.stock, worth);
    add(ledgers.openingDifference, -opening);
    add(ledgers.broughtForward, opening - worth - round(profit));
    return balances;
  });
}
