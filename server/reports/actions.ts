import type { Data } from '../../src/app/kit/data.ts';
import type { Action } from '../vouchers/log.ts';
import type { Report, Request } from './request.ts';

/** What people did to vouchers, newest first; what became of deleted ones is told too. */
export const actionLog: Report = ({ context, from, to }) => {
  const { database, place } = context;
  const rows = database
    .prepare(
      `SELECT At, Action, Person, Remarks, actions.VouID, vouchers.VouID AS there, VoucherType, VouNo
       FROM actions LEFT JOIN vouchers USING (VouID)
       WHERE substr(At, 1, 10) BETWEEN ? AND ? AND (CompanyID IS NULL OR CompanyID = ?) ORDER BY ActionID DESC`,
    )
    .all(from, to, place.CompanyID) as Data[];
  return rows.map(({ At, Action, Person, Remarks, there, VoucherType, VouNo }) => ({
    VouID: there ?? 0,
    VouDate: At,
    UserName: Person,
    Type: Action,
    Remarks,
    ScreenName: there ? `${VoucherType} ${VouNo}` : 'Voucher',
  }));
};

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
