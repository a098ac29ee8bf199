// Copies every book of a data folder whole, also while people work in them.
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { Failure, named, readOptions, stop } from './basics/failures.ts';
import { makeFolder } from './basics/files.ts';
import { thisMoment } from './basics/time.ts';
import { copyBook } from './steps/update.ts';

process.umask(0o077);

const options = readOptions({
  data: { type: 'string', default: process.env.ZORVIK_DATA ?? 'data' },
  to: { type: 'string' },
});
const data = resolve(options.data);
const time = thisMoment().replace('T', ' ').replaceAll(':', '.');
const folder = join(options.to ? resolve(options.to) : join(data, 'copies'), time);

/** What is being read or written. */
let file = data;
try {
  const books = existsSync(data) ? readdirSync(data).filter((file) => file.endsWith('.book')) : [];
  if (!books.length) throw new Failure(`"${data}" holds no books. Name their folder: npm run backup -- --data FOLDER`);
  makeFolder(folder);
  for (const book of books) {
    file = book;
    const database = new DatabaseSync(join(data, book), { timeout: 10_000 });
    copyBook(database, join(folder, book));
    database.close();
  }
  console.log(`Copied ${books.length === 1 ? 'the book' : `${books.length} books`} to ${folder}`);
} catch (failure) {
  // Some of the books alone would look like a whole copy.
  rmSync(folder, { recursive: true, force: true });
  stop(named(failure, file));
}
