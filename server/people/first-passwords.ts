import type { Data } from '../../src/app/kit/data.ts';
import type { PersonKind } from '../basics/context.ts';
import type { Book } from '../basics/store.ts';
import { namesOf, personNamed } from './names.ts';
import { hasPassword, isInactive, newPassword, setPassword } from './secrets.ts';
import { endSessions } from './sessions.ts';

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
    return record && namesOf(kind, record).includes(login) ? [{ role, kind, record }] : [];
  });
  return [{ role: 'administrator', kind: 'User', record: administratorOf(book) }, ...others];
}

/** A name with which a person signs in. Should all of his lead to others, as older books allowed, he gets another alias. */
function loginOf({ database, store }: Book, kind: PersonKind, record: Data): string {
  const id = record[`${kind}ID`];
  const names = namesOf(kind, record);
  const leadsHere = (name: string) => {
    const person = personNamed(store, database, name);
    return person?.kind === kind && person.id === id;
  };
  const own = names.toReversed().find(leadsHere);
  if (own) return own;
  let count = 2;
  while (personNamed(store, database, `${names[0]}${count}`)) count++;
  const name = `${names[0]}${count}`;
  store.put(kind, { ...record, [kind === 'User' ? 'AliasName' : 'Login']: name });
  return name;
}

/** Gives these people passwords: at the first start, and again whenever somebody asks for new ones. */
export function newPeople(book: Book, renew: boolean) {
  return peopleOf(book).flatMap(({ role, kind, record }) => {
    const id = record[`${kind}ID`];
    if (!renew && hasPassword(book.database, kind, id)) return [];
    const password = newPassword();
    setPassword(book.database, kind, id, password);
    endSessions(book.database, kind, id);
    return [{ role, login: loginOf(book, kind, record), password }];
  });
}
