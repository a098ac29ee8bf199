import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { buildServer } from './app.ts';
import { Books } from './books.ts';
import { newPeople } from './people.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: process.env.ZORVIK_PORT ?? '4000' },
    data: { type: 'string', default: process.env.ZORVIK_DATA ?? 'data' },
    'new-passwords': { type: 'boolean', default: false },
  },
});

const data = resolve(values.data);
const books = new Books(data);
const server = await buildServer(books, { data, client: `${import.meta.dirname}/../dist` });
const address = await server.listen({ host: '127.0.0.1', port: Number(values.port) }).catch((failure) => {
  if (failure.code !== 'EADDRINUSE') throw failure;
  console.error(`Port ${values.port} is in use. Choose another one: npm start -- --port ${Number(values.port) + 1}`);
  process.exit(1);
});

// Only a server that runs makes passwords: they are shown once.
const people = books.names.flatMap((name) => newPeople(books.open(name)!, values['new-passwords']));
if (people.length) {
  console.log('\nSign in as (these passwords are shown only now):');
  for (const { role, login, password } of people) console.log(`  ${role.padEnd(14)} ${login.padEnd(12)} ${password}`);
}
console.log(`\nZorvik ERP runs at ${address}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    await server.close();
    books.close();
    process.exit(0);
  });
