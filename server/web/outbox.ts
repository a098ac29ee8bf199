import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Context } from '../basics/context.ts';
import { thisMoment } from '../basics/time.ts';

/** Lays letters and kitchen tickets into a folder, each under a name that no other ever had. */
export function outboxIn(folder: string): Context['outbox'] {
  let sent = 0;
  return (name, text) => {
    const time = thisMoment().replaceAll(':', '-');
    // A server that was started again within the same second counts from the beginning, past what the last one has laid there.
    while (!isLaid(join(folder, `${time} ${String(++sent).padStart(5, '0')} ${name}`), text));
  };
}

/** Writes a new file. Answers false when there is one of this name. */
function isLaid(file: string, text: string): boolean {
  try {
    writeFileSync(file, text, { flag: 'wx' });
    return true;
  } catch (failure) {
    if (failure instanceof Error && 'code' in failure && failure.code === 'EEXIST') return false;
    // A full disk still takes the name. Nobody shall find a ticket there that says nothing.
    rmSync(file, { force: true });
    throw failure;
  }
}
