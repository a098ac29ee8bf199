import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { startTestServer } from '../testing/server.ts';

const { book, ask, data, letters, stop } = await startTestServer();
afterAll(stop);

/** The words of a header, as a mail program reads them. */
const read = (mail: string, name: string): string =>
  (new RegExp(`^${name}: (.*(?:\\n .*)*)`, 'm').exec(mail)?.[1] ?? '')
    .replace(/\?=\n =\?/g, '?==?')
    .replace(/=\?UTF-8\?B\?(.*?)\?=/g, (_, word) => String(Buffer.from(word, 'base64')));

test('an invoice travels in its letter, from the address that the company has now', async () => {
  const { VouID } = book.database.prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Sale' LIMIT 1").get()!;
  const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID: 1 } });
  await ask('SaveCompany', { CMDTO, LCMDTO: { ...LCMDTO, EMail: 'bills@marudham.example' } });
  book.store.put('User', { ...book.store.get('User', 1), ReplyTo: 'meenakshi@marudham.example' });
  const Attachment = `/Files/${encodeURIComponent(await ask('PrintReport', { VouID, ListOfCopies: [] }))}`;
  const EVDTO: Data = { ...(await ask('LoadEmailValues', { EVDTO: { VouID } })), EmailTo: 'a@b.example', Attachment };
  expect(EVDTO.EmailFrom).toBe('bills@marudham.example');
  const Subject = 'உங்கள் விலைப்பட்டியல்: invoice for Ponni & Sons';
  expect(await ask('SendEmail', { EVDTO: { ...EVDTO, Subject } })).toBe('');

  const mail = letters().at(-1)!;
  expect(['To', 'From', 'Reply-To', 'Subject'].map((name) => read(mail, name))).toEqual([
    'a@b.example',
    '"Marudham Traders" <bills@marudham.example>',
    'meenakshi@marudham.example',
    Subject,
  ]);
  const [, file = ''] = /filename[^\n]*\.pdf\n.*\n\n([^-]+)/.exec(mail) ?? [];
  expect(Buffer.from(file, 'base64').subarray(0, 5).toString()).toBe('%PDF-');

  expect(await ask('SendEmail', { EVDTO: { ...EVDTO, Attachment: join(data, 'outbox', 'x') } })).toMatch(
    /print it again/,
  );
});
