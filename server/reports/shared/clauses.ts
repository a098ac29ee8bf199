import { blankOf, type Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';

/** A part of a query, with its values. */
export type Clause = [sql: string, ...values: (string | number)[]];

export const among = (column: string, values: Iterable<unknown>): Clause => [
  `${column} IN (SELECT value FROM json_each(?))`,
  JSON.stringify([...values]),
];

/** A question to the book for the rows that meet all conditions; `rest` groups and sorts them. */
type Query = [context: Context, select: Clause, conditions: Clause[], rest?: string];

/**
 * Asks it. The database's own records would be read and copied ten times as slowly as plain ones, and reports do that with a
 * hundred thousand: so it answers lists, of which `toRecord` makes these.
 */
function ask([{ database }, select, conditions, rest = '']: Query) {
  const condition = conditions.map(([sql]) => sql).join(' AND ');
  const statement = database.prepare(`${select[0]} WHERE ${condition} ${rest}`);
  statement.setReturnArrays(true);
  const names = statement.columns().map(({ name }) => name);
  const blank = blankOf(names);
  const toRecord = (values: any): Data => {
    const record = { ...blank };
    for (let at = 0; at < names.length; at++) record[names[at]] = values[at];
    return record;
  };
  return { statement, values: [select, ...conditions].flatMap(([, ...values]) => values), toRecord };
}

/** The rows one after the other, for those who keep few of very many. */
export function* eachWhere(...query: Query): Generator<Data> {
  const { statement, values, toRecord } = ask(query);
  for (const row of statement.iterate(...values)) yield toRecord(row);
}

/** All rows at once, which takes half the time. */
export function rowsWhere(...query: Query): Data[] {
  const { statement, values, toRecord } = ask(query);
  return statement.all(...values).map(toRecord);
}
