import remove from '@material-design-icons/svg/filled/remove.svg';
import {
  afterEveryRender,
  afterNextRender,
  ApplicationRef,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import type { Data } from '../data.ts';
import { addIcons } from '../icon.ts';
import { bare, live } from '../live.ts';
import { cellText, isShown } from './cell-text.ts';
import type { Column } from './column.ts';
import { EntryEvents } from './entry-events.ts';
import { EntryList } from './entry-list.ts';
import { along, firstStop, focusOf, placeOf, vertical } from './entry-moves.ts';
import { planColumns } from './plan.ts';
import { EntryProblem } from './entry-problem.ts';
import { EntryRow, type RowState } from './entry-row.ts';
import { EntrySums } from './entry-sums.ts';

addIcons({ remove });

/** What Enter does once it has taken over the cell: goes on along the row, down the column, or what the screen says. */
export type EnterKey = 'along' | 'down' | ((row: any) => unknown);

/**
 * A table to type into, made for speed: every cell that can be edited is a plain input, and typing never waits. Columns
 * are data; rows are live records, known by identity.
 */
@Component({
  selector: 'kit-entry-grid',
  imports: [EntryRow, EntryList, EntrySums, EntryProblem],
  templateUrl: './entry-grid.html',
  styleUrl: './entry-grid.css',
})
export class EntryGrid {
  private readonly application = inject(ApplicationRef);
  readonly columns = input.required<readonly Column[]>();
  readonly rows = input.required<readonly Data[]>();
  /** What the table holds, for those who can't see it. */
  readonly label = input.required<string>();
  /** Nothing can be typed. Buttons still work, and so do cells whose `runs` says so. */
  readonly locked = input(false);
  readonly enter = input<EnterKey>('along');
  /** Adds a row, if there should be one, when Enter goes past the last. */
  readonly more = input<() => unknown>();
  /** Rows into which nothing was entered yet: Enter in their first cell leaves the table. */
  readonly blank = input<(row: any) => unknown>();
  readonly state = input<(row: any) => RowState | undefined>();
  readonly empty = input('No Records Found');
  /** The person went to this row. */
  readonly entered = output<any>();
  /** The person double-clicked this row. */
  readonly opened = output<any>();
  /** Enter was pressed where nothing follows. */
  readonly past = output();

  private readonly table = viewChild.required<ElementRef<HTMLElement>>('table');
  private readonly list = viewChild.required(EntryList);

  protected readonly live = computed(() => live(this.rows() as Data[]));
  private readonly visible = computed(() => this.columns().filter(isShown), {
    equal: (one, other) => one.length === other.length && one.every((column, index) => column === other[index]),
  });
  protected readonly plan = computed(() => planColumns(this.visible()));

  protected readonly hasSums = computed(() => this.visible().some(({ sum }) => sum));

  /** Where the person was last. The row may be gone since; then its place counts. */
  private readonly place = signal<{ row?: Data; index: number; column: number }>({ index: 0, column: 0 });
  /** The row in hand, marked even while the focus is elsewhere. */
  readonly current = computed<Data | undefined>(() => {
    const { row, index } = this.place();
    const rows = this.live();
    const last = rows.length - 1;
    return row && this.indexOf(row) >= 0 ? row : rows[Math.min(index, last)];
  });
  private held?: EntryRow;
  protected events?: EntryEvents;

  protected readonly drawn = viewChildren(EntryRow);
  /** Rows grouped by a column get a heading wherever its text changes. */
  protected readonly headings = computed(() => {
    const column = this.columns().find(({ group }) => group !== undefined);
    const texts = column ? this.live().map((row) => cellText(column, row)) : [];
    return texts.map((text, index) => (text === texts[index - 1] ? undefined : text));
  });

  constructor() {
    afterNextRender(() => {
      this.events = new EntryEvents({
        element: this.table().nativeElement,
        list: this.list(),
        entered: (row, cell) => this.enterCell(row, cell),
        next: (row, cell) => this.next(row.row(), cell),
        opened: (row) => this.opened.emit(row.row()),
      });
    });
    afterEveryRender(() => {
      const row = this.current();
      if (row !== this.held?.row()) this.hold(this.drawnRow(row));
      // The cell with the focus has left the page, because its row is gone or it can no longer be typed into; or it has
      // got an editor.
      const focused = this.events?.focused;
      if (focused && (!focused.isConnected || focusOf(focused) !== focused))
        this.cell(row, this.place().column)?.focus();
    });
  }

  /**
   * Puts the focus into a cell: of this row, else of the row in hand; in the column of this field, else where the person
   * was in the row, else the first that can be typed into. The row may have been added just before.
   */
  focusCell(row?: Data, field?: string): void {
    this.application.tick();
    const { row: last, column } = this.place();
    const place = this.plan().places.findIndex((place) => place.column.field === field);
    this.cell(row ?? this.current(), !field && row && live(row) === last ? column : place)?.focus();
  }

  private cell(row: Data | undefined, column: number): HTMLElement | undefined {
    const cells = this.drawnRow(row)?.cells ?? [];
    const cell = cells[column] ?? firstStop(cells) ?? cells[0];
    return cell && focusOf(cell);
  }

  private drawnRow(row: Data | undefined): EntryRow | undefined {
    return row && this.drawn().find((drawn) => drawn.row() === live(row));
  }

  /** Searches the bare rows: asking a thousand live ones would take longer than a key may. */
  private indexOf(row: Data): number {
    return bare(this.live()).indexOf(bare(row));
  }

  private enterCell(drawn: EntryRow, cell: Element): void {
    const row = drawn.row();
    const before = this.place();
    const index = row === before.row ? before.index : this.indexOf(row);
    this.place.set({ row, index, column: placeOf(cell) });
    this.hold(drawn);
    if (row !== before.row) this.entered.emit(row);
  }

  /** Takes a row in hand. Its editors are there at once, so that the focus can go on into one. */
  private hold(row: EntryRow | undefined): void {
    if (row !== this.held) this.held?.hand.set(-1);
    this.held = row;
    row?.take(this.place().column);
  }

  private next(row: Data, cell: Element): Element | undefined {
    const enter = this.enter();
    if (typeof enter === 'function') return void enter(row);
    const next = () => (enter === 'down' || this.locked() ? vertical(cell, 1) : along(cell));
    // What was typed may have opened or closed the cells that follow.
    this.application.tick();
    const ends = !!this.blank()?.(row) && cell === firstStop(cell.parentElement!.children);
    if (!ends && !next() && !this.locked()) {
      this.more()?.();
      this.application.tick();
    }
    const found = ends ? undefined : next();
    if (!found) this.past.emit();
    return found;
  }
}
