import { signedCharge } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide } from '../../../src/app/kit/numbers.ts';
import { number } from '../../basics/values.ts';

/*
 * What a bill gives away: discounts, pieces for which nobody pays, and whatever its foot takes off. Limits, rights and reports
 * ask here, so that nothing passes one of them by another name.
 */

/** The discounts on a whole bill that nobody has to allow, in per cent: the customer's own terms, and what everybody gets. */
export interface Granted {
  CDRate: number;
  SPDRate: number;
}

/** What is given away with the goods of a row, and what these are worth at their rate. */
export interface Gift {
  worth: number;
  off: number;
  /** The row's share of what the foot takes off, which is a part of `off`. */
  atFoot: number;
}

/** What is left of a discount on the whole bill when the granted part is taken out. */
const beyond = (amount: unknown, rate: unknown, granted: number): number =>
  granted ? number(amount) * Math.max(0, 1 - granted / (number(rate) || granted)) : number(amount);

/** What charges take off a bill. Lines that add something could once stand below zero. */
const takenByCharges = (charges: readonly Data[]): number =>
  charges.reduce((total, charge) => total + Math.max(0, -signedCharge(charge)), 0);

/** What a bill gives away with each of its rows. Goods that come back are given to nobody. */
export function givenAway(
  rows: readonly Data[],
  charges: readonly Data[],
  granted: Granted = { CDRate: 0, SPDRate: 0 },
): Gift[] {
  const shares = divide(
    takenByCharges(charges),
    rows.map((row) => Math.max(0, number(row.TaxableAmount))),
  );
  return rows.map((row, index) => {
    if (number(row.Qty) < 0) return { worth: 0, off: 0, atFoot: 0 };
    const [sold, free] = [row.Qty, row.Free].map((pieces) => number(pieces) * number(row.Rate));
    const discounts =
      number(row.DiscountAmount) +
      number(row.SchemeAmount) +
      beyond(row.CDAmount, row.CDRate, granted.CDRate) +
      beyond(row.SPDAmount, row.SPDRate, granted.SPDRate);
    // What makes one row dearer hides nothing of the discount on another.
    return { worth: sold + free, off: Math.max(0, discounts) + free + shares[index], atFoot: shares[index] };
  });
}

/** So many per cent of what goods are worth are given away. */
export const percentOff = (worth: number, off: number): number => (worth > 0 ? (Math.max(0, off) / worth) * 100 : 0);
