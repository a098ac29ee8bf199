import type { Data } from '../../src/app/kit/data.ts';
import type { Books } from '../books.ts';
import { checkPassword, startSession } from '../secrets.ts';

/** Failures in a row by sign-in name, and until when the name has to wait. */
const failures = new Map<string, { count: number; until: number }>();

/** What can be asked before anybody has signed in. */
export const signInOperations: Record<string, (body: Data, books: Books) => unknown> = {
  GetAPIURL: (_, books) => ({ APIURL: '', ReportTypeCombo: books.names }),
  GetRemoteURL: () => ({ APIURL: '' }),

  ValidateLogin: ({ BookName, UserName, Password }, books) => {
    const book = books.open(BookName);
    if (!book) return { Message: 'This book does not exist.' };
    const name = String(UserName ?? '').toLowerCase();
    const failed = failures.get(name);
    if (failed && failed.until > Date.now()) return { Message: 'Too many attempts. Please wait a minute.' };

    const person = checkPassword(book.database, name, String(Password ?? ''));
    if (!person) {
      const count = (failed?.count ?? 0) + 1;
      failures.set(name, { count, until: count >= 5 ? Date.now() + 60_000 : 0 });
      return { Message: 'Invalid user name or password.' };
    }
    failures.delete(name);
    const account = person.kind === 'Account' ? book.store.get('Account', person.id) : undefined;
    if (book.store.get(person.kind, person.id)?.['IsInactive']) return { Message: 'This user is not active.' };
    return {
      Message: '',
      SessionMessage: '',
      UserSessionID: startSession(book.database, person.kind, person.id),
      // Account holders share the record of a user without rights.
      UserID: person.kind === 'User' ? person.id : book.store.find('User', 'Account Holder')?.['UserID'],
      IsAccountLogin: !!account,
      AccountID: account?.['AccountID'] ?? 0,
      AccountName: account?.['AccountName'] ?? '',
      // Vendors see their stock, customers order.
      AccountType: account?.['GroupID'] === 25 ? 1 : 0,
    };
  },
};
