/*
 * Runs `Books` on real folders under the system's temporary directory, to show what opening does
 * with files that are damaged or left by a power cut. Each test makes its first book with `new
 * Books(folder, true)`, changes files behind its back, and opens the folder with a new `Books`,
 * since an instance remembers which books are open or failed.
 */
import { copyFileSync, cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Books } from './books.ts';

const name = 'My Company';

test('a damaged book keeps the others neither closed nor waiting', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-books-'));
  new Books(folder, true).close();
  copyFileSync(join(folder, `${name}.book`), join(folder, 'Sound.book'));
  // These 8,000 bytes pass the check for an empty file, so the failure comes from opening the
  // database.
  writeFileSync(join(folder, `${name}.book`), 'no book '.repeat(1000));
  const books = new Books(folder);
  expect(books.openAll().map(({ message }) => message)).toEqual([expect.stringMatching(/^My Company.*damaged/)]);
  expect([...books.opened.keys()]).toEqual(['Sound']);
  expect(() => books.open(name)).toThrow('damaged');
  books.close();

  // With no book left that opens, `openAll` throws instead of answering the failures.
  rmSync(join(folder, 'Sound.book'));
  expect(() => new Books(folder).openAll()).toThrow('damaged');
  rmSync(folder, { recursive: true });
});

test('after a power cut a book goes on, and a copy is not mixed with what the old one left', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-books-'));
  const [shop, cut, copy] = ['shop', 'cut', 'copy.book'].map((part) => join(folder, part));
  new Books(shop, true).close();
  copyFileSync(join(shop, `${name}.book`), copy);
  const books = new Books(shop);
  const { store } = books.open(name)!;
  for (let n = 0; n < 300; n++) store.put('City', { ComboName: `City ${n}`, Remarks: 'far away '.repeat(200) });
  // What lies on the disk while the server works is what a power cut leaves.
  cpSync(shop, cut, { recursive: true });
  // Closed before the copy, the book would have taken in its `-wal` file, leaving no leftovers to
  // test.
  books.close();

  const after = new Books(cut);
  expect(after.open(name)!.store.find('City', 'City 299')).toBeDefined();
  // `after` is still open, so its `-wal` file stays beside the replaced book.
  copyFileSync(copy, join(cut, `${name}.book`));
  expect(() => new Books(cut).open(name)).toThrow('the files beside it belong to the old one');
  after.close();
  rmSync(folder, { recursive: true });
});
