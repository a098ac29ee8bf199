import type { Records } from './records.ts';

/** Whoever signs in with an account is found at once. Without the brackets the index said nothing to anybody. */
export function loginIndex({ database }: Records): void {
  database.exec(`
    DROP INDEX accounts_by_login;
    CREATE INDEX accounts_by_login ON records ((data ->> '$.Login') COLLATE NOCASE) WHERE kind = 'Account';
  `);
}
