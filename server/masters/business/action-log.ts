import type { Data } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { kindOf } from '../../basics/store.ts';
import { thisMoment } from '../../basics/time.ts';

/*
 * The log of what people do to vouchers, and to the masters whose names these bear.
 */

export type Action = 'Saved' | 'Edited' | 'Cancelled' | 'Deleted' | 'Printed' | 'Mailed' | 'Merged' | 'Renamed';

/**
 * Writes down who did what to a voucher. The entry stays when the voucher goes. `isLoss` marks what may have taken something from
 * the business: owners read a list of that.
 */
export function note(
  { database, store, caller, from = '' }: Context,
  id: number,
  action: Action,
  remarks = '',
  isLoss = false,
): void {
  const person = store.get(caller.kind, caller.id)?.[`${caller.kind}Name`];
  prepared(
    database,
    `INSERT INTO actions (VouID, At, Action, Person, Remarks, UserID, IsLoss, Workstation)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
  ).run(id, thisMoment(), action, person, remarks, caller.kind === 'User' ? caller.id : 0, Number(isLoss), from);
}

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
 * A merge changes whom all bills of somebody belong to, and so does another name, though nobody edits a bill. The last of them in
 * each company tells it in the log, so that owners find it in their list of what may have taken something from the business.
 */
export function tellNewName(context: Context, kind: string, from: Data, to: Data, action: 'Merged' | 'Renamed'): void {
  const vouchers = named[kind];
  if (!vouchers) return;
  const { id, name } = kindOf(kind);
  const last = context.database
    .prepare(`SELECT max(VouID) AS VouID, sum(rest) AS rest FROM (${vouchers.rows}) GROUP BY CompanyID`)
    .all(from[id]);
  const became =
    action === 'Merged' ? `${from[name]} became ${to[name]} everywhere` : `${from[name]} is now called ${to[name]}`;
  for (const { VouID, rest } of last)
    note(context, Number(VouID), action, became + vouchers.told(roundTo(Number(rest), 4)), true);
  // Nothing can be lost with a name that no voucher bears. The log alone tells it, beside no voucher.
  if (!last.length) note(context, 0, action, became);
}
