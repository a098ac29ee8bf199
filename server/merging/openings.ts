import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../basics/context.ts';
import { number } from '../basics/values.ts';
import { note } from '../masters/business/action-log.ts';
import { stored } from '../vouchers/record/stored-vouchers.ts';
import { remove } from '../vouchers/saving/posting.ts';
import { write } from '../vouchers/saving/save.ts';

/** The vouchers with which an account begins: one in each company, unless two accounts have become one. */
const openingsOf = (context: Context, account: number) =>
  context.database
    .prepare(
      `SELECT VouID, CompanyID, LocationID FROM vouchers
       WHERE AccountID = ? AND VoucherType = 'Opening Balance' AND NOT IsCancelled ORDER BY VouID`,
    )
    .all(account)
    .map(({ VouID, CompanyID, LocationID }) => {
      const place = { ...context.place, CompanyID: Number(CompanyID), LocationID: Number(LocationID) };
      return { ...stored({ ...context, place }, VouID), place };
    });

/** Two accounts that have become one begin with one balance, which can be corrected like any other. Payments go on settling it. */
export function joinOpenings(context: Context, account: number): void {
  const { database } = context;
  for (const [first, ...others] of Map.groupBy(openingsOf(context, account), ({ CompanyID }) => CompanyID).values()) {
    if (!others.length) continue;
    const all = [first, ...others];
    const Amount = roundTo(
      all.reduce((sum, { records }) => sum + number(records.LedgerList?.[0]?.Amount), 0),
      2,
    );
    const ListOfOutstandingsDTO = all.flatMap(({ records }): Data[] => records.OutstandingList ?? []);
    // Balances that make up for each other leave none.
    for (const { VouID, FullNo } of Amount ? others : all) {
      database.prepare('UPDATE bills SET RefVouID = ?1 WHERE RefVouID = ?2 AND VouID <> ?2').run(first.VouID, VouID);
      remove(database, VouID);
      note(context, VouID, 'Deleted', `Opening Balance ${FullNo}, of two accounts that became one`);
    }
    if (!Amount) continue;
    const { place, VouDate, records } = first;
    const lists = { LedgerList: [{ AccountID: account, Amount }], ListOfOutstandingsDTO };
    write({ ...context, place }, 'Opening Balance', VouDate, records.TDTO, lists, {}, { ...first, items: [] });
  }
}
