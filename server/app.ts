import fastifyHelmet from '@fastify/helmet';
import fastifyStatic from '@fastify/static';
import fastify, { type FastifyInstance } from 'fastify';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { isIPv4 } from 'node:net';
import { basename, join } from 'node:path';
import type { Data } from '../src/app/kit/data.ts';
import { ownAddresses } from './network.ts';
import { Books } from './books.ts';
import { Refusal } from './context.ts';
import { transaction } from './database.ts';
import { afterwards, handlers, isKnown, isOpenTo, readers, refusalReply, toldIn } from './operations/handlers.ts';
import { callerOf, contextOf } from './caller.ts';
import { sessionOperations } from './operations/session.ts';
import { signInOperations } from './operations/sign-in.ts';
import { signUpOperations } from './operations/sign-up.ts';
import { removeOldFiles } from './files.ts';
import { ReportThreads } from './report-threads.ts';
import { Failure, named } from './failures.ts';
import { headersFor } from './headers.ts';
import { demandPlace } from './rights.ts';
import { localTime, readJson } from './time.ts';
import { once } from './tries.ts';

export interface Options {
  /** The folder of books, files and outgoing messages. Without one everything lives in memory. */
  data?: string;
  /** The folder of the built client. */
  client?: string;
  /** The certificate with which the server speaks HTTPS. */
  https?: { cert: Buffer; key: Buffer };
}

/** The business server: one origin for the client and its operations. */
export async function buildServer(books: Books, { data, client, https }: Options): Promise<FastifyInstance> {
  // Before a server for many businesses stands a proxy on the same machine, which tells where requests come from.
  const server: FastifyInstance = fastify({
    bodyLimit: 32 * 1024 * 1024,
    trustProxy: 'loopback',
    ...(https && { https }),
  });
  await server.register(fastifyHelmet, headersFor(client));
  // What a page may do is told to pages. Scripts, styles and replies are many, and lighter without it.
  server.addHook('onSend', async (_, reply) => {
    if (/javascript|css|json|font/.test(String(reply.getHeader('content-type'))))
      reply.removeHeader('content-security-policy');
  });
  server.addContentTypeParser('application/json', { parseAs: 'string' }, async (_: unknown, body: string) => {
    try {
      return readJson(body || '{}');
    } catch (failure) {
      if (failure instanceof SyntaxError) Object.assign(failure, { statusCode: 400 });
      throw failure;
    }
  });
  const folder = (name: string) => {
    const path = join(data ?? join(process.env.TMPDIR ?? '/tmp', `zorvik-${process.pid}`), name);
    mkdirSync(path, { recursive: true });
    return path;
  };
  const files = folder('files');
  const letters = folder('outbox');
  const cleaning = setInterval(() => removeOldFiles(files), 60 * 60_000).unref();
  removeOldFiles(files);
  server.addHook('onClose', async () => clearInterval(cleaning));
  let sent = 0;
  const outbox = (name: string, text: string) => {
    const time = localTime(new Date()).replaceAll(':', '-');
    writeFileSync(join(letters, `${time} ${String(++sent).padStart(3, '0')} ${name}`), text);
  };

  server.post<{ Params: { operation: string }; Body: Data }>('/api/:operation', async (request, reply) => {
    reply.type('application/json; charset=utf-8').header('Cache-Control', 'no-store');
    const answered = await answer(request.params.operation, request.body ?? {}, request.ip);
    return answered instanceof Uint8Array ? answered : JSON.stringify(answered ?? null);
  });
  server.get('/api/GetUserClaims', async () => ({}));

  const reports = new ReportThreads();
  server.addHook('onListen', async () => reports.warm());
  server.addHook('onClose', () => reports.close());

  /** The reply of an operation, or the bytes of one that was made elsewhere. */
  const answer = async (operation: string, body: Data, from: string): Promise<unknown> => {
    try {
      if (Object.hasOwn(signInOperations, operation)) return await signInOperations[operation](body, books, from);
      const book = books.open(body.BookName);
      if (book && body.UserSessionID === undefined && Object.hasOwn(signUpOperations, operation))
        return signUpOperations[operation](body, { ...book, outbox, from });
      const handler = Object.hasOwn(handlers, operation) ? handlers[operation] : undefined;
      if (!handler && !isKnown(operation)) throw new Refusal(`The server knows no operation "${operation}".`);
      const caller = book && callerOf(book, body.UserSessionID);
      if (!caller) throw new Refusal('Invalid user session. Please sign in again.');
      const context = contextOf(book, caller, body, { files, outbox });
      if (!isOpenTo(caller.kind, operation)) throw new Refusal('Permission denied.');
      if (!handler) throw new Refusal(`Not available here: ${operation}`);
      // The session's own operations let a person choose another place, or leave, also while nothing can be written.
      if (Object.hasOwn(sessionOperations, operation)) return await handler(body, context);
      demandPlace(context);

      const work = () => handler(body, context);
      if (body.TryKey)
        return transaction(book.database, () =>
          once(book.database, `${operation} ${body.TryKey}`, toldIn(operation, body), work),
        );
      if (!readers.has(operation)) return transaction(book.database, work);
      const reply = book.file
        ? await reports.run({ file: book.file, operation, body, caller, files })
        : await handler(body, context);
      afterwards[operation]?.(body, context);
      return reply;
    } catch (failure) {
      if (failure instanceof Refusal) return refusalReply(operation, failure.message, failure.more);
      const reason = named(failure);
      const isNamed = reason instanceof Failure;
      console.error(operation, isNamed ? reason.message : failure);
      const text = isNamed ? reason.message : 'The server could not do this.';
      return refusalReply(operation, `${text} Nothing was changed.`);
    }
  };

  await server.register(fastifyStatic, {
    root: files,
    prefix: '/Files/',
    index: false,
    // Returns for an office are saved, not read. Their names begin after the part that nobody can guess.
    setHeaders: (reply, path) =>
      path.endsWith('.json') &&
      reply.header('Content-Disposition', `attachment; filename="${basename(path).slice(37)}"`),
  });
  if (client && existsSync(client)) {
    // The client takes the customer's name from the address. "localhost" and the plain name of a machine hold none.
    server.addHook('onRequest', async (request, reply) => {
      if (request.method !== 'GET' || /[.:]/.test(request.hostname)) return undefined;
      const reached = request.socket.localAddress?.replace('::ffff:', '') ?? '';
      const address = isIPv4(reached) ? reached : reached === '::1' ? '127.0.0.1' : ownAddresses()[0];
      return reply.redirect(`${request.protocol}://${address}:${request.port}${request.url}`);
    });
    await server.register(fastifyStatic, {
      root: client,
      decorateReply: false,
      preCompressed: true,
      setHeaders: (reply, path) =>
        reply.header(
          'Cache-Control',
          /-[\w-]{8}\.(js|css|woff2?)\b/.test(path) ? 'max-age=31536000, immutable' : 'no-cache',
        ),
    });
    server.setNotFoundHandler((request, reply) =>
      request.method === 'GET' ? reply.sendFile('index.html', client) : reply.code(404).send({ Message: 'Not found' }),
    );
  }
  return server;
}
