/** Where the keys lead in a table of cells. All of it reads the page: the cells on the screen are the truth. */

export const cellAround = (element: Element): HTMLElement | null => element.closest<HTMLElement>('[role=gridcell]');

/** What takes the focus of a cell: its editor or button, else the cell itself. */
export const focusOf = (cell: Element): HTMLElement =>
  cell.querySelector<HTMLElement>('input, button') ?? (cell as HTMLElement);

/** Cells for which somebody who types stops. */
const takesTyping = (cell: Element): boolean =>
  (cell as HTMLElement).tabIndex >= 0 || !!cell.querySelector('input:enabled');

export const placeOf = (cell: Element): number => [...cell.parentElement!.children].indexOf(cell);

/** The next row or the one before; headings are passed over. */
function neighbour(row: Element, step: 1 | -1): Element | undefined {
  let next: Element | null = row.closest('kit-entry-row');
  do next = step > 0 ? next!.nextElementSibling : next!.previousElementSibling;
  while (next && next.localName !== 'kit-entry-row');
  return next?.firstElementChild ?? undefined;
}

export const vertical = (cell: Element, step: 1 | -1): Element | undefined =>
  neighbour(cell.parentElement!, step)?.children[placeOf(cell)];

export const horizontal = (cell: Element, step: 1 | -1): Element | null =>
  step > 0 ? cell.nextElementSibling : cell.previousElementSibling;

export const firstStop = (cells: Iterable<Element>): Element | undefined => [...cells].find(takesTyping);

/** The next cell to type into: along the row, then in the rows below. */
export function along(cell: Element): Element | undefined {
  let next = firstStop([...cell.parentElement!.children].slice(placeOf(cell) + 1));
  for (let row = neighbour(cell.parentElement!, 1); row && !next; row = neighbour(row, 1))
    next = firstStop(row.children);
  return next;
}

/** Whether an arrow key would leave the text: its end is reached, or all of it is selected. */
export function leavesText({ selectionStart, selectionEnd, value }: HTMLInputElement, step: 1 | -1): boolean {
  const all = selectionStart === 0 && selectionEnd === value.length;
  return all || (selectionStart === selectionEnd && selectionStart === (step > 0 ? value.length : 0));
}
