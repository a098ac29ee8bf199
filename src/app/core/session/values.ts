import { roundTo } from '../../kit/numbers.ts';

/*
 * Functions for the loosely typed values of the server: a number may arrive as a number, a text, null or not at all.
 */

/** The value as a number; 0 for what is missing or no number. */
export function ZeroIfNull(value: unknown): number {
  const number = typeof value === 'object' ? NaN : Number(value);
  return Number.isFinite(number) ? number : 0;
}

/** "" for everything that counts as empty, 0 and false included; otherwise the value itself. */
export const EmptyIfNull = <T>(value: T): T | '' => value || '';

export const FalseIfNull = <T>(value: T): T | false => value || false;

export const RoundValue = (value: unknown, decimals: number): number => roundTo(ZeroIfNull(value), decimals);

/** An amount with its side: "1234.50 Cr". */
export function checkCrDr(amount: unknown): string {
  const value = ZeroIfNull(amount);
  return `${Math.abs(value).toFixed(2)} ${value < 0 ? 'Cr' : 'Dr'}`;
}

export const GetNumericArrayFromCommaSeparatedString = (ids: string): number[] =>
  ids.split(',').map((id) => parseInt(id, 10));

export const GetStringArrayFromCommaSeparatedString = (texts: string): string[] => texts.split(',');

/** A copy of the date; null for a missing one. */
export const parseDate = (date: string | number | Date | null | undefined): Date | null =>
  date ? new Date(date) : null;

/** Whether a key press in an editor may open its search: not while the person moves on or gives up. */
export const IsValidKey = ({ event }: { event: KeyboardEvent }): boolean =>
  !['Tab', 'Shift', 'Escape'].includes(event.key);
