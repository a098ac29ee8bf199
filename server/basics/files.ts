import { randomUUID } from 'node:crypto';
import { chmodSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type Context, Refusal } from './context.ts';

export function makeFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true });
  } catch (failure) {
    // That is what Node makes of a disk which can only be read.
    const isReadOnly = failure instanceof Error && 'code' in failure && failure.code === 'ENOENT';
    throw isReadOnly ? Object.assign(failure, { code: 'EROFS' }) : failure;
  }
}

/**
 * Makes the folder of the books, which is for nobody else on this machine: older versions left it open. One that belongs to
 * somebody else, or that everybody shares, as /tmp is, stays as it is.
 */
export function makeOwnFolder(folder: string): void {
  makeFolder(folder);
  const { mode, uid } = statSync(folder);
  const [isOpen, isShared] = [mode & 0o077, mode & 0o1000];
  if (isOpen && !isShared && uid === process.getuid?.()) chmodSync(folder, 0o700);
}

/**
 * Keeps a printed file for the client and answers its name. It is open to whoever knows that name, so nobody can guess it.
 * It is gone after a day: what has to stay belongs into the book.
 */
export function keepFile({ files }: Context, name: string, content: string | Buffer): string {
  // Files with signs that mean something in an address are not found there, however these are written. Others Windows takes in no name.
  let own = name.replace(/[ /\\,&+:;=@$?*"<>|]+/g, '-');
  // No disk takes a name of more than 255 bytes, and letters of Indian scripts have three each.
  while (Buffer.byteLength(own) > 200) own = own.replace(/.(\.\w+)?$/su, '$1');
  own = `${randomUUID()}-${own}`;
  writeFileSync(join(files, own), content);
  return own;
}

export const noLongerKept = 'This document is no longer kept. Please print it again.';

/** A kept file by the address that the client has of it, and what people call it. */
export function keptFile({ files }: Context, address: unknown): { name: string; content: Buffer } {
  const own = basename(decodeURIComponent(String(address ?? '')));
  // The name begins after the part that nobody can guess.
  if (existsSync(join(files, own)) && own.length > 37)
    return { name: own.slice(37), content: readFileSync(join(files, own)) };
  throw new Refusal(noLongerKept);
}

const day = 24 * 60 * 60_000;

/** Removes the files that were printed more than a day ago. */
export function removeOldFiles(folder: string): void {
  for (const name of readdirSync(folder)) {
    const file = join(folder, name);
    if (statSync(file).mtimeMs < Date.now() - day) rmSync(file, { recursive: true, force: true });
  }
}
