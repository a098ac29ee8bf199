import type { Records } from './records.ts';

/** A second try is answered as the first one was. */
export function tryReplies({ database }: Records): void {
  database.exec('ALTER TABLE tries ADD COLUMN Reply TEXT');
}
