import { existsSync, linkSync, mkdtempSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { Failure, named } from './basics/failures.ts';
import { makeOwnFolder } from './basics/files.ts';
import { type Book, Store } from './basics/store.ts';
import { seed, seedEmptyBook } from './seed/seed.ts';
import { openDatabase } from './steps/open-database.ts';
import { receiveAllAgain } from './vouchers/saving/following.ts';

/** The last changes of a server whose power failed lie beside the book, and belong to this very file. */
const hasLeftovers = (file: string): boolean => existsSync(`${file}-wal`) && statSync(`${file}-wal`).size > 0;

/** Upon a copy that was put back, the last changes of the old book would destroy it without a word. */
function refuseMixed({ database }: Book, file: string): void {
  if (database.prepare('PRAGMA quick_check(1)').get()?.quick_check === 'ok') return;
  throw new Failure(
    `${basename(file)} is damaged. If it is a copy that was put back, the files beside it belong to the old one: the README says which to delete.`,
  );
}

function openBook(file?: string, copied?: Uint8Array): Book {
  const database = openDatabase(file ?? ':memory:', copied, receiveAllAgain);
  return { database, store: new Store(database), file };
}

/**
 * Makes the first book of a folder. It gets its name when all is in it, so no start that was cut off leaves half a book. If two
 * servers start at once, both open the one that was ready first.
 */
function makeBook(file: string, fill: (book: Book) => void): void {
  const folder = mkdtempSync(`${file}.part-`);
  try {
    const part = join(folder, 'new.book');
    const book = openBook(part);
    try {
      fill(book);
    } finally {
      book.database.close();
    }
    nameUnlessTaken(part, file);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Gives a file its name, unless another one has it by now. */
function nameUnlessTaken(part: string, file: string): void {
  try {
    linkSync(part, file);
  } catch {
    // Some disks know no second name for a file.
    if (!existsSync(file)) renameSync(part, file);
  }
}

/**
 * The books that a customer may open: one file each in the data folder. A new folder gets one, with the trade of a sample
 * company or, for a business that begins, without any. Without a folder there is one book in memory, which can be a copy.
 */
export class Books {
  readonly names: string[];
  /** The folder had none, and got its first book now. */
  readonly isNew: boolean;
  private readonly folder: string | undefined;
  /** Those that are open, by their names. */
  readonly opened = new Map<string, Book>();
  /** Why others are not. They are tried again at the next start. */
  private readonly closed = new Map<string, unknown>();

  constructor(folder?: string, empty = false, copied?: Uint8Array) {
    this.folder = folder;
    if (folder) makeOwnFolder(folder);
    const files = folder ? readdirSync(folder).filter((file) => file.endsWith('.book')) : [];
    this.names = files.map((file) => file.slice(0, -'.book'.length)).sort();
    this.isNew = !this.names.length;
    if (!this.isNew) return;
    const [name, fill] = empty ? ['My Company', seedEmptyBook] : ['Marudham Traders', seed];
    this.names.push(name);
    if (copied) this.opened.set(name, openBook(undefined, copied));
    else if (folder) makeBook(join(folder, `${name}.book`), fill);
    else fill(this.open(name)!);
  }

  open(name: unknown): Book | undefined {
    if (typeof name !== 'string' || !this.names.includes(name)) return undefined;
    const known = this.opened.get(name);
    if (known) return known;
    if (this.closed.has(name)) throw this.closed.get(name);
    const file = this.folder && join(this.folder, `${name}.book`);
    const refuseEmpty = (isEmpty: boolean) => {
      if (isEmpty) throw new Failure(`${name}.book is empty. Put back a copy of it: the README says how.`);
    };
    try {
      // A copy that was cut off begins like a new book, and would let nobody in.
      refuseEmpty(!!file && !statSync(file).size);
      const isCutOff = !!file && hasLeftovers(file);
      const book = openBook(file);
      if (isCutOff) refuseMixed(book, file);
      refuseEmpty(!!file && !book.store.list('User').some((user) => !user.IsFixed));
      this.opened.set(name, book);
      return book;
    } catch (failure) {
      this.closed.set(name, named(failure, file));
      throw this.closed.get(name);
    }
  }

  /** Opens all books. One that cannot be opened keeps no others closed; answers why each of these is not. */
  openAll(): Failure[] {
    const failures = this.names.flatMap((name) => {
      try {
        this.open(name);
        return [];
      } catch (failure) {
        if (failure instanceof Failure) return [failure];
        throw failure;
      }
    });
    if (!this.opened.size) throw failures[0];
    return failures;
  }

  close(): void {
    for (const { database } of this.opened.values()) database.close();
  }
}
