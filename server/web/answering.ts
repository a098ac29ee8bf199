import type { Readable } from 'node:stream';
import { sessionEnded } from '../../src/app/core/calls/reply.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../basics/context.ts';
import { transaction } from '../basics/database.ts';
import { Failure, named } from '../basics/failures.ts';
import { refuseEndless } from '../basics/long-texts.ts';
import type { Book } from '../basics/store.ts';
import { Turns } from '../basics/turns.ts';
import type { Books } from '../books.ts';
import { demandPlace, demandSeries } from '../masters/business/rights.ts';
import {
  afterwards,
  beforehand,
  entering,
  handlers,
  isKnown,
  isOpenTo,
  readers,
  refusalReply,
  toldIn,
} from '../operations/handlers.ts';
import { sessionOperations } from '../operations/session.ts';
import { signUpOperations } from '../operations/sign-up.ts';
import { once } from '../people/tries.ts';
import { placeOf } from '../vouchers/record/written-with.ts';
import { callerOf, contextOf } from './caller.ts';
import { type Outbox, outboxOfRequest } from './outbox.ts';
import type { Packing } from './packing.ts';
import { receive } from './receiving.ts';
import type { ReportMakers } from './report-makers.ts';
import { signInOperations } from './sign-in.ts';

/** What all operations share. */
interface Means extends Pick<Context, 'files' | 'outbox'> {
  books: Books;
  reports: ReportMakers;
  /** Tells when nobody waits for the answer any more. */
  left: AbortSignal;
  /** How replies that are made elsewhere come back, so that nobody here has to pack them. */
  packing?: Packing;
}

/** Answers a request from its first byte on: with the operation's reply, the bytes of one that was made elsewhere, or why not. */
export async function answer(
  means: Omit<Means, 'outbox'> & { outbox: Outbox },
  operation: string,
  request: Readable,
  from: string,
): Promise<unknown> {
  const { outbox, takeBack } = outboxOfRequest(means.outbox);
  const own = { ...means, outbox };
  try {
    return await receive(request, senderIn(means.books), (body) => carryOut(own, operation, body, from));
  } catch (failure) {
    takeBack();
    if (failure instanceof Refusal) return refusalReply(operation, failure.message, failure.more);
    const reason = named(failure);
    const isNamed = reason instanceof Failure;
    console.error(operation, isNamed ? reason.message : failure);
    const text = isNamed ? reason.message : 'The server could not do this.';
    return refusalReply(operation, `${text} Nothing was changed.`);
  }
}

/** Who sends with a session, in whichever book. Several counters of a shop may share one name, and don't wait for each other. */
const senderIn = (books: Books) => (session: string) => {
  for (const [name, book] of books.opened) {
    const caller = callerOf(book, session);
    const isStaff = caller?.kind === 'User';
    if (caller) return { name: isStaff ? session : `${name} ${caller.id}`, isStaff };
  }
  return undefined;
};

/** Customers are many. What one of them asks for is done one after the other, so that none keeps the business from its work. */
const turns = new Turns();

/** Finds out who asks, and who may. */
async function carryOut(means: Means, operation: string, body: Data, from: string): Promise<unknown> {
  refuseEndless(body);
  const { books, outbox } = means;
  if (Object.hasOwn(signInOperations, operation)) return signInOperations[operation](body, books, from);
  const book = books.open(body.BookName);
  if (book && body.UserSessionID === undefined && Object.hasOwn(signUpOperations, operation))
    return signUpOperations[operation](body, { ...book, outbox, from });
  if (!isKnown(operation) && !Object.hasOwn(handlers, operation))
    throw new Refusal(`The server knows no operation "${operation}".`);
  const caller = book && callerOf(book, body.UserSessionID);
  if (!caller) throw new Refusal(sessionEnded);
  if (!isOpenTo(caller.kind, operation)) throw new Refusal('Permission denied.');
  if (!Object.hasOwn(handlers, operation)) throw new Refusal(`Not available here: ${operation}`);
  const done = () => work(means, book, operation, body, contextOf(book, caller, body, { ...means, from }));
  return caller.kind === 'User' ? done() : turns.take(`${body.BookName} ${caller.id}`, done);
}

/** Writes within a transaction, and reads in a process of its own. */
async function work(
  { reports, files, left, packing }: Means,
  book: Book,
  operation: string,
  body: Data,
  context: Context,
) {
  const handle = (heard = context) =>
    handlers[operation](body, { ...heard, place: placeOf(context, body.VVDTO ?? body) });
  // The session's own operations let a person choose another place, or leave, also while nothing can be written.
  if (Object.hasOwn(sessionOperations, operation)) return handle();
  demandPlace(context);
  demandSeries(context, body.VVDTO);

  const { database, file } = book;
  if (body.TryKey && entering.has(operation))
    return transaction(database, () => once(context, `${operation} ${body.TryKey}`, toldIn(operation, body), handle));
  if (!readers.has(operation)) return transaction(database, () => handle());
  const { caller } = context;
  beforehand[operation]?.(body, context);
  const reply = file ? await reports.run({ file, operation, body, caller, files, packing }, left) : await handle();
  afterwards[operation]?.(body, context);
  return reply;
}
