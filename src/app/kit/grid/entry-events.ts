import { untracked } from '@angular/core';
import { commitFocused } from '../keys.ts';
import { markClicked } from '../mark-clicked.ts';
import { lookupOf } from './cell-text.ts';
import type { EntryList } from './entry-list.ts';
import { type Cell, leavesText } from './entry-moves.ts';
import { keyboardOf } from './plan.ts';
import { cellAround, type EntryRow, focusOf, rowAround } from './entry-row.ts';

/** What the listeners need of their grid. */
interface Table {
  element: HTMLElement;
  list: EntryList;
  /** Where a cell of the page stands in the table. */
  placeOf(row: EntryRow, cell: Element): Cell;
  /** A cell got the focus. */
  entered(row: EntryRow, place: Cell): void;
  /** Puts the focus into a cell, which may have to be drawn first. Answers whether there is such a cell. */
  go(place: Cell | undefined): boolean;
  /** Where a key leads from a cell. */
  step(key: string, place: Cell, wide: boolean): Cell | undefined;
  /** Enter was pressed in a cell whose text has been taken over. */
  enter(row: EntryRow, place: Cell): void;
  opened(row: EntryRow): void;
  /** Starts what typing into a cell starts there, or into any cell of a blank row. False where it is typed into itself. */
  run(row: EntryRow, cell: Element, typed?: string): boolean;
  /** Draws the cells around the one in hand, wherever the person has scrolled to: Tab goes by what is on the page. */
  gather(): void;
}

const isText = (element: EventTarget | null): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type !== 'checkbox';

/**
 * Hears what is typed and clicked in an entry grid. The listeners bypass Angular's templates, because those would
 * redraw the whole screen for every key; what a key changes reaches the screen through signals.
 */
export class EntryEvents {
  private readonly table: Table;
  /** The text of the focused cell is selected, so the next key replaces it. */
  private fresh = false;
  /** What has the focus, also if it has just left the page together with it. */
  focused?: Element;
  /** What had the focus before the rows were put into another order, and what was selected there. */
  private moved?: { editor: HTMLElement; selection?: [number | null, number | null] };

  constructor(table: Table) {
    this.table = table;
    const on = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      hear: (event: HTMLElementEventMap[Name], cell: Element, row: EntryRow) => void,
    ) =>
      table.element.addEventListener(name, (event) => {
        const cell = cellAround(event.target as Element);
        const row = cell && rowAround(cell);
        // A focused cell that leaves the page says so while Angular draws, when nothing may be written unguarded.
        if (row && !this.moved) untracked(() => hear(event, cell, row));
      });

    on('focusin', ({ target }, cell, row) => {
      table.entered(row, table.placeOf(row, cell));
      // The cell has an editor only since its row is in hand.
      if (target === cell && focusOf(cell) !== cell) return focusOf(cell).focus();
      this.focused = target as Element;
      this.refresh(target);
    });
    on('focusout', ({ target }, _, row) => {
      queueMicrotask(() => {
        if (this.focused === target && this.focused!.isConnected) this.focused = undefined;
      });
      table.list.close();
      if (target instanceof HTMLInputElement) row.commit(target);
    });
    on('input', (event, cell, row) => {
      // Half a letter of a script that is typed by its sounds is no text yet.
      if (isText(event.target) && !(event as InputEvent).isComposing) this.type(event.target, cell, row);
    });
    on('compositionend', ({ target }, cell, row) => isText(target) && this.type(target, cell, row));
    on('change', ({ target }, _, row) => {
      row.commit(target as HTMLInputElement);
      // The next try replaces a text that was refused, too.
      if (target === document.activeElement) this.refresh(target);
    });
    on('mousedown', ({ target }, cell, row) => {
      // A second click puts the cursor into a text; a figure is typed anew.
      if (target === document.activeElement && !keyboardOf(row.columnOf(cell))) this.fresh = false;
    });
    on('mouseup', (event) => {
      if (this.fresh && isText(event.target)) markClicked(event, event.target);
    });
    on('click', (event, cell, row) => this.click(event, cell, row));
    on('dblclick', (_, cell, row) => cell.ariaHasPopup || table.opened(row));
    on('keydown', (event, cell, row) => this.press(event, cell, row));
    on('copy', (event, cell) => {
      if ((isText(event.target) && event.target.value) || !getSelection()?.isCollapsed) return;
      event.preventDefault();
      event.clipboardData?.setData('text/plain', cell.textContent!.trim());
    });
    table.element.addEventListener('scroll', () => table.list.close());
  }

  /**
   * The rows are about to be drawn in another order. The browser takes the focus from a cell that moves and reports it as
   * left, which nobody has done: until `afterOrder` nothing is heard.
   */
  beforeOrder(): void {
    const editor = document.activeElement as HTMLElement | null;
    if (this.moved || !editor || !this.table.element.contains(editor)) return;
    this.moved = { editor, selection: isText(editor) ? [editor.selectionStart, editor.selectionEnd] : undefined };
  }

  afterOrder(): void {
    const { editor, selection } = this.moved ?? {};
    if (editor?.isConnected && editor !== document.activeElement) {
      editor.focus({ preventScroll: true });
      if (selection) (editor as HTMLInputElement).setSelectionRange(...selection);
    }
    this.moved = undefined;
  }

  private refresh(target: EventTarget | null): void {
    this.fresh = isText(target);
    if (isText(target)) target.select();
  }

  private type(box: HTMLInputElement, cell: Element, row: EntryRow): void {
    const typed = box.value.trimStart();
    if (typed && this.table.run(row, cell, typed)) {
      row.restore(box);
      return;
    }
    this.fresh = false;
    row.type(box);
    const lookup = lookupOf(row.columnOf(box));
    if (lookup) this.table.list.open(box, lookup, box.value);
  }

  private click(event: MouseEvent, cell: Element, row: EntryRow): void {
    const target = event.target as Element;
    const editor = focusOf(cell);
    if (cell.ariaHasPopup || target.closest('button')) this.table.run(row, cell);
    else if (isText(editor)) {
      if (this.fresh) markClicked(event, editor);
      this.openList(editor, row);
    } else if (target === cell && editor !== cell) {
      // Beside a check box counts as on it.
      editor.focus();
      editor.click();
    }
  }

  /** Takes an entry that was clicked in the list. */
  pick(name: string): void {
    const { box } = this.table.list;
    const row = box && rowAround(box);
    this.table.list.close();
    if (!row) return;
    box.value = name;
    row.type(box);
    row.commit(box);
    this.refresh(box);
  }

  private openList(box: HTMLInputElement, row: EntryRow): boolean {
    const lookup = lookupOf(row.columnOf(box));
    if (lookup) this.table.list.open(box, lookup, '');
    return !!lookup;
  }

  private openBeside(box: HTMLInputElement, row: EntryRow): boolean {
    const { beside } = row.columnOf(box);
    if (!beside) return false;
    row.commit(box);
    beside(row.row());
    return true;
  }

  private press(event: KeyboardEvent, cell: Element, row: EntryRow): void {
    const { key, target } = event;
    const box = isText(target) ? target : undefined;
    if (key === 'Tab') return this.table.gather();
    const toEdge = event.ctrlKey && (key === 'Home' || key === 'End');
    if (event.isComposing || (event.ctrlKey && !toEdge) || event.metaKey) return;
    if (event.altKey && key !== 'ArrowDown') return;

    if (key.length === 1 || key === 'Backspace' || key === 'Delete') {
      this.table.gather();
      // An answer that redrew the cell has dropped the selection; without it the key would be added to the old text.
      if (box && this.fresh) box.select();
      if (key.length === 1 && this.table.run(row, cell, key.trim())) event.preventDefault();
      return;
    }
    if (this.act(event, cell, row, box)) event.preventDefault();
  }

  /** Answers whether the key did something. */
  private act(event: KeyboardEvent, cell: Element, row: EntryRow, box?: HTMLInputElement): boolean {
    const { key, altKey, ctrlKey, target } = event;
    const { list } = this.table;
    const place = this.table.placeOf(row, cell);
    const go = () => this.table.go(this.table.step(key, place, ctrlKey));
    switch (key) {
      case 'Enter': {
        if (target instanceof HTMLButtonElement) return false;
        commitFocused(document);
        list.close();
        this.table.enter(row, place);
        return true;
      }
      case 'Escape': {
        const open = !!list.box;
        list.close();
        const typed = !!box && row.restore(box);
        if (typed) this.refresh(box);
        return typed || open;
      }
      case 'ArrowUp':
      case 'ArrowDown': {
        if (box && list.box) {
          box.value = list.move(key === 'ArrowDown' ? 1 : -1);
          row.type(box);
          return true;
        }
        if (altKey)
          return this.table.run(row, cell) || (!!box && (this.openList(box, row) || this.openBeside(box, row)));
        return go();
      }
      case 'ArrowLeft':
      case 'ArrowRight':
        return (!box || this.fresh || leavesText(box, key === 'ArrowRight' ? 1 : -1)) && go();
      case 'Home':
      case 'End':
        return (!box || this.fresh || ctrlKey) && go();
      case 'PageUp':
      case 'PageDown':
        return go();
      default:
        return false;
    }
  }
}
