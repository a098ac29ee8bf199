import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Books } from '../server/books.ts';

/** Writes the sample company once. The journeys of each file begin with a copy, and nothing is left of it at the end. */
export default function writeSample(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-sample-'));
  new Books(folder).close();
  process.env.SAMPLE_COMPANY = folder;
  return () => rmSync(folder, { recursive: true });
}
