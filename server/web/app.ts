import fastify, { type FastifyInstance } from 'fastify';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { makeFolder, removeOldFiles } from '../basics/files.ts';
import type { Books } from '../books.ts';
import { answer } from './answering.ts';
import { giveBackMemory } from './memory.ts';
import { outboxIn } from './outbox.ts';
import { packAside, packingFor, worthPacking } from './packing.ts';
import { protectPages, serveClient, servePrints } from './pages.ts';
import { ReportMakers } from './report-makers.ts';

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
  const folder = data ?? join(process.env.TMPDIR ?? '/tmp', `zorvik-${process.pid}`);
  const [files, letters] = [join(folder, 'files'), join(folder, 'outbox')];
  for (const one of [files, letters]) makeFolder(one);
  const means = { books, files, outbox: outboxIn(letters), reports: new ReportMakers() };

  // Before a server for many businesses stands a proxy on the same machine, which tells where requests come from.
  const server: FastifyInstance = fastify({ trustProxy: 'loopback', ...(https && { https }) });
  await protectPages(server, client);

  // What comes is received by whoever answers it, who knows how much that person may send.
  server.removeAllContentTypeParsers();
  server.addContentTypeParser('application/json', (_request, _payload, done) => done(null));
  server.post<{ Params: { operation: string } }>('/api/:operation', async (request, reply) => {
    const left = new AbortController();
    reply.raw.once('close', () => left.abort());
    const packing = packingFor(request.headers['accept-encoding']);
    const own = { ...means, left: left.signal, packing };
    const answered = await answer(own, request.params.operation, request.raw, request.ip);
    reply.type('application/json; charset=utf-8').headers({ 'Cache-Control': 'no-store', Vary: 'Accept-Encoding' });
    const made = answered instanceof Readable ? answered : JSON.stringify(answered ?? null);
    if (!packing || (typeof made === 'string' && made.length < worthPacking)) return made;
    reply.header('Content-Encoding', packing);
    return typeof made === 'string' ? packAside(packing, made) : made;
  });
  server.get('/api/GetUserClaims', async () => ({}));

  await servePrints(server, files);
  if (client && existsSync(client)) await serveClient(server, client);

  removeOldFiles(files);
  const cleaning = [setInterval(() => removeOldFiles(files), 60 * 60_000).unref(), giveBackMemory()];
  server.addHook('onListen', async () => means.reports.warm());
  server.addHook('onClose', async () => {
    for (const timer of cleaning) clearInterval(timer);
    await means.reports.close();
  });
  return server;
}
