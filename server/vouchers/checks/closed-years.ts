import { dashedDay } from '../../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { firstDayOf, lastDayOf, later } from '../../basics/time.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { closedYears, earnedIn, type Year } from '../record/closed-years.ts';
import { beforeCorrections, followCosts, watchCosts } from '../stock/cost-of-made-goods.ts';
import { stockValues } from '../stock/stock-values.ts';

/** What was signed when a year was closed. */
interface Figures {
  /** At the first moment of the year, and at its last. */
  stock: number[];
  earned: number;
  /** What each account has moved since the last year that was closed before. */
  accounts: string;
}

/**
 * Does some work, and asks first if it changes years that are closed: their stock, profit and balances were signed. `day` is the
 * first one from which on vouchers count that are written or taken away.
 */
export function askAboutClosedYears<T>(context: Context, work: () => T, day = ''): T {
  const { database } = context;
  const years = closedYears(database);
  if (!years.length) return followCosts(database, work);
  const look = (some: readonly Year[]) => some.map((year) => figuresOf(context, year, years));
  const touched = years.filter(({ year }) => lastDayOf(year) >= day);
  const before = look(touched);
  const { result, corrected } = watchCosts(database, () => followCosts(database, work));
  // Also a bill of this year says what goods have cost that were made in an earlier one.
  const others = years.filter((year) => !touched.includes(year));
  const signed = corrected.filter(({ VouDate }) => others.some(({ year }) => VouDate <= lastDayOf(year)));
  const earlier = signed.length ? others : [];
  const all = [...earlier, ...touched];
  ask(context, all, [...beforeCorrections(database, signed, () => look(earlier)), ...before], look(all));
  return result;
}

function figuresOf(context: Context, own: Year, closed: readonly Year[]): Figures {
  const { database } = context;
  const { CompanyID, year } = own;
  const last = lastDayOf(year);
  // Years between that were never closed have brought balances into this one.
  const before = closed.findLast((other) => other.CompanyID === CompanyID && other.year < year);
  const accounts = prepared(
    database,
    `SELECT AccountID, LastDay, round(Credit - Debit, 2) AS amount FROM account_years
     WHERE CompanyID = ? AND LastDay > ? AND LastDay <= ? AND round(Credit - Debit, 2) <> 0`,
  ).all(CompanyID, before ? lastDayOf(before.year) : '', last);
  return {
    stock: stockValues(database, CompanyID, [later(firstDayOf(year), -1), last]),
    earned: earnedIn(context, own),
    accounts: JSON.stringify(accounts),
  };
}

const whereAnew =
  '\nThen its year end has to be deleted and done anew: "P.Year" in the menu leads to that year, then "Year End" under Miscellaneous.';

/** Asks about all years whose figures are not what they were. */
function ask(context: Context, years: readonly Year[], before: readonly Figures[], now: readonly Figures[]): void {
  const companies = context.store.names('Company');
  const told = years.flatMap(({ CompanyID, year }, index) => {
    const changes = changesOf(before[index], now[index]);
    if (!changes.length && now[index].accounts === before[index].accounts) return [];
    const company = companies.size > 1 ? ` of ${companies.get(CompanyID)}` : '';
    // Amounts would tell what goods cost.
    const known = seesCosts(context) ? changes.join(' and ') : 'its stock or profit would change';
    const what = changes.length ? known : 'its balance sheet would change';
    const text = `The year until ${dashedDay(lastDayOf(year))}${company} is closed, and ${what}.`;
    return [{ text, isAnew: changes.length > 0 }];
  });
  const anew = told.some(({ isAnew }) => isAnew) ? whereAnew : '';
  if (told.length) askFirst(context, `${told.map(({ text }) => text).join('\n')}${anew}`);
}

/** "40.00 more" */
const moreOrLess = (amount: number): string => `${amountText(Math.abs(amount))} ${amount < 0 ? 'less' : 'more'}`;

/** What the year end has reckoned with, and is something else now. */
function changesOf(then: Figures, now: Figures): string[] {
  const [opening, closing] = now.stock.map((worth, day) => roundTo(worth - then.stock[day], 2));
  const profit = roundTo(now.earned - then.earned + closing - opening, 2);
  return [
    ...(closing ? [`its stock would be worth ${moreOrLess(closing)}`] : []),
    ...(profit ? [`its profit would be ${moreOrLess(profit)}`] : []),
  ];
}
