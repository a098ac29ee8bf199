import filter from '@material-design-icons/svg/filled/filter_alt.svg';
import {
  ApplicationRef,
  Component,
  computed,
  type ElementRef,
  afterNextRender,
  inject,
  Injector,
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
import type { Command } from '../page/command.ts';
import { MenuList } from '../page/menu-list.ts';
import { captionOf, cellText, isShown } from './cell-text.ts';
import type { Column } from './column.ts';
import { cutFigures } from './cut-figures.ts';
import { FilterRow } from './filter-row.ts';
import { planColumns } from './plan.ts';
import { columnCommands } from './report-commands.ts';
import { ReportFilter } from './report-filter.ts';
import {
  addUp,
  bestLine,
  findRows,
  headingOf,
  type Line,
  linesOf,
  searchOf,
  sortRows,
  type Sums,
  textsOf,
  totalsOf,
} from './report-rows.ts';
import { reportTicks } from './report-ticks.ts';
import { reportView } from './report-view.ts';
import { reportWindow } from './report-window.ts';
import { sumText } from './sum-text.ts';

addIcons({ filter });

/** How a cell stands out: colour names, which the stylesheet softens. */
export interface Paint {
  color?: string;
  background?: string;
  bold?: boolean;
  /** Stands a little to the right, below what it belongs to. */
  inset?: boolean;
  /** What the cell says in place of its own text. Filters and downloads keep to that. */
  text?: string;
}

let count = 0;

/**
 * A table to read: any number of rows, of which only those on the screen are drawn. People filter, sort, group, tick, move
 * and resize; the sums follow. Columns are data, the same as for tables to type into.
 */
@Component({
  selector: 'kit-report-grid',
  imports: [FilterRow, Icon, MenuList, ReportFilter],
  templateUrl: './report-grid.html',
  styleUrls: ['./places.css', './report-grid.css'],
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
  /** Long texts go on in further lines. */
  readonly wraps = input(false);
  readonly paint = input<(column: Column, row: any) => Paint | undefined>();
  readonly empty = input('No Records Found');
  /** The person chose a row: Enter or a double click. */
  readonly opened = output<any>();
  /** The person clicked a row once. */
  readonly picked = output<any>();
  /** The person tapped a row: a finger has no double click. */
  readonly tapped = output<any>();
  /** The person went to a row. */
  readonly entered = output<any>();
  /** Any other key on a row. */
  readonly pressed = output<{ event: KeyboardEvent; row: any; column: Column }>();
  /** The arrow keys led up past the headers. */
  readonly left = output();

  readonly view = viewChild.required<ElementRef<HTMLElement>>('view');
  private readonly filter = viewChild(ReportFilter);
  private readonly menu = viewChild.required(MenuList);
  private readonly injector = inject(Injector);
  private readonly application = inject(ApplicationRef);

  protected readonly made = reportView(this.columns);
  protected readonly pageIndex = linkedSignal({ source: this.rows, computation: () => 0 });

  private readonly visible = computed(() =>
    this.made.order().filter((column) => isShown(column) && !this.made.groups().includes(column)),
  );
  /** On a phone, what the report is about stands in front, until the person puts the columns into another order. */
  private readonly leading = computed(() => {
    const isUsual = this.made.order().every((column, index) => column === this.columns()[index]);
    return this.window.narrow() && isUsual ? this.visible().filter(({ leads }) => leads) : [];
  });
  /** Beside a name there must be room for its amount, or for two where it has two sides. */
  private readonly widestText = computed(() => {
    const leading = this.leading();
    if (leading.length) return leading.length === 3 && leading.filter(({ sum }) => sum).length === 2 ? 120 : 170;
    if (this.wraps()) return 220;
    // On an upright tablet, one long text would push the figures beyond the edge.
    return Math.min(420, 0.4 * (parseFloat(this.window.size()) || Infinity));
  });
  readonly plan = computed(() =>
    planColumns(this.visible(), {
      sizes: this.made.sizes(),
      texts: (column) => this.widest(column),
      widest: this.widestText(),
      beside: 22,
      first: this.leading(),
    }),
  );
  /** The tracks of columns with pictures. */
  protected readonly pictures = computed(() =>
    this.plan().places.flatMap(({ column: { kind, field } }, index) =>
      kind === 'picture' ? { field, track: `${index + 1 + Number(this.ticks())} / span 1` } : [],
    ),
  );
  /** Lines are as high as what stands in them. */
  readonly uneven = computed(() => this.wraps() || this.leading().length > 0 || this.pictures().length > 0);
  private readonly sample = computed(() => bare(this.rows()).slice(0, 60));
  private readonly allSums = computed(() =>
    addUp(
      bare(this.rows()),
      this.columns().filter(({ sum }) => sum),
    ),
  );
  // Each step stands by itself: whoever closes a group waits for no sorting.
  private readonly found = computed(() => findRows(this.rows(), this.made.texts(), this.made.lists()));
  /** The rows that pass the filters, as they are sorted. What acts on rows acts on these: nobody sees the others. */
  readonly shown = computed(() => sortRows(this.found(), this.made.sort()));
  /** The same for whoever makes these rows anew, such as the server for a paper. */
  readonly search = computed(() => searchOf(this.made.texts(), this.made.lists(), this.made.sort()));
  protected readonly totals = computed(() => totalsOf(this.found(), this.columns()));
  private readonly allLines = computed(() =>
    linesOf(this.shown(), this.columns(), this.made.groups(), this.made.closed()),
  );
  readonly lines = computed(() => {
    const lines = this.allLines();
    const size = this.page();
    return size ? lines.slice(this.pageIndex() * size, (this.pageIndex() + 1) * size) : lines;
  });
  protected readonly pages = computed(() => (this.page() ? Math.ceil(this.allLines().length / this.page()) : 1));
  protected readonly hasSums = computed(() => this.visible().some(({ sum }) => sum && sum !== 'groups'));

  protected readonly window = reportWindow(this);
  protected readonly places = cutFigures(this.view, this.plan, this.window.size);

  /** The cell in hand, by line and column. */
  protected readonly at = linkedSignal({
    source: () => [this.rows(), this.made.texts()],
    computation: () => ({
      line: untracked(() => bestLine(this.lines().slice(0, this.window.count() - 3), this.made.texts())),
      column: 0,
    }),
  });
  readonly current = computed<Data | undefined>(() => this.lines()[this.at().line]?.row);
  /** The column of the cell in hand. */
  readonly column = computed<Column | undefined>(() => this.plan().places[this.at().column]?.column);
  protected readonly tickTrack = 'calc(34 * var(--unit))';
  protected readonly choice = reportTicks(this.ticked, this.shown);
  protected readonly share = signal<number | undefined>(undefined);

  /** Green and red have tones of the house, which can be read on every ground. */
  protected readonly colorOf = (name?: string) =>
    name === 'green' ? 'var(--good)' : name === 'red' ? 'var(--bad)' : name;
  protected readonly captionOf = captionOf;
  protected readonly canFilter = ({ kind }: Column) => kind !== 'button' && kind !== 'picture';
  protected readonly headingOf = headingOf;
  protected readonly cellText = cellText;
  /** Of the cell in hand, for those who hear the table. */
  protected readonly id = `report-cell-${++count}`;
  protected readonly active = computed(() => {
    const line = this.at().line - this.window.start();
    return line >= 0 && line < this.window.drawn().length ? this.id : null;
  });
  private dragged?: Column;

  /** What can be done with the column whose header was asked. */
  private readonly head = signal<Column | undefined>(undefined);
  protected readonly commands = computed((): Command[] => {
    const column = this.head();
    if (!column) return [];
    return columnCommands(column, {
      made: this.made,
      places: this.plan().places,
      filter: this.listed() ? () => this.openList(this.menu().anchor()!, column) : undefined,
      group: this.groupable() ? () => (this.group(column), this.focus()) : undefined,
      moved: (place) => afterNextRender(() => this.reach('.caption', place), { injector: this.injector }),
    });
  });

  /** Puts the focus into the filter box of the first column. The text comes before what has been typed there since. */
  find(text = ''): void {
    const box = this.view().nativeElement.querySelector<HTMLInputElement>('.filters input:not([type=checkbox])');
    box?.focus();
    if (!box || !text) return;
    box.value = text + box.value;
    this.type(this.plan().places[0].column, box.value);
  }

  focus(): void {
    this.view().nativeElement.focus({ preventScroll: true });
  }

  /** What decides about the width of a column: its first texts, and its sum over all rows. */
  private widest(column: Column): string[] {
    const texts = this.sample().map((row) => this.paint()?.(column, row)?.text ?? cellText(column, row));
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
    this.made.type(column, text);
  }

  protected openList(anchor: Element, column: Column): void {
    this.filter()!.open(column, anchor, textsOf(this.rows(), column), this.made.lists().get(column));
  }

  protected list({ column, texts }: { column: Column; texts?: ReadonlySet<string> }): void {
    this.made.list(column, texts);
    this.toTop();
  }

  protected ask(event: Event, column: Column): void {
    event.preventDefault();
    const anchor = (event.target as Element).closest('[role=columnheader]')!;
    this.head.set(column);
    // The commands must stand there before their list opens: the first one takes the focus.
    afterNextRender(() => this.menu().open(anchor), { injector: this.injector });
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
    if (before) this.made.move(dragged, before);
    else this.group(dragged);
  }

  group(column: Column): void {
    this.made.group(column);
  }

  protected resize(event: PointerEvent, column: Column): void {
    event.preventDefault();
    const edge = event.target as HTMLElement;
    const { width } = edge.parentElement!.getBoundingClientRect();
    edge.setPointerCapture(event.pointerId);
    edge.onpointermove = ({ clientX }) =>
      this.made.resize(column, Math.max(30, Math.round(width + clientX - event.clientX)));
    edge.onpointerup = () => (edge.onpointermove = null);
  }

  // Rows

  /** The tick is drawn at once: a row that got this box before would seem to have it. */
  protected tick(row: Data): void {
    this.choice.turn(row);
    this.application.tick();
    this.focus();
  }

  protected lineOf(event: Event): number {
    const line = (event.target as Element).closest<HTMLElement>('[data-line]');
    return line ? Number(line.dataset.line) : -1;
  }

  protected click(event: MouseEvent): void {
    const line = this.lineOf(event);
    if (line < 0) return;
    const cell = (event.target as Element).closest<HTMLElement>('[data-column]');
    // The table stays where it is: a second click must not meet another row.
    this.enter(line, cell ? Number(cell.dataset.column) : this.at().column);
    const { row, group, sums } = this.lines()[line];
    if (group && !sums) this.made.toggle(group.path);
    else if (row && !(event.target as Element).matches('input')) {
      this.picked.emit(row);
      if ((event as PointerEvent).pointerType === 'touch') this.tapped.emit(row);
    }
  }

  protected open(event: Event): void {
    const row = this.lines()[this.lineOf(event)]?.row;
    if (row) this.opened.emit(row);
  }

  protected turn(step: 1 | -1): void {
    this.toTop(this.pageIndex() + step);
  }

  private go(line: number, column: number): void {
    const to = Math.max(0, Math.min(this.lines().length - 1, line));
    this.enter(to, Math.max(0, Math.min(this.plan().places.length - 1, column)));
    this.window.reveal(to);
  }

  private enter(line: number, column: number): void {
    const before = this.current();
    this.at.set({ line, column });
    const row = this.current();
    if (row && row !== before) this.entered.emit(row);
  }

  /** Puts the focus into a part of a column's head, if it has one. */
  private reach(part: '.caption' | '.filters input', column: number): boolean {
    const parts = [...this.view().nativeElement.querySelectorAll<HTMLElement>(part)];
    const found = parts.find((one) => one.closest<HTMLElement>('[data-column]')?.dataset.column === String(column));
    found?.focus();
    return !!found;
  }

  /** From the rows up to the filter box, and on to the header, where the keys sort and open the column's commands. */
  private pressHead(event: KeyboardEvent, target: HTMLElement): void {
    const column = Number(target.closest<HTMLElement>('[data-column]')?.dataset.column);
    const inHeader = target.matches('.caption');
    const { key } = event;
    if (key === 'ArrowUp' && inHeader) this.left.emit();
    else if (key === 'ArrowUp') this.reach('.caption', column);
    else if (key === 'ArrowDown' && inHeader && event.altKey) this.ask(event, this.plan().places[column].column);
    else if (key === 'ArrowDown') {
      if (!inHeader || !this.reach('.filters input', column)) this.focus();
    } else if (key === 'ArrowLeft' && inHeader) this.reach('.caption', column - 1);
    else if (key === 'ArrowRight' && inHeader) this.reach('.caption', column + 1);
    else if (key === 'Enter' && !inHeader) {
      const row = this.current();
      if (row) this.opened.emit(row);
    } else return;
    event.preventDefault();
    event.stopPropagation();
  }

  protected press(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    if (target.matches('.caption, .filters *')) return this.pressHead(event, target);
    if (target.matches('input, button')) return;
    const { line, column } = this.at();
    const screen = this.window.count() - 3;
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
      if (move[0] < 0 && event.key === 'ArrowUp' && !this.reach('.filters input', column))
        this.reach('.caption', column);
      return this.go(...move);
    }
    const current: Line | undefined = this.lines()[line];
    if (!current) return;
    if (!current.row) {
      if (event.key === 'Enter' && !current.sums) this.made.toggle(current.group!.path);
      return;
    }
    if (event.key === ' ' && this.ticks()) {
      event.preventDefault();
      this.choice.turn(current.row);
    } else if (event.key === 'Enter') {
      event.preventDefault();
      event.stopPropagation();
      this.opened.emit(current.row);
    } else this.pressed.emit({ event, row: current.row, column: this.plan().places[column].column });
  }

  /**
   * Saves all that passes the filters as a workbook, whatever is closed; the page shows how far it is. The heading is
   * printed over every page of it: at the left, in the middle and at the right. The file is named like its sheet unless it
   * has a longer name.
   */
  async download(name: string, heading: readonly string[] = ['', name], file = name): Promise<void> {
    // The second click of a double click wants no second file.
    if (this.share() !== undefined) return;
    this.share.set(0);
    try {
      const { saveReport, sheetOf } = await import('./report-file.ts');
      const columns = this.visible().filter(({ kind }) => kind !== 'button');
      const groups = this.made.groups();
      const lines = this.made.closed().size ? linesOf(this.shown(), this.columns(), groups) : this.allLines();
      const sheet = sheetOf(groups, columns, lines, this.totals());
      await saveReport(file, { ...sheet, name, heading }, (share) => this.share.set(share));
    } finally {
      this.share.set(undefined);
    }
  }
}
