import type { Context } from '../context.ts';
import { localTime } from '../time.ts';

export type Action = 'Saved' | 'Edited' | 'Cancelled' | 'Deleted' | 'Printed' | 'Mailed';

/** Who wrote a voucher last. Whoever opened it before that holds an old state of it. */
export function lastWritten({ database }: Context, id: number): { entry: number; person: string } {
  const row = database
    .prepare(
      `SELECT ActionID, Person FROM actions WHERE VouID = ? AND Action IN ('Saved', 'Edited')
       ORDER BY ActionID DESC LIMIT 1`,
    )
    .get(id);
  return { entry: Number(row?.['ActionID'] ?? 0), person: String(row?.['Person'] ?? '') };
}

/** Writes down who did what to a voucher. The entry stays when the voucher goes. */
export function note({ database, store, caller }: Context, id: number, action: Action, remarks = ''): void {
  const person = store.get(caller.kind, caller.id)?.[`${caller.kind}Name`];
  database
    .prepare('INSERT INTO actions (VouID, At, Action, Person, Remarks) VALUES (?, ?, ?, ?, ?)')
    .run(id, localTime(new Date()), action, person, remarks);
}
