import type { Data } from '../../kit/data.ts';
import { amountText, roundTo, sidedText } from '../../kit/numbers.ts';

/*
 * Functions for the loosely typed values of the server: a number may arrive as a number, a text, null or not at all.
 */

/** The value as a number; 0 for what is missing or no number. */
export function ZeroIfNull(value: unknown): number {
  const number = typeof value === 'object' ? NaN : Number(value);
  return Number.isFinite(number) ? number : 0;
}

export const RoundValue = (value: unknown, decimals: number): number => roundTo(ZeroIfNull(value), decimals);

/** What a field of some rows adds up to. */
export const sum = (rows: readonly Data[], field: string): number =>
  rows.reduce((total, row) => total + ZeroIfNull(row[field]), 0);

/** What a charge such as freight adds to a voucher. One that is taken off is below zero. */
export const signedCharge = ({ AddLess, Amount }: Data): number => ZeroIfNull(Amount) * (AddLess === '-' ? -1 : 1);

export const sumOfCharges = (charges: readonly Data[]): number =>
  charges.reduce((total, charge) => total + signedCharge(charge), 0);

/** An amount with its side: "1234.50 Cr". */
export const checkCrDr = (amount: unknown): string => sidedText(ZeroIfNull(amount), ['Dr', 'Cr']);

/** The same text with its thousands apart, only to be read: "1,234.50 Cr". */
export const readableBalance = (text = ''): string => text.replace(/^[\d.]+/, amountText);
export const balanceText = (amount: unknown): string => readableBalance(checkCrDr(amount));
