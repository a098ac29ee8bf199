import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import type { Book } from '../basics/store.ts';
import { today, yearOf } from '../basics/time.ts';
import { isInactive } from '../people/secrets.ts';
import { findSession } from '../people/sessions.ts';

/** Who asks, known by the session alone. Undefined when it ended, or when the person may not work here any more. */
export function callerOf({ database, store }: Book, session: unknown): Context['caller'] | undefined {
  const caller = findSession(database, session);
  const person = caller && store.get(caller.kind, caller.id);
  return person && !isInactive(person) ? caller : undefined;
}

/** What an operation may use when this person asks for it. */
export function contextOf(
  { database, store }: Book,
  caller: Context['caller'],
  body: Data,
  { files, outbox, from }: Pick<Context, 'files' | 'outbox' | 'from'>,
): Context {
  const isAdmin = caller.kind === 'User' && !!store.get('User', caller.id)?.IsAdmin;
  const { CompanyID = 0, LocationID = 0, YearFrom, IsRunningYear } = body.Company ?? {};
  // Who stays signed in over 31 March goes on in the new year, unless he has chosen to work in an earlier one.
  const year = yearOf(typeof YearFrom === 'string' && !IsRunningYear ? YearFrom : today());
  return {
    database,
    store,
    caller,
    isAdmin,
    from,
    files,
    outbox,
    agreed: Array.isArray(body.Agreed) ? body.Agreed : [],
    place: { CompanyID, LocationID, year },
  };
}
