import { randomInt } from 'node:crypto';
import { Allowance } from '../basics/allowance.ts';
import { type Context, Refusal } from '../basics/context.ts';

const minutes = 10;

/** The codes that wait to be typed, by what they confirm. They live in memory and are never part of a reply. */
const waiting = new Map<string, { code: string; until: number; attempts: number }>();

/** Few letters go out for one matter, and few wrong codes are taken for it, however many codes were sent. */
const letters = new Allowance(5, 12);
const guesses = new Allowance(10, 6);

export const enoughLetters = 'Enough codes were sent. Please wait some minutes for another one.';

/** Each book that is open, by a number of its own. Those that live in memory have no file to tell them apart. */
const books = new WeakMap<Context['database'], number>();
let opened = 0;

/** A matter of one book. Others can have a task with the same number. */
function keyOf({ database }: Pick<Context, 'database'>, matter: string): string {
  const book = books.get(database) ?? ++opened;
  books.set(database, book);
  return `${matter} in ${book}`;
}

/** A new code to be sent to somebody; it replaces an earlier one for the same matter. */
export function newCode(context: Pick<Context, 'database'>, about: string): string {
  const matter = keyOf(context, about);
  if (!letters.take(matter)) throw new Refusal(enoughLetters);
  for (const [key, { until }] of waiting) if (until < Date.now()) waiting.delete(key);
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  waiting.set(matter, { code, until: Date.now() + minutes * 60_000, attempts: 0 });
  return code;
}

/** Whether this is the code that was sent. It counts once, and nobody can go on guessing. */
export function checkCode(context: Pick<Context, 'database'>, about: string, typed: unknown): boolean {
  const matter = keyOf(context, about);
  const sent = waiting.get(matter);
  if (!sent || guesses.isUsedUp(matter)) return false;
  const matches = sent.until > Date.now() && String(typed ?? '').trim() === sent.code;
  if (!matches) guesses.take(matter);
  if (matches || ++sent.attempts >= 5) waiting.delete(matter);
  return matches;
}
