import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Books } from '../books.ts';
import { buildServer } from '../web/app.ts';
import type { Context } from './context.ts';
import { keepFile } from './files.ts';

test('what is printed can be opened, whatever it is called', async () => {
  const data = mkdtempSync(join(tmpdir(), 'zorvik-files-'));
  const books = new Books();
  const server = await buildServer(books, { data });
  const context = { files: join(data, 'files') } as Context;
  for (const name of [
    'Ledger, Marudham Traders, until 24-12-2026',
    'A&B: 1+1=2; 50% @ $5?',
    'Sale 12/26-27',
    'Ledger, M/s "Royal" <Chennai> | *',
    'கணக்கு',
    'கணக்கு '.repeat(20),
  ]) {
    const kept = keepFile(context, `${name}.pdf`, name);
    // Windows takes no file that is called so.
    expect(kept).not.toMatch(/[<>:"/\\|?*]/);
    const { statusCode, body } = await server.inject({ url: `/Files/${encodeURIComponent(kept)}` });
    expect([statusCode, body]).toEqual([200, name]);
  }
  await server.close();
  books.close();
  rmSync(data, { recursive: true });
});
