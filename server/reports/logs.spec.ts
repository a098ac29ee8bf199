import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startTestServer } from '../testing/server.ts';

// On the first day of a year no ledger has anything to print.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { book, call, signIn, stop } = await startTestServer();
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
