import type { Data } from '../../src/app/kit/data.ts';
import { Refusal } from './context.ts';

/** Lists show the texts of many records at once. So none is longer than people write by hand. */
const longest = 2000;

export function refuseLongTexts(record: Data): void {
  const long = Object.values(record).find((value) => typeof value === 'string' && value.length > longest);
  if (long) throw new Refusal(`A text has ${longest.toLocaleString('en-US')} letters at most. Please shorten it.`);
}
