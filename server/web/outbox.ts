import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { thisMoment } from '../basics/time.ts';

/** Lays a letter or kitchen ticket, and answers its file. */
export type Outbox = (name: string, text: string) => string;

/** Lays letters and kitchen tickets into a folder, each under a name that no other ever had. */
export function outboxIn(folder: string): Outbox {
  let sent = 0;
  return (name, text) => {
    const time = thisMoment().replaceAll(':', '-');
    // A server that was started again within the same second counts from the beginning, past what the last one has laid there.
    for (;;) {
      const file = join(folder, `${time} ${String(++sent).padStart(5, '0')} ${name}`);
      if (isLaid(file, text)) return file;
    }
  };
}

/**
 * What one request lays, and how that is taken back. A letter can still be laid when the book has no room left for what the
 * letter says: the kitchen would cook what nobody has ordered.
 */
export function outboxOfRequest(lay: Outbox) {
  const laid: string[] = [];
  return {
    outbox: (name: string, text: string): void => void laid.push(lay(name, text)),
    takeBack: (): void => laid.forEach((file) => rmSync(file, { force: true })),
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
