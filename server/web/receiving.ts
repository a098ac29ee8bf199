import type { Readable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { sessionEnded } from '../../src/app/core/calls/reply.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { Refusal } from '../basics/context.ts';
import { readJson } from '../basics/json.ts';
import { Turns } from '../basics/turns.ts';

/** What strangers may send, in bytes, and whoever has signed in. Pictures and long vouchers are large. */
const [tiny, most] = [10_000, 32 * 1024 * 1024];

/** Customers send orders, of some hundred rows at most. */
const mostOfCustomers = 300_000;

/** Requests of staff up to this size are answered as they come. */
const small = 100_000;

/** How long a large request may bring nothing before it is given up, in milliseconds. */
const patience = 10_000;

/** Memory lasts for one such request of each sender at a time, from its first byte to its answer. */
const turns = new Turns();

/** Who sends with a session that lives. */
interface Sender {
  name: string;
  isStaff: boolean;
}

/**
 * Receives a request and does what it asks for. What is larger than a sign-in has to name a session that lives, and a large one
 * has to name it at its beginning, as the client does: nothing more is kept of what a stranger sends. It is read after the other
 * ones of the same sender, and so is all of that size that customers send. `senderOf` tells who that is.
 */
export async function receive<Reply>(
  request: Readable,
  senderOf: (session: string) => Sender | undefined,
  work: (body: Data) => Promise<Reply>,
): Promise<Reply> {
  const chunks: Buffer[] = [];
  const begun = await take(request, small, 0, (chunk) => chunks.push(chunk));
  const isAll = begun <= small;
  const begin = Buffer.concat(chunks).subarray(0, small);
  if (isAll && begin.length <= tiny) return work(read(begin.toString() || '{}'));

  // Looking through bytes takes a tenth of the time that a text would take.
  const at = begin.indexOf('"UserSessionID"');
  const [, session] = /^"UserSessionID"\s*:\s*"([\w-]+)"/.exec(begin.toString('utf8', at, at + 200)) ?? [];
  const sender = at >= 0 && session ? senderOf(session) : undefined;
  if (!sender) {
    forget(request);
    throw new Refusal(sessionEnded);
  }
  if (isAll && sender.isStaff) return work(read(begin.toString()));

  return turns.take(sender.name, async () => {
    // It becomes text as it comes. Thousands of pieces that wait for the last one would leave gaps in the memory of the process,
    // which the machine never gets back.
    const decoder = new StringDecoder();
    let text = decoder.write(Buffer.concat(chunks));
    if (!isAll && (await take(request, most, begun, (chunk) => (text += decoder.write(chunk)))) > most) {
      forget(request);
      throw new Refusal('This is too large to be sent at once.');
    }
    return work(read(text + decoder.end(), sender.isStaff ? undefined : mostOfCustomers));
  });
}

/** The rest comes and is forgotten: the browser's next request follows on the same connection. */
const forget = (request: Readable) => void request.resume();

function read(text: string, mostValues?: number): Data {
  try {
    return readJson(text, mostValues);
  } catch (failure) {
    throw failure instanceof SyntaxError ? new Refusal('This request cannot be read.') : failure;
  }
}

/**
 * Hands over what a request brings, after so many bytes that came before. Answers how many there are by then: if more than wanted,
 * the rest is still to come.
 */
async function take(request: Readable, wanted: number, before: number, keep: (chunk: Buffer) => void): Promise<number> {
  let size = before;
  const silence = setTimeout(() => request.destroy(), patience);
  try {
    for await (const chunk of request.iterator({ destroyOnReturn: false })) {
      silence.refresh();
      keep(chunk);
      size += chunk.length;
      if (size > wanted) break;
    }
    return size;
  } catch {
    throw new Refusal('The connection was lost on the way.');
  } finally {
    clearTimeout(silence);
  }
}
