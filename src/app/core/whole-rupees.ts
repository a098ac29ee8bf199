import { roundAlike, roundTo } from '../kit/numbers.ts';
import type { BDDTO } from './records/voucher.ts';

const taxes = ['Tax1Amount', 'Tax2Amount', 'Tax3Amount', 'IGSTAmount'] as const;
const taxOf = (row: BDDTO): number => taxes.reduce((total, tax) => total + (row[tax] ?? 0), 0);

/** What is missing to the nearest whole number. */
const missing = (amounts: readonly number[]): number => {
  const total = roundTo(
    amounts.reduce((sum, amount) => sum + amount, 0),
    2,
  );
  return roundTo(roundAlike(total, 0) - total, 2);
};

/** By how much each tax of a row becomes more. The two halves of GST stay alike, so an odd paisa goes to the cess. */
function shares(row: BDDTO, tax: number): readonly number[] {
  if (row.IGSTAmount) return [0, 0, 0, tax];
  const half = row.Tax1Amount ? Math.trunc(roundTo(tax * 50, 4)) / 100 : 0;
  return [half, half, roundTo(tax - 2 * half, 2), 0];
}

/**
 * The rows of a bill whose taxable value and tax come to whole rupees: the first row takes the difference of the value, the
 * first that is taxed that of the tax, if there is one with a cess.
 */
export function inWholeRupees<Row extends BDDTO>(rows: readonly Row[]): Row[] {
  const value = missing(rows.map((row) => row.TaxableAmount ?? 0));
  const tax = missing(rows.map(taxOf));
  const taxed = rows.find((row) => row.Tax3Amount) ?? rows.find(taxOf);
  return rows.map((row, index) => {
    const moreValue = index ? 0 : value;
    const moreTax = row === taxed ? tax : 0;
    const added = shares(row, moreTax);
    const borne = taxes.map((name, place) => [name, roundTo((row[name] ?? 0) + added[place], 2)]);
    return {
      ...row,
      ...Object.fromEntries(borne),
      TaxableAmount: roundTo((row.TaxableAmount ?? 0) + moreValue, 2),
      NetAmount: roundTo((row.NetAmount ?? 0) + moreValue + moreTax, 2),
    };
  });
}
