import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../src/app/kit/data.ts';
import { Refusal } from './context.ts';
import { endSessions } from './sessions.ts';

/** Who signs in: a member of staff, or the holder of a customer's or vendor's account. */
export type PersonKind = 'User' | 'Account';

/** Users and accounts spell it differently. */
export const isInactive = (person: Data): boolean => !!(person.IsInactive || person.IsInActive);

const letters = 'abcdefghijkmnpqrstuvwxyz23456789';

/** A password that can be read from a screen and typed without mistakes. */
export const newPassword = (): string =>
  [...randomBytes(12)].map((byte, at) => (at && at % 4 === 0 ? '-' : '') + letters[byte % letters.length]).join('');

const hashOf = (password: string, salt: string) => scryptSync(password.normalize(), salt, 32);

/** Who signs in with this name. */
export function ownerOf(database: DatabaseSync, login: string) {
  const row = database.prepare('SELECT kind, id FROM secrets WHERE login = ?').get(login);
  return row && { kind: row.kind as PersonKind, id: Number(row.id) };
}

/** Gives a person a name and password to sign in with. A name that somebody else has is refused, whoever asks. */
export function setPassword(database: DatabaseSync, kind: PersonKind, id: number, login: string, password: string) {
  const owner = ownerOf(database, login);
  if (owner && (owner.kind !== kind || owner.id !== id)) throw new Refusal(`The user name "${login}" is taken.`);
  const salt = randomBytes(16).toString('hex');
  database
    .prepare('INSERT OR REPLACE INTO secrets (kind, id, login, hash) VALUES (?, ?, ?, ?)')
    .run(kind, id, login, `${salt}:${hashOf(password, salt).toString('hex')}`);
}

/**
 * Takes over the name and password of a form: an empty password keeps the old one, an empty name ends the access. Whoever
 * signed in with what holds no longer is signed out.
 */
export function changePerson(
  database: DatabaseSync,
  kind: PersonKind,
  id: number,
  login: string,
  password: unknown,
): void {
  const owner = login ? ownerOf(database, login) : undefined;
  if (!login) database.prepare('DELETE FROM secrets WHERE kind = ? AND id = ?').run(kind, id);
  else if (password) setPassword(database, kind, id, login, String(password));
  else if (owner && (owner.kind !== kind || owner.id !== id)) throw new Refusal(`The user name "${login}" is taken.`);
  else if (!database.prepare('UPDATE secrets SET login = ? WHERE kind = ? AND id = ?').run(login, kind, id).changes)
    throw new Refusal(`Enter a password for "${login}".`);
  if (!login || password) endSessions(database, kind, id);
}

/**
 * The person with this name and password, or undefined. An unknown name takes as long as a wrong password. Others are served
 * meanwhile.
 */
export async function checkPassword(database: DatabaseSync, login: string, password: string) {
  const row = database.prepare('SELECT kind, id, hash FROM secrets WHERE login = ?').get(login);
  const [salt, hash] = ((row?.hash as string | undefined) ?? `none:${'0'.repeat(64)}`).split(':');
  const typed = await new Promise<Buffer>((resolve, reject) =>
    scrypt(password.normalize(), salt, 32, (failure, key) => (failure ? reject(failure) : resolve(key))),
  );
  const right = timingSafeEqual(typed, Buffer.from(hash, 'hex'));
  return right && row ? { kind: row.kind as PersonKind, id: Number(row.id) } : undefined;
}
