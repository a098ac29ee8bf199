/** The zone in which the business counts its days. */
export const businessZone = process.env['ZORVIK_ZONE'] ?? 'Asia/Kolkata';

const parts = new Intl.DateTimeFormat('sv-SE', { timeZone: businessZone, dateStyle: 'short', timeStyle: 'medium' });

/** A moment as local text of the business: "2026-04-01T14:30:00". */
export const localTime = (moment: Date): string => parts.format(moment).replace(' ', 'T');

/** The day that a client means: an instant with a zone is turned into business time, a text without one is a day. */
export function dayOf(value: unknown): string {
  if (typeof value !== 'string' || !value) return '';
  const day = /(Z|[+-]\d\d:\d\d)$/.test(value) ? localTime(new Date(value)) : value;
  return day.startsWith('0001') ? '' : day.slice(0, 10);
}

export const today = (): string => localTime(new Date()).slice(0, 10);

/** How the client is told a day; an empty one reads as year 1. */
export const dayText = (day: string): string => `${day || '0001-01-01'}T00:00:00`;

/** The calendar year in which the financial year of a day begins: April to March. */
export const yearOf = (day: string): number => Number(day.slice(0, 4)) - (day.slice(5, 7) < '04' ? 1 : 0);
