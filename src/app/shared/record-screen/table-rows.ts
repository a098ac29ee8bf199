import { type Data, read, write } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { bare } from '../../kit/live.ts';
import type { Rows, Table } from './record-kind.ts';
import type { RecordScreen } from './record-screen.ts';

const none: readonly Data[] = [];

export const rowsOf = ({ rows }: { rows: Rows<any, any> }, screen: RecordScreen): readonly Data[] =>
  (typeof rows === 'string' ? read(screen.DTO, rows) : rows(screen.DTO, screen)) ?? none;

/** The buttons that take rows out. The save tells the server which of the stored ones are gone. */
export const removeColumn = (table: Table, screen: RecordScreen): Column => ({
  field: 'Delete',
  caption: 'Delete Row',
  kind: 'button',
  icon: 'remove',
  width: 44,
  runs: (row) => !screen.locked && !table.blank?.(row),
  run: (row) => takeOut(screen, table.rows as string, row, table.remove!),
});

/** Takes a row out of a list of the record. The id of a stored one goes with the next save. */
export function takeOut(screen: RecordScreen, list: string, row: Data, idField: string): void {
  const id = Number(row[idField]);
  if (id > 0) screen.removed.push(id);
  const others = bare(read(screen.DTO, list) as Data[]).filter((other) => bare(other) !== bare(row));
  write(screen.DTO, list, others);
}
