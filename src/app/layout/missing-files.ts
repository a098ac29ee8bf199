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
  const [file = '/'] = /https?:\S+/.exec(message) ?? [];
  const reply = await fetch(file).catch(() => undefined);
  // In place of a file that it does not know, the server sends the first page.
  const isUpdated = !!reply?.ok && !!reply.headers.get('content-type')?.includes('html');
  const reason = isUpdated
    ? 'The program was updated. Save what you are working on, then reload this page.'
    : 'Unable to connect to server.';
  await messages.alert(reason, 'error');
}
