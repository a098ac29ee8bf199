import filter from '@material-design-icons/svg/filled/filter_alt.svg';
import {
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Data } from '../data.ts';
import { addIcons, Icon } from '../icon.ts';
import { bare } from '../live.ts';
import { captionOf, cellText, isShown } from './cell-text.ts';
import type { Column } from './column.ts';
import { planColumns } from './plan.ts';
import { ReportFilter } from './report-filter.ts';
import { addUp, arrange, type Line, type Sums, textsOf } from './report-rows.ts';
import { sumText } from './sum-text.ts';

addIcons({ filter });

/** How a cell stands out: colour names, which the stylesheet softens. */
export interface Paint {
  color?: string;
  background?: string;
  bold?: boolean;
}

/** Lines that are drawn beyond each edge, so that scrolling finds them there. */
const beyond = 8;

/**
 * A table to read: any number of rows, of which only those on the screen are drawn. People filter, sort, group, tick, move
 * and resize; the sums follow. Columns are data, the same as for tables to type into.
 */
@Component({
  selector: 'kit-report-grid',
  imports: [Icon, ReportFilter],
  templateUrl: './report-grid.html',
  styleUrl: './report-grid.css',
})
export class ReportGrid {
  readonly columns = input.required<readonly Column[]>();
  readonly rows = input.required<readonly Data[]>();
  /** What the table holds, for those who can't see it. */
  readonly label = input.required<string>();
  /** Rows have check boxes; the ticked ones stand in the order in which they were ticked. */
  readonly ticks = input(false);
  readonly ticked = model<readonly Data[]>([]);
  /** Boxes under the headers, and lists behind their funnels. */
  readonly filtered = input(true);
  readonly listed = input(true);
  /** Headers can be dragged to a strip above the table. */
  readonly groupable = input(false);
  /** Rows a page, in place of scrolling through all. */
  readonly page = input(0);
  readonly paint = input<(column: Column, row: any) => Paint | undefined>();
  readonly empty = input('No Records Found');
  /** The person chose a row: Enter or a double click. */
  readonly opened = output<any>();
  /** The person clicked a row once. */
  readonly picked = output<any>();
  /** The person went to a row. */
  readonly entered = output<any>();
  /** Any other key on a row. */
  readonly pressed = output<{ event: KeyboardEvent; row: any; column: Column }>();

  private readonly view = viewChild.required<ElementRef<HTMLElement>>('view');
  private readonly filter = viewChild(ReportFilter);

  // What the person made of the report lasts as long as its columns.
  private readonly order = linkedSignal(() => [...this.columns()]);
  private readonly sizes = linkedSignal<readonly Column[], ReadonlyMap<Column, number>>({
    source: this.columns,
    computation: () => new Map(),
  });
  protected readonly texts = linkedSignal<readonly Column[], ReadonlyMap<Column, string>>({
    source: this.columns,
    computation: () => new Map(),
  });
  protected readonly lists = linkedSignal<readonly Column[], ReadonlyMap<Column, ReadonlySet<string>>>({
    source: this.columns,
    computation: () => new Map(),
  });
  protected readonly sort = linkedSignal<{ column: Column; down: boolean } | undefined>(() => {
    const column = this.columns().find(({ sort }) => sort);
    return column && { column, down: column.sort === 'desc' };
  });
  protected readonly groups = linkedSignal<readonly Column[]>(() =>
    this.columns()
      .filter(({ group }) => group !== undefined && group >= 0)
      .sort((one, other) => one.group! - other.group!),
  );
  private readonly closed = signal<ReadonlySet<string>>(new Set());
  protected readonly pageIndex = linkedSignal({ source: this.rows, computation: () => 0 });

  private readonly visible = computed(() =>
    this.order().filter((column) => isShown(column) && !this.groups().includes(column)),
  );
  protected readonly plan = computed(() =>
    planColumns(this.visible(), { sizes: this.sizes(), texts: (column) => this.widest(column), beside: 32 }),
  );
  private readonly sample = computed(() => bare(this.rows()).slice(0, 60));
  private readonly allSums = computed(() =>
    addUp(
      bare(this.rows()),
      this.columns().filter(({ sum }) => sum),
    ),
  );
  protected readonly arranged = computed(() =>
    arrange(this.rows(), this.columns(), {
      ...{ texts: this.texts(), lists: this.lists(), sort: this.sort(), groups: this.groups(), closed: this.closed() },
    }),
  );
  protected readonly lines = computed(() => {
    const { lines } = this.arranged();
    const size = this.page();
    return size ? lines.slice(this.pageIndex() * size, (this.pageIndex() + 1) * size) : lines;
  });
  protected readonly pages = computed(() => (this.page() ? Math.ceil(this.arranged().lines.length / this.page()) : 1));
  protected readonly hasSums = computed(() => this.visible().some(({ sum }) => sum && sum !== 'groups'));

  // The window onto the lines.
  protected readonly height = signal(27);
  private readonly first = signal(0);
  private readonly count = signal(40);
  protected readonly start = computed(() => Math.max(0, Math.min(this.first() - beyond, this.lines().length - 1)));
  protected readonly drawn = computed(() => this.lines().slice(this.start(), this.first() + this.count() + beyond));

  /** The cell in hand, by line and column. */
  protected readonly at = linkedSignal({
    source: () => [this.rows(), this.texts()],
    computation: () => ({ line: untracked(() => this.bestLine()), column: 0 }),
  });
  readonly current = computed<Data | undefined>(() => this.lines()[this.at().line]?.row);
  /** The column of the cell in hand. */
  readonly column = computed<Column | undefined>(() => this.plan().places[this.at().column]?.column);
  private readonly ticksOf = computed(() => new Set(this.ticked().map((row) => bare(row))));
  protected readonly allTicked = computed(() => {
    const { rows } = this.arranged();
    return rows.length > 0 && rows.every((row) => this.ticksOf().has(bare(row)));
  });
  protected readonly share = signal<number | undefined>(undefined);

  /** Green and red have tones of the house, which can be read on every ground. */
  protected readonly colorOf = (name?: string) =>
    name === 'green' ? 'var(--good)' : name === 'red' ? 'var(--bad)' : name;
  protected readonly captionOf = captionOf;
  protected readonly cellText = cellText;
  private dragged?: Column;

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const view = this.view().nativeElement;
      // Rows are higher where fingers touch them, which may change with the window.
      const resized = new ResizeObserver(() => {
        this.height.set(parseFloat(getComputedStyle(view).getPropertyValue('--row')) || 27);
        this.count.set(Math.ceil(view.clientHeight / this.height()));
      });
      resized.observe(view);
      destroyed.onDestroy(() => resized.disconnect());
    });
  }

  /** Puts the focus into the filter box of the first column. The text comes before what has been typed there since. */
  find(text = ''): void {
    const box = this.view().nativeElement.querySelector<HTMLInputElement>('.filters input:not([type=checkbox])');
    box?.focus();
    if (!box || !text) return;
    box.value = text + box.value;
    this.type(this.visible()[0], box.value);
  }

  focus(): void {
    this.view().nativeElement.focus({ preventScroll: true });
  }

  protected scroll(): void {
    this.first.set(Math.floor(this.view().nativeElement.scrollTop / this.height()));
  }

  /** What decides about the width of a column: its first texts, and its sum over all rows. */
  private widest(column: Column): string[] {
    const texts = this.sample().map((row) => cellText(column, row));
    const sum = this.allSums().get(column);
    return sum === undefined ? texts : [...texts, `${sumText(column, sum)} `];
  }

  protected sumsOf = (sums: Sums, column: Column): string => {
    const sum = sums.get(column);
    return sum === undefined ? '' : sumText(column, sum);
  };

  // Filters and order

  protected type(column: Column, text: string): void {
    this.toTop();
    this.texts.update((texts) => new Map(texts).set(column, text));
  }

  /** The first line on the screen that begins with a typed text: "m" and Enter mean Madurai, not Coimbatore. */
  private bestLine(): number {
    const typed = [...this.texts()].filter(([, text]) => text.trim());
    if (!typed.length) return 0;
    const begins = (row: Data) =>
      typed.every(([column, text]) => cellText(column, row).toLowerCase().startsWith(text.trim().toLowerCase()));
    const seen = this.lines().slice(0, this.count() - 3);
    return Math.max(
      0,
      seen.findIndex(({ row }) => row && begins(row)),
    );
  }

  protected openList(event: Event, column: Column): void {
    this.filter()!.open(column, event.target as Element, textsOf(this.rows(), column), this.lists().get(column));
  }

  protected list({ column, texts }: { column: Column; texts?: ReadonlySet<string> }): void {
    this.lists.update((lists) => {
      const next = new Map(lists);
      if (texts) next.set(column, texts);
      else next.delete(column);
      return next;
    });
    this.toTop();
  }

  /** Up, down, and as the rows came. */
  protected sortBy(column: Column): void {
    this.sort.update((sort) =>
      sort?.column !== column ? { column, down: false } : sort.down ? undefined : { column, down: true },
    );
  }

  protected sorted(column: Column): 'ascending' | 'descending' | null {
    const sort = this.sort();
    return sort?.column === column ? (sort.down ? 'descending' : 'ascending') : null;
  }

  private toTop(page = 0): void {
    this.pageIndex.set(page);
    this.at.set({ line: 0, column: this.at().column });
    this.view().nativeElement.scrollTop = 0;
  }

  // Columns are dragged and resized with the mouse

  protected drag(event: DragEvent, column: Column): void {
    this.dragged = column;
    event.dataTransfer?.setData('text/plain', captionOf(column));
  }

  protected drop(event: Event, before?: Column): void {
    event.preventDefault();
    const { dragged } = this;
    if (!dragged || dragged === before) return;
    if (!before) return this.group(dragged);
    this.order.update((order) => {
      const rest = order.filter((column) => column !== dragged);
      const moved = order.indexOf(dragged) < order.indexOf(before) ? 1 : 0;
      return rest.toSpliced(rest.indexOf(before) + moved, 0, dragged);
    });
  }

  /** Groups by a column, or no longer. */
  protected group(column: Column): void {
    this.groups.update((groups) =>
      groups.includes(column) ? groups.filter((other) => other !== column) : [...groups, column],
    );
  }

  protected resize(event: PointerEvent, column: Column): void {
    event.preventDefault();
    const edge = event.target as HTMLElement;
    const { width } = edge.parentElement!.getBoundingClientRect();
    edge.setPointerCapture(event.pointerId);
    edge.onpointermove = ({ clientX }) =>
      this.sizes.update((sizes) =>
        new Map(sizes).set(column, Math.max(30, Math.round(width + clientX - event.clientX))),
      );
    edge.onpointerup = () => (edge.onpointermove = null);
  }

  // Rows

  protected lineOf(event: Event): number {
    const line = (event.target as Element).closest<HTMLElement>('[data-line]');
    return line ? Number(line.dataset['line']) : -1;
  }

  protected click(event: MouseEvent): void {
    const line = this.lineOf(event);
    if (line < 0) return;
    const cell = (event.target as Element).closest<HTMLElement>('[data-column]');
    this.go(line, cell ? Number(cell.dataset['column']) : this.at().column);
    const { row, group, sums } = this.lines()[line];
    if (group && !sums) this.toggle(group.path);
    else if (row && !(event.target as Element).matches('input')) this.picked.emit(row);
  }

  protected open(event: Event): void {
    const row = this.lines()[this.lineOf(event)]?.row;
    if (row) this.opened.emit(row);
  }

  protected isClosed(path: string): boolean {
    return this.closed().has(path);
  }

  protected turn(step: 1 | -1): void {
    this.toTop(this.pageIndex() + step);
  }

  private toggle(path: string): void {
    this.closed.update((closed) => {
      const next = new Set(closed);
      if (!next.delete(path)) next.add(path);
      return next;
    });
  }

  isTicked(row: Data): boolean {
    return this.ticksOf().has(bare(row));
  }

  protected tick(row: Data): void {
    this.ticked.update((ticked) =>
      this.isTicked(row) ? ticked.filter((other) => bare(other) !== bare(row)) : [...ticked, row],
    );
  }

  protected tickAll(): void {
    const { rows } = this.arranged();
    const off = this.allTicked();
    const found = new Set(rows.map((row) => bare(row)));
    this.ticked.update((ticked) => [...ticked.filter((row) => !found.has(bare(row))), ...(off ? [] : rows)]);
  }

  private go(line: number, column = this.at().column): void {
    const to = Math.max(0, Math.min(this.lines().length - 1, line));
    const before = this.current();
    this.at.set({ line: to, column: Math.max(0, Math.min(this.plan().places.length - 1, column)) });
    this.reveal(to);
    const row = this.current();
    if (row && row !== before) this.entered.emit(row);
  }

  private reveal(line: number): void {
    const view = this.view().nativeElement;
    const fixed = [...view.querySelectorAll<HTMLElement>('.fixed')].reduce((sum, part) => sum + part.offsetHeight, 0);
    const top = line * this.height();
    const room = view.clientHeight - fixed - this.height();
    if (top < view.scrollTop) view.scrollTop = top;
    else if (top > view.scrollTop + room) view.scrollTop = top - room;
  }

  protected press(event: KeyboardEvent): void {
    const target = event.target as Element;
    // From a filter box the keys reach the rows that it found.
    if (target.closest('.filters')) {
      if (event.key === 'ArrowDown') this.focus();
      else if (event.key !== 'Enter') return;
      event.preventDefault();
      event.stopPropagation();
      const row = this.current();
      if (event.key === 'Enter' && row) this.opened.emit(row);
      return;
    }
    if (target.matches('input, button')) return;
    const { line, column } = this.at();
    const screen = this.count() - 3;
    const moves: Record<string, [number, number]> = {
      ArrowDown: [line + 1, column],
      ArrowUp: [line - 1, column],
      ArrowRight: [line, column + 1],
      ArrowLeft: [line, column - 1],
      Home: [0, column],
      End: [this.lines().length - 1, column],
      PageDown: [line + screen, column],
      PageUp: [line - screen, column],
    };
    const move = moves[event.key];
    if (move) {
      event.preventDefault();
      event.stopPropagation();
      return this.go(...move);
    }
    const current: Line | undefined = this.lines()[line];
    if (!current) return;
    if (!current.row) {
      if (event.key === 'Enter' && !current.sums) this.toggle(current.group!.path);
      return;
    }
    if (event.key === ' ' && this.ticks()) {
      event.preventDefault();
      this.tick(current.row);
    } else if (event.key === 'Enter') {
      event.preventDefault();
      event.stopPropagation();
      this.opened.emit(current.row);
    } else this.pressed.emit({ event, row: current.row, column: this.plan().places[column].column });
  }

  /** Saves all rows that pass the filters as a workbook; the page shows how far it is. */
  async download(name: string): Promise<void> {
    const { saveReport } = await import('./report-file.ts');
    const columns = [...this.groups(), ...this.visible()].filter(({ kind }) => kind !== 'button');
    this.share.set(0);
    try {
      await saveReport(name, columns, this.arranged().rows, (share) => this.share.set(share));
    } finally {
      this.share.set(undefined);
    }
  }
}
