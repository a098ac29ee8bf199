import { Service } from '@angular/core';
import { toDate } from '../../kit/dates.ts';
import { thisDay } from '../this-day.ts';
import type { Day } from '../records/presets.ts';

interface Period {
  FromDate?: Day;
  ToDate?: Day;
}

/** The periods that reports offer by name. Each operation takes the place of a name in its list. */
@Service()
export class ReportOptionsService {
  readonly Dates = ['Till Date', 'Today', 'Previous Day', 'Next Day', 'Past', 'Future', 'Book Begin Date'];
  readonly Weeks = ['This Week', 'Previous Week', 'Next Week'];
  readonly Months = ['This Month', 'Previous Month', 'Next Month'];
  readonly Quarter = ['Quarter 1', 'Quarter 2', 'Quarter 3', 'Quarter 4'];
  readonly Year = ['This Year', 'Previous Year', 'Next Year'];

  GetDays(index: number, period: Period, beginDate: Day | undefined): void {
    const now = thisDay();
    const begin = toDate(beginDate);
    const from = toDate(period.FromDate) ?? now;
    const beside = moved(from, index === 2 ? -1 : 1);
    set(
      period,
      [
        [begin, now],
        [now, now],
        [beside, beside],
        [beside, beside],
        [new Date(2005, 2, 13), now],
        [now, new Date(9999, 11, 12)],
        [begin, begin],
      ][index],
    );
  }

  /** Weeks begin on Monday. */
  GetWeeks(index: number, period: Period): void {
    const now = thisDay();
    const monday = now.getDate() - ((now.getDay() + 6) % 7) + step(index) * 7;
    if (index in this.Weeks) set(period, days(now.getFullYear(), now.getMonth(), monday, 0, 7));
  }

  GetMonths(index: number, period: Period): void {
    const now = thisDay();
    if (index in this.Months) set(period, days(now.getFullYear(), now.getMonth() + step(index), 1, 1));
  }

  /** The quarters of this financial year. One that has not begun is that of the year before, whose return is due. */
  GetQuarter(index: number, period: Period): void {
    const isAhead = new Date(financialYear(), 3 + 3 * index) > thisDay();
    if (index in this.Quarter) set(period, days(financialYear() - Number(isAhead), 3 + 3 * index, 1, 3));
  }

  GetYears(index: number, period: Period): void {
    if (index in this.Year) set(period, days(financialYear() + step(index), 3, 1, 12));
  }
}

/** Financial years run from April to March, and are known by the calendar year in which they begin. */
const financialYear = () => thisDay().getFullYear() - (thisDay().getMonth() < 3 ? 1 : 0);

/** "This", "Previous" and "Next" stand in this order in every list. */
const step = (index: number) => [0, -1, 1][index] ?? 0;

const moved = (date: Date, by: number) => {
  const copy = new Date(date);
  copy.setDate(copy.getDate() + by);
  return copy;
};

/** From the start of a day to the end of the last day of so many months or days. */
const days = (year: number, month: number, day: number, months: number, count = 0): [Date, Date] => [
  new Date(year, month, day),
  new Date(year, month + months, day + count, 0, 0, 0, -1),
];

function set(period: Period, dates: (Date | null)[] | undefined): void {
  if (dates) [period.FromDate, period.ToDate] = dates;
}
