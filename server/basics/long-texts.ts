import { type Data, words } from '../../src/app/kit/data.ts';
import { Refusal } from './context.ts';

/** Lists show the texts of many records at once, and every code is looked for. So none is longer than people write by hand. */
const longest = 2000;

/** Letters, terms and files are longer, and so are the names and ids of all that somebody has ticked in a list. */
const longer =
  /^Selected|(JSON|AsBase64|Picture|Body|Signature|Message|Template|Description|Notes|Declaration|Remarks\d|Matrix\d+|Custom\d+|IDs|Names)$/;

/** Records that hold what nobody typed: a photograph, and the row of a report, which is sent back as it came. */
const untyped = ['DocDTO', 'RData'];

/** Nobody has so many goods, bills or labels in a list. */
const mostEntries = 100_000;

export function refuseLongTexts(record: Data): void {
  for (const [field, value] of Object.entries(record))
    if (typeof value === 'string' && value.length > longest && !longer.test(field))
      throw new Refusal(
        `"${words(field)}" has ${longest.toLocaleString('en-US')} letters at most. Please shorten what stands there.`,
      );
}

/**
 * Refuses what would keep others waiting while it is looked for or gone through: a code, a name or a list without end. It is asked
 * before any operation.
 */
export function refuseEndless(body: Data): void {
  refuseLongTexts(body);
  for (const [name, value] of Object.entries(body)) {
    if (Array.isArray(value) && value.length > mostEntries)
      throw new Refusal(`A list has ${mostEntries.toLocaleString('en-US')} entries at most.`);
    const isTyped = value && typeof value === 'object' && !Array.isArray(value) && !untyped.includes(name);
    if (isTyped) refuseLongTexts(value);
  }
}
