import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startClerk } from '../testing/clerk.ts';

// On the first day of a year no ledger has anything to print.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { book, call, people, signIn, stop, type } = await startClerk();
afterAll(stop);
const sessions = [await signIn('administrator'), await signIn('clerk'), await signIn('customer')];
const ask = (operation: string, body: Data) =>
  call(operation, { ...body, ...sessions[0], Company: { CompanyID: 1, LocationID: 1 } });
const run = (screen: Screen, RptDTO: Data = {}) => ask('report', { ScreenID: idOf(screen), RptDTO });

test('logs tell who signed in and what was written to whom, and no codes', async () => {
  const signIns = (await run('UserLoggedInReport')).ReportData;
  expect(signIns.map(({ UserName }: Data) => UserName)).toEqual(['Sri Kanchana Stores', 'Arun Selvam', 'Meenakshi']);
  const { VouID } = book.database.prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Sale'").get()!;
  const mail = { EmailTo: 'office@example.in', EmailFrom: '', Subject: 'Invoice', EmailBody: '<p>Dear customer,</p>' };
  const { ColumnName } = await ask('PrintReportDetails', {
    ScreenID: idOf('Ledger'),
    RptDTO: { AccountIDs: '101', RegisterType: '' },
  });
  await ask('SendEmail', { EVDTO: { ...mail, VouID, Attachment: ColumnName } });
  const { ReportData } = await run('EmailCommunicationReport');
  expect(ReportData).toMatchObject([{ Email: 'office@example.in', MailSubject: 'Invoice', Message: 'Dear customer,' }]);
  expect((await run('GiftVoucherReport')).Message).toBe('No gift vouchers are kept here.');
});

test('registers tell at which computer a voucher was written, and in whose session', async () => {
  const { database, store } = book;
  const { VouID } = database.prepare("SELECT max(VouID) AS VouID FROM vouchers WHERE VoucherType = 'Sale'").get()!;
  database
    .prepare("INSERT INTO sign_ins (At, UserID, Person, Workstation) VALUES ('2001-01-01T09:05:00', 2, 'Arun', 'Till')")
    .run();
  database
    .prepare(
      "INSERT INTO actions (VouID, At, Action, Person, Remarks, UserID) VALUES (?, '2001-01-01T10:00:00', 'Saved', 'Arun', '', 2)",
    )
    .run(VouID);
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, EnableSessionsAndDayClosing: true } });
  const written = async () =>
    (await run('SalesRegister', { RegisterType: 'General Register' })).ReportData.find(
      (row: Data) => row.VouID === VouID,
    );
  expect(await written()).toMatchObject({ WorkStation: 'Till', SessionDetails: '' });
  store.put('Location', { ...store.get('Location', 1), MaintainSessions: true });
  expect(await written()).toMatchObject({ WorkStation: 'Till', SessionDetails: 'Arun, since 01/01/2001 09:05' });
});

test('a cashier who works at two tills has written each bill where he did', async () => {
  const { login, password } = people.find(({ role }) => role === 'administrator')!;
  const tills = ['10.0.0.1', '10.0.0.2'];
  const signedIn: Data[] = [];
  for (const till of tills) signedIn.push(await call('ValidateLogin', { UserName: login, Password: password }, till));
  const bills: number[] = [];
  for (const [at, till] of tills.entries()) {
    const bill = await type('GST Invoice', 102, { goods: [[1, 1]] });
    const { UserSessionID } = signedIn[at];
    const asked = { ...bill, UserSessionID, Company: { CompanyID: 1, LocationID: 1 } };
    bills.push((await call('SaveVoucher', asked, till)).Transaction.VouID);
  }
  const { ReportData } = await run('SalesRegister', { RegisterType: 'General Register', VouIDs: bills.join() });
  expect(ReportData.map(({ WorkStation }: Data) => WorkStation)).toEqual(tills);
});
