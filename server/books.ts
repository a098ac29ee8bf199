import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { openDatabase } from './database.ts';
import { seed } from './seed/seed.ts';
import { Store } from './store.ts';

export interface Book {
  database: DatabaseSync;
  store: Store;
  /** Where it is stored; undefined for a book in memory. */
  file?: string;
}

/** The books that a customer may open: one file each in the data folder. A new folder gets one with sample data. */
export class Books {
  readonly names: string[];
  private readonly folder: string | undefined;
  private readonly opened = new Map<string, Book>();

  constructor(folder?: string) {
    this.folder = folder;
    if (folder) mkdirSync(folder, { recursive: true });
    const files = folder ? readdirSync(folder).filter((file) => file.endsWith('.book')) : [];
    this.names = files.map((file) => file.slice(0, -'.book'.length)).sort();
    if (this.names.length) return;
    this.names.push('Marudham Traders');
    seed(this.open(this.names[0])!);
  }

  open(name: unknown): Book | undefined {
    if (typeof name !== 'string' || !this.names.includes(name)) return undefined;
    const known = this.opened.get(name);
    if (known) return known;
    const file = this.folder && join(this.folder, `${name}.book`);
    const database = openDatabase(file ?? ':memory:');
    const book = { database, store: new Store(database), file };
    this.opened.set(name, book);
    return book;
  }

  close(): void {
    for (const { database } of this.opened.values()) database.close();
  }
}
