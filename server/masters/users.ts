import type { Data } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../context.ts';
import { transaction } from '../database.ts';
import { endSessions, isInactive, setPassword } from '../secrets.ts';
import type { Store } from '../store.ts';
import { keep } from './keeping.ts';

/** Everybody who works here or did so once: old records name people who have left. Account holders share a fixed record. */
export const staffOf = (store: Store): Data[] =>
  store
    .list('User')
    .filter((user) => !user.IsFixed)
    .map(({ UserID, UserName }) => ({ UserID, UserName }));

/**
 * Stores a member of staff as an administrator tells it. An empty password keeps the old one; a new one signs the person
 * out everywhere else. The password of a mail account is not kept: nothing is sent from here.
 */
export function saveUser(context: Context, told: Data): void {
  const { Password = '', RePassword = '', EmailPassword: _, ...user } = told;
  const { store, database, caller } = context;
  const before = store.get('User', user.UserID);
  if (Password !== RePassword || (!before && !Password)) throw new Refusal('Invalid Password.');
  const own = before?.UserID === caller.id;
  if (own && isInactive(user)) throw new Refusal('You cannot take away your own access.');
  transaction(database, () => {
    const Login = before?.Login ?? (Password && String(user.UserName ?? '').trim());
    const { UserID } = keep(context, 'User', { ...user, Login, IsAdmin: !!before?.IsAdmin }, []);
    if (!Password) return;
    setPassword(database, 'User', UserID, Login, String(Password));
    if (!own) endSessions(database, 'User', UserID);
  });
}
