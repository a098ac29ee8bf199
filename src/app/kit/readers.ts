import { readDay, readMonth } from './dates.ts';
import { readNumber } from './numbers.ts';

/** Understands what somebody typed into a form or a table. Undefined when nobody could. */
interface Reader {
  value: (text: string) => unknown;
  /** What the person reads then. */
  complaint: string;
}

/** An emptied box holds no day. */
const unlessEmpty = (text: string, read: (text: string) => Date | undefined) =>
  text.trim() === '' ? null : read(text);

export const numberReader = { value: readNumber, complaint: 'Enter a number' } satisfies Reader;

export const dateReader = {
  /** A day that is typed without its year is never before `from`. */
  value: (text: string, from?: unknown) => unlessEmpty(text, (day) => readDay(day, from)),
  complaint: 'Enter a date as day/month/year',
} satisfies Reader;

/** A month is its first day, or its last where something ends with it. */
export const monthReader = (ends = false) =>
  ({
    value: (text: string) => unlessEmpty(text, (month) => readMonth(month, ends)),
    complaint: 'Enter a month as month/year',
  }) satisfies Reader;
