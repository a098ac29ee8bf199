/*
 * Sends operations to a test server and checks who gets an answer, what is refused and what a
 * reply may tell. One server with one book is shared by most tests; `signIn` gives the session
 * fields that are spread into a request body, and `letters` holds what was sent by mail. Where a
 * state can't be reached by a call, such as an aged session or a full disk, the tests change the
 * book's database directly. Changes to roles, persons and settings are put back, because later
 * tests sign in with the same people. The last tests include one with a process of its own and one
 * with a server built without the shared book.
 */
import { spawn } from 'node:child_process';
import { globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { authOperations } from '../../src/app/core/calls/auth-operations.ts';
import { masterOperations } from '../../src/app/core/calls/master-operations.ts';
import type { Operation } from '../../src/app/core/calls/operation.ts';
import { reportOperations } from '../../src/app/core/calls/report-operations.ts';
import { voucherOperations } from '../../src/app/core/calls/voucher-operations.ts';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { Books } from '../books.ts';
import { handlers } from '../operations/handlers.ts';
import { signUpOperations } from '../operations/sign-up.ts';
import { endAccess } from '../people/secrets.ts';
import { startTestServer } from '../testing/server.ts';
import { buildServer } from './app.ts';
import { signInOperations } from './sign-in.ts';

const { data, people, book, call, signIn, letters, stop } = await startTestServer();
afterAll(stop);

describe('whoever calls is known by the session alone', () => {
  // Everything a request could say in favour of its sender. It is spread after the session, and
  // the server must still go by the session alone.
  const claims = { IsAdmin: true, IsAccountLogin: false, User: { UserID: 1, IsAdmin: true, RoleID: 1 } };
  const rights = { administrator: true, clerk: false, customer: false };

  test.each(Object.entries(rights))('a %s who claims to be an administrator', async (role, expected) => {
    const permission = await call('GetRoleScreenSettings', { ...(await signIn(role)), ...claims, ScreenID: -1 });
    expect(permission.CanDelete).toBe(expected);
  });

  // The last one is an object where text is expected, which must not act as a condition that fits
  // some session. `toEqual` also makes sure that the refusal carries nothing besides its message.
  test.each(['', undefined, 'guessed', { $ne: '' }])('no session: %s', async (UserSessionID) => {
    expect(await call('GetUserVariable', { UserSessionID, ...claims })).toEqual({
      Message: expect.stringMatching(/^Invalid user session/),
    });
  });

  test('nor after signing out', async () => {
    const session = await signIn('clerk');
    // Shows that the session was good before, so that the refusal after signing out means
    // something.
    expect((await call('GetUserVariable', session)).UserName).toBeTruthy();
    await call('LogoutUser', session);
    expect((await call('GetUserVariable', session)).Message).toMatch(/^Invalid user session/);
  });

  test('nor after a new password, but where it was given', async () => {
    const [here, elsewhere] = [await signIn('administrator'), await signIn('administrator')];
    const { password } = people.find(({ role }) => role === 'administrator')!;
    // The password given is the one the person already has. It still counts as a new one and ends
    // the other session, while later tests can go on signing in with it.
    const UserDTO = { ...(await call('GetUserVariable', here)), Password: password, RePassword: password };
    expect(await call('SaveUserMaster', { ...here, UserDTO })).toBe('');
    expect((await call('GetUserVariable', here)).UserName).toBeTruthy();
    expect((await call('GetUserVariable', elsewhere)).Message).toMatch(/^Invalid user session/);
  });

  test('nor when it began while the clock stood in another year', async () => {
    const session = await signIn('clerk');
    // A session seen in the future has a negative age and would outlast any limit that looks at
    // age alone. All sessions in the table are moved, so each test has to sign in for itself.
    book.database.exec(`UPDATE sessions SET seen = ${Date.UTC(2099, 0)}`);
    expect((await call('GetUserVariable', session)).Message).toMatch(/^Invalid user session/);
  });

  test('nor once the person is no longer active', async () => {
    const session = await signIn('clerk');
    const clerk = book.store.find('User', 'Arun Selvam')!;
    // The session began while the person was active, so the refusal has to come from looking at
    // the person again and not from signing in.
    book.store.put('User', { ...clerk, IsInactive: true });
    expect((await call('GetUserVariable', session)).Message).toMatch(/^Invalid user session/);
    book.store.put('User', clerk);
  });

  test('a clerk of one location works at no other', async () => {
    const session = await signIn('clerk');
    // The location is chosen by the request. Location 1 is the clerk's own; 2 must be refused in
    // spite of the claim to be an administrator.
    const at = (LocationID: number) => ({ ...session, ...claims, Company: { CompanyID: 1, LocationID } });
    expect((await call('GetCompanyVariable', at(1))).LocationCompanyID).toBe(1);
    for (const operation of ['GetCompanyVariable', 'GetDashboardCardSummary'])
      expect((await call(operation, at(2))).Message).toMatch(/location/);
  });
});

test.each(['GetAccountBalance', 'GetOutstandingAdjustmentList', 'GetAccountMasterSearchList', 'OnVouDateChange'])(
  'account holders meet no account but their own: %s',
  async (operation) => {
    // One body serves all four operations, with the foreign account 105 in the places where they
    // may look for it.
    const body = { AccountID: 105, AVDTO: { AccountID: 105 }, AMDTO: {}, VoucherType: 'Receipt' };
    expect((await call(operation, { ...(await signIn('customer')), ...body })).Message).toBe('Permission denied.');
  },
);

// Account 105 stands for the customer and account 9 for the bank. Someone who only writes sales or
// purchases needs the first balance, receipts and the ledger need both, and products need neither.
test.each<[screen: Screen, tells: { customer: boolean; bank: boolean }]>([
  ['Sales', { customer: true, bank: false }],
  ['Purchase', { customer: true, bank: false }],
  ['Receipts', { customer: true, bank: true }],
  ['Ledger', { customer: true, bank: true }],
  ['ProductMaster', { customer: false, bank: false }],
])('who works with %s alone sees the balances that he needs there', async (screen, tells) => {
  const role = book.store.find('Role', 'Billing Clerk')!;
  // Registered before the role is changed, so that the clerk has his screens back even when an
  // expectation fails.
  onTestFinished(() => void book.store.put('Role', role));
  // Replaces the whole list of screens, as any further one could open a balance by itself.
  book.store.put('Role', { ...role, Screens: [{ ScreenID: idOf(screen), CanView: true, CanAdd: true }] });
  const session = await signIn('clerk');
  // Whatever is not a denial counts as told, whether the balance is 0 or not.
  const isTold = async (AccountID: number) =>
    (await call('GetAccountBalance', { ...session, AccountID })).Message !== 'Permission denied.';
  expect({ customer: await isTold(105), bank: await isTold(9) }).toEqual(tells);
});

test('customers see what is in stock only where the business shows it', async () => {
  const { Company, ...settings } = book.store.get('Setting', 1)!;
  // Each call changes the same Setting record before it asks, so the calls must be awaited one
  // after the other.
  const found = async (role: string, ShowStockBalanceInProductSearchList: boolean) => {
    book.store.put('Setting', { ...settings, Company: { ...Company, ShowStockBalanceInProductSearchList } });
    return (await call('products', { ...(await signIn(role)), RptDTO: { SearchValue: 'bulb' } }))[0];
  };
  expect(await found('customer', false)).not.toHaveProperty('Stock');
  expect(await found('customer', true)).toHaveProperty('Stock');
  // The setting is off here as well: it hides the stock from customers, not from staff.
  expect(await found('clerk', false)).toHaveProperty('Stock');
  book.store.put('Setting', { ...settings, Company });
});

// Every plain object inherits `constructor` and `__proto__`, so a lookup without `Object.hasOwn`
// would find something under these names and try to run it.
test.each(['constructor', '__proto__', 'Nothing'])('an unknown operation is refused: %s', async (operation) => {
  expect(await call(operation, await signIn('administrator'))).toEqual({ Message: expect.stringContaining(operation) });
});

// Menus and lists are full of names that are only reserved. What a screen asks for has to be there.
test('the server does whatever a screen asks for', () => {
  // The pattern is relative, so the tests have to be started from the folder that holds `src`.
  const files = globSync('src/app/{layout,main,shared}/**/*.ts').filter((file) => !file.endsWith('.spec.ts'));
  const code = files.map((file) => readFileSync(file, 'utf8')).join();
  // Any name between a dot and a bracket counts as asked for. That finds too many names, but those
  // that are no operations drop out when the tables are gone through.
  const asked = new Set(Array.from(code.matchAll(/\.(\w+)\(/g), ([, name]) => name));
  const tables: Record<string, Operation>[] = [masterOperations, voucherOperations, reportOperations, authOperations];
  // An entry without a `path` is called by its own name; with one, the path is what the server has
  // to know.
  const paths = tables
    .flatMap((table) => Object.entries(table))
    .flatMap(([name, { path = name }]) => (asked.has(name) ? [path] : []));
  const done = { ...handlers, ...signInOperations, ...signUpOperations };
  // Guards the check below, which would pass on an empty list if the pattern found no files.
  expect(paths.length).toBeGreaterThan(200);
  expect(paths.filter((path) => !Object.hasOwn(done, path))).toEqual([]);
});

test('no operation tells a password, not even as it is stored', async () => {
  // One body can't suit all operations, so some of them fail and are logged; the log is kept
  // quiet.
  vi.spyOn(console, 'error').mockReturnValue();
  const session = await signIn('administrator');
  const stored = book.database.prepare('SELECT hash FROM secrets UNION SELECT hash FROM sessions').all();
  // Passwords in plain text together with the hashes of passwords and sessions: a reply may
  // contain neither.
  const secrets = [...people.map(({ password }) => password), ...stored.map(({ hash }) => String(hash))];
  const asked = { RptDTO: {}, AMDTO: {}, VVDTO: { TDTO: {} }, ScreenID: 1, SearchString: 'User', ComboType: 'User' };
  const body = { ...session, ...asked, AccountID: 101, IDFieldValue: 1, Company: { CompanyID: 1, LocationID: 1 } };
  // Signing out is left out because it would end the session, and the operations after it would be
  // refused without having shown anything.
  for (const operation of Object.keys(handlers).filter((name) => name !== 'LogoutUser')) {
    const reply = JSON.stringify(await call(operation, body));
    // The second argument names the operation when the list is not empty, since the loop runs
    // through all of them in one test.
    expect(
      secrets.filter((secret) => reply.includes(secret)),
      operation,
    ).toEqual([]);
  }
  vi.restoreAllMocks();
});

test('wrong passwords make the place wait that they come from, and nobody else', async () => {
  const { login, password } = people.find(({ role }) => role === 'administrator')!;
  const type = (Password: string, from: string) => call('ValidateLogin', { UserName: login, Password }, from);
  // Sent at once, they are no more guesses than one after the other.
  const guesses = await Promise.all(Array.from({ length: 12 }, () => type('wrong', '10.0.0.7')));
  expect(new Set(guesses.slice(-2).map(({ Message }) => Message))).toEqual(new Set([expect.stringContaining('wait')]));
  // Even the right password has to wait at the address of the guesses, while the same person gets
  // in from another one. The wait belongs to the address, not to the login.
  expect(await type(password, '10.0.0.7')).toEqual({ Message: expect.stringContaining('wait') });
  expect((await type(password, '10.0.0.8')).UserSessionID).toBeTruthy();
});

test('nobody becomes a customer without the code that was sent, nor by guessing it', async () => {
  // This one object is part of `account` and of what `type` sends. Changing its EMail further down
  // therefore changes both.
  const AADTO = { EMail: 'selvi@vaigai.example' };
  const account = { AMDTO: { AccountName: 'Vaigai Books' }, ADDTO: { AccountPassword: 'kavithai' }, AADTO };
  const type = (ParentContract: string) => call('ValidateOTP', { ContractDTO: { AddressDTO: AADTO, ParentContract } });
  // Asks for a code, where 1 means that it was sent, and reads its six digits from the newest
  // letter.
  const newCode = async () => {
    expect(await call('GenerateAndSendOTP', { ContractDTO: { AddressDTO: AADTO }, PTDTO: null })).toBe(1);
    return /\d{6}/.exec(letters().at(-1)!)![0];
  };
  expect((await call('SaveAccountMaster', account)).Message).toMatch(/code/);

  const guessed = await newCode();
  // Five wrong tries use up a code, so the right one is refused on the sixth. The code requested
  // after that works again.
  for (let attempt = 0; attempt < 5; attempt++) expect(await type('12')).toBe('Invalid OTP');
  expect(await type(guessed)).toBe('Invalid OTP');

  expect(await type(await newCode())).toBe('');
  // A confirmed code speaks for its own mail address and for no other.
  const others = { ...account, AADTO: { EMail: 'other@vaigai.example' } };
  expect((await call('SaveAccountMaster', others)).Message).toMatch(/code/);
  const { AMDTO } = await call('SaveAccountMaster', account);
  // Sending the same account twice, as an impatient person may do, must lead to the same customer
  // and not to a second one.
  expect((await call('SaveAccountMaster', account)).AMDTO).toEqual(AMDTO);
  expect(JSON.stringify(book.store.get('Account', AMDTO.AccountID))).not.toContain('kavithai');

  // Another shop of the same name is another customer.
  AADTO.EMail = 'kumar@theni.example';
  expect(await type(await newCode())).toBe('');
  expect((await call('SaveAccountMaster', account)).AMDTO.AccountID).toBeGreaterThan(AMDTO.AccountID);
});

test('new codes bring no more guesses, and nobody is sent one letter after the other', async () => {
  const ContractDTO = { AddressDTO: { EMail: 'target@vaigai.example' } };
  // An address that the other tests don't name, so that the waiting caused here does not hold them
  // up.
  const from = '10.0.0.9';
  const replies: unknown[] = [];
  // Five codes are sent and the sixth request is told to wait. Each round makes four wrong tries,
  // one fewer than use up a single code in the test above, so asking for new codes would otherwise
  // allow endless guessing.
  for (let code = 0; code < 6; code++) {
    replies.push(await call('GenerateAndSendOTP', { ContractDTO, PTDTO: null }, from));
    for (let attempt = 0; attempt < 4; attempt++)
      await call('ValidateOTP', { ContractDTO: { ...ContractDTO, ParentContract: '12' } }, from);
  }
  expect(replies).toEqual([1, 1, 1, 1, 1, { Message: expect.stringContaining('wait') }]);
  // The sixth request brought no letter, so this is the fifth code. It has met eight wrong tries
  // by now and is refused although it is right.
  const ParentContract = /\d{6}/.exec(letters().at(-1)!)![0];
  expect(await call('ValidateOTP', { ContractDTO: { ...ContractDTO, ParentContract } }, from)).toBe('Invalid OTP');
});

test('while the disk is full, people sign in, read and leave', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const before = await signIn('clerk');
  // With `query_only` SQLite refuses to write on this connection, as it would fail on a full disk.
  // The update has to come first, since it would be refused too.
  book.database.exec(`UPDATE sessions SET seen = ${Date.now() - 120_000}; PRAGMA query_only = ON`);
  const sessions = [before, await signIn('clerk')];
  for (const session of sessions) expect((await call('GetUserVariable', session)).UserName).toBe('Arun Selvam');
  // Signing out can't be written at this moment, yet it must still hold once writing is possible
  // again.
  await call('LogoutUser', before);
  book.database.exec('PRAGMA query_only = OFF');
  expect((await call('GetUserVariable', before)).Message).toMatch(/^Invalid user session/);
  // Whoever signed in then goes on, and is signed out like everybody else when his access ends.
  expect((await call('GetUserVariable', sessions[1])).UserName).toBe('Arun Selvam');
  // This session began while nothing could be written. Ending the person's access has to reach it
  // all the same.
  endAccess(book.database, 'User', book.store.find('User', 'Arun Selvam')!.UserID);
  expect((await call('GetUserVariable', sessions[1])).Message).toMatch(/^Invalid user session/);
  vi.restoreAllMocks();
});

test('a server goes on when nothing takes what it tells, such as a file on a full disk', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-told-'));
  // Port 0 lets the system choose a free port, so the address has to be read from what the process
  // prints.
  const child = spawn(process.execPath, ['server/main.ts', '--port', '0', '--data', folder, '--empty']);
  onTestFinished(() => (child.kill(), rmSync(folder, { recursive: true })));
  const address = await new Promise<string>((resolve) => {
    child.stdout.on('data', (part) => {
      const [printed] = /http:\S+/.exec(String(part)) ?? [];
      if (printed) resolve(printed);
    });
  });
  // Closes the reading ends, so that whatever the server prints from now on fails. This has to
  // wait until the address has been read.
  child.stdout.destroy();
  child.stderr.destroy();
  // No text can be made of this password, which is a fault and is told.
  const told = { BookName: 'My Company', UserName: 'administrator', Password: { toString: 1 } };
  const sent = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(told) };
  // The error of a failed write may surface only after the reply, so a single answer would not
  // show that the process is still alive.
  for (let time = 0; time < 5; time++)
    expect(await (await fetch(`${address}/api/ValidateLogin`, sent)).text()).toContain('could not do this');
});

test('a number that no database could read again is refused', async () => {
  // 2 ** 60 lies far above 2 ** 53 - 1, the last whole number up to which JavaScript is exact.
  // SQLite would store it, but `node:sqlite` throws when it reads such a value as a plain number.
  const body = { ...(await signIn('administrator')), VVDTO: { TDTO: { ReferenceVouID: 2 ** 60 } } };
  expect(await call('SaveVoucher', body)).toEqual({ Message: 'A number is too large.' });
});

// A name without a dot is answered with a redirect to the address. A port in the `host` header is
// kept, and none is added where there was none.
test.each([
  ['shop', /^http:\/\/[^:]+\/login$/],
  ['shop:4000', /^http:\/\/[^:]+:4000\/login$/],
])('the plain name of a machine leads to its address: %s', async (host, location) => {
  const books = new Books();
  // No page is delivered in this test, so the data folder will do as the client's.
  const pages = await buildServer(books, { data, client: data });
  const reply = await pages.inject({ url: '/login', headers: { host } });
  expect(reply.headers.location).toMatch(location);
  await pages.close();
  books.close();
});
