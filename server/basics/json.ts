import { Refusal } from './context.ts';
import { localTime } from './time.ts';

/**
 * What is read holds others up for a moment only. A voucher of 5,000 rows in batches stays below: it has 230 values for each,
 * because the rows are sent as a list and as its text.
 */
const mostValues = 1_500_000;

/** Reads a request. Instants become business time, so that whatever is stored or sent back names the day that was meant. */
export function readJson(text: string, most = mostValues): any {
  if (holdsMoreThan(most, text)) throw new Refusal('This is too much at once. Send it in smaller parts.');
  return inBusinessTime(JSON.parse(text));
}

const [comma, listBegins, recordBegins, quote, zone] = [...',[{"Z'].map((letter) => letter.charCodeAt(0));

/**
 * Whether a text may hold more values than that: each follows a comma or the beginning of a list or record. An instant takes as
 * long to read as ten others.
 */
function holdsMoreThan(most: number, text: string): boolean {
  let count = 0;
  for (let at = 0; at < text.length && count <= most; at++) {
    const letter = text.charCodeAt(at);
    if (letter === comma || letter === listBegins || letter === recordBegins) count++;
    else if (letter === quote && text.charCodeAt(at - 1) === zone) count += 10;
  }
  return count > most;
}

const isInstant = (text: string) => text.length < 40 && text.endsWith('Z') && /^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(text);

/** Goes through what was read by itself: the parser would take thirty times as long to hand over each value. */
function inBusinessTime(value: any): any {
  if (typeof value === 'string') return isInstant(value) ? localTime(new Date(value)) : value;
  // No database and no sum could read such a number again.
  if (typeof value === 'number' && !(Math.abs(value) <= Number.MAX_SAFE_INTEGER))
    throw new Refusal('A number is too large.');
  if (value === null || typeof value !== 'object') return value;
  if (Object.hasOwn(value, '__proto__')) delete value.__proto__;
  for (const key of Object.keys(value)) value[key] = inBusinessTime(value[key]);
  return value;
}
