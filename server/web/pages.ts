import fastifyHelmet from '@fastify/helmet';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { isIPv4 } from 'node:net';
import { basename } from 'node:path';
import { noLongerKept } from '../basics/files.ts';
import { headersFor } from './headers.ts';
import { ownAddresses } from './network.ts';

/** Tells browsers what pages may do. Scripts, styles and replies are many, and lighter without it. */
export async function protectPages(server: FastifyInstance, client: string | undefined): Promise<void> {
  await server.register(fastifyHelmet, headersFor(client));
  server.addHook('onSend', async (_, reply) => {
    if (/javascript|css|json|font/.test(String(reply.getHeader('content-type'))))
      reply.removeHeader('content-security-policy');
  });
}

const prints = '/Files/';

/** Gives out what was printed, to whoever knows its name. */
export async function servePrints(server: FastifyInstance, files: string): Promise<void> {
  await server.register(fastifyStatic, {
    root: files,
    prefix: prints,
    index: false,
    // Returns for an office are saved, not read. Their names begin after the part that nobody can guess.
    setHeaders: (reply, path) =>
      path.endsWith('.json') &&
      reply.header('Content-Disposition', `attachment; filename="${basename(path).slice(37)}"`),
  });
}

/** Gives out the built client. Each address that is no file is one of its screens, but for prints that are gone. */
export async function serveClient(server: FastifyInstance, client: string): Promise<void> {
  // The client takes the customer's name from the address. "localhost" and the plain name of a machine hold none.
  server.addHook('onRequest', async (request, reply) => {
    if (request.method !== 'GET' || /[.:]/.test(request.hostname)) return undefined;
    const reached = request.socket.localAddress?.replace('::ffff:', '') ?? '';
    const address = isIPv4(reached) ? reached : reached === '::1' ? '127.0.0.1' : ownAddresses()[0];
    // The usual port of a protocol stands in no address.
    const port = request.port ? `:${request.port}` : '';
    return reply.redirect(`${request.protocol}://${address}${port}${request.url}`);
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
  server.setNotFoundHandler((request, reply) => {
    if (request.method !== 'GET') return reply.code(404).send({ Message: 'Not found' });
    if (request.url.startsWith(prints)) return reply.code(404).type('text/plain; charset=utf-8').send(noLongerKept);
    return reply.sendFile('index.html', client);
  });
}
