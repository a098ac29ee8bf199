import { dashedDay } from '../../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { later } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { closedYears, type Year } from '../record/closed-years.ts';
import { beforeCorrections, watchCosts } from '../stock/cost-of-made-goods.ts';
import { stockWorth } from '../stock/worth.ts';

/** What was signed when a year was closed. */
interface Figures {
  /** At the first moment of the year, and at its last. */
  stock: number[];
  earned: number;
  /** What each account has moved. */
  accounts: string;
}

/**
 * Does some work, and asks first if it changes years that are closed: their stock, profit and balances were signed. `day` is the
 * first one on which vouchers are written or taken away.
 */
export function askAboutClosedYears<T>(context: Context, work: () => T, day = ''): T {
  const { database } = context;
  const years = closedYears(database);
  const last = years
    .map(({ year }) => lastDayOf(year))
    .sort()
    .at(-1);
  if (!last) return work();
  const look = () => years.map((year) => figuresOf(context, year));
  if (day <= last) {
    const before = look();
    const result = work();
    ask(context, years, before, look());
    return result;
  }
  // Also a bill of this year says what goods have cost that were made in the last one.
  const { result, corrected } = watchCosts(database, work);
  const signed = corrected.filter(({ VouDate }) => VouDate <= last);
  if (signed.length) ask(context, years, beforeCorrections(database, signed, look), look());
  return result;
}

const lastDayOf = (year: number): string => `${year + 1}-03-31`;

function figuresOf({ database, store }: Context, { CompanyID, year }: Year): Figures {
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  const accounts = prepared(
    database,
    `SELECT AccountID, round(Credit - Debit, 2) AS amount FROM account_years
     WHERE CompanyID = ? AND LastDay = ? AND round(Credit - Debit, 2) <> 0`,
  ).all(CompanyID, lastDayOf(year));
  const earned = accounts.filter(({ AccountID }) => nominal.has(store.get('Account', AccountID)?.GroupID));
  return {
    stock: stockWorth(database, CompanyID, [later(`${year}-04-01`, -1), lastDayOf(year)]),
    earned: earned.reduce((total, { amount }) => total + Number(amount), 0),
    accounts: JSON.stringify(accounts),
  };
}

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
  const anew = told.some(({ isAnew }) => isAnew) ? '\nThen its year end has to be deleted and done anew.' : '';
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
