import { lostConnection } from '../core/ask.ts';
import type { Messages } from '../kit/dialog/messages.ts';

/*
 * Screens and dialogs are fetched when they are first opened. That fails when the server is away, and for good when it has
 * got a newer version of the program since this page was loaded: the files have other names there.
 */

/** Whether this is what browsers throw when a part of the program cannot be fetched. */
export const isMissingFile = (failure: unknown): failure is Error =>
  failure instanceof Error && /import.*module|module.*import/i.test(failure.message);

/** Says why a part of the program is missing, and what helps. */
export async function tellMissingFile({ message }: Error, messages: Messages): Promise<void> {
  const [file] = /https?:\S+/.exec(message) ?? [];
  const reply = await fetch(file ?? '/').catch(() => undefined);
  // In place of a file that it does not know, the server sends the first page.
  const isUpdated = file && reply?.headers.get('content-type')?.includes('html');
  // A file that could not be fetched once is never asked for again by some browsers, until the page is reloaded.
  const reason = !reply?.ok
    ? lostConnection
    : `${isUpdated ? 'The program was updated.' : 'A part of the program is missing.'} Save what you are working on, then reload this page.`;
  await messages.alert(reason, 'error');
}

const pause = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

/**
 * Has the browser keep all parts of the program, so that a lost line leaves no screen or dialog shut. Each part names those
 * that it may open.
 */
export async function keepAllFiles(): Promise<void> {
  // What the person opened comes first.
  await pause(5);
  const files = new Set(Array.from(document.scripts, ({ src }) => src).filter(Boolean));
  for (const file of files) {
    let text: string | undefined;
    while (text === undefined) {
      text = await fetch(file, { priority: 'low' })
        .then((reply) => reply.text())
        .catch(() => undefined);
      if (text === undefined) await pause(30);
    }
    for (const [name] of text.matchAll(/(?:chunk|worker)-[\w-]+\.js|pdf\.worker\.min\.mjs/g))
      files.add(new URL(name, file).href);
  }
}
