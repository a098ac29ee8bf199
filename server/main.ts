import { readFileSync } from 'node:fs';
import { isIPv4 } from 'node:net';
import { resolve } from 'node:path';
import { createSecureContext } from 'node:tls';
import { transaction } from './basics/database.ts';
import { Failure, named, readOptions, stop } from './basics/failures.ts';
import type { Book } from './basics/store.ts';
import { Books } from './books.ts';
import { newPeople } from './people/first-passwords.ts';
import { buildServer } from './web/app.ts';
import { ownAddresses } from './web/network.ts';

// Books, copies and printed files are for nobody else on this machine.
process.umask(0o077);

// A full disk takes no more of what is told here, where that goes to a file. People who work read the reason on their screens.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

const { port, host, cert, key, ...options } = readOptions({
  port: { type: 'string', default: process.env.ZORVIK_PORT ?? '4000' },
  data: { type: 'string', default: process.env.ZORVIK_DATA ?? 'data' },
  host: { type: 'string', default: '127.0.0.1' },
  cert: { type: 'string' },
  key: { type: 'string' },
  empty: { type: 'boolean', default: false },
  'new-passwords': { type: 'boolean', default: false },
});
const data = resolve(options.data);

/** The certificate and its key, as their files hold them. */
function readCertificate() {
  if (!cert && !key) return undefined;
  if (!cert || !key) throw new Failure('HTTPS needs both: --cert with the certificate, and --key with its key.');
  const read = (file: string) => {
    try {
      return readFileSync(file);
    } catch {
      throw new Failure(`"${file}" cannot be read.`);
    }
  };
  const both = { cert: read(cert), key: read(key) };
  try {
    createSecureContext(both);
  } catch (cause) {
    throw new Failure('The certificate and the key do not belong together, or are no PEM files.', { cause });
  }
  return both;
}

const listenFailures: Record<string, string> = {
  EADDRINUSE: `Port ${port} is in use. Choose another one: npm start -- --port ${Number(port) + 1}`,
  EACCES: `Port ${port} is for administrators only. Choose one above 1024, such as --port 4000.`,
  ERR_SOCKET_BAD_PORT: `"${port}" is no port. Choose a number between 1024 and 65535, such as --port 4000.`,
  EADDRNOTAVAIL: `This machine has no address "${host}". Choose one of its own, or 0.0.0.0 for all.`,
  ENOTFOUND: `This machine has no address "${host}". Choose one of its own, or 0.0.0.0 for all.`,
};

async function start() {
  const https = readCertificate();
  const books = new Books(data, options.empty);
  for (const failure of books.openAll()) console.error(`\n${failure.message} The other books are open.`);
  const server = await buildServer(books, { data, client: `${import.meta.dirname}/../dist`, https });
  const address = await server.listen({ host, port: Number(port) }).catch((failure) => {
    throw listenFailures[failure.code] ? new Failure(listenFailures[failure.code]) : failure;
  });
  // Only a server that runs makes passwords: they are shown once.
  for (const book of books.opened.values()) showNewPeople(book);
  return { books, server, address };
}

/** Passwords are stored when they have been shown. Whoever ends the server in between gets new ones at the next start. */
function showNewPeople(book: Book): void {
  transaction(book.database, () => {
    const people = newPeople(book, options['new-passwords']);
    if (people.length) console.log('\nSign in as (these passwords are shown only now):');
    for (const { role, login, password } of people) console.log(`  ${role.padEnd(14)} ${login.padEnd(14)} ${password}`);
  });
}

const { books, server, address } = await start().catch((failure) => stop(named(failure, data)));
if (options.empty && !books.isNew)
  console.log(`\n"${data}" has a book already, so no empty one was begun. For that, name another folder after --data.`);
console.log(`\nZorvik ERP runs at ${address}`);
if (!['127.0.0.1', '::1', 'localhost'].includes(host)) {
  const { protocol, port: opened } = new URL(address);
  const machines = isIPv4(host) && host !== '0.0.0.0' ? [host] : ownAddresses();
  for (const machine of machines) console.log(`Other machines and phones open ${protocol}//${machine}:${opened}`);
  if (!cert)
    console.log(
      'Passwords travel unprotected: whoever shares the network can read them. --cert and --key protect them.',
    );
}

for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    // Replies under way get a moment. Browsers keep connections open on which they never ask anything.
    setTimeout(() => server.server.closeAllConnections(), 2000).unref();
    await server.close();
    books.close();
    process.exit(0);
  });
