import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { linesOf } from '../../kit/grid/report-rows.ts';

/**
 * The rows of a report in the order in which its groups show them, numbered anew. Where numbers begin again within the
 * report, as for the bills of each account, the rows stay as they are.
 */
export function inGroups(rows: readonly Data[], columns: readonly Column[]): readonly Data[] {
  const groups = columns.filter(({ group }) => group !== undefined).sort((one, other) => one.group! - other.group!);
  if (!groups.length || rows.some(({ SNo }, index) => SNo !== index + 1)) return rows;
  const standing = linesOf(rows, [], groups).flatMap(({ row }) => row ?? []);
  // There can be many: they get their numbers in place.
  standing.forEach((row, index) => (row.SNo = index + 1));
  return standing;
}
