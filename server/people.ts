import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../src/app/kit/data.ts';
import type { Book } from './books.ts';
import { isInactive, newPassword, ownerOf, type PersonKind, setPassword } from './secrets.ts';
import { endSessions } from './sessions.ts';
import type { Store } from './store.ts';

/** A person who is given a password when the server starts. */
interface Person {
  role: string;
  kind: PersonKind;
  record: Data;
}

/** Who can try out the sample company besides its administrator. */
const samplePeople: { role: string; kind: PersonKind; name: string; login: string }[] = [
  { role: 'clerk', kind: 'User', name: 'Arun Selvam', login: 'arun' },
  { role: 'cashier', kind: 'User', name: 'Farida Begum', login: 'farida' },
  { role: 'waiter', kind: 'User', name: 'Imran Basha', login: 'imran' },
  { role: 'customer', kind: 'Account', name: 'Sri Kanchana Stores', login: 'kanchana' },
];

const hasPassword = (database: DatabaseSync, kind: PersonKind, id: number): boolean =>
  !!database.prepare('SELECT 1 FROM secrets WHERE kind = ? AND id = ?').get(kind, id);

/** Somebody who may do all, whatever his name is by now. There is always one, or nobody could let the others in again. */
function administratorOf({ database, store }: Book): Data {
  const administrators = store
    .list('User')
    .filter((user) => user.IsAdmin && !user.IsFixed && !isInactive(user))
    .sort((one, other) => one.UserID - other.UserID);
  const known = administrators.find(({ UserID }) => hasPassword(database, 'User', UserID)) ?? administrators[0];
  if (known) return known;
  const { RoleID } = store.find('Role', 'Administrator') ?? {};
  const names = ['Administrator', ...Array.from({ length: 99 }, (_, index) => `Administrator ${index + 2}`)];
  const UserName = names.find((name) => !store.find('User', name));
  return store.put('User', { UserName, RoleID, IsAdmin: true });
}

function peopleOf(book: Book): Person[] {
  const others = samplePeople.flatMap(({ role, kind, name, login }) => {
    const record = book.store.find(kind, name);
    return record?.Login === login ? [{ role, kind, record }] : [];
  });
  return [{ role: 'administrator', kind: 'User', record: administratorOf(book) }, ...others];
}

/** Members of staff sign in with the name or the alias that stands in their record now, others with the name they chose. */
export function loginOf(store: Store, name: string): string {
  const called = (text: unknown) =>
    String(text ?? '')
      .trim()
      .toLowerCase() === name;
  const user = store.search('User', name).find(({ UserName, AliasName }) => called(UserName) || called(AliasName));
  return user?.Login ?? name;
}

/** A name to sign in with that nobody else has. */
function freeLogin(database: DatabaseSync, kind: PersonKind, id: number, name: string): string {
  const isTaken = (login: string) => {
    const owner = ownerOf(database, login);
    return !!owner && (owner.kind !== kind || owner.id !== id);
  };
  let login = name;
  for (let count = 2; isTaken(login); count++) login = `${name}${count}`;
  return login;
}

/** Gives these people passwords: at the first start, and again whenever somebody asks for new ones. */
export function newPeople(book: Book, renew: boolean) {
  const { database, store } = book;
  return peopleOf(book).flatMap(({ role, kind, record }) => {
    const id = record[`${kind}ID`];
    if (!renew && hasPassword(database, kind, id)) return [];
    const name = String(record.UserName ?? '')
      .trim()
      .toLowerCase();
    const login = freeLogin(database, kind, id, record.Login || name);
    if (login !== record.Login) store.put(kind, { ...record, Login: login });
    const password = newPassword();
    setPassword(database, kind, id, login, password);
    endSessions(database, kind, id);
    // Somebody else may be called now as he was when he got his login.
    return [{ role, login: loginOf(store, login) === login ? login : name, password }];
  });
}
