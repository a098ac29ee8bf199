import { randomUUID } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Context } from './context.ts';

/** Keeps a file for the client and answers its name. It is open to whoever knows that name, so nobody can guess it. */
export function keepFile({ files }: Context, name: string, content: string | Buffer): string {
  const own = `${randomUUID()}-${name.replace(/[ /\\]/g, '-')}`;
  writeFileSync(join(files, own), content);
  return own;
}
