import { cleanGstNumber } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { dayText, later } from '../../basics/time.ts';

/*
 * A place can get another GST number, or its first one, in the middle of a year. What is dated before that day stays with what
 * held then. A record of a company at a location has the number that was typed last, and in `EarlierGSTNos` those before it.
 */

/** What a place said of itself to GST until a day, this one included. Without a number it filed with others of its state. */
export interface EarlierNumber {
  GSTNo: string;
  State: string;
  Until: string;
}

const earlierOf = (pair?: Data): readonly EarlierNumber[] => pair?.EarlierGSTNos ?? [];

/** The day from which the last number of a place holds; "" where it always did. */
export function numberBegins(pair?: Data): string {
  const last = earlierOf(pair).at(-1);
  return last ? later(last.Until, 1) : '';
}

/** Number and state of a place on a day. */
export const registeredOn = (pair: Data, day: string): Data =>
  earlierOf(pair).find(({ Until }) => day <= Until) ?? pair;

/** The days on which something of this changes at one of some places. */
export const turnsOf = (pairs: readonly Data[]): string[] =>
  [...new Set(pairs.flatMap((pair) => earlierOf(pair).map(({ Until }) => later(Until, 1))))].sort();

/**
 * The earlier numbers of a place after somebody has typed what holds `from` a day on. A number that begins when the one before did
 * corrects it, for all that was written under it.
 */
export function numbersBefore(before: Data | undefined, typed: Data, from: string): EarlierNumber[] {
  if (!from) return [];
  const known = earlierOf(before);
  const [was, is] = [before?.GSTNo, typed.GSTNo].map(cleanGstNumber);
  const isSame = !before || (was === is && before.State === typed.State);
  const ended: EarlierNumber[] = isSame
    ? [...known]
    : [...known, { GSTNo: was, State: String(before.State ?? ''), Until: '' }];
  const begins = ended.map((_, index) => (index ? later(ended[index - 1].Until, 1) : ''));
  const kept = ended.filter((_, index) => begins[index] < from);
  const last = kept.pop() ?? { GSTNo: '', State: String(before?.State ?? typed.State ?? '') };
  return [...kept, { ...last, Until: later(from, -1) }];
}

/** A place whose number before the last one is what somebody has `typed`: until now it was mistyped. */
export function withMended(pair: Data | undefined, typed: unknown): Data | undefined {
  const known = earlierOf(pair);
  if (typed === undefined || !known.length) return pair;
  return { ...pair, EarlierGSTNos: known.with(-1, { ...known.at(-1)!, GSTNo: cleanGstNumber(typed) }) };
}

/** What a form says of the numbers that a place had. The last of them can be mended there. */
export const toldBefore = (pair?: Data): Data => ({
  GSTNoFrom: dayText(numberBegins(pair)),
  GSTNoBefore: earlierOf(pair).at(-1)?.GSTNo,
  EarlierGSTNo: earlierOf(pair)
    .slice(0, -1)
    .map(({ GSTNo, Until }) => `${GSTNo || 'None of its own'} until ${dashedDay(Until)}`)
    .join(', '),
});
