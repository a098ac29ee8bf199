import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { Books } from '../books.ts';
import { newPeople } from '../people/first-passwords.ts';
import { buildServer } from '../web/app.ts';

type People = ReturnType<typeof newPeople>;

/** The sample company as it begins, with the passwords of its people, by its first day. */
const samples = new Map<string, { content: Uint8Array; people: People }>();

/** Books with the sample company. To write it anew, and to give out passwords, takes a second; to copy it nearly nothing. */
function sampleBooks(): { books: Books; people: People } {
  const known = samples.get(today());
  const books = new Books(undefined, false, known?.content);
  if (known) return { books, people: known.people };
  const book = books.open(books.names[0])!;
  const people = newPeople(book, false);
  samples.set(today(), { content: book.database.serialize(), people });
  return { books, people };
}

function booksIn(folder: string): { books: Books; people: People } {
  const books = new Books(folder);
  return { books, people: newPeople(books.open(books.names[0])!, false) };
}

/** A server with new books in memory, or with those of a folder, asked as a client asks it. */
export async function startTestServer(folder?: string) {
  const data = mkdtempSync(join(tmpdir(), 'zorvik-server-'));
  const { books, people } = folder ? booksIn(folder) : sampleBooks();
  const BookName = books.names[0];
  const server = await buildServer(books, { data });

  const send = (operation: string, body: Data, more?: { remoteAddress?: string; headers?: Record<string, string> }) =>
    server.inject({ method: 'POST', url: `/api/${operation}`, payload: { BookName, ...body }, ...more });
  const call = async (operation: string, body: Data, remoteAddress?: string): Promise<any> =>
    (await send(operation, body, { remoteAddress })).json();

  const signIn = async (role: string): Promise<Data> => {
    const { login, password } = people.find((person) => person.role === role)!;
    const { UserSessionID } = await call('ValidateLogin', { UserName: login, Password: password });
    return { UserSessionID };
  };
  const sessions = new Map<string, Promise<Data>>();
  const Company = { CompanyID: 1, LocationID: 1 };
  let meansAll = false;

  /** Asks as one of the people does, in the first company, and at its first location unless they went elsewhere. */
  async function ask(operation: string, body: Data, role = 'administrator'): Promise<any> {
    const session = sessions.get(role) ?? signIn(role);
    sessions.set(role, session);
    const reply = await call(operation, { ...(await session), Company, ...body });
    // Prices in tests are easy to reckon with, and often above the MRP of the sample's goods.
    const isMeant = meansAll || String(reply?.Message).includes('its MRP is');
    if (!reply?.AsksFirst || !isMeant || body.IsAskedFirst) return reply;
    return ask(operation, { ...body, Agreed: [...(body.Agreed ?? []), reply.Message] }, role);
  }

  return {
    data,
    people,
    call,
    /** Asks as `call` does, and answers the reply as it travels. */
    send,
    book: books.open(BookName)!,
    /** What would have been sent to people, the newest last. */
    letters(): string[] {
      const outbox = join(data, 'outbox');
      return readdirSync(outbox)
        .sort()
        .map((name) => readFileSync(join(outbox, name), 'utf8').replaceAll('\r\n', '\n'));
    },
    signIn,
    /** Lets everybody work at another location of the first company from now on. */
    goTo: (LocationID: number) => void (Company.LocationID = LocationID),
    ask,
    /** Lets people say yes from now on to whatever they are asked before something is done. */
    meanAll: () => void (meansAll = true),
    async stop() {
      await server.close();
      books.close();
      rmSync(data, { recursive: true });
    },
  };
}
