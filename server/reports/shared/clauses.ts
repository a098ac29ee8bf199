import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';

/** A part of a query, with its values. */
export type Clause = [sql: string, ...values: (string | number)[]];

export const among = (column: string, values: Iterable<unknown>): Clause => [
  `${column} IN (SELECT value FROM json_each(?))`,
  JSON.stringify([...values]),
];

/** Asks the book for the rows that meet all conditions, one after the other; `rest` groups and sorts them. */
export const eachWhere = ({ database }: Context, select: Clause, conditions: Clause[], rest = ''): Iterable<Data> =>
  database
    .prepare(`${select[0]} WHERE ${conditions.map(([sql]) => sql).join(' AND ')} ${rest}`)
    .iterate(...[select, ...conditions].flatMap(([, ...values]) => values));

export const rowsWhere = (...query: Parameters<typeof eachWhere>): Data[] => [...eachWhere(...query)];
