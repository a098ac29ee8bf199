import type { Records } from './records.ts';

/** A try at a new master knows of which kind that is, and so whether it is still there. */
export function tryKinds({ database }: Records): void {
  database.exec("ALTER TABLE tries ADD COLUMN Kind TEXT NOT NULL DEFAULT ''");
}
