import { isOn } from '../kit/data.ts';
import { monthsBefore, toDate } from '../kit/dates.ts';
import { businessZone } from './business-zone.ts';
import type { Company } from './records/session.ts';

const clock = new Intl.DateTimeFormat('sv-SE', { timeZone: businessZone, dateStyle: 'short', timeStyle: 'medium' });

/** A moment as the clocks of the business say it: "2026-04-01T14:30:00". */
export const localTime = (moment: Date): string => clock.format(moment).replace(' ', 'T');

/** Now, as they say it. Server and client tell each other moments as such a text. */
export const thisMoment = (): string => localTime(new Date());

/** Today in the books: what the calendar of the business says, also on a device that stands or is set to another time zone. */
export const thisDay = (): Date => toDate(thisMoment().slice(0, 10))!;

/** The day with which work begins: today, but for whoever works in an earlier year its last day. */
export function dayOfWork({ YearTo, IsRunningYear }: Company): Date {
  const [last, today] = [toDate(YearTo), thisDay()];
  return last && last < today && !isOn(IsRunningYear) ? last : today;
}

/** The first day of the financial year in which a day lies. */
export function beginOfYear({ YearFrom }: Company, day: Date): Date {
  const first = toDate(YearFrom)?.getMonth() ?? 0;
  return new Date(day.getFullYear() - Number(day.getMonth() < first), first, 1);
}

/** From when on a day is meant that somebody types without its year, such as `since: monthsAgo(3)`. */
export const monthsAgo = (months: number) => (): Date => monthsBefore(thisDay(), months);

/** The same for the day on which something begins to apply: "1/4" is the next April in March, and the last one in December. */
export const whenItApplies = monthsAgo(10);

/** The same for the day of a cheque: banks take it for three months. */
export const whenChequesHold = monthsAgo(3);
