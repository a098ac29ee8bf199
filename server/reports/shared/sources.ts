import type { Context } from '../../basics/context.ts';
import { among, rowsWhere } from './clauses.ts';

/** The line of an earlier document with which each of some lines goes on, by their ids. Others are not in the answer. */
export const sourcesOf = (context: Context, lines: Iterable<number>): Map<number, number> =>
  new Map(
    rowsWhere(
      context,
      ['SELECT BillingID, RefBillingID FROM items'],
      [among('BillingID', lines), ['RefBillingID > 0']],
    ).map(({ BillingID, RefBillingID }) => [BillingID, RefBillingID]),
  );
