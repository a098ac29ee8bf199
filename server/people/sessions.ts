import { createHash, randomBytes } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { PersonKind, Place } from '../basics/context.ts';
import { Failure, named } from '../basics/failures.ts';
import { thisMoment } from '../basics/time.ts';

interface Session {
  kind: PersonKind;
  id: number;
  /** When the person last asked for something. */
  seen: number;
}

const idle = 12 * 60 * 60 * 1000;
const tokenHash = (token: unknown) => createHash('sha256').update(String(token)).digest('hex');

/**
 * The sessions that began, went on or ended (undefined) while their book could not be written, because the disk was full for
 * example. So people can still sign in, read and leave.
 */
const unwritten = new WeakMap<DatabaseSync, Map<string, Session | undefined>>();

/** Writes down how a session stands, or that it ended. */
function write(database: DatabaseSync, hash: string, session?: Session): void {
  try {
    if (session)
      database
        .prepare('INSERT OR REPLACE INTO sessions (hash, kind, id, seen) VALUES (?, ?, ?, ?)')
        .run(hash, session.kind, session.id, session.seen);
    // Those that nobody goes on with leave at the same time.
    else database.prepare('DELETE FROM sessions WHERE hash = ? OR abs(seen - ?) > ?').run(hash, Date.now(), idle);
    unwritten.get(database)?.delete(hash);
  } catch (failure) {
    if (!(named(failure) instanceof Failure)) throw failure;
    unwritten.set(database, (unwritten.get(database) ?? new Map()).set(hash, session));
  }
}

function read(database: DatabaseSync, hash: string): Session | undefined {
  const own = unwritten.get(database);
  if (own?.has(hash)) return own.get(hash);
  const row = database.prepare('SELECT kind, id, seen FROM sessions WHERE hash = ?').get(hash);
  return row && { kind: row.kind as PersonKind, id: Number(row.id), seen: Number(row.seen) };
}

/** Starts a session and answers the id by which alone the caller is known from then on. */
export function startSession(database: DatabaseSync, kind: PersonKind, id: number): string {
  const token = randomBytes(24).toString('base64url');
  write(database, tokenHash(token), { kind, id, seen: Date.now() });
  return token;
}

/** Writes down who signed in, and from where. As long as the book cannot be written, people work without it. */
export function noteSignIn(database: DatabaseSync, UserID: number, person: string, from: string): void {
  try {
    database
      .prepare('INSERT INTO sign_ins (At, UserID, Person, Workstation) VALUES (?, ?, ?, ?)')
      .run(thisMoment(), UserID, person, from);
  } catch (failure) {
    if (!(named(failure) instanceof Failure)) throw failure;
  }
}

/** Keeps where somebody works since he signed in; without a place, what was kept of it is forgotten. */
export function notePlace(
  database: DatabaseSync,
  UserID: number,
  { CompanyID, LocationID }: Partial<Place> = {},
): void {
  const last = 'SELECT max(SignInID) FROM sign_ins WHERE UserID = ?';
  try {
    if (CompanyID)
      database
        .prepare(`UPDATE sign_ins SET Company = ?, Location = ? WHERE SignInID = (${last})`)
        .run(CompanyID, LocationID ?? 0, UserID);
    else database.prepare('UPDATE sign_ins SET Company = 0 WHERE UserID = ?').run(UserID);
  } catch (failure) {
    if (!(named(failure) instanceof Failure)) throw failure;
  }
}

export const lastPlace = (database: DatabaseSync, UserID: number) =>
  database
    .prepare(
      `SELECT Company, Location FROM sign_ins
       WHERE SignInID = (SELECT max(SignInID) FROM sign_ins WHERE UserID = ? AND Company)`,
    )
    .get(UserID);

export function findSession(database: DatabaseSync, token: unknown): Pick<Session, 'kind' | 'id'> | undefined {
  const hash = tokenHash(token);
  const session = read(database, hash);
  if (!session) return undefined;
  const { kind, id, seen } = session;
  // The clock may have stood in another year when it was begun.
  const age = Math.abs(Date.now() - seen);
  if (age > idle) {
    write(database, hash);
    return undefined;
  }
  if (age > 60_000) write(database, hash, { kind, id, seen: Date.now() });
  return { kind, id };
}

export const endSession = (database: DatabaseSync, token: unknown): void => write(database, tokenHash(token));

/** Signs a person out everywhere, but for the session in which he asks for it. */
export function endSessions(database: DatabaseSync, kind: PersonKind, id: number, present?: unknown): void {
  const kept = tokenHash(present);
  database.prepare('DELETE FROM sessions WHERE kind = ? AND id = ? AND hash <> ?').run(kind, id, kept);
  const own = unwritten.get(database);
  for (const [hash, session] of own ?? [])
    if (session?.kind === kind && session.id === id && hash !== kept) own!.delete(hash);
}
