import type { Messages } from '../../../kit/dialog/messages.ts';
import { goToUnread } from '../../../kit/form/form.ts';

/**
 * Goes to a typed text that could not be understood, and says what is wrong with it. Answers whether there is one. Whoever types
 * one voucher after the other does not look up: without a word, the next one would go into that editor.
 */
export function tellUnread(messages: Messages): boolean {
  const complaint = goToUnread(document);
  if (complaint) void messages.alert(complaint);
  return !!complaint;
}
