import { live } from '../live.ts';
import { columnIn, isStop } from './entry-cell.ts';
import type { EntryLine } from './entry-lines.ts';
import type { Place } from './plan.ts';

/** Where keys lead in a table of cells. All of it asks the data: most rows are not on the page. */
export interface Table {
  lines: readonly EntryLine[];
  places: readonly Place[];
  locked: boolean;
}

/** A cell by its line and column. */
export interface Cell {
  at: number;
  column: number;
}

/** The first cell of a line, from a column on, at which somebody who types stops. */
export function firstStop({ lines, places, locked }: Table, at: number, from = 0): Cell | undefined {
  const row = lines[at]?.row && live(lines[at].row);
  const column = row
    ? places.findIndex((place, index) => index >= from && isStop(columnIn(place.column, row), row, locked))
    : -1;
  return column < 0 ? undefined : { at, column };
}

/** The next cell to type into: along the row, then in the rows below. */
export function along(table: Table, { at, column }: Cell): Cell | undefined {
  let next = firstStop(table, at, column + 1);
  for (let line = at + 1; line < table.lines.length && !next; line++) next = firstStop(table, line);
  return next;
}

/** The cell so many lines below, or above; headings are passed over, and the last row there holds. */
export function vertical({ lines }: Table, { at, column }: Cell, step: number): Cell | undefined {
  const way = Math.sign(step);
  let found = at;
  for (let line = at + way; lines[line]; line += way) {
    if (lines[line].row) found = line;
    if (found !== at && Math.abs(line - at) >= Math.abs(step)) break;
  }
  return found === at ? undefined : { at: found, column };
}

/** Where a key leads from a cell; `wide` goes as far as the table does, and `page` is how many rows one sees. */
export function stepFrom(table: Table, key: string, place: Cell, wide: boolean, page: number): Cell | undefined {
  const { at, column } = place;
  const last = table.places.length - 1;
  const rows = { ArrowUp: -1, ArrowDown: 1, PageUp: -page, PageDown: page }[key];
  if (rows) return vertical(table, place, rows);
  if (wide) return vertical(table, place, key === 'Home' ? -Infinity : Infinity);
  // The button that deletes the row stands before everything: whoever goes to the beginning wants to type there.
  if (key === 'Home') return firstStop(table, at) ?? { at, column: 0 };
  return { at, column: { ArrowLeft: column - 1, ArrowRight: column + 1, End: last }[key] ?? column };
}

/** Whether an arrow key would leave the text: its end is reached, or all of it is selected. */
export function leavesText({ selectionStart, selectionEnd, value }: HTMLInputElement, step: 1 | -1): boolean {
  const all = selectionStart === 0 && selectionEnd === value.length;
  return all || (selectionStart === selectionEnd && selectionStart === (step > 0 ? value.length : 0));
}
