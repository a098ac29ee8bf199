import type { Day } from './records/presets.ts';

/*
 * What sort of value each field holds that a request can say. Somebody may send a text where a number belongs: no sum, report or
 * paper could read it again.
 */

/** "field" is the name of a column, by which a row remembers what was typed there. */
export type Sort = 'number' | 'text' | 'flag' | 'day' | 'field';

/** The sort that follows from how a record declares a field, so that the compiler finds a wrong one. */
export type SortOf<Value> = unknown extends Value
  ? 'field'
  : [Day] extends [Value]
    ? 'day'
    : [Value] extends [boolean | undefined]
      ? 'flag'
      : [Extract<Value, number>] extends [never]
        ? 'text'
        : 'number';
