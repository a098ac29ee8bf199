import type { Data } from '../../src/app/kit/data.ts';
import type { Book } from '../books.ts';
import type { Context } from '../context.ts';
import { handlers } from '../operations/handlers.ts';
import { today, yearOf } from '../time.ts';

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
