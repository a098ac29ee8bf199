import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { Allowance } from '../basics/allowance.ts';
import { Turns } from '../basics/turns.ts';
import type { Books } from '../books.ts';
import { accountScreens } from '../masters/business/groups.ts';
import { personNamed } from '../people/names.ts';
import { checkPassword, isInactive } from '../people/secrets.ts';
import { noteSignIn, startSession } from '../people/sessions.ts';

/** Wrong passwords are counted where they come from. So nobody can keep others out by guessing at their names. */
const guesses = new Allowance(10, 1);

/** One place has one password checked at a time: many at once would be many guesses before the first is counted. */
const turns = new Turns();

/** Clients know by number what an account is: customers order, vendors see their stock. */
const accountTypes: Screen[] = ['Customer', 'Vendor', 'OtherAccounts'];

/** Lets a person in who knows the password, and answers what the client has to know of him. */
async function signIn({ BookName, UserName, Password }: Data, books: Books, from: string): Promise<Data> {
  const book = books.open(BookName);
  if (!book) return { Message: 'This book does not exist.' };
  if (guesses.isUsedUp(from)) return { Message: 'Too many attempts. Please wait a minute.' };
  const person = personNamed(book.store, book.database, UserName);
  const isRight = await checkPassword(book.database, person, String(Password ?? ''));
  if (!person || !isRight) {
    guesses.take(from);
    return { Message: 'Invalid user name or password.' };
  }
  const record = book.store.get(person.kind, person.id);
  const account = person.kind === 'Account' ? record : undefined;
  if (!record || isInactive(record)) return { Message: 'This user is not active.' };
  noteSignIn(book.database, account ? 0 : person.id, String(record[`${person.kind}Name`]), from);
  return {
    Message: '',
    SessionMessage: '',
    UserSessionID: startSession(book.database, person.kind, person.id),
    // Account holders share the record of a user without rights.
    UserID: person.kind === 'User' ? person.id : book.store.find('User', 'Account Holder')?.UserID,
    IsAccountLogin: !!account,
    AccountID: account?.AccountID ?? 0,
    AccountName: account?.AccountName ?? '',
    AccountType: account ? accountTypes.indexOf(accountScreens(book.store, account.GroupID)[0]) : 0,
  };
}

/** What can be asked before anybody has signed in, and from where. */
export const signInOperations: Record<string, (body: Data, books: Books, from: string) => unknown> = {
  GetAPIURL: (_, books) => ({ APIURL: '', ReportTypeCombo: books.names }),
  GetRemoteURL: () => ({ APIURL: '' }),

  ValidateLogin: (body, books, from) => turns.take(from, () => signIn(body, books, from)),
};
