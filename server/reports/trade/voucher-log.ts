import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import { ids } from '../../basics/values.ts';
import { ownAccounts } from '../../masters/business/roles.ts';
import { type Action, isReduced } from '../../vouchers/record/log.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { companies, type Entries, type Entry, inPeriod, since, until, users } from '../shared/entry.ts';
import { type Report, type Request, withNumbers } from '../shared/request.ts';

/** What people did to vouchers, newest first; what became of deleted ones is told too. */
const actionLog: Report = ({ DTO, context, from, to }) => {
  const [people, locations] = [ids(DTO.UserIDs), ids(DTO.LocationIDs)];
  const rows = rowsWhere(
    context,
    [
      `SELECT At, Action, Person, Remarks, actions.VouID, vouchers.VouID AS there, VoucherType, FullNo
       FROM actions LEFT JOIN vouchers USING (VouID)`,
    ],
    [
      ['substr(At, 1, 10) BETWEEN ? AND ?', from, to],
      ['(CompanyID IS NULL OR CompanyID = ?)', context.place.CompanyID],
      ...(people.length ? [among('UserID', people)] : []),
      ...(locations.length ? [among('LocationID', locations)] : []),
    ],
    'ORDER BY ActionID DESC',
  );
  return rows.map(({ At, Action, Person, Remarks, there, VoucherType, FullNo }) => ({
    VouID: there ?? 0,
    VouDate: At,
    VouTime: At,
    UserName: Person,
    Type: Action,
    Remarks,
    ScreenName: there ? `${VoucherType} ${FullNo}` : 'Voucher',
  }));
};

/** What was written to customers and vendors, newest first. */
const messagesBy =
  (way: 'Email' | 'SMS'): Report =>
  ({ DTO, context, accounts, from, to }) => {
    const people = ids(DTO.UserIDs);
    const names = ownAccounts(context) && new Set([...accounts.values()].map(({ AccountName }) => AccountName));
    const rows = rowsWhere(
      context,
      ['SELECT messages.*, VoucherType, FullNo FROM messages LEFT JOIN vouchers USING (VouID)'],
      [
        ['Way = ? AND substr(At, 1, 10) BETWEEN ? AND ?', way, from, to],
        ['messages.CompanyID = ?', context.place.CompanyID],
        ...(people.length ? [among('UserID', people)] : []),
      ],
      'ORDER BY MessageID DESC',
    ).filter(({ Receiver }) => !names || names.has(Receiver));
    return withNumbers(
      rows.map(({ At, Person, VouID, Receiver, Address, Subject, Message, VoucherType, FullNo }) => ({
        VouID: VoucherType ? VouID : 0,
        Status: 'Sent',
        VouDate: At,
        SentTime: At,
        UserName: Person,
        [way === 'SMS' ? 'MobileNo' : 'Email']: Address,
        AccountName: Receiver,
        ScreenName: VoucherType ? `${VoucherType} ${FullNo}` : 'Reminder',
        MailSubject: Subject,
        Message,
      })),
    );
  };

/** Who signed in, the last first. */
const signIns: Report = ({ DTO, context, from, to }) => {
  const people = ids(DTO.UserIDs);
  return withNumbers(
    rowsWhere(
      context,
      ['SELECT At AS LoginTime, Person AS UserName, Workstation AS WorkStation FROM sign_ins'],
      [['substr(At, 1, 10) BETWEEN ? AND ?', from, to], ...(people.length ? [among('UserID', people)] : [])],
      'ORDER BY SignInID DESC',
    ),
  );
};

const ofMessages = [since, until, companies, users];

export const logReports = {
  UserActionLog: { rows: actionLog, options: inPeriod, since: 'month' },
  UserLoggedInReport: { rows: signIns, options: [since, until, users], since: 'month' },
  EmailCommunicationReport: { rows: messagesBy('Email'), options: ofMessages },
  SMSCommunicationReport: { rows: messagesBy('SMS'), options: ofMessages },
} satisfies Entries;

/** A screen that stands in the menu, though nothing of its kind is kept here. */
const nothing = (reason: string): Entry => ({
  rows: () => {
    throw new Refusal(reason);
  },
  options: [],
});
export const neverKept = {
  UnsavedTransaction: nothing('There are no unsaved vouchers.'),
  GiftVoucherReport: nothing('No gift vouchers are kept here.'),
} satisfies Entries;

/**
 * Vouchers from which somebody has taken something off after they were saved: who it was, and what each of them held before. Of an
 * order that is what was paid in advance.
 */
export function reducedLater({ context: { database } }: Request, vouchers: readonly Data[]): Data[] {
  const orders: string[] = Object.values(voucherKinds).flatMap(({ advance, type }) => (advance ? [type] : []));
  const edits = database.prepare(
    "SELECT At, Person, Remarks FROM actions WHERE VouID = ? AND Action = 'Edited' ORDER BY ActionID",
  );
  return vouchers.flatMap((voucher) =>
    edits
      .all(voucher.VouID)
      .filter(({ Remarks }) => {
        const [advance = ''] = /advance .*/.exec(String(Remarks)) ?? [];
        return isReduced(orders.includes(voucher.VoucherType) ? advance : String(Remarks));
      })
      .map(({ At, Person, Remarks }) => ({ ...voucher, LogDate: At, UserName: Person, Remarks })),
  );
}

/** How often something was done to each of some vouchers, and who did it last and when. */
export function withActions({ context: { database } }: Request, vouchers: readonly Data[], action: Action): Data[] {
  const done = database.prepare('SELECT At, Person FROM actions WHERE VouID = ? AND Action = ? ORDER BY ActionID DESC');
  return vouchers.map((voucher) => {
    const all = done.all(voucher.VouID, action);
    const { At = '', Person = '' } = all[0] ?? {};
    return { ...voucher, Times: all.length, last: At, UserName: Person };
  });
}
