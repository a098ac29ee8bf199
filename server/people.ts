import type { Book } from './books.ts';
import { endSessions, newPassword, type PersonKind, setPassword } from './secrets.ts';

const people: { role: string; kind: PersonKind; login: string }[] = [
  { role: 'administrator', kind: 'User', login: 'meenakshi' },
  { role: 'clerk', kind: 'User', login: 'arun' },
  { role: 'cashier', kind: 'User', login: 'farida' },
  { role: 'waiter', kind: 'User', login: 'imran' },
  { role: 'customer', kind: 'Account', login: 'kanchana' },
];

/** Gives the sample people passwords: at the first start, and again whenever somebody asks for new ones. */
export function newPeople({ database, store }: Book, renew: boolean) {
  return people.flatMap(({ role, kind, login }) => {
    const id = store.list(kind).find((record) => record.Login === login)?.[`${kind}ID`];
    const has = database.prepare('SELECT 1 FROM secrets WHERE kind = ? AND id = ?').get(kind, id ?? 0);
    if (!id || (has && !renew)) return [];
    const password = newPassword();
    setPassword(database, kind, id, login, password);
    endSessions(database, kind, id);
    return [{ role, login, password }];
  });
}
