import { dashedDay } from '../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../basics/context.ts';
import { later } from '../basics/time.ts';
import { closedYears } from '../vouchers/record/closed-years.ts';
import { stockWorth } from '../vouchers/stock/worth.ts';

/** "40.00 more" */
const moreOrLess = (amount: number): string => `${amountText(Math.abs(amount))} ${amount < 0 ? 'less' : 'more'}`;

/**
 * Two products that become one are worth something together, first in, first out, also in years that are over. Where one of these
 * is closed, its stock and profit were signed: whoever changes them is told what `work` has made of them, and says that he means it.
 */
export function askAboutClosedYears(context: Context, work: () => void): void {
  const { database, store } = context;
  const years = closedYears(database);
  const worths = () =>
    years.map(({ CompanyID, year }) =>
      stockWorth(database, CompanyID, [later(`${year}-04-01`, -1), `${year + 1}-03-31`]),
    );
  const before = worths();
  work();
  const told = worths().flatMap((now, index) => {
    const [opening, closing] = now.map((worth, day) => roundTo(worth - before[index][day], 2));
    const profit = roundTo(closing - opening, 2);
    const changes = [
      closing && `its stock would be worth ${moreOrLess(closing)}`,
      profit && `its profit would be ${moreOrLess(profit)}`,
    ].filter(Boolean);
    const { CompanyID, year } = years[index];
    const company = store.names('Company').size > 1 ? ` of ${store.names('Company').get(CompanyID)}` : '';
    return changes.length
      ? [`The year until ${dashedDay(`${year + 1}-03-31`)}${company} is closed, and ${changes.join(' and ')}.`]
      : [];
  });
  if (told.length) askFirst(context, `${told.join('\n')}\nThen its year end has to be deleted and done anew.`);
}
