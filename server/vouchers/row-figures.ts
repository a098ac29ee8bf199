import type { BDDTO, ItemField } from '../../src/app/core/records/voucher.ts';
import { only } from '../values.ts';
import { price, type Terms } from './pricing.ts';

/** The amounts of a row that follow from the others. Totals, taxes, limits and reports each read some of them, so each has to be right. */
export const figures = [
  'DiscountAmount',
  'SchemeAmount',
  'CDAmount',
  'SPDAmount',
  'TaxableAmount',
  'Tax1Amount',
  'Tax2Amount',
  'Tax3Amount',
  'IGSTAmount',
  'NetAmount',
] as const satisfies ItemField[];

const decisive = ['ProductID', 'Qty', 'Rate', 'GSTRate', 'ExpenseAmount', ...figures] as const satisfies ItemField[];

/** Whether a row comes to what it did when it was saved. */
export const isAsSaved = (row: BDDTO, saved?: BDDTO): boolean =>
  !!saved && decisive.every((field) => (saved[field] ?? 0) === (row[field] ?? 0));

/** What papers and reports tell beside the amounts: at which rates the taxes and discounts stand. */
const following = `Amount BasicAmount DiscountRate DiscountPerQty SchemeRate CDRate SPDRate TaxAmount Tax1Rate Tax2Rate Tax3Rate
  IGSTRate`;

/**
 * What follows from the rate, the discounts and the taxes of a row, and is checked nowhere else. Limits ask by it how much of a
 * discount was granted, reports who sold below the usual rate. What was saved under other terms stays as it was.
 */
export const followingFrom = (row: BDDTO, terms: Terms, saved?: BDDTO): Partial<BDDTO> =>
  only(following, isAsSaved(row, saved) ? saved : price(row, terms));
