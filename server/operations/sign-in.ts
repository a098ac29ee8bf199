import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Books } from '../books.ts';
import { accountScreens } from '../masters/groups.ts';
import type { Store } from '../store.ts';
import { checkPassword, isInactive, startSession } from '../secrets.ts';

/** Failures in a row by sign-in name, and until when the name has to wait. */
const failures = new Map<string, { count: number; until: number }>();

/** Members of staff sign in with the name or the alias that stands in their record now, others with the name they chose. */
function loginOf(store: Store, name: string): string {
  const called = (text: unknown) =>
    String(text ?? '')
      .trim()
      .toLowerCase() === name;
  const user = store.search('User', name).find(({ UserName, AliasName }) => called(UserName) || called(AliasName));
  return user?.Login ?? name;
}

/** Clients know by number what an account is: customers order, vendors see their stock. */
const accountTypes: Screen[] = ['Customer', 'Vendor', 'OtherAccounts'];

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

    const person = checkPassword(book.database, loginOf(book.store, name), String(Password ?? ''));
    if (!person) {
      const count = (failed?.count ?? 0) + 1;
      failures.set(name, { count, until: count >= 5 ? Date.now() + 60_000 : 0 });
      return { Message: 'Invalid user name or password.' };
    }
    failures.delete(name);
    const record = book.store.get(person.kind, person.id);
    const account = person.kind === 'Account' ? record : undefined;
    if (!record || isInactive(record)) return { Message: 'This user is not active.' };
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
  },
};
