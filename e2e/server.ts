import { execFileSync, spawn } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';

/** Who can sign in on a new server. */
export type Person = 'administrator' | 'clerk' | 'cashier' | 'waiter' | 'customer';

export interface Server {
  address: string;
  /** User name and password of each person, as the first start prints them. */
  people: Record<Person, { name: string; password: string }>;
  /** The last letter or message that the server would have sent. */
  lastLetter(): Promise<string>;
  /** What the process takes of the machine, in MB. */
  memory(): number;
  stop(): Promise<void>;
}

/** Servers, and the processes that make their reports, start in half the time when they find their code compiled. */
const env = { ...process.env, NODE_COMPILE_CACHE: 'node_modules/.cache/node' };

/** Starts a local server of its own on a free port, with new books or those that somebody lays into its folder. */
export async function startServer(fill: (folder: string) => void = () => undefined): Promise<Server> {
  const folder = await mkdtemp(join(tmpdir(), 'zorvik-server-'));
  fill(folder);
  const child = spawn(process.execPath, ['server/main.ts', '--port', '0', '--data', relative('', folder)], { env });
  const kill = () => child.kill();
  process.once('exit', kill);
  const ended = new Promise((resolve) => child.once('exit', resolve)).then(() => process.off('exit', kill));
  let output = '';
  const address = await new Promise<string>((resolve, reject) => {
    const read = (part: Buffer) => {
      output += part;
      const printed = /http:\/\/[\w.]+:\d+/.exec(output);
      if (printed) resolve(printed[0]);
    };
    child.stdout.on('data', read);
    child.stderr.on('data', read);
    child.once('exit', () => reject(new Error(`The server ended:\n${output}`)));
  });
  const person = (role: Person) => {
    const [, name = '', password = ''] = new RegExp(`${role}\\s+(\\S+)\\s+(\\S+)`, 'i').exec(output) ?? [];
    return { name, password };
  };
  return {
    address,
    people: {
      administrator: person('administrator'),
      clerk: person('clerk'),
      cashier: person('cashier'),
      waiter: person('waiter'),
      customer: person('customer'),
    },
    async lastLetter() {
      const letters = (await readdir(join(folder, 'outbox'))).sort();
      return readFile(join(folder, 'outbox', letters.at(-1)!), 'utf8');
    },
    memory: () => Number(execFileSync('ps', ['-o', 'rss=', '-p', String(child.pid)])) / 1000,
    async stop() {
      child.kill();
      await ended;
      await rm(folder, { recursive: true });
    },
  };
}
