import { basename } from 'node:path';
import { parseArgs, type ParseArgsOptionsConfig } from 'node:util';

/** A failure of the machine or of a stored book, told in a sentence that says what to do. */
export class Failure extends Error {}

/** What the system and the database call it, and what it means for people. */
const reasons: [codes: readonly (string | number)[], sentence: string][] = [
  [['ENOSPC', 'EDQUOT', 13], 'The disk is full. Make room on it, then try again.'],
  [
    ['EACCES', 'EPERM', 'EROFS', 8, 14],
    'The folder or the file cannot be written. Give this user the right to write there.',
  ],
  [['ENOTDIR', 'EEXIST'], 'This is a file, not a folder. Choose a folder with --data.'],
  [[11, 26], 'The book is damaged. Stop the server and put back a copy: the README says how.'],
  [[5, 6], 'Another program is using the book. End that one, then try again.'],
];

/** The same failure with a name that people understand; one that nobody knows stays as it is. */
export function named(failure: unknown, file = ''): unknown {
  if (failure instanceof Failure || !(failure instanceof Error)) return failure;
  const { code, errcode, cause, path } = failure as Error & { code?: string; errcode?: number; path?: string };
  // The database adds details above the first eight bits.
  const known = reasons.find(([codes]) => codes.includes(code ?? '') || codes.includes((errcode ?? 0) & 255));
  const name = file && basename(path ?? file);
  if (known) return new Failure(name ? `${name}: ${known[1]}` : known[1], { cause: failure });
  const inner = cause && named(cause, file);
  return inner instanceof Failure ? inner : failure;
}

/** Ends the program with one sentence, unless the failure is one that only a developer understands. */
export function stop(failure: unknown): never {
  if (!(failure instanceof Failure)) throw failure;
  console.error(failure.message);
  process.exit(1);
}

/** Reads what stands behind the command. */
export function readOptions<Options extends ParseArgsOptionsConfig>(options: Options) {
  try {
    return parseArgs({ options }).values;
  } catch (failure) {
    const [sentence] = (failure as Error).message.split('. ');
    return stop(new Failure(`${sentence}. There are: --${Object.keys(options).join(', --')}`));
  }
}
