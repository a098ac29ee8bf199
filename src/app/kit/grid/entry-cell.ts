import { type Data, write } from '../data.ts';
import type { Column } from './column.ts';

/** What a cell is to the person: to read, to type into, to open something with, to tick, or to press. */
export type Use = 'text' | 'typed' | 'opens' | 'flag' | 'button';

/** A column as it is in one row. */
export const columnIn = (column: Column, row: Data): Column =>
  column.own ? { ...column, ...column.own(row) } : column;

export const isEditable = ({ editable }: Column, row: Data, locked: boolean): boolean =>
  !locked && !!(typeof editable === 'function' ? editable(row) : editable);

export function useOf(column: Column, row: Data, locked: boolean): Use {
  if (column.kind === 'button') return 'button';
  if (column.run && (column.runs ? column.runs(row) : !locked)) return 'opens';
  if (column.kind === 'flag') return 'flag';
  return isEditable(column, row, locked) ? 'typed' : 'text';
}

/** Whether somebody who types stops at a cell. */
export function isStop(column: Column, row: Data, locked: boolean): boolean {
  const use = useOf(column, row, locked);
  return use === 'typed' || use === 'opens' || (use === 'flag' && isEditable(column, row, locked));
}

/** Takes over what a person typed or chose for a cell. */
export function putInto(column: Column, row: Data, value: unknown): void {
  if (column.put) column.put(row, value);
  else write(row, column.field, value);
  column.changed?.(row, value);
}
