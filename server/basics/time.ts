import { thisMoment } from '../../src/app/core/this-day.ts';

export { localTime, thisMoment } from '../../src/app/core/this-day.ts';

/** The day of a text; "" for the empty day of the year 1. */
export const dayOf = (value: unknown): string =>
  typeof value !== 'string' || value.startsWith('0001') ? '' : value.slice(0, 10);

export const today = (): string => thisMoment().slice(0, 10);

/** How the client is told a day; an empty one reads as year 1. */
export const dayText = (day: string): string => `${day || '0001-01-01'}T00:00:00`;

/** The calendar year in which the financial year of a day begins: April to March. */
export const yearOf = (day: string): number => Number(day.slice(0, 4)) - (day.slice(5, 7) < '04' ? 1 : 0);

/** The first and the last day of a financial year, by the calendar year in which it begins. */
export const firstDayOf = (year: number): string => `${year}-04-01`;
export const lastDayOf = (year: number): string => `${year + 1}-03-31`;

const dayLength = 86_400_000;

/** The day so many days after another one; before it, if they are less than none. */
export const later = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * dayLength).toISOString().slice(0, 10);

export const daysBetween = (from: string, to: string): number =>
  Math.floor((Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / dayLength);
