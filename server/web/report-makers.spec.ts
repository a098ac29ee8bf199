/*
 * Checks prints, reports and the packing of replies on a book that is stored in a folder. The
 * first tests go through the test server with two sessions and share its book, so what one of them
 * saves is there for those that follow. The last two hand jobs on the same book file straight to
 * ReportMakers of their own, and have to close these themselves.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync, zstdDecompressSync } from 'node:zlib';
import { afterAll, expect, test, vi } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startTestServer } from '../testing/server.ts';
import { ReportMakers } from './report-makers.ts';

// Only stored books are read by processes of their own.
const folder = mkdtempSync(join(tmpdir(), 'zorvik-reports-'));
const { book, call, data, send, signIn, stop } = await startTestServer(folder);
afterAll(async () => {
  await stop();
  rmSync(folder, { recursive: true });
});
const sessions = { administrator: await signIn('administrator'), clerk: await signIn('clerk') };
/**
 * What a test passes in the body comes last, and so replaces a session field or Company of the
 * same name.
 */
const ask = (operation: string, body: Data, who: keyof typeof sessions = 'administrator') =>
  call(operation, { ...sessions[who], Company: { CompanyID: 1, LocationID: 1 }, ...body });

test('a print is counted once, whatever copies were asked for', async () => {
  const { VouID } = book.database.prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Sale' LIMIT 1").get()!;
  // Of 90,004 entries two kinds remain: repeats and the unknown name drop out, and Original stands
  // first in the log though Duplicate was asked for first.
  const ListOfCopies = ['Duplicate', 'Original', 'Original', 'Anything', ...Array(9e4).fill('Duplicate')];
  const file = await ask('PrintReport', { VouID, ListOfCopies, FromMasters: false });
  expect(existsSync(join(data, 'files', file))).toBe(true);
  expect(book.database.prepare('SELECT PrintCount FROM vouchers WHERE VouID = ?').get(VouID)).toEqual({
    PrintCount: 1,
  });
  const said = book.database.prepare("SELECT Remarks FROM actions WHERE VouID = ? AND Action = 'Printed'").all(VouID);
  expect(said).toEqual([{ Remarks: 'Original, Duplicate' }]);
});

test('a report shows what was saved a moment ago, and refuses as the server does', async () => {
  const report = (who?: keyof typeof sessions) =>
    ask('report', { ScreenID: idOf('AccountList'), RptDTO: { Status_Sort: 'All' } }, who);
  const before = (await report()).ReportData.length;
  // The server saves this, while the report is read through another connection. Each job there
  // begins and ends its own transaction: one left open would go on showing the old list.
  await ask('CreateAndReturnAccountID', { AMDTO: { AccountName: 'Just Opened' } });
  expect((await report()).ReportData).toHaveLength(before + 1);
  expect(await report('clerk')).toEqual({ Message: 'Permission denied.' });
});

// The server's own order decides, so zstd wins though it is named last. "q=0" excludes a way, and
// capital letters make no difference.
test.each([
  ['gzip, deflate, br, zstd', 'zstd'],
  ['gzip, deflate', 'gzip'],
  ['zstd;q=0, GZIP;q=0.5', 'gzip'],
  ['gzip;q=0, br', undefined],
  ['', undefined],
])('replies travel as the browser can unpack them: %s', async (accepted, packing) => {
  const headers = { 'accept-encoding': accepted };
  const unpack = packing === 'zstd' ? zstdDecompressSync : packing ? gunzipSync : (bytes: Buffer) => bytes;
  const session = { ...sessions.administrator, Company: { CompanyID: 1, LocationID: 1 } };
  const report = { ...session, ScreenID: idOf('AccountList'), RptDTO: { Status_Sort: 'All' } };
  // One is made in a process of its own, the other by the server itself.
  for (const [operation, body] of Object.entries({ report, products: { ...session, RptDTO: {} } })) {
    const [plain, reply] = [await send(operation, body), await send(operation, body, { headers })];
    expect(reply.headers['content-encoding'], operation).toBe(packing);
    expect(unpack(reply.rawPayload).toString()).toBe(plain.payload);
    if (packing) expect(reply.rawPayload.length).toBeLessThan(plain.rawPayload.length / 2);
  }
  // A refusal this short stays below the 2,000 characters from which replies are packed, so it can
  // be read as it is though packing was offered.
  const refused = await send('report', { ...report, ...sessions.clerk }, { headers });
  expect(refused.json()).toEqual({ Message: 'Permission denied.' });
});

test('nothing is kept of what was refused', async () => {
  const warned = vi.fn();
  process.on('warning', warned);
  // Node warns from the eleventh listener of one event on, so twelve refusals suffice if each
  // leaves one behind.
  for (let n = 0; n < 12; n++) await ask('report', { ScreenID: idOf('AccountList'), RptDTO: {} }, 'clerk');
  // Such a warning is emitted a little later. Without this wait the check could come before it.
  await new Promise((resolve) => setImmediate(resolve));
  // The system warns of listeners that nobody takes away.
  expect(warned).not.toHaveBeenCalled();
  process.off('warning', warned);
});

test('what nobody waits for any more keeps no process from others', async () => {
  const makers = new ReportMakers();
  const body = { Company: { CompanyID: 1, LocationID: 1 }, ScreenID: idOf('AccountList'), RptDTO: {} };
  const caller = { kind: 'User', id: 1 } as const;
  const job = { file: book.file!, operation: 'report', body, caller, files: join(data, 'files') };
  const left = new AbortController();
  const asked = Array.from({ length: 12 }, () => makers.run(job, left.signal));
  setTimeout(() => left.abort(), 20);
  // The set folds twelve outcomes into one: a single run that was fulfilled would make it differ.
  expect(new Set((await Promise.allSettled(asked)).map(({ status }) => status))).toEqual(new Set(['rejected']));
  expect(await makers.run(job)).toBeTruthy();
  await makers.close();
});

test('whoever asks for more than memory holds is told so, and takes nobody along', async () => {
  const makers = new ReportMakers(12);
  const caller = { kind: 'User', id: 1 } as const;
  const job = { file: book.file!, operation: 'report', body: {}, caller, files: join(data, 'files') };
  // Waits for both outcomes, where Promise.all would give up at the first rejection and leave the
  // other unchecked.
  const asked = await Promise.allSettled([makers.run(job), makers.run(job)]);
  for (const one of asked) expect(String((one as PromiseRejectedResult).reason)).toContain('Choose a shorter period.');
  await makers.close();
});
