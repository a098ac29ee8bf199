import type { Messages } from '../../kit/dialog/messages.ts';

/**
 * Whether a record of this name is to be made, because nobody has found one. Where something was found, Enter was more
 * likely meant to take it: the question then says so, and a second Enter makes nothing.
 */
export function wantsNew(messages: Messages, name: string, found: number): Promise<boolean> {
  const title = 'Do you want to create new?';
  if (!found) return messages.confirm(title, name, ['Save', 'Cancel']);
  const already = found === 1 ? 'One that fits is there already.' : `${found} that fit are there already.`;
  return messages.warn(title, `${name}\n${already} The arrow keys or a tap lead to them.`, ['Save', 'Cancel']);
}
