import type { Data } from './data.ts';

/**
 * Calendar days. A day comes from the server as local text ("2026-04-01T00:00:00"), from an editor as local midnight.
 * Both are read by their day parts, so that no time zone moves them. The server writes an empty date as year 1.
 */
export function toDate(value: unknown): Date | null {
  if (value instanceof Date) return isNaN(value.getTime()) ? null : value;
  if (typeof value !== 'string') return null;
  const parts = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d)(?::(\d\d))?)?/.exec(value);
  if (!parts || parts[1] === '0001') return null;
  // A text with a zone is an instant, not a day.
  if (/(Z|[+-]\d\d:\d\d)$/.test(value)) return new Date(value);
  const [, year, month, day, hour = 0, minute = 0, second = 0] = parts.map(Number);
  return new Date(year, month - 1, day, hour || 0, minute || 0, second || 0);
}

const two = (n: number) => String(n).padStart(2, '0');

/** Day, month and year with slashes: 05/03/2026. */
export function dayText(value: unknown): string {
  const date = toDate(value);
  return date ? `${two(date.getDate())}/${two(date.getMonth() + 1)}/${date.getFullYear()}` : '';
}

/** Month and year: 03/2026. */
export const monthText = (value: unknown): string => dayText(value).slice(3);

/** Day, month and year with dashes: 05-03-2026. */
export const dashedDay = (value: unknown): string => dayText(value).replaceAll('/', '-');

/** Day and time: 05/03/2026 14:30. */
export function timeText(value: unknown): string {
  const date = toDate(value);
  return date ? `${dayText(date)} ${two(date.getHours())}:${two(date.getMinutes())}` : '';
}

/** A time of day, as text ("9:30") or part of a date: 09:30. */
export function clockText(value: unknown): string {
  const [, hour, minute] = /^(\d\d?):(\d\d)/.exec(String(value)) ?? [];
  return hour ? `${hour.padStart(2, '0')}:${minute}` : timeText(value).slice(11);
}

/** The time of day that somebody typed: "9", "930", "9.30" or "9:30 pm". Undefined when the text is no time. */
export function readClock(text: string): string | undefined {
  const [, hour, minute = '0', half] = /^(\d\d?)(?:[:.\s]?(\d\d))?\s*([ap])?\.?m?\.?$/i.exec(text.trim()) ?? [];
  if (!hour || Number(minute) > 59 || Number(hour) > (half ? 12 : 23)) return undefined;
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : Number(hour);
  return `${two(hours)}:${two(Number(minute))}`;
}

/** The same day so many months earlier. */
export const monthsBefore = (day: Date, months: number): Date =>
  new Date(day.getFullYear(), day.getMonth() - months, day.getDate());

/** The day since which the end of a period lies, also where it is typed before the beginning. */
export const beginOf = ({ FromDate }: Data): Date | undefined =>
  [toDate(FromDate), toDate(openYear.begins())].filter((day) => !!day).sort((one, other) => +one - +other)[0];

/** When the financial year begins in which people work, and which day it is there. Who is signed in to a company says it. */
export const openYear = { begins: (): unknown => undefined, today: (): Date => new Date() };

/**
 * The day that somebody typed: day, month and year apart by any sign, or in one run of digits. A month that is left out
 * is this one. A day without its year is the first one since the open year began, or since four months ago: "25/12" in
 * January and "31/3" in April are past. It is never before `from`. Undefined when the text is no day that exists.
 */
export function readDay(text: string, from?: unknown, today = openYear.today()): Date | undefined {
  const typed = text.trim();
  const parts = /^\d{4}(\d\d){0,2}$/.test(typed)
    ? [typed.slice(0, 2), typed.slice(2, 4), typed.slice(4)].filter(Boolean)
    : typed.split(/[^\d]+/).filter(Boolean);
  if (!parts.length || parts.length > 3 || /[^\d\s./-]/.test(typed)) return undefined;
  const [day, month = today.getMonth() + 1, typedYear] = parts.map(Number);
  const begins = toDate(openYear.begins()) ?? new Date(today.getFullYear(), 0, 1);
  const usual = Math.min(+begins, +monthsBefore(today, 4));
  const first = new Date(Math.max(usual, +(toDate(from) ?? usual)));
  const given = typedYear ?? first.getFullYear() + Number(new Date(first.getFullYear(), month - 1, day) < first);
  // Of two-digit years those far ahead are meant to be past: people were born in 90.
  const year = given < 100 ? given + (2000 + given > today.getFullYear() + 50 ? 1900 : 2000) : given;
  const date = new Date(year, month - 1, day);
  return date.getDate() === day && date.getMonth() === month - 1 && year > 1900 && year < 2200 ? date : undefined;
}

/**
 * The month that somebody typed, apart or in one run of digits: its first day, or its last where something ends with it. A whole
 * day is taken as it is. A single number is no month: what was meant for the quantity beside it would let goods expire today.
 */
export function readMonth(text: string, ends = false): Date | undefined {
  const typed = text.trim().replace(/^(\d\d)((20)?\d\d)$/, '$1/$2');
  if (/^\d{1,2}$/.test(typed)) return undefined;
  const alone = /^\d{1,2}\D+\d+$/.test(typed);
  const day = readDay(alone ? `1/${typed}` : typed);
  return day && alone && ends ? new Date(day.getFullYear(), day.getMonth() + 1, 0) : day;
}
