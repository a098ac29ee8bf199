import type { Context } from '../context.ts';
import { localTime } from '../time.ts';

export type Action = 'Saved' | 'Edited' | 'Cancelled' | 'Deleted' | 'Printed' | 'Mailed';

/** Writes down who did what to a voucher. The entry stays when the voucher goes. */
export function note({ database, store, caller }: Context, id: number, action: Action, remarks = ''): void {
  const person = store.get(caller.kind, caller.id)?.[`${caller.kind}Name`];
  database
    .prepare('INSERT INTO actions (VouID, At, Action, Person, Remarks) VALUES (?, ?, ?, ?, ?)')
    .run(id, localTime(new Date()), action, person, remarks);
}
