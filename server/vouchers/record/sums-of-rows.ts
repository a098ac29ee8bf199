import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { number } from '../../basics/values.ts';

export const money = (value: number): number => roundTo(value, 2);

/** What a bill comes to: its goods, their taxes and the charges. */
export const totalOf = (items: readonly BDDTO[], expenses: readonly Data[]): number =>
  roundTo(
    sum(items, 'TaxableAmount') + items.reduce((total, row) => total + taxOf(row), 0) + sumOfCharges(expenses),
    2,
  );

/** The cess on the goods of a row, whether this voucher bears it or not. Rows from before that was told apart bear theirs. */
export const cessOf = ({ CessRate, Tax3Rate }: BDDTO): number => number(CessRate ?? Tax3Rate);

/** What a row bears tax on: its goods, and its share of the charges where these are taxed. */
export const taxableValue = ({ TaxableAmount, ExpenseAmount, TaxedBeside }: BDDTO): number =>
  money(number(TaxableAmount) + number(ExpenseAmount) + number(TaxedBeside));

export const taxOf = (row: BDDTO): number =>
  money(number(row.Tax1Amount) + number(row.Tax2Amount) + number(row.Tax3Amount) + number(row.IGSTAmount));

/**
 * Under these names a row keeps what is taken off it: its own discounts, and its share of those on the whole bill. Another kind
 * of discount joins them, and is reckoned in prices/price-of-a-row.ts.
 */
export const reductions = ['DiscountAmount', 'SchemeAmount', 'CDAmount', 'SPDAmount'] as const;

/** All that is taken off a row. */
export const discountOf = (row: BDDTO): number =>
  money(reductions.reduce((total, field) => total + number(row[field]), 0));

/** All taxes that a row bears, in percent. */
export const taxRateOf = (row: Data): number =>
  ['Tax1Rate', 'Tax2Rate', 'Tax3Rate', 'IGSTRate'].reduce((total, rate) => total + number(row[rate]), 0);

/** The tax on what a row bears of the charges, such as freight. That was paid for the way, and comes back with no goods. */
export const taxOnCharges = (row: Data): number => (number(row.ExpenseAmount) * taxRateOf(row)) / 100;

export const sum = (rows: readonly Data[], field: string, decimals = 2): number =>
  roundTo(
    rows.reduce((total, row) => total + number(row[field]), 0),
    decimals,
  );

/** Quantities count to four places. */
export const quantityOf = (rows: readonly Data[]): number => sum(rows, 'Qty', 4);

/** What leaves or comes in with some rows, goods that are free included. */
export const movedBy = (rows: readonly Data[]): number => roundTo(quantityOf(rows) + sum(rows, 'Free', 4), 4);

/** What is paid for one of a row, after all discounts and without tax. What comes free makes the others cheaper. */
export const paidForOne = (row: BDDTO, ForexRate: number): number =>
  roundTo((number(row.TaxableAmount) * ForexRate) / (movedBy([row]) || 1), 4);

/** What a row takes from one warehouse or batch; undefined for nothing. Two warehouses that became one have left it two such parts. */
export const partsTogether = (parts: readonly Data[]): Data | undefined =>
  parts.length > 1 ? { ...parts[0], Qty: quantityOf(parts), Free: sum(parts, 'Free', 4) } : parts[0];

/**
 * How much of a line some rows take over, or how much there is to take over. Free pieces come along with the others, but of a line that
 * has nothing else they are what counts.
 */
export const countOf = (line: BDDTO, rows: readonly BDDTO[] = [line]): number =>
  number(line.Qty) ? quantityOf(rows) : movedBy(rows);

/**
 * The pieces that move with a row, in the product's first unit: 2 boxes of 100 are 200. Quantities have four places, and what these leave
 * out is no part of a piece: 0.3333 of a box of 12 are 4.
 */
export function piecesOf(row: Data): number {
  const holds = number(row.Conversion) || 1;
  const pieces = roundTo(movedBy([row]) * holds, 4);
  const whole = Math.round(pieces);
  return holds > 1 && roundTo(Math.abs(pieces - whole), 4) < holds / 10_000 ? whole : pieces;
}
