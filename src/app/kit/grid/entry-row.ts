import { ChangeDetectorRef, Component, computed, ElementRef, inject, input, signal } from '@angular/core';
import { type Data, isOn, read, write } from '../data.ts';
import { Icon } from '../icon.ts';
import { cellText } from './cell-text.ts';
import type { Column } from './column.ts';
import { cellAround, placeOf } from './entry-moves.ts';
import type { Place } from './plan.ts';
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

/** What a cell is to the person. One that is typable has its editor once its row is in hand. */
type Use = 'text' | 'typable' | 'opens' | 'typed' | 'flag' | 'button';

const rows = new WeakMap<Element, EntryRow>();

/** The row in which an element stands. */
export const rowAround = (element: Element): EntryRow | undefined => rows.get(element.closest('kit-entry-row')!);

/**
 * One row of an entry grid. It knows what was typed into its cells until they are left; the grid hears the keys.
 * A value that comes from elsewhere never disturbs a cell that is being typed into. Only the row in hand has editors:
 * the browser needs twice as long to paint a key beside a thousand of them.
 */
@Component({
  selector: 'kit-entry-row',
  imports: [Icon],
  templateUrl: './entry-row.html',
  styleUrl: './entry-row.css',
})
export class EntryRow {
  private readonly changes = inject(ChangeDetectorRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly row = input.required<Data>();
  readonly places = input.required<readonly Place[]>();
  readonly locked = input(false);
  readonly state = input<RowState | undefined>();
  /** Which cell the person is in, or was last; -1 while another row is in hand. */
  readonly hand = signal(-1);
  protected readonly drafts = signal<Record<string, Draft>>({});
  /** What is wrong with the row: a text that can't be understood, with its column, or a refusal. */
  readonly problem = computed(() => {
    const [field, draft] = Object.entries(this.drafts()).find(([, { complaint }]) => complaint) ?? [];
    if (!draft) return this.state()?.refused ? { text: this.state()!.refused } : undefined;
    const place = this.places().find(({ column }) => column.field === field);
    return { field, text: `${place?.caption}: ${draft.complaint}` };
  });

  constructor() {
    rows.set(this.element, this);
  }

  protected useOf(column: Column): Use {
    if (column.kind === 'button') return 'button';
    if (column.run && (column.runs ? column.runs(this.row()) : !this.locked())) return 'opens';
    if (column.kind === 'flag') return 'flag';
    return !this.isEditable(column) ? 'text' : this.hand() < 0 ? 'typable' : 'typed';
  }

  protected isControl(use: Use): boolean {
    return use === 'typed' || use === 'flag' || use === 'button';
  }

  /** Tab stops where something can be done, and somewhere in a grid that can only be read. */
  protected tabOf(use: Use, index: number): number | null {
    if (use === 'opens' || use === 'typable') return 0;
    return use === 'text' ? (this.locked() && this.hand() === index ? 0 : -1) : null;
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

  get cells(): readonly Element[] {
    return [...this.element.firstElementChild!.children];
  }

  /** Draws the row with the editors that it has in hand, at once. */
  take(cell: number): void {
    this.hand.set(cell);
    this.changes.detectChanges();
  }

  columnOf(element: Element): Column {
    return this.places()[placeOf(cellAround(element)!)]!.column;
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

  run(element: Element, typed?: string): void {
    this.columnOf(element).run?.(this.row(), typed);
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
