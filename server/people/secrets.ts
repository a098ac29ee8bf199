import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import type { PersonKind } from '../basics/context.ts';
import { endSessions } from './sessions.ts';

/** Users and accounts spell it differently. */
export const isInactive = (person: Data): boolean => !!(person.IsInactive || person.IsInActive);

const letters = 'abcdefghijkmnpqrstuvwxyz23456789';

/** A password that can be read from a screen and typed without mistakes. */
export const newPassword = (): string =>
  [...randomBytes(12)].map((byte, at) => (at && at % 4 === 0 ? '-' : '') + letters[byte % letters.length]).join('');

const hashOf = (password: string, salt: string) => scryptSync(password.normalize(), salt, 32);

/** Whether a person has a password, and so can sign in. */
export const hasPassword = (database: DatabaseSync, kind: PersonKind, id: number): boolean =>
  !!database.prepare('SELECT 1 FROM secrets WHERE kind = ? AND id = ?').get(kind, id);

/** Gives a person a password. */
export function setPassword(database: DatabaseSync, kind: PersonKind, id: number, password: string): void {
  const salt = randomBytes(16).toString('hex');
  database
    .prepare('INSERT OR REPLACE INTO secrets (kind, id, hash) VALUES (?, ?, ?)')
    .run(kind, id, `${salt}:${hashOf(password, salt).toString('hex')}`);
}

/** From now on the person cannot sign in. */
export function endAccess(database: DatabaseSync, kind: PersonKind, id: number): void {
  database.prepare('DELETE FROM secrets WHERE kind = ? AND id = ?').run(kind, id);
  endSessions(database, kind, id);
}

/** Whether this is the password of a person. Nobody, too, takes as long as a wrong password. Others are served meanwhile. */
export async function checkPassword(
  database: DatabaseSync,
  person: { kind: PersonKind; id: number } | undefined,
  password: string,
): Promise<boolean> {
  const row =
    person && database.prepare('SELECT hash FROM secrets WHERE kind = ? AND id = ?').get(person.kind, person.id);
  const [salt, hash] = ((row?.hash as string | undefined) ?? `none:${'0'.repeat(64)}`).split(':');
  const typed = await new Promise<Buffer>((resolve, reject) =>
    scrypt(password.normalize(), salt, 32, (failure, key) => (failure ? reject(failure) : resolve(key))),
  );
  return timingSafeEqual(typed, Buffer.from(hash, 'hex')) && !!row;
}
