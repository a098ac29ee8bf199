import type { Data } from '../../src/app/kit/data.ts';
import { ids } from '../values.ts';
import type { Action } from '../vouchers/log.ts';
import { among, rowsWhere } from './clauses.ts';
import type { Report, Request } from './request.ts';

/** What people did to vouchers, newest first; what became of deleted ones is told too. */
export const actionLog: Report = ({ DTO, context, from, to }) => {
  const [users, locations] = [ids(DTO.UserIDs), ids(DTO.LocationIDs)];
  const rows = rowsWhere(
    context,
    [
      `SELECT At, Action, Person, Remarks, actions.VouID, vouchers.VouID AS there, VoucherType, FullNo
       FROM actions LEFT JOIN vouchers USING (VouID)`,
    ],
    [
      ['substr(At, 1, 10) BETWEEN ? AND ?', from, to],
      ['(CompanyID IS NULL OR CompanyID = ?)', context.place.CompanyID],
      ...(users.length ? [among('UserID', users)] : []),
      ...(locations.length ? [among('LocationID', locations)] : []),
    ],
    'ORDER BY ActionID DESC',
  );
  return rows.map(({ At, Action, Person, Remarks, there, VoucherType, FullNo }) => ({
    VouID: there ?? 0,
    VouDate: At,
    UserName: Person,
    Type: Action,
    Remarks,
    ScreenName: there ? `${VoucherType} ${FullNo}` : 'Voucher',
  }));
};

/** The mails that went to customers and vendors, newest first. */
export const mailLog: Report = ({ context, accounts, from, to }) =>
  rowsWhere(
    context,
    [
      `SELECT At, Person, actions.Remarks AS Email, VouID, VoucherType, VouNo, AccountID
       FROM actions JOIN vouchers USING (VouID)`,
    ],
    [
      ["Action = 'Mailed' AND substr(At, 1, 10) BETWEEN ? AND ?", from, to],
      ['CompanyID = ?', context.place.CompanyID],
    ],
    'ORDER BY ActionID DESC',
  ).map(({ At, Person, Email, VouID, VoucherType, VouNo, AccountID }, index) => ({
    VouID,
    SNo: index + 1,
    Status: 'Sent',
    VouDate: At,
    SentTime: At,
    UserName: Person,
    Email,
    AccountName: accounts.get(AccountID)?.AccountName ?? '',
    ScreenName: `${VoucherType} ${VouNo}`,
  }));

/** How often something was done to each of some vouchers, and who did it last, when and why. */
export function withActions({ context: { database } }: Request, vouchers: readonly Data[], action: Action): Data[] {
  const done = database.prepare(
    'SELECT At, Person, Remarks FROM actions WHERE VouID = ? AND Action = ? ORDER BY ActionID DESC',
  );
  return vouchers.map((voucher) => {
    const all = done.all(voucher.VouID, action);
    const { At = '', Person = '', Remarks = '' } = all[0] ?? {};
    return { ...voucher, Times: all.length, last: At, UserName: Person, reason: Remarks };
  });
}
