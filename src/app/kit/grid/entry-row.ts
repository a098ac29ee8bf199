import { ChangeDetectorRef, Component, computed, ElementRef, inject, input, signal } from '@angular/core';
import { type Data, isOn, read } from '../data.ts';
import { Icon } from '../icon.ts';
import { entryText, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';
import { columnIn, isEditable, putInto, type Use, useOf } from './entry-cell.ts';
import type { EntryDrafts } from './entry-drafts.ts';
import { readCell } from './entry-value.ts';
import { keyboardOf, type Place } from './plan.ts';

/** What the screen says beside a row: that an answer is under way, or why the row was refused. */
export interface RowState {
  busy?: boolean;
  refused?: string;
}

export const cellAround = (element: Element): HTMLElement | null => element.closest<HTMLElement>('[role=gridcell]');

/** What takes the focus of a cell: its editor or button, else the cell itself. */
export const focusOf = (cell: Element): HTMLElement =>
  cell.querySelector<HTMLElement>('input, button') ?? (cell as HTMLElement);

const rows = new WeakMap<Element, EntryRow>();

/** The row in which an element stands. */
export const rowAround = (element: Element): EntryRow | undefined => rows.get(element.closest('kit-entry-row')!);

/**
 * One row of an entry grid, as long as it is on the page. A value that comes from elsewhere never disturbs a cell that is
 * being typed into. Only the row in hand has editors: the browser needs twice as long to paint a key beside hundreds of
 * them.
 */
@Component({
  selector: 'kit-entry-row',
  imports: [Icon],
  templateUrl: './entry-row.html',
  styleUrls: ['./places.css', './entry-row.css'],
})
export class EntryRow {
  private readonly changes = inject(ChangeDetectorRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly row = input.required<Data>();
  readonly places = input.required<readonly Place[]>();
  readonly drafts = input.required<EntryDrafts>();
  /** Where the row stands among those that a screen reader counts. */
  readonly index = input<number>();
  readonly locked = input(false);
  readonly state = input<RowState | undefined>();
  /** The person changed something in the row since it was saved. */
  readonly changed = input(false);
  /** Called whenever the person has changed the row. */
  readonly edited = input<(row: Data) => void>();
  /** Which cell the person is in, or was last; -1 while another row is in hand. */
  readonly hand = signal(-1);

  protected readonly typed = computed(() => this.drafts().of(this.row())());
  protected readonly isWrong = computed(
    () => !!this.state()?.refused || Object.values(this.typed()).some(({ complaint }) => complaint),
  );
  /** The row's own columns, where they differ from row to row. */
  protected readonly own = computed((): readonly Place[] => {
    const places = this.places();
    if (!places.some(({ column }) => column.own)) return places;
    return places.map((place) => {
      const column = columnIn(place.column, this.row());
      return { ...place, column, keyboard: keyboardOf(column) };
    });
  });

  constructor() {
    rows.set(this.element, this);
  }

  protected useOf(column: Column): Use {
    return useOf(column, this.row(), this.locked());
  }

  protected isEditable(column: Column): boolean {
    return isEditable(column, this.row(), this.locked());
  }

  /** Whether the cell holds something to press or to type into. */
  protected isControl(use: Use): boolean {
    return use === 'flag' || use === 'button' || (use === 'typed' && this.hand() >= 0);
  }

  /** Tab stops where something can be done, and somewhere in a grid that can only be read. */
  protected tabOf(use: Use, index: number): number | null {
    if (this.isControl(use)) return null;
    if (use === 'opens' || use === 'typed') return this.hand() < 0 ? 0 : -1;
    return this.locked() && this.hand() === index ? 0 : -1;
  }

  protected lookOf({ column, look }: Place, use: Use, text: string): string {
    const isOpen = use === 'typed' || use === 'opens' || (use === 'flag' && this.isEditable(column));
    const weight = column.weight?.(this.row()) ?? (text === 'Yes' ? 'yes' : text === 'No' ? 'no' : '');
    return `${look} ${weight}${isOpen ? ' open' : ''}`;
  }

  protected text(column: Column): string {
    return entryText(column, this.row());
  }

  protected isOn(column: Column): boolean {
    return isOn(read(this.row(), column.field));
  }

  get cells(): readonly Element[] {
    return [...this.element.firstElementChild!.children];
  }

  /** Draws the row with the editors that it has in hand, at once. */
  take(cell: number): void {
    this.hand.set(cell);
    this.changes.detectChanges();
  }

  columnOf(element: Element): Column {
    return this.own()[this.cells.indexOf(cellAround(element)!)]!.column;
  }

  /** Keeps what was typed so far, whatever happens to the record meanwhile. */
  type(box: HTMLInputElement): void {
    this.drafts().set(this.row(), this.columnOf(box).field, { text: box.value });
  }

  /**
   * Takes over what was typed, once; a value counts even if it equals the old one, which an answer under way may yet
   * change. A text that can't be understood stays in its cell.
   */
  commit(box: HTMLInputElement): boolean {
    // A column that goes away takes the cursor out of its cell.
    if (!this.own()[this.cells.indexOf(cellAround(box)!)]) return true;
    const column = this.columnOf(box);
    if (box.type === 'checkbox') {
      if (box.checked !== this.isOn(column)) this.put(column, box.checked);
      return true;
    }
    const draft = this.typed()[column.field];
    if (!draft || draft.complaint) return !draft;
    if (!draft.text.trim() && lookupOf(column)?.always) {
      this.restore(box);
      return true;
    }
    const read = readCell(column, draft.text);
    const complaint = 'complaint' in read ? read.complaint : column.problem?.(this.row(), read.value);
    if ('complaint' in read || complaint) {
      this.drafts().set(this.row(), column.field, { ...draft, complaint });
      return false;
    }
    this.drafts().set(this.row(), column.field);
    this.put(column, read.value);
    // Angular skips a text that it wrote last, so "5" for 5.00 would stay.
    box.value = this.text(column);
    return true;
  }

  /** Drops what was typed; answers whether there was anything. */
  restore(box: HTMLInputElement): boolean {
    const column = this.columnOf(box);
    const typed = column.field in this.typed();
    this.drafts().set(this.row(), column.field);
    const text = this.startOf(box) ? '' : this.text(column);
    if (box.value !== text) box.value = text;
    return typed;
  }

  /** What typing into a cell starts, or a click on it; undefined where it is typed into itself. */
  startOf(cell: Element): Column | undefined {
    const column = this.columnOf(cell);
    const use = this.useOf(column);
    return use === 'opens' || use === 'button' ? column : undefined;
  }

  private put(column: Column, value: unknown): void {
    putInto(column, this.row(), value);
    this.edited()?.(this.row());
  }
}
