import type { Records } from './records.ts';

const plain = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toLowerCase();

/**
 * What stands on labels, and which batch it means. Labels said the name of a batch until now, and the code of its article before
 * that where several had one name. A name alone can only hang on the first of these: all others had it beside them already.
 */
export function labels(records: Records): void {
  const { database } = records;
  database.exec(`
    CREATE TABLE labels (Code TEXT PRIMARY KEY COLLATE NOCASE, BatchID INTEGER NOT NULL, IsOwn INTEGER NOT NULL)
      WITHOUT ROWID;
    CREATE INDEX labels_of_batch ON labels (BatchID);
  `);
  const insert = database.prepare('INSERT OR IGNORE INTO labels VALUES (?, ?, 0)');
  const products = new Map(records.list('Product').map((product) => [product.ProductID, product]));
  const taken = new Set([...products.values()].flatMap(({ AliasName, Barcode }) => [AliasName, Barcode].map(plain)));
  for (const namesakes of Map.groupBy(records.list('Batch'), ({ BatchName }) => plain(BatchName)).values()) {
    namesakes.forEach(({ BatchID, BatchName, ProductID, PrintCount }, index) => {
      if (!PrintCount) return;
      const name = String(BatchName ?? '').trim();
      const codes = [`${products.get(ProductID)?.AliasName} ${name}`, ...(index ? [] : [name])];
      for (const code of codes) if (!taken.has(plain(code))) insert.run(code, BatchID);
    });
  }
}
