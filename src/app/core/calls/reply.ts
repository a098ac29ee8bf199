/**
 * How the reply of an operation is to be read:
 * - text: a bare text, "" when done, else the reason of the refusal
 * - record: done when its `Message` is empty or missing; a list, number or text has none and is taken as it comes
 * - confirmed: a record, done only when its `Message` is there and empty
 * - silent: a record, done only when it has no `Message` at all
 * - plain: whatever comes; the caller reads its `Message` itself
 */
export type ReplyKind = 'text' | 'record' | 'confirmed' | 'silent' | 'plain';

/** What the server says to whoever has no session, or none any more. Screens then lead to the sign-in. */
export const sessionEnded = 'Invalid user session. Please sign in again.';

/** What the server says of a voucher that somebody has deleted. */
export const noSuchVoucher = 'This voucher does not exist.';

/** The reason for which the server refused, or undefined when it did what was asked. */
export function refusal(kind: ReplyKind, reply: any): string | undefined {
  if (kind === 'plain') return undefined;
  if (kind === 'text') return reply === '' ? undefined : asText(reply);
  const message = reply?.Message;
  if (kind === 'record') return message ? asText(message) : undefined;
  if (kind === 'confirmed') return message === '' ? undefined : asText(message);
  return message === undefined || message === null ? undefined : asText(message);
}

const asText = (reason: unknown): string =>
  reason && typeof reason === 'string' ? reason : 'The server gave no reason for refusing this.';
