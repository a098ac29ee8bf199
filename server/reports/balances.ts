import { booksBegin } from '../company.ts';
import type { Context } from '../context.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { later, yearOf } from '../time.ts';
import { ledgers } from '../vouchers/ledgers.ts';
import { stockWorth } from '../vouchers/worth.ts';
import { among, rowsWhere } from './clauses.ts';
import { counted, type Request, round } from './request.ts';

/** The first day of the financial year in which a report begins. Incomes and expenses count from there. */
export function yearStart({ from, context: { store, place } }: Request): string {
  const [year, books] = [`${yearOf(from)}-04-01`, booksBegin(store, place.CompanyID)];
  return year < books ? books : year;
}

/** What people entered on the stock ledger itself, such as the difference between calculated and counted stock. */
export const correctedStock = ({ database, place }: Context, day: string): number =>
  Number(
    database
      .prepare(
        `SELECT coalesce(sum(Debit - Credit), 0) AS amount FROM postings
         WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?`,
      )
      .get(ledgers.stock, place.CompanyID, day)!.amount,
  );

/** What the goods are worth in the books at the end of each day. */
export const stockValues = (request: Request, days: readonly string[]): number[] => {
  const { database, place } = request.context;
  return stockWorth(database, place.CompanyID, days).map((worth, index) =>
    round(worth + correctedStock(request.context, days[index])),
  );
};

/** The ledgers whose balance follows from the other ones and from the stock. */
const reckoned = [ledgers.stock, ledgers.broughtForward, ledgers.openingDifference];

/**
 * Balances of these accounts, or of all, at the end of a day; debit positive. Incomes and expenses begin anew with the
 * year in which the report begins. What earlier years left stands in "Profit Brought Forward", the goods with their worth
 * at the start of the year in "Stock".
 */
export function balancesOn(request: Request, day: string, only = request.accounts): Map<number, number> {
  const { context, accounts } = request;
  const { database, store, place } = context;
  const start = yearStart(request);
  const reckons = reckoned.some((id) => only.has(id));
  const some = !reckons && only.size < accounts.size;
  const rows = rowsWhere(
    context,
    [
      'SELECT AccountID, sum(Debit - Credit) AS balance, sum((Debit - Credit) * (VouDate < ?)) AS earlier FROM postings',
      start,
    ],
    [
      ['CompanyID = ? AND VouDate <= ?', place.CompanyID, day],
      ...(some ? [among('AccountID', only.keys())] : []),
      ...counted(request, 'postings'),
    ],
    'GROUP BY AccountID',
  );
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  let profit = 0;
  const balances = new Map<number, number>();
  for (const { AccountID, balance, earlier } of rows) {
    const begins = nominal.has(accounts.get(AccountID)?.GroupID);
    if (begins) profit -= earlier;
    balances.set(AccountID, round(begins ? balance - earlier : balance));
  }
  if (!reckons) return balances;
  // Goods belong to the whole company. Some of its vouchers alone say nothing of their worth.
  const whole = !request.vouchers.length;
  const add = (id: number, amount: number) => balances.set(id, round((balances.get(id) ?? 0) + amount));
  const days = [start, booksBegin(store, place.CompanyID)].map((day) => later(day, -1));
  const [worth, opening] = whole ? stockWorth(database, place.CompanyID, days) : [0, 0];
  add(ledgers.stock, worth);
  add(ledgers.openingDifference, -opening);
  add(ledgers.broughtForward, opening - worth - round(profit));
  return balances;
}
