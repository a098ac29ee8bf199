/*
 * Sends requests of chosen size and order to a running test server and checks which ones are
 * refused, and with what words. One server and the sessions of a customer and a clerk serve all
 * calls. The last test needs none of them: it lays letters straight into a folder of its own. Most
 * sizes are chosen against the limits in receiving.ts.
 */
import { mkdtempSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { startTestServer } from '../testing/server.ts';
import { outboxIn } from './outbox.ts';

const { call, signIn, stop } = await startTestServer();
afterAll(stop);

/**
 * More than the 100,000 bytes in which the session has to be named, so one that follows the
 * picture is not found.
 */
const picture = { Picture: 'x'.repeat(200_000) };
const empty = (count: number) => ({ Voucher: { Rows: Array.from({ length: count }, () => ({})) } });
const moments = (count: number) => ({ Rows: Array.from({ length: count }, () => '2026-12-24T06:00:00.000Z') });
const [customer, clerk] = [await signIn('customer'), await signIn('clerk')];

// 20,000 letters are more than the 10,000 bytes that need no session, and 34,000,000 are more than
// the 33,554,432 that anybody may send.
test.each([
  ['a stranger', picture, /^Invalid user session/],
  ['a stranger with more than a name', { Picture: 'x'.repeat(20_000) }, /^Invalid user session/],
  ['who was signed out', { UserSessionID: 'gone', ...picture }, /^Invalid user session/],
  ['a customer with a picture', { ...customer, ...picture }, undefined],
  ['a customer who says only at the end who he is', { ...picture, ...customer }, /^Invalid user session/],
  ['a customer with more rows than anybody types', { ...customer, ...empty(200_000) }, /too much/],
  ['a customer with more moments than anybody types', { ...customer, ...moments(30_000) }, /too much/],
  ['a clerk with a long voucher', { ...clerk, ...empty(700_000) }, undefined],
  ['a clerk with more rows than anybody types', { ...clerk, ...empty(800_000) }, /too much/],
  ['a customer with more than memory should hold', { ...customer, Picture: 'x'.repeat(34_000_000) }, /too large/],
])('large requests: %s', async (_, body, refusal) => {
  const { Message } = await call('GetUserVariable', body);
  // Without a refusal this expects undefined: an accepted request must bring no Message.
  expect(Message).toEqual(refusal && expect.stringMatching(refusal));
});

const endless = 'x '.repeat(40_000);
/**
 * One entry more than a list may have.
 */
const rows = Array.from({ length: 100_001 }, () => ({}));

test.each<[what: string, operation: string, said: Data, refusal: RegExp]>([
  ['a code', 'GetProductByCode', { SearchString: endless }, /"Search String" has 2,000 letters at most/],
  ['a scanned one', 'POSSelectProduct', { VVDTO: { TxtProductCodeText: endless } }, /2,000 letters at most/],
  ['a name', 'SaveTransport', { TransportDTO: { TransportName: endless } }, /"Transport Name" has 2,000 letters/],
  ['a text in the place of a list', 'SaveChangeRates', { PULDTO: {}, PLDetailsDT: endless }, /2,000 letters/],
  ['a list', 'SaveChangeRates', { PULDTO: {}, PLDetailsDT: rows }, /100,000 entries at most/],
])('%s without end keeps nobody waiting', async (_, operation, said, refusal) => {
  const reply = await call(operation, { ...clerk, ...said });
  expect(reply.Message ?? reply).toMatch(refusal);
});

test('what a customer asks for at once is done one after the other, and what others ask for comes between', async () => {
  let done = 0;
  const many = Array.from({ length: 50 }, () => call('GetUserVariable', customer).then(() => done++));
  // Asked for after the customer's fifty. Once it is answered, "done" tells how many of those went
  // before it.
  await call('GetUserVariable', clerk);
  expect(done).toBeLessThan(10);
  await Promise.all(many);
});

// Both outboxes count from 1. Within the same second the later one finds 00001 to 00003 taken and
// goes on to 00004, so three letters each make six files.
test('letters that were laid before a server was started again stay', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-outbox-'));
  for (const send of [outboxIn(folder), outboxIn(folder)]) for (const text of 'abc') send('ticket.txt', text);
  expect(readdirSync(folder)).toHaveLength(6);
});
