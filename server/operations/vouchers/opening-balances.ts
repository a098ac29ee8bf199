/*
 * Reports the opening balances of one voucher type for the caller's company, in the order of their
 * numbers, and ends with an empty row whose VouID is 0. Beside the rows stands the worth of the
 * stock, which comes from the stock itself and not from these vouchers.
 */
import type { Data } from '../../../src/app/kit/data.ts';
import type { Handler } from '../../basics/context.ts';
import { later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { demand, ownVouchers } from '../../masters/business/rights.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { mainAddress } from '../../masters/parties/addresses.ts';
import { booksBegin } from '../../masters/parties/company.ts';
import { stockWorth } from '../../vouchers/stock/worth.ts';

/** The balances with which accounts begin: one voucher each, and a blank row for the next. */
export const openingBalanceOperations: Record<string, Handler> = {
  LoadOpeningBalanceReport: ({ VoucherTypeID }, context) => {
    demand(context, 'CanView', 'OpeningBalance');
    const { database, store, place } = context;
    const groups = store.names('AccountGroup');
    // `ownVouchers` supplies a piece of the SQL condition itself, while type and company are bound
    // to the two question marks in that order. NetAmount keeps its sign: -500 becomes Cr, 500 and
    // 0 become Dr.
    const rows = database
      .prepare(
        `SELECT VouID, VouNo, AccountID, Amount, data ->> '$.LedgerList[0].Amount' AS NetAmount,
           (SELECT max(ActionID) FROM actions WHERE actions.VouID = vouchers.VouID AND Action IN ('Saved', 'Edited'))
             AS LastEntry
         FROM vouchers
         WHERE VoucherTypeID = ? AND CompanyID = ? AND NOT IsCancelled AND ${ownVouchers(context)}
         ORDER BY VouNo`,
      )
      .all(number(VoucherTypeID), place.CompanyID)
      .map((row, index): Data => {
        // A voucher whose account is not found still gets its row, with empty names.
        const account = store.get('Account', row.AccountID);
        return {
          ...row,
          SNo: index + 1,
          AccountName: account?.AccountName ?? '',
          City: mainAddress(account).City ?? '',
          GroupID: account?.GroupID,
          GroupName: groups.get(account?.GroupID) ?? '',
          AmountDrCr: Number(row.NetAmount) < 0 ? 'Cr' : 'Dr',
        };
      });
    // The stock is valued on the eve of the books: if they begin on 1 April, that is 31 March.
    const begins = later(booksBegin(store, place.CompanyID), -1);
    return {
      Message: '',
      ReportData: [...rows, { SNo: rows.length + 1, VouID: 0, AmountDrCr: 'Dr' }],
      // Goods are entered on their own, and belong to what the business has.
      OpeningStock: seesCosts(context) ? stockWorth(database, place.CompanyID, [begins])[0] : 0,
    };
  },
};
