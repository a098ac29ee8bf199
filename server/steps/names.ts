import type { Records } from './records.ts';

/**
 * People sign in with the names in their records. Until now, each had a login besides, which stayed as it was when he was
 * renamed: with it he still came in, and nobody else could have it.
 */
export function names({ database }: Records): void {
  database.exec(`
    UPDATE records SET data = json_remove(data, '$.Login')
      WHERE kind = 'User' AND trim(coalesce(data ->> '$.AliasName', '')) <> '';
    UPDATE records SET data = json_set(data, '$.Login', login) FROM secrets
      WHERE records.kind = 'Account' AND secrets.kind = 'Account' AND records.id = secrets.id;

    CREATE TABLE passwords (
      kind TEXT NOT NULL, id INTEGER NOT NULL, hash TEXT NOT NULL, PRIMARY KEY (kind, id)
    ) WITHOUT ROWID;
    INSERT INTO passwords SELECT kind, id, hash FROM secrets;
    DROP TABLE secrets;
    ALTER TABLE passwords RENAME TO secrets;
    CREATE INDEX accounts_by_login ON records (data ->> '$.Login' COLLATE NOCASE) WHERE kind = 'Account';
  `);
}
