import type { Records } from './records.ts';

/** What a search says of accounts stays in memory, as the names of products do: a mark tells whether it holds still. */
export function accountMark({ database }: Records): void {
  const mark = "INSERT OR REPLACE INTO numbers VALUES ('AccountMark', random() >> 12);";
  database.exec(`
    CREATE TRIGGER account_added AFTER INSERT ON records WHEN new.kind = 'Account' BEGIN ${mark} END;
    CREATE TRIGGER account_changed AFTER UPDATE ON records WHEN new.kind = 'Account' BEGIN ${mark} END;
    CREATE TRIGGER account_removed AFTER DELETE ON records WHEN old.kind = 'Account' BEGIN ${mark} END;
  `);
}
