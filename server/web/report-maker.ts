import { Socket } from 'node:net';
import { DatabaseSync } from 'node:sqlite';
import { Refusal } from '../basics/context.ts';
import { Failure, named } from '../basics/failures.ts';
import { type Book, Store } from '../basics/store.ts';
import { handlers } from '../operations/handlers.ts';
import { contextOf } from './caller.ts';
import { giveBackNow } from './memory.ts';
import { packNow } from './packing.ts';
import { type Job, type Outcome, pipe, tooLarge } from './report-makers.ts';

/**
 * A process keeps the memory that it once took. After a reply of so many bytes it gives that back, once nobody has asked it for
 * anything for so many milliseconds: whoever looks at a long report often asks for it again with another option, and would
 * wait for the tidying, and for a program that has to warm up again.
 */
const [mostKept, pause] = [10_000_000, 2_000];
let tookMuch = false;
let tidying: NodeJS.Timeout | undefined;

const books = new Map<string, Book>();
const replies = new Socket({ fd: pipe });

function open(file: string): Book {
  const known = books.get(file);
  if (known) return known;
  const database = new DatabaseSync(file, { readOnly: true });
  // Reports read much of a book: all of them find it in memory, in place of copying it page by page.
  database.exec('PRAGMA mmap_size = 2000000000');
  const book = { database, store: new Store(database), file };
  books.set(file, book);
  return book;
}

const outbox = () => {
  throw new Error('Reports send no letters.');
};

async function make({ file, operation, body, caller, files, packing }: Job): Promise<Outcome> {
  const book = open(file);
  // All queries of a report see the same state of the book, whatever is saved in the meantime.
  book.database.exec('BEGIN');
  try {
    const reply = await handlers[operation](body, contextOf(book, caller, body, { files, outbox }));
    const text = Buffer.from(JSON.stringify(reply ?? null));
    const sent = packing ? packNow(packing, text) : text;
    replies.write(sent);
    tookMuch ||= text.length > mostKept;
    return { bytes: sent.length };
  } catch (failure) {
    if (failure instanceof Refusal) return { refused: failure.message };
    // The longest text that there can be.
    if (failure instanceof RangeError && failure.message === 'Invalid string length') return { refused: tooLarge };
    // Such as a full disk, on which no print can be laid.
    const reason = named(failure);
    if (reason instanceof Failure) return { refused: reason.message };
    return { failed: failure instanceof Error ? String(failure.stack) : String(failure) };
  } finally {
    book.database.exec('COMMIT');
  }
}

function tidy(): void {
  tookMuch = false;
  giveBackNow();
}

process.on('message', async (job: Job) => {
  clearTimeout(tidying);
  process.send!(await make(job));
  if (tookMuch) tidying = setTimeout(tidy, pause);
});
