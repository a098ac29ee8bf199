import { Component, ElementRef, inject, input, signal } from '@angular/core';
import { type Data, isOn, read, write } from '../data.ts';
import { Icon } from '../icon.ts';
import { cellText } from './cell-text.ts';
import type { Column } from './column.ts';
import type { Place } from './entry-plan.ts';
import { readCell } from './entry-value.ts';

/** What the screen says beside a row: that an answer is under way, or why the row was refused. */
export interface RowState {
  busy?: boolean;
  refused?: string;
}

/** A text that was typed and not taken over yet, with what is wrong with it once its cell was left. */
interface Draft {
  text: string;
  complaint?: string;
}

const rows = new WeakMap<Element, EntryRow>();

/** The row in which an element stands. */
export const rowAround = (element: Element): EntryRow | undefined => rows.get(element.closest('kit-entry-row')!);

/**
 * One row of an entry grid. It knows what was typed into its cells until they are left; the grid hears the keys.
 * A value that comes from elsewhere never disturbs a cell that is being typed into.
 */
@Component({
  selector: 'kit-entry-row',
  imports: [Icon],
  templateUrl: './entry-row.html',
  styleUrl: './entry-row.css',
  host: {
    role: 'row',
    '[class.current]': 'current()',
    '[class.refused]': '!!state()?.refused',
    '[class.busy]': '!!state()?.busy',
  },
})
export class EntryRow {
  readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly row = input.required<Data>();
  readonly places = input.required<readonly Place[]>();
  readonly locked = input(false);
  readonly current = input(false);
  /** The cell through which Tab enters a grid that can't be typed into; -1 for none. */
  readonly entrance = input(-1);
  readonly state = input<RowState | undefined>();
  protected readonly drafts = signal<Record<string, Draft>>({});

  constructor() {
    rows.set(this.element, this);
  }

  protected useOf(column: Column): 'typed' | 'flag' | 'button' | 'opens' | 'text' {
    if (column.kind === 'button') return 'button';
    if (column.run && (column.runs ? column.runs(this.row()) : !this.locked())) return 'opens';
    if (column.kind === 'flag') return 'flag';
    return this.isEditable(column) ? 'typed' : 'text';
  }

  protected isEditable({ editable }: Column): boolean {
    return !this.locked() && !!(typeof editable === 'function' ? editable(this.row()) : editable);
  }

  protected text(column: Column): string {
    return cellText(column, this.row());
  }

  protected isOn(column: Column): boolean {
    return isOn(read(this.row(), column.field));
  }

  columnOf(element: Element): Column {
    const cell = element.closest('[role=gridcell]')!;
    return this.places()[[...this.element.children].indexOf(cell)]!.column;
  }

  /** Keeps what was typed so far, whatever happens to the record meanwhile. */
  type(box: HTMLInputElement): void {
    const { field } = this.columnOf(box);
    this.drafts.update((drafts) => ({ ...drafts, [field]: { text: box.value } }));
  }

  /**
   * Takes over what was typed, once; a value counts even if it equals the old one, which an answer under way may yet
   * change. A text that can't be understood stays in its cell.
   */
  commit(box: HTMLInputElement): boolean {
    const column = this.columnOf(box);
    if (box.type === 'checkbox') {
      if (box.checked !== this.isOn(column)) this.put(column, box.checked);
      return true;
    }
    const draft = this.drafts()[column.field];
    if (!draft || draft.complaint) return !draft;
    const read = readCell(column, draft.text);
    if ('complaint' in read) {
      this.drafts.update((drafts) => ({ ...drafts, [column.field]: { ...draft, ...read } }));
      return false;
    }
    this.forget(box);
    this.put(column, read.value);
    // Angular skips a text that it wrote last, so "5" for 5.00 would stay.
    box.value = this.text(column);
    return true;
  }

  /** Drops what was typed; answers whether there was anything. */
  restore(box: HTMLInputElement): boolean {
    const column = this.columnOf(box);
    const typed = column.field in this.drafts();
    this.forget(box);
    if (typed) box.value = this.text(column);
    return typed;
  }

  run(element: Element): void {
    this.columnOf(element).run?.(this.row());
  }

  private forget(box: HTMLInputElement): void {
    const { [this.columnOf(box).field]: _, ...others } = this.drafts();
    this.drafts.set(others);
  }

  private put(column: Column, value: unknown): void {
    if (column.put) column.put(this.row(), value);
    else write(this.row(), column.field, value);
    column.changed?.(this.row(), value);
  }
}
