import type { Records } from './records.ts';

/** Who did something to a voucher is kept by id beside the name, so that reports can ask for it. */
export function actionUsers({ database }: Records): void {
  database.exec(`ALTER TABLE actions ADD COLUMN UserID INTEGER NOT NULL DEFAULT 0;
    UPDATE actions SET UserID = coalesce((SELECT id FROM records WHERE kind = 'User' AND name = Person), 0)`);
}
