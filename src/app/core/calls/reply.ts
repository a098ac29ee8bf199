/**
 * How the reply of an operation is to be read:
 * - text: a bare text, "" when done, else the reason of the refusal
 * - record: done when its `Message` is empty or missing; a list has none
 * - confirmed: a record, done only when its `Message` is there and empty
 * - silent: a record, done only when it has no `Message` at all
 * - plain: a record, list, number or text that is taken as it comes
 */
export type ReplyKind = 'text' | 'record' | 'confirmed' | 'silent' | 'plain';

/** The reason for which the server refused, or undefined when it did what was asked. */
export function refusal(kind: ReplyKind, reply: any): string | undefined {
  if (kind === 'plain') return undefined;
  if (kind === 'text') return reply === '' ? undefined : asText(reply);
  const message = reply?.Message;
  if (kind === 'record') return message ? asText(message) : undefined;
  if (kind === 'confirmed') return message === '' ? undefined : asText(message);
  return message === undefined || message === null ? undefined : asText(message);
}

const asText = (reason: unknown): string => (typeof reason === 'string' ? reason : '');
