import type { Records } from './records.ts';

/** A scanned code finds its article at once, however many articles there are. `Store.productsCoded` asks in these words. */
export function productCodes({ database }: Records): void {
  database.exec(`
    CREATE INDEX products_by_code ON records (lower(trim(json_extract(data, '$.AliasName')))) WHERE kind = 'Product';
    CREATE INDEX products_by_barcode ON records (lower(trim(json_extract(data, '$.Barcode')))) WHERE kind = 'Product';
  `);
}
