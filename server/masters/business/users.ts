import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Place, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isInactive, setPassword } from '../../people/secrets.ts';
import { endSessions, notePlace } from '../../people/sessions.ts';
import { keep } from './keeping.ts';
import { placesNamed } from './rights.ts';
import { mayChangeRates } from './roles.ts';

/** A user as pick lists carry him. Old records name people who have left: these are marked, and can't be chosen. */
const listed =
  (isOffered: (user: Data) => boolean) =>
  (user: Data): Data => {
    const { UserID, UserName } = user;
    return { UserID, UserName, ...(!isOffered(user) && { IsInactive: true }) };
  };
const isActive = (user: Data) => !isInactive(user);

/** Everybody who works here or did so once. Account holders share a fixed record. */
export const staffOf = (store: Store): Data[] =>
  store
    .list('User')
    .filter((user) => !user.IsFixed)
    .map(listed(isActive));

/** Whether somebody works at a place. He does so everywhere, unless his record names some companies or locations. */
const worksAt = (user: Data, { CompanyID, LocationID }: Omit<Place, 'year'>): boolean =>
  (placesNamed(user, 'Company')?.includes(CompanyID) ?? true) &&
  (placesNamed(user, 'Location')?.includes(LocationID) ?? true);

/** Whether somebody sells or buys at a place, as his type says: some do only the one or the other. */
export const isSellerFor =
  (trade?: 'sells' | 'buys', place?: Omit<Place, 'year'>) =>
  (user: Data): boolean =>
    isActive(user) &&
    !(trade && Number(user.SalesPersonType) === { sells: 2, buys: 1 }[trade]) &&
    (!place || worksAt(user, place));

/**
 * Sales persons and agents, for accounts and for vouchers that sell or buy at a place. Who is none any more, or works elsewhere
 * now, stands on older ones.
 */
export const salesPersons = (store: Store, trade?: 'sells' | 'buys', place?: Omit<Place, 'year'>): Data[] =>
  store
    .list('User')
    .filter((user) => !user.IsFixed)
    .map(listed((user) => isOn(user.IsSalesPerson) && isSellerFor(trade, place)(user)));

/** The names of those who can help at this place where somebody may not say what goods cost. */
export const whoChangesRates = (context: Context): string[] =>
  context.store
    .list('User')
    .filter((user) => !user.IsFixed && isSellerFor(undefined, context.place)(user))
    .filter(({ UserID, IsAdmin }) =>
      mayChangeRates({ ...context, caller: { kind: 'User', id: UserID }, isAdmin: !!IsAdmin }),
    )
    .map(({ UserName }) => UserName);

/**
 * Stores a member of staff as an administrator tells it. An empty password keeps the old one; a new one signs the person
 * out everywhere but in the `session` that asks for it. The password of a mail account is not kept: nothing is sent from here.
 */
export function saveUser(context: Context, told: Data, session: unknown): void {
  const { Password = '', RePassword = '', EmailPassword: _, Login: __, ...user } = told;
  const { store, database, caller, place } = context;
  const before = store.get('User', user.UserID);
  if (Password !== RePassword || (!before && !Password)) throw new Refusal('Invalid Password.');
  const own = before?.UserID === caller.id;
  const IsAdmin = !!store.get('Role', user.RoleID)?.IsAdmin;
  if (own && (!IsAdmin || !worksAt(user, place))) throw new Refusal('You cannot take away your own access.');
  // Another place to begin counts from the next sign-in on, wherever the person worked last.
  const isMoved = (['DefaultCompanyID', 'DefaultLocationID'] as const).some(
    (field) => user[field] !== undefined && number(user[field]) !== number(before?.[field]),
  );
  transaction(database, () => {
    const { UserID } = keep(context, 'User', { ...user, IsAdmin }, []);
    if (isMoved) notePlace(database, UserID);
    if (!Password) return;
    setPassword(database, 'User', UserID, String(Password));
    endSessions(database, 'User', UserID, session);
  });
}
