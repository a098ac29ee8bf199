import { amountText, roundTo, sidedText } from '../../kit/numbers.ts';

/*
 * Functions for the loosely typed values of the server: a number may arrive as a number, a text, null or not at all.
 */

/**
 * A text that names a new record before it has an id, so that the server knows it again when it comes twice. Pages without
 * https have no `crypto.randomUUID`.
 */
export const newKey = (): string =>
  Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) => part.toString(36)).join('-');

/** The value as a number; 0 for what is missing or no number. */
export function ZeroIfNull(value: unknown): number {
  const number = typeof value === 'object' ? NaN : Number(value);
  return Number.isFinite(number) ? number : 0;
}

export const RoundValue = (value: unknown, decimals: number): number => roundTo(ZeroIfNull(value), decimals);

/** An amount with its side: "1234.50 Cr". */
export const checkCrDr = (amount: unknown): string => sidedText(ZeroIfNull(amount), ['Dr', 'Cr']);

/** The same to read only, with its thousands apart: "1,234.50 Cr". */
export const balanceText = (amount: unknown): string => checkCrDr(amount).replace(/^[\d.]+/, amountText);
