import { createHash } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { askFirst, type Context, Refusal } from '../basics/context.ts';

/*
 * A reply can get lost after the work was done, and the person sends the same thing again. So whoever enters something
 * sends a key with it that stays the same at every try, and here the server finds what it made of an earlier one.
 */

export const digestOf = (sent: unknown): string => createHash('sha256').update(JSON.stringify(sent)).digest('base64');

/** Clients make short ones. */
const keyOf = (key: unknown): string => String(key).slice(0, 100);

/** What became of an earlier try: the id of what was stored, whether the same was sent, and the log entry that it left. */
export function earlierTry(database: DatabaseSync, key: unknown, sent: unknown) {
  const row = database.prepare('SELECT ID, Kind, Digest, Entry, Reply FROM tries WHERE Key = ?').get(keyOf(key));
  const isSame = row?.Digest === digestOf(sent);
  return row && { id: Number(row.ID), kind: String(row.Kind), isSame, entry: Number(row.Entry), reply: row.Reply };
}

/** So many tries are remembered. Nobody sends anything again that is older. */
const remembered = 10_000;

export function rememberTry(
  database: DatabaseSync,
  key: unknown,
  sent: unknown,
  id: number,
  { entry = 0, reply = null, kind = '' }: { entry?: number; reply?: string | null; kind?: string } = {},
): void {
  const { lastInsertRowid } = database
    .prepare('INSERT OR REPLACE INTO tries (Key, ID, Kind, Digest, Entry, Reply) VALUES (?, ?, ?, ?, ?, ?)')
    .run(keyOf(key), id, kind, digestOf(sent), entry, reply);
  database.prepare('DELETE FROM tries WHERE TryID <= ?').run(Number(lastInsertRowid) - remembered);
}

/**
 * Does an operation whose request brings a key, as those of new records do. The same again gets the answer of the first
 * try. Something else under the same key means that the person typed on before he knew that his record is stored: a
 * second one beside it would be wrong. If somebody has deleted it since, only the person can say whether he wants another one.
 *
 * The request may hold a password, which could be guessed from its digest. So the key is part of what is digested, and is
 * itself stored as a digest only.
 */
export function once(context: Context, key: unknown, sent: Data, work: (context: Context) => unknown): unknown {
  const { database, store } = context;
  const [name, told] = [digestOf(key), [key, sent]];
  const found = earlierTry(database, name, told);
  const isGone = !!found?.kind && !store.get(found.kind, found.id);
  if (isGone) askFirst(context, 'This was stored at the first try, and has been deleted since. It is stored anew.');
  const earlier = isGone ? undefined : found;
  if (earlier?.isSame) return JSON.parse(String(earlier.reply));
  if (earlier)
    throw new Refusal('This was stored at the first try, as it stood then. Please open it again to change it.');
  // What is entered first is what the person sees. Names that are new in it, such as a city, come after it.
  let entered = { kind: '', id: 0 };
  const reply = work({ ...context, entered: (kind, id) => void (entered.id || (entered = { kind, id })) });
  rememberTry(database, name, told, entered.id, { kind: entered.kind, reply: JSON.stringify(reply ?? null) });
  return reply;
}
