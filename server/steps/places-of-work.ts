import type { Records } from './records.ts';

/** Where somebody worked who had signed in: he begins there the next time. */
export function placesOfWork({ database }: Records): void {
  database.exec(`
    ALTER TABLE sign_ins ADD COLUMN Company INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE sign_ins ADD COLUMN Location INTEGER NOT NULL DEFAULT 0;
    CREATE INDEX sign_ins_of_people ON sign_ins (UserID);
  `);
}
