import { valueText } from './value-text.ts';
import type { Column } from './column.ts';

/** How a sum reads under its column: counts plainly, everything else with two places. */
export const sumText = (column: Column, sum: number): string =>
  column.sum === 'count' ? String(sum) : valueText({ ...column, kind: 'amount' }, sum);
