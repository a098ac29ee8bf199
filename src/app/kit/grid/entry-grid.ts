import remove from '@material-design-icons/svg/filled/remove.svg';
import {
  afterEveryRender,
  afterNextRender,
  ApplicationRef,
  ChangeDetectorRef,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import type { Data } from '../data.ts';
import { addIcons } from '../icon.ts';
import { bare, live } from '../live.ts';
import { alignOf, entryText, isShown, lookupOf } from './cell-text.ts';
import type { Column } from './column.ts';
import { EntryDrafts } from './entry-drafts.ts';
import { EntryEvents } from './entry-events.ts';
import { entryLines } from './entry-lines.ts';
import { EntryList } from './entry-list.ts';
import { along, type Cell, firstStop, stepFrom, vertical } from './entry-moves.ts';
import { EntryProblem, entryProblems } from './entry-problem.ts';
import { cellAround, EntryRow, focusOf, type RowState } from './entry-row.ts';
import { entrySums, EntrySums } from './entry-sums.ts';
import { entryWindow } from './entry-window.ts';
import { FilterRow } from './filter-row.ts';
import { grownWidth, planColumns } from './plan.ts';

addIcons({ remove });

/** What Enter does once it has taken over the cell: goes on along the row, down the column, or what the screen says. */
export type EnterKey = 'along' | 'down' | ((row: any, field: string) => unknown);

/**
 * A table to type into, made for speed: every cell that can be edited is a plain input, and typing never waits. Columns
 * are data; rows are live records, known by identity. Only the rows in view are drawn, whatever their number.
 */
@Component({
  selector: 'kit-entry-grid',
  imports: [EntryRow, EntryList, EntrySums, EntryProblem, FilterRow],
  templateUrl: './entry-grid.html',
  styleUrls: ['./places.css', './entry-grid.css'],
  host: { '[class.completes]': 'completes()' },
})
export class EntryGrid {
  private readonly application = inject(ApplicationRef);
  private readonly changes = inject(ChangeDetectorRef);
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
  /** The field in which a blank row begins, where that is not the first that can be typed into. */
  readonly first = input<string>();
  readonly state = input<(row: any) => RowState | undefined>();
  /** Boxes under the headers of texts leave out the rows that don't fit. */
  readonly filtered = input(false);
  /** Rows that no filter leaves out. */
  readonly stays = input<(row: any) => unknown>();
  /** A click on a header sorts the rows. */
  readonly sortable = input(false);
  /** Leaves out the rows in none of whose fields this text occurs. */
  readonly search = input('');
  /** A list to complete: what can be typed is white, everything else grey, and changed rows are marked. */
  readonly completes = input(false);
  /** The rows that the person changed. The screen empties it once they are saved. */
  readonly changed = model<ReadonlySet<Data>>(new Set());
  readonly empty = input('No Records Found');
  /** The person went to this row. */
  readonly entered = output<any>();
  /** The person double-clicked this row. */
  readonly opened = output<any>();
  /** Enter was pressed where nothing follows. */
  readonly past = output();

  private readonly view = viewChild.required<ElementRef<HTMLElement>>('table');
  private readonly list = viewChild.required(EntryList);
  private readonly drawnRows = viewChildren(EntryRow);

  protected readonly live = computed(() => live(this.rows() as Data[]));
  private readonly visible = computed(() => this.columns().filter(isShown), {
    equal: (one, other) => one.length === other.length && one.every((column, index) => column === other[index]),
  });
  protected readonly hasSums = computed(() => this.visible().some(({ sum }) => sum && sum !== 'groups'));

  protected readonly drafts = new EntryDrafts();
  protected readonly content = entryLines({
    rows: this.live,
    columns: this.columns,
    search: this.search,
    kept: (row) => this.drafts.wrong().has(row) || this.stays()?.(row),
  });
  /** The rows that the filter boxes leave. What acts on many rows at once acts on these: nobody sees the others. */
  readonly shown = computed(() => this.content.lines().flatMap(({ row }) => (row ? live(row) : [])));
  protected readonly sums = entrySums(this.content.all, this.visible, this.blank);
  /** Columns grow with their figures, so that no amount runs into the next. */
  private readonly grown = computed(
    () => {
      const sample = this.live().slice(0, 60);
      return this.visible().map((column) => {
        const texts = alignOf(column) === 'right' ? sample.map((row) => entryText(column, row)) : [];
        return grownWidth(column, [...texts, this.sums()[column.field]?.text ?? '']);
      });
    },
    { equal: (one, other) => one.join() === other.join() },
  );
  protected readonly plan = computed(() => planColumns(this.visible(), undefined, this.grown()));
  protected readonly problems = entryProblems({
    rows: this.content.all,
    plan: this.plan,
    state: this.state,
    wrong: this.drafts.wrong,
    known: () => [...this.changed(), ...this.window.near().flatMap(({ row }) => row ?? [])],
  });

  /** Where the person was last. The row may be gone since; then its place counts. */
  private readonly place = signal<Cell & { row?: Data }>({ at: 0, column: 0 });
  /** The row in hand, marked even while the focus is elsewhere. */
  readonly current = computed<Data | undefined>(() => {
    const { row, at } = this.place();
    const lines = this.content.lines();
    if (row && this.atOf(row) >= 0) return row;
    const found = lines.slice(at).find((line) => line.row) ?? lines.findLast((line) => line.row);
    return found && live(found.row!);
  });
  protected readonly window = entryWindow({
    view: this.view,
    lines: this.content.lines,
    kept: computed(() => new Set([bare(this.current()), ...this.problems().map(({ row }) => row)])),
    find: () => this.toFilter(0),
  });

  private held?: EntryRow;
  /** Other rows have taken the table, and nobody has looked at them yet: they are shown from their first column on. */
  private isAnew = false;
  /** The row of which the screen was told last. */
  private told?: Data;
  protected events?: EntryEvents;
  protected readonly isSearched = (column: Column) => (column.kind ?? 'text') === 'text' || !!lookupOf(column);
  protected readonly liveOf = live;
  protected readonly topOf = (line: number) => `calc(var(--row) * ${line})`;
  protected readonly edited = (row: Data) => this.changed.update((rows) => new Set(rows).add(row));

  constructor() {
    afterNextRender(() => {
      this.events = new EntryEvents({
        element: this.view().nativeElement,
        list: this.list(),
        placeOf: (row, cell) => ({ at: this.atOf(row.row()), column: row.cells.indexOf(cell) }),
        entered: (row, place) => this.enterCell(row, place),
        go: (place) => !!place && this.go(place),
        step: (key, place, wide) => this.step(key, place, wide),
        enter: (row, place) => this.next(row.row(), place),
        opened: (row) => this.opened.emit(row.row()),
        run: (row, cell, typed) => this.run(row, cell, typed),
        gather: () => this.gather(),
      });
    });
    // Rows that come, go or change places leave the one in hand where it is on the screen.
    effect(() => {
      this.content.lines();
      this.current();
      untracked(() => this.follow());
    });
    afterEveryRender(() => this.settle());
  }

  /**
   * Puts the focus into a cell: of this row, else of the row in hand; in the column of this field, else where the person
   * was in the row, else the first that can be typed into. The row may have been added just before.
   */
  focusCell(row?: Data, field?: string): void {
    this.application.tick();
    // Whoever is led to a row has to see it, whatever was looked for.
    if (row && this.atOf(row) < 0) this.showAll();
    const place = this.plan().places.findIndex((place) => place.column.field === field);
    this.reach(row ?? this.current(), !field && row && live(row) === this.told ? this.place().column : place);
  }

  /** What a figure of this row asked for in a dialog is known: the cursor goes on as Enter leads it, if it is still there. */
  goOn(row: Data): void {
    this.application.tick();
    const cell = document.activeElement && cellAround(document.activeElement);
    const drawn = this.drawnRow(row);
    const column = cell && drawn ? drawn.cells.indexOf(cell) : -1;
    if (this.plan().places[column]?.column.kind === 'quantity') this.next(live(row), { at: this.atOf(row), column });
  }

  /** Takes a row in hand and brings it into view. The focus stays where it is. */
  show(row: Data): void {
    this.application.tick();
    const at = this.atOf(row);
    if (at < 0) return;
    this.place.update((place) => ({ ...place, at, row: live(row) }));
    this.window.reveal(at);
  }

  /** Whether something was typed into a row that could not be understood. */
  isUnread(row: Data): boolean {
    return this.drafts.wrong().has(bare(row));
  }

  /** Empties the filter boxes. */
  showAll(): void {
    this.content.texts.set(new Map());
  }

  private reach(row: Data | undefined, column: number): void {
    const at = row ? this.atOf(row) : -1;
    if (at < 0) return;
    this.go(column < 0 ? (this.beginningOf(at) ?? { at, column: 0 }) : { at, column });
  }

  private beginningOf(at: number): Cell | undefined {
    const row = this.content.lines()[at]?.row;
    const isBlank = !!row && !!this.blank()?.(live(row));
    const column = isBlank ? this.plan().places.findIndex((place) => place.column.field === this.first()) : -1;
    return column < 0 ? firstStop(this.table, at) : { at, column };
  }

  private get table() {
    return { lines: this.content.lines(), places: this.plan().places, locked: this.locked() };
  }

  private drawnRow(row: Data | undefined): EntryRow | undefined {
    return row && this.drawnRows().find((drawn) => drawn.row() === live(row));
  }

  /** Which line a row stands on. Searches bare rows: asking a thousand live ones would take longer than a key may. */
  private atOf(row: Data): number {
    const wanted = bare(row);
    return this.content.lines().findIndex((line) => line.row === wanted);
  }

  /** Puts the focus into a cell; its row is drawn first if it is out of view. Leaving the old cell takes over its text. */
  private go(place: Cell): boolean {
    const row = this.content.lines()[place.at]?.row;
    if (!row || !this.plan().places[place.column]) return false;
    this.window.reveal(place.at);
    if (this.drawnRow(row)?.places() !== this.plan().places) this.redraw();
    const drawn = this.drawnRow(row)!;
    this.enterCell(drawn, place);
    focusOf(drawn.cells[place.column]!).focus();
    return true;
  }

  private enterCell(drawn: EntryRow, place: Cell): void {
    const row = drawn.row();
    this.place.set({ ...place, row });
    this.hold(drawn);
    if (row !== this.told) this.entered.emit((this.told = row));
  }

  /** Takes a row in hand. Its editors are there at once, so that the focus can go on into one. */
  private hold(row: EntryRow | undefined): void {
    if (row !== this.held) this.held?.hand.set(-1);
    this.held = row;
    row?.take(this.place().column);
  }

  // Drawing

  private redraw(): void {
    this.follow();
    this.changes.detectChanges();
    this.settle();
  }

  /** Runs before the rows are drawn anew. */
  private follow(): void {
    const { row: before, at: old, column } = this.place();
    const row = this.current();
    const at = row ? this.atOf(row) : 0;
    this.isAnew ||= !!before && row !== before;
    this.events?.beforeOrder();
    if (row === before && at !== old && this.window.shows(old)) this.window.shift(at - old);
    if (row !== before || at !== old) this.place.set({ row, at, column });
  }

  /** Runs after the rows were drawn anew. */
  private settle(): void {
    this.events?.afterOrder();
    this.window.settle();
    const row = this.current();
    if (row !== this.held?.row()) this.hold(this.drawnRow(row));
    const table = this.view().nativeElement;
    // Whoever types on in the table is not taken away from his column.
    if (this.isAnew && !table.contains(table.ownerDocument.activeElement)) {
      this.isAnew = false;
      table.scrollLeft = 0;
    }
    // The cell with the focus has left the page, because its row is gone or it can no longer be typed into; or it has
    // got an editor.
    const focused = this.events?.focused;
    if (!focused || (focused.isConnected && focusOf(focused) === focused)) return;
    const cells = this.drawnRow(row)?.cells ?? [];
    const cell = cells[this.place().column] ?? cells[0];
    if (cell) focusOf(cell).focus({ preventScroll: true });
  }

  /** Brings the cell in hand back into view, with the rows around it. */
  private gather(): void {
    const { at, row } = this.place();
    if (!row || this.window.shows(at)) return;
    this.window.reveal(at);
    this.redraw();
  }

  // Keys

  private step(key: string, place: Cell, wide: boolean): Cell | undefined {
    const found = stepFrom(this.table, key, place, wide, Math.max(1, this.window.count() - 3));
    if (!found && key === 'ArrowUp') this.toFilter(place.column);
    const below = key === 'ArrowDown' && found ? this.blankAt(found.at) : undefined;
    return below && !this.listenerOf(below) ? this.beginningOf(found!.at) : found;
  }

  /** Down a column of figures comes a row in which nothing stands yet: that one begins at its start. */
  private blankAt(at: number): Data | undefined {
    const row = this.content.lines()[at]?.row;
    return row && this.blank()?.(live(row)) ? live(row) : undefined;
  }

  /** The column that hears everything typed into a row, as long as the row is blank. */
  private listenerOf(row: Data): Column | undefined {
    return this.locked() || !this.blank()?.(row) ? undefined : this.visible().find(({ begins }) => begins);
  }

  private run(row: EntryRow, cell: Element, typed?: string): boolean {
    const column = (typed === undefined ? undefined : this.listenerOf(row.row())) ?? row.startOf(cell);
    column?.run?.(row.row(), typed || undefined);
    return !!column;
  }

  private next(row: Data, place: Cell): void {
    const enter = this.enter();
    if (typeof enter === 'function') {
      // Whoever typed something that can't be taken over is not done with the row.
      if (!this.drafts.wrong().has(bare(row))) enter(row, this.table.places[place.column].column.field);
      return;
    }
    const next = () => (enter === 'down' || this.locked() ? vertical(this.table, place, 1) : along(this.table, place));
    const begins = place.column === this.beginningOf(place.at)?.column || !!this.listenerOf(row);
    const isLeft = !!this.blank()?.(row) && begins;
    if (!isLeft && !next() && !this.locked()) {
      this.more()?.();
      this.application.tick();
    }
    const found = isLeft ? undefined : next();
    if (!found) return this.past.emit();
    const stays = enter === 'down' && !this.blankAt(found.at);
    this.go(stays || found.at === place.at ? found : (this.beginningOf(found.at) ?? found));
  }

  // Search

  /** Puts the focus into the filter box of a column, else of the first that has one. Answers whether there is any. */
  private toFilter(column: number): boolean {
    const boxes = [...this.view().nativeElement.querySelectorAll<HTMLElement>('kit-filter-row input')];
    const box = boxes.find((box) => box.closest<HTMLElement>('[data-column]')!.dataset.column === String(column));
    (box ?? boxes[0])?.focus();
    return boxes.length > 0;
  }

  protected filter({ column, text }: { column: Column; text: string }): void {
    this.content.texts.update((texts) => new Map(texts).set(column, text));
    this.place.update((place) => ({ ...place, at: 0 }));
  }

  /** From a filter box down to the rows that it has left. */
  protected leaveFilter(event: KeyboardEvent): void {
    if (event.key !== 'ArrowDown' && event.key !== 'Enter') return;
    event.preventDefault();
    const first = this.content.lines().find((line) => line.row);
    const column = Number((event.target as Element).closest<HTMLElement>('[data-column]')!.dataset.column);
    if (first) this.go({ at: first.at, column });
  }
}
