import { dashedDay } from '../../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { closedYears } from '../record/closed-years.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { usedSince } from '../stock/cost-of-made-goods.ts';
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
 * Does some work, and asks first if it changes years that are closed: their stock, profit and balances were signed. `from` is the
 * first day on which it can change anything.
 */
export function askAboutClosedYears<T>(context: Context, work: () => T, from: () => string = () => ''): T {
  const { database, store } = context;
  const all = closedYears(database);
  const first = all.length ? from() : '';
  const years = all.filter(({ year }) => `${year + 1}-03-31` >= first);
  if (!years.length) return work();
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  const moved = prepared(
    database,
    'SELECT AccountID, round(Credit - Debit, 2) AS amount FROM account_years WHERE CompanyID = ? AND LastDay = ?',
  );
  const figures = (): Figures[] =>
    years.map(({ CompanyID, year }) => {
      const last = `${year + 1}-03-31`;
      const accounts = moved.all(CompanyID, last).filter(({ amount }) => amount);
      const earned = accounts.filter(({ AccountID }) => nominal.has(store.get('Account', AccountID)?.GroupID));
      return {
        stock: stockWorth(database, CompanyID, [later(`${year}-04-01`, -1), last]),
        earned: earned.reduce((total, { amount }) => total + Number(amount), 0),
        accounts: JSON.stringify(accounts),
      };
    });
  const before = figures();
  const result = work();
  const told = figures().flatMap((now, index) => {
    const changes = changesOf(before[index], now);
    if (!changes.length && now.accounts === before[index].accounts) return [];
    const { CompanyID, year } = years[index];
    const company = store.names('Company').size > 1 ? ` of ${store.names('Company').get(CompanyID)}` : '';
    // Amounts would tell what goods cost.
    const known = seesCosts(context) ? changes.join(' and ') : 'its stock or profit would change';
    const what = changes.length ? known : 'its balance sheet would change';
    const text = `The year until ${dashedDay(`${year + 1}-03-31`)}${company} is closed, and ${what}.`;
    return [{ text, isAnew: changes.length > 0 }];
  });
  const anew = told.some(({ isAnew }) => isAnew) ? '\nThen its year end has to be deleted and done anew.' : '';
  if (told.length) askFirst(context, `${told.map(({ text }) => text).join('\n')}${anew}`);
  return result;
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

/**
 * The first day on which some vouchers can change anything: their own, or that on which goods were used before they bought them.
 * What goes back of a purchase changes what that has brought.
 */
export function firstDayOf({ database }: Context, ...vouchers: (VoucherBefore | Voucher | undefined)[]): string {
  const purchase = prepared(database, 'SELECT min(VouDate) AS day FROM movements WHERE BillingID = ?');
  const days = vouchers.flatMap((voucher) => {
    if (!voucher) return [];
    const { kind, CompanyID, VouDate, items } = voucher;
    if (!kind.stock || kind.unbilled || kind.trade !== 'buys') return [VouDate];
    const bought = new Map(
      items.map(({ ProductID, RefBillingID }) => {
        const day = isReturn(kind) && purchase.get(number(RefBillingID))!.day;
        return [number(ProductID), String(day || VouDate)];
      }),
    );
    return [VouDate, ...[...bought].map(([product, day]) => usedSince(database, CompanyID, product, day))];
  });
  return days.sort()[0];
}
