import type { Data } from '../../../src/app/kit/data.ts';
import { dayOf, today } from '../../basics/time.ts';

/*
 * Tax rates, prefixes and prices hold from a day on. Forms show the last one, and people type the next one over it.
 * What has applied already stays, or bills of today would change by what is meant for next month.
 */

/** Whether somebody has typed what holds later over what holds by now. */
export function isNext(before: Data | undefined, typed: Data): before is Data {
  const [from, day] = [before, typed].map((row) => dayOf(row?.ApplicableFrom));
  return !!before && from <= today() && from < day;
}

/**
 * A list as somebody has sent it, with the rows that he has typed the next one over: that gets an id of its own. Whoever has
 * written down both by himself has said all.
 */
export function withApplied(stored: readonly Data[], sent: readonly Data[], id: string): Data[] {
  const isSent = ({ ApplicableFrom }: Data) => sent.some((row) => dayOf(row.ApplicableFrom) === dayOf(ApplicableFrom));
  return sent.flatMap((row) => {
    const before = stored.find((other) => other[id] && other[id] === row[id]);
    if (!isNext(before, row)) return [row];
    return [...(isSent(before) ? [] : [before]), { ...row, [id]: 0 }];
  });
}
