/*
 * Reads postings of the request's company and period from the database, either one by one with
 * their voucher and accounts, or summed by account. Both ways add the conditions of counted, so
 * that lists and sums keep to the same choice of vouchers.
 */
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later } from '../../basics/time.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { counted, monthOf, type Request } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { postedUntil } from './posted-until.ts';

/** What was posted in the period to these accounts, or to all, with both accounts and the voucher. */
export function postingsOf(
  request: Request,
  only: ReadonlyMap<number, Data> = request.accounts,
  types?: readonly string[],
): Data[] {
  const { context, accounts, from, to } = request;
  // Gives the fields of a voucher's place from its LocationID, for each row below.
  const places = placesOf(request);
  // Accounts are named in the query only if fewer than all are wanted. The order by day, voucher
  // and posting matters to callers that carry a balance from row to row.
  return rowsWhere(
    context,
    [
      `SELECT postings.*, VoucherType, FullNo, LocationID, LogTime, data->>'$.TDTO.Remarks' AS Remarks,
         data->>'$.BMDDTO.PONo' AS PONo, data->>'$.TDTO.IsChequeReturn' AS isReturned
       FROM postings JOIN vouchers USING (VouID)`,
    ],
    [
      ['postings.CompanyID = ? AND postings.VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to],
      ...(only.size < accounts.size ? [among('postings.AccountID', only.keys())] : []),
      ...(types ? [among('VoucherTypeID', seriesUnder(context, ...types))] : []),
      ...counted(request, 'postings'),
    ],
    'ORDER BY postings.VouDate, VouID, PostingID',
  ).map(({ VouDate, FullNo, LogTime, Remarks, ...row }) => ({
    ...row,
    ...places(row.LocationID),
    day: VouDate,
    VouDate: dayText(VouDate),
    VouTime: LogTime,
    Month: monthOf(VouDate),
    Day: dayText(VouDate),
    DocNo: FullNo,
    Remarks: Remarks ?? '',
    AccountName: accounts.get(row.AccountID)?.AccountName,
    GroupID: accounts.get(row.AccountID)?.GroupID,
    ContraName: accounts.get(row.ContraID)?.AccountName ?? '',
  }));
}

/** Both sides of every account over the period. */
export function debitsAndCredits(request: Request): Map<number, Data> {
  const { context, from, to } = request;
  // The two days enclose the period: for one from 1 April, they are 31 March and its last day. The
  // values belong to the text in posted and stand before those of the conditions.
  const [posted, ...values] = postedUntil(request, [later(from, -1), to]);
  const rows = rowsWhere(
    context,
    [`SELECT AccountID, round(sum(Debit), 2) AS AmountDr, round(sum(Credit), 2) AS AmountCr FROM ${posted}`, ...values],
    [['CompanyID = ? AND VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to], ...counted(request, 'postings')],
    'GROUP BY AccountID',
  );
  // An account without postings in the period has no key here.
  return new Map(rows.map((row) => [Number(row.AccountID), row]));
}
