import type { Records } from './records.ts';

/**
 * The names and codes of products stay in memory, because a search runs at every key. A mark tells whether they hold still. It
 * is random, not a count: that would repeat itself after a save that was taken back.
 */
export function productMark({ database }: Records): void {
  const mark = "INSERT OR REPLACE INTO numbers VALUES ('ProductMark', random() >> 12);";
  database.exec(`
    CREATE TRIGGER product_added AFTER INSERT ON records WHEN new.kind = 'Product' BEGIN ${mark} END;
    CREATE TRIGGER product_changed AFTER UPDATE ON records WHEN new.kind = 'Product' BEGIN ${mark} END;
    CREATE TRIGGER product_removed AFTER DELETE ON records WHEN old.kind = 'Product' BEGIN ${mark} END;
  `);
}
