import { untracked } from '@angular/core';
import { commitFocused } from '../keys.ts';
import { lookupOf } from './cell-text.ts';
import type { EntryList } from './entry-list.ts';
import { cellAround, focusOf, horizontal, leavesText, vertical } from './entry-moves.ts';
import { type EntryRow, rowAround } from './entry-row.ts';

/** What the listeners need of their grid. */
interface Table {
  element: HTMLElement;
  list: EntryList;
  /** A cell got the focus. */
  entered(row: EntryRow, cell: Element): void;
  /** Enter was pressed in a cell whose text has been taken over; answers the cell to go to. */
  next(row: EntryRow, cell: Element): Element | undefined;
  opened(row: EntryRow): void;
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
        if (row) untracked(() => hear(event, cell, row));
      });

    on('focusin', ({ target }, cell, row) => {
      table.entered(row, cell);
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
    on('input', ({ target }, _, row) => isText(target) && this.type(target, row));
    on('change', ({ target }, _, row) => {
      if (row.commit(target as HTMLInputElement) && target === document.activeElement) this.refresh(target);
    });
    on('pointerdown', ({ target }) => {
      if (target === document.activeElement) this.fresh = false;
    });
    on('click', (event, cell, row) => this.click(event.target as Element, cell, row));
    on('dblclick', (_, cell, row) => cell.ariaHasPopup || table.opened(row));
    on('keydown', (event, cell, row) => this.press(event, cell, row));
    on('copy', (event, cell) => {
      if (isText(event.target) || !getSelection()?.isCollapsed) return;
      event.preventDefault();
      event.clipboardData?.setData('text/plain', cell.textContent!.trim());
    });
    on('paste', (event, cell, row) => {
      if (cell.ariaHasPopup) row.run(cell, event.clipboardData?.getData('text/plain').trim());
    });
    table.element.addEventListener('scroll', () => table.list.close());
  }

  private refresh(target: EventTarget | null): void {
    this.fresh = isText(target);
    if (isText(target)) target.select();
  }

  private type(box: HTMLInputElement, row: EntryRow): void {
    this.fresh = false;
    row.type(box);
    const lookup = lookupOf(row.columnOf(box));
    if (lookup) this.table.list.open(box, lookup, box.value);
  }

  private click(target: Element, cell: Element, row: EntryRow): void {
    const editor = focusOf(cell);
    if (cell.ariaHasPopup || target.closest('button')) row.run(cell);
    else if (isText(editor)) {
      // The click has put the cursor somewhere into the text.
      if (this.fresh) editor.select();
      this.openList(editor, row);
    } else if (target === cell && editor !== cell) editor.click();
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

  private press(event: KeyboardEvent, cell: Element, row: EntryRow): void {
    const { key, target } = event;
    const box = isText(target) ? target : undefined;
    if (event.isComposing || event.ctrlKey || event.metaKey) return;
    if (event.altKey && key !== 'ArrowDown') return;

    if (key.length === 1 || key === 'Backspace' || key === 'Delete') {
      // An answer that redrew the cell has dropped the selection; without it the key would be added to the old text.
      if (box && this.fresh) box.select();
      if (cell.ariaHasPopup && key.length === 1) {
        event.preventDefault();
        row.run(cell, key.trim() || undefined);
      }
      return;
    }
    if (this.act(event, cell, row, box)) event.preventDefault();
  }

  /** Answers whether the key did something. */
  private act({ key, altKey, target }: KeyboardEvent, cell: Element, row: EntryRow, box?: HTMLInputElement): boolean {
    const { list } = this.table;
    switch (key) {
      case 'Enter': {
        if (target instanceof HTMLButtonElement) return false;
        commitFocused(document);
        list.close();
        return this.go(this.table.next(row, cell)) || true;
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
        const step = key === 'ArrowDown' ? 1 : -1;
        if (box && list.box) {
          box.value = list.move(step);
          row.type(box);
          return true;
        }
        if (altKey) return box ? this.openList(box, row) : (row.run(cell), true);
        return this.go(vertical(cell, step));
      }
      case 'ArrowLeft':
      case 'ArrowRight': {
        const step = key === 'ArrowRight' ? 1 : -1;
        return (!box || this.fresh || leavesText(box, step)) && this.go(horizontal(cell, step));
      }
      case 'Home':
      case 'End': {
        const { firstElementChild, lastElementChild } = cell.parentElement!;
        return (!box || this.fresh) && this.go(key === 'Home' ? firstElementChild : lastElementChild);
      }
      default:
        return false;
    }
  }

  private go(cell: Element | null | undefined): boolean {
    const row = cell && rowAround(cell);
    if (!row) return false;
    this.table.entered(row, cell);
    focusOf(cell).focus();
    return true;
  }
}
