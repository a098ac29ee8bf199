import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { ids } from '../../basics/values.ts';
import type { Action } from '../../masters/business/action-log.ts';
import { ownVouchers } from '../../masters/business/rights.ts';
import { ownAccounts } from '../../masters/business/roles.ts';
import { keptHead, type PartyHead } from '../../masters/parties/paper-heads.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { companies, type Entries, type Entry, inPeriod, locations, since, until, users } from '../shared/entry.ts';
import { type Report, type Request, withNumbers } from '../shared/request.ts';
import { vouchersOf } from '../shared/voucher-registers.ts';

/** The condition that a column names a voucher that the caller may know, or could know until it was deleted. */
function isKnown(context: Context, column: string): string {
  const known = ownVouchers(context);
  if (known === 'true') return known;
  return `${column} IN (SELECT VouID FROM vouchers WHERE ${known}
    UNION ALL SELECT VouID FROM deleted_vouchers AS vouchers WHERE ${known})`;
}

/** What people did to vouchers, newest first; what became of deleted ones is told too. */
const actionLog: Report = ({ DTO, context, from, to }) => {
  const [people, locations] = [ids(DTO.UserIDs), ids(DTO.LocationIDs)];
  const rows = rowsWhere(
    context,
    [
      `SELECT At, Action, Person, Remarks, actions.VouID AS id, vouchers.VouID AS there,
         coalesce(vouchers.VoucherType, gone.VoucherType) AS type, coalesce(vouchers.FullNo, gone.FullNo) AS number
       FROM actions LEFT JOIN vouchers USING (VouID) LEFT JOIN deleted_vouchers AS gone ON gone.VouID = actions.VouID`,
    ],
    [
      ['substr(At, 1, 10) BETWEEN ? AND ?', from, to],
      // Of what was deleted long ago nobody knows where it was.
      ['coalesce(vouchers.CompanyID, gone.CompanyID, ?) = ?', context.place.CompanyID, context.place.CompanyID],
      [isKnown(context, 'actions.VouID')],
      ...(people.length ? [among('UserID', people)] : []),
      ...(locations.length ? [among('coalesce(vouchers.LocationID, gone.LocationID)', locations)] : []),
    ],
    'ORDER BY ActionID DESC',
  );
  return rows.map(({ At, Action, Person, Remarks, id, there, type, number }) => ({
    VouID: there ?? 0,
    VouDate: At,
    VouTime: At,
    UserName: Person,
    Type: Action,
    Remarks,
    ScreenName: type ? `${type} ${number}` : id ? 'Voucher' : 'Master',
  }));
};

/** What was written to customers and vendors, newest first. */
const messagesBy =
  (way: 'Email' | 'SMS'): Report =>
  ({ DTO, context, accounts, from, to }) => {
    const [people, locations] = [ids(DTO.UserIDs), ids(DTO.LocationIDs)];
    const names = ownAccounts(context) && new Set([...accounts.values()].map(({ AccountName }) => AccountName));
    const rows = rowsWhere(
      context,
      [
        `SELECT messages.*, vouchers.VouID AS there, coalesce(vouchers.VoucherType, gone.VoucherType) AS VoucherType,
           coalesce(vouchers.FullNo, gone.FullNo) AS FullNo
         FROM messages LEFT JOIN vouchers USING (VouID) LEFT JOIN deleted_vouchers AS gone ON gone.VouID = messages.VouID`,
      ],
      [
        ['Way = ? AND substr(At, 1, 10) BETWEEN ? AND ?', way, from, to],
        ['messages.CompanyID = ?', context.place.CompanyID],
        // A reminder is about a contract, which belongs to no place.
        [`(messages.VouID = 0 OR ${isKnown(context, 'messages.VouID')})`],
        ...(people.length ? [among('UserID', people)] : []),
        ...(locations.length ? [among('coalesce(vouchers.LocationID, gone.LocationID)', locations)] : []),
      ],
      'ORDER BY MessageID DESC',
    ).filter(({ Receiver }) => !names || names.has(Receiver));
    return withNumbers(
      rows.map(({ At, Person, there, Receiver, Address, Subject, Message, VoucherType, FullNo }) => ({
        VouID: there ?? 0,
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

const ofMessages = [since, until, companies, locations, users];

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
 * What was done to vouchers in the period, the last first: each entry with what the voucher is now, or was until it was deleted.
 * The day of the voucher does not matter: whoever reads each Monday what was done last week also finds the bill of March.
 */
export function doneTo(request: Request, condition: string): Data[] {
  const { context, from, to, DTO } = request;
  const entries = rowsWhere(
    context,
    ['SELECT VouID, At, Action, Person, Remarks AS Told FROM actions'],
    [[condition], ['substr(At, 1, 10) BETWEEN ? AND ?', from, to]],
    'ORDER BY ActionID DESC',
  );
  const VouIDs = [...new Set(entries.map(({ VouID }) => VouID))].join();
  if (!VouIDs) return [];
  const asked = { ...request, DTO: { ...DTO, VouIDs } };
  const vouchers = new Map<unknown, Data>();
  for (const state of ['valid', 'cancelled', 'deleted'] as const)
    // Nobody can open what is deleted.
    for (const voucher of vouchersOf(asked, Object.keys(voucherKinds), state))
      vouchers.set(
        voucher.VouID,
        state === 'deleted' ? { AccountName: partyOnce(context, voucher.VouID), ...voucher, VouID: 0 } : voucher,
      );
  return entries.flatMap(({ VouID, ...entry }) => {
    const voucher = vouchers.get(VouID);
    return voucher ? { ...voucher, ...entry, UserName: entry.Person } : [];
  });
}

/** How the party of a deleted voucher was called. Its account may be gone as well. */
const partyOnce = ({ database }: Context, id: number): string =>
  keptHead<PartyHead>(
    database,
    database.prepare('SELECT PartyHead FROM deleted_vouchers WHERE VouID = ?').get(id)?.PartyHead,
  )?.name ?? '';

/** How often something was done to each of some vouchers, and who did it last and when. */
export function withActions({ context: { database } }: Request, vouchers: readonly Data[], action: Action): Data[] {
  const done = database.prepare('SELECT At, Person FROM actions WHERE VouID = ? AND Action = ? ORDER BY ActionID DESC');
  return vouchers.map((voucher) => {
    const all = done.all(voucher.VouID, action);
    const { At = '', Person = '' } = all[0] ?? {};
    return { ...voucher, Times: all.length, last: At, UserName: Person };
  });
}
