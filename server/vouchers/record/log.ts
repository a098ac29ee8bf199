import { dashedDay } from '../../../src/app/kit/dates.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { thisMoment } from '../../basics/time.ts';

/** "Receipt 12, 500.00": what became of a voucher is told when nobody can open it any more. */
export const described = ({ VoucherType, FullNo, Amount }: Data): string =>
  `${VoucherType} ${FullNo}, ${amountText(Amount)}`;

/** Who wrote a voucher last, and the same in words. Whoever opened it before that holds an old state of it. */
export function lastWritten({ database }: Context, id: number): { entry: number; person: string; text: string } {
  const row = prepared(
    database,
    `SELECT ActionID, At, Action, Person FROM actions WHERE VouID = ? AND Action IN ('Saved', 'Edited')
     ORDER BY ActionID DESC LIMIT 1`,
  ).get(id);
  if (!row) return { entry: 0, person: '', text: '' };
  const [person, at] = [String(row.Person), String(row.At)];
  const verb = row.Action === 'Saved' ? 'Entered' : 'Edited';
  return { entry: Number(row.ActionID), person, text: `${verb} by ${person} on ${dashedDay(at)} ${clock(at)}` };
}

const hours = new Intl.DateTimeFormat('en-US', { hour: '2-digit', minute: '2-digit', timeZone: 'UTC' });

/** "03:05 PM" */
const clock = (at: string): string => hours.format(new Date(`${at}Z`)).replace(/\s/, ' ');

/** What was written to somebody by mail or SMS. Codes are no part of it. */
interface Message {
  Way: 'Email' | 'SMS';
  Receiver: unknown;
  Address: string;
  Subject?: string;
  Message: string;
  /** The voucher that it is about, if any. */
  VouID?: number;
}

/** Writes down a message that was sent. */
export function noteMessage({ database, store, caller, place }: Context, message: Message): void {
  const { Way, Receiver, Address, Subject = '', Message, VouID = 0 } = message;
  database
    .prepare(
      `INSERT INTO messages (At, Way, CompanyID, UserID, Person, VouID, Receiver, Address, Subject, Message)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      thisMoment(),
      Way,
      place.CompanyID,
      caller.id,
      store.get(caller.kind, caller.id)?.[`${caller.kind}Name`] ?? '',
      VouID,
      String(Receiver ?? ''),
      Address,
      Subject,
      Message,
    );
}
