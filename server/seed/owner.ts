import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import { type Book, kindOf, type Store } from '../basics/store.ts';
import { today, yearOf } from '../basics/time.ts';
import { handlers } from '../operations/handlers.ts';

/** Asks an operation as a screen does, and answers its reply. What is refused is a fault of the sample. */
export type Ask = (operation: string, body: Data) => any;

/**
 * The sample company is entered by its own people, through the operations that screens call. So it holds nothing that no screen
 * could store, and whatever it lacks others lack as well.
 */
export function askAs({ database, store }: Book, id: number): Ask {
  const context: Context = {
    database,
    store,
    caller: { kind: 'User', id },
    isAdmin: true,
    place: { CompanyID: 1, LocationID: 1, year: yearOf(today()) },
    outbox: () => undefined,
    files: '',
  };
  return (operation, body) => {
    const reply: any = handlers[operation](body, context);
    const reason = typeof reply === 'string' ? reply : reply?.Message;
    if (reason) throw new Error(`${operation}: ${reason}`);
    return reply;
  };
}

/** Begins a record under the id by which tests know it. What it holds is saved afterwards, as its screen does. */
export function begin(store: Store, kind: string, id: number, called: string): void {
  const fields = kindOf(kind);
  store.put(kind, { ...store.get(kind, id), [fields.id]: id, [fields.name]: called });
}
