import type { Messages } from '../kit/dialog/messages.ts';

/**
 * Hands a printed file to another program of the phone, such as a messenger, or opens it where the browser can't do that.
 * The file itself goes: whoever receives it reaches no address of the shop. `document` is what the person calls it.
 */
export async function shareFile(messages: Messages, document: string, address: string, name: string): Promise<void> {
  const content = await fetch(address).then(
    (reply) => (reply.ok ? reply.blob() : undefined),
    () => undefined,
  );
  if (!(await messages.ready(document, 'Share'))) return;
  const files = content ? [new File([content], name, { type: 'application/pdf' })] : [];
  if (!files.length || !navigator.canShare?.({ files })) return void window.open(address, '_blank', 'noopener');
  // Whoever closes the list of programs has changed their mind.
  await navigator.share({ files }).catch(() => undefined);
}
