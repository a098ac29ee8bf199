import type { Data } from '../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../basics/context.ts';
import { kindOf } from '../basics/store.ts';
import { note } from '../vouchers/record/log.ts';

/** What vouchers say of a master that somebody may want to be rid of: debts, goods that are missing, or a commission. */
const named: Readonly<Record<string, { rows: string; told: (rest: number) => string }>> = {
  Account: {
    rows: `SELECT CompanyID, VouID, Debit - Credit AS rest FROM postings WHERE AccountID = ?1
           UNION ALL SELECT CompanyID, VouID, 0 FROM vouchers WHERE AccountID = ?1`,
    told: (rest) => `, with a balance of ${amountText(rest)}`,
  },
  Product: {
    rows: 'SELECT CompanyID, VouID, QtyIn - QtyOut AS rest FROM movements WHERE ProductID = ?1',
    told: (rest) => `, with a stock of ${rest}`,
  },
  User: { rows: 'SELECT CompanyID, VouID, 0 AS rest FROM vouchers WHERE SalesPersonUserID = ?1', told: () => '' },
};

/**
 * A merge changes whom all bills of somebody belong to, though nobody edits one. The last of them in each company tells it in the
 * log, so that owners find it in their list of what may have taken something from the business.
 */
export function tellMerge(context: Context, kind: string, from: Data, to: Data): void {
  const vouchers = named[kind];
  if (!vouchers) return;
  const { id, name } = kindOf(kind);
  const last = context.database
    .prepare(`SELECT max(VouID) AS VouID, sum(rest) AS rest FROM (${vouchers.rows}) GROUP BY CompanyID`)
    .all(from[id]);
  for (const { VouID, rest } of last) {
    const text = `${from[name]} became ${to[name]} everywhere${vouchers.told(roundTo(Number(rest), 4))}`;
    note(context, Number(VouID), 'Merged', text, true);
  }
}
