import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../test-server.ts';
import { Paper } from './paper.ts';
import { inWords } from './words.ts';

test.each([
  [0, 'Zero Rupees Only'],
  [0.5, 'Zero Rupees And Fifty Paise Only'],
  [19, 'Nineteen Rupees Only'],
  [100_303.5, 'One Lakh Three Hundred Three Rupees And Fifty Paise Only'],
  [10_000_000, 'One Crore Rupees Only'],
  [
    1_234_567_890,
    'One Hundred Twenty Three Crore Forty Five Lakh Sixty Seven Thousand Eight Hundred Ninety Rupees Only',
  ],
])('%d in words', (amount, words) => expect(inWords(amount)).toBe(words));

test.each([
  ['Murugan Stores', ['Mukta-Regular']],
  ['முருகன் Stores', ['Mukta-Regular', 'MuktaMalar-Regular']],
  ['श्री Stores', ['Mukta-Regular', 'Mukta-Regular']],
])('%s is written in fonts that have its letters', async (name, fonts) => {
  const paper = new Paper('Names');
  paper.page();
  paper.text(name);
  const file = (await paper.bytes()).toString('latin1');
  const used = [...file.matchAll(/\/FontName \/[A-Z]+\+([\w-]+)/g)].map(([, font]) => font);
  expect(used.sort()).toEqual(fonts);
});

test('every kind of voucher prints, a sheet for each copy', async () => {
  const { data, book, call, signIn, stop } = await startTestServer();
  const body = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 }, VTPID: 1 };
  for (const { VouID } of book.database
    .prepare('SELECT max(VouID) AS VouID FROM vouchers GROUP BY VoucherType')
    .all()) {
    const name = await call('PrintReport', { ...body, VouID, ListOfCopies: ['Original', 'Duplicate'] });
    const file = readFileSync(join(data, 'files', name), 'latin1');
    expect([file.slice(0, 5), file.match(/\/Type \/Page\b/g)?.length]).toEqual(['%PDF-', 2]);
  }
  await stop();
}, 60_000);
