import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { type PersonKind, Refusal } from '../basics/context.ts';
import { kindOf, type Store } from '../basics/store.ts';
import { hasPassword } from './secrets.ts';

/*
 * Everybody signs in with a name, at one door. So a name leads to one person, whether he works here or is the holder of an
 * account, and whoever gives it to him.
 */

const plain = (name: unknown): string =>
  String(name ?? '')
    .trim()
    .toLowerCase();

/**
 * The names that lead to a person: the holder of an account chose one, members of staff have name and alias. Until there is
 * an alias, the name that the first start gave counts as one.
 */
export const namesOf = (kind: PersonKind, { UserName, AliasName, Login }: Data): string[] =>
  (kind === 'Account' ? [Login] : [UserName, plain(AliasName) ? AliasName : Login]).map(plain).filter(Boolean);

interface Person {
  kind: PersonKind;
  id: number;
}

function peopleNamed(store: Store, name: string): Person[] {
  const staff = store.search('User', name).filter((user) => namesOf('User', user).includes(name));
  return [
    ...staff.map(({ UserID }): Person => ({ kind: 'User', id: UserID })),
    ...store.accountsNamed(name).map(({ AccountID }): Person => ({ kind: 'Account', id: AccountID })),
  ];
}

/** Who signs in with a name. In older books several may have it, and only some of them a password. */
export function personNamed(store: Store, database: DatabaseSync, name: unknown): Person | undefined {
  const named = plain(name) ? peopleNamed(store, plain(name)) : [];
  return named.find(({ kind, id }) => hasPassword(database, kind, id)) ?? named[0];
}

/** Refuses to give a person a name that leads to somebody else. */
export function refuseNamesakes(store: Store, kind: PersonKind, record: Data): void {
  const own = Number(record[kindOf(kind).id]);
  for (const name of namesOf(kind, record))
    if (peopleNamed(store, name).some((other) => other.kind !== kind || other.id !== own))
      throw new Refusal(`The name "${name}" belongs to somebody else.`);
}
