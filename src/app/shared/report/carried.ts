import { blankOf, type Data } from '../../kit/data.ts';
import type { Shown } from './conditions.ts';
import { fieldsOf, type Layout } from './layout.ts';
import { layouts } from './layouts/index.ts';
import { fieldsOf as fieldsInPivot, isPivot } from './pivot-fields.ts';
import { isOwnColumn } from './tables.ts';

/*
 * What the rows of a report carry to the client: the fields that its tables can show, and those by which a row is opened. The
 * server knows far more of a bill or an article, and a phone would have to load all of it.
 */

/** By these somebody opens what a row stands for, or ticks it: its voucher, its master, or the report behind it. */
const opening =
  `VouID CrVouID DrVouID InVouID OutVouID BatchID TaskID ContractID ContractRecurrenceID AccountID CrAccountID
  DrAccountID GroupID ProductID SalesPersonUserID LocationID Heading`.split(/\s+/);

/** Of which place a row tells. */
const places = ['Company', 'Location'];

/** Rows can be a hundred thousand, each with a hundred fields: only the wanted ones are looked up. */
const withOnly = (rows: readonly Data[], fields: Iterable<string>): Data[] => {
  const wanted = [...new Set(fields)];
  const blank = blankOf(wanted);
  return rows.map((row) => {
    const told = { ...blank };
    // What a row doesn't have is undefined here, and so no part of the reply.
    for (const field of wanted) told[field] = row[field];
    return told;
  });
};

/** The rows as the client gets them, to show them in those of the tables that fit. */
export function carried(shown: Shown, rows: readonly Data[], tables: readonly Layout[] = layouts): Data[] {
  if (isPivot(shown.screen))
    return withOnly(
      rows,
      fieldsInPivot(shown.screen, rows).map(({ field }) => field),
    );
  const own = tables.filter(({ when }) => when(shown));
  // Rows that no layout fits show whatever they hold.
  if (!own.length) {
    const isCarried = ([field, value]: [string, unknown]) =>
      places.includes(field) || opening.includes(field) || isOwnColumn(field, value);
    return rows.map((row) => Object.fromEntries(Object.entries(row).filter(isCarried)));
  }
  const columns = own.flatMap((layout) => [
    ...fieldsOf(layout),
    ...Object.values(layout.customTotals ?? {}),
    ...(layout.phones ?? []),
  ]);
  // Some reports call the place by its longer names.
  return withOnly(rows, [...(columns.includes('CompanyName') ? [] : places), ...columns, ...opening]);
}
