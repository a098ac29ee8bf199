import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
} from '@angular/core';
import { Device } from '../../core/session/device.ts';
import { type Data, words } from '../../kit/data.ts';
import { cellText } from '../../kit/grid/cell-text.ts';
import type { Column } from '../../kit/grid/column.ts';
import { Icon } from '../../kit/icon.ts';
import { Keys } from '../../kit/keys.ts';
import { type Find, IncrementalSearch, some } from './incremental-search.ts';

/** The name of a hit. Only searches that lead to inactive records find such ones, and say so. */
export const nameColumn = (field: string): Column => ({
  field,
  text: (row) => (row.IsInActive ? `${row[field]} (inactive)` : row[field]),
});

let count = 0;

/**
 * A search box over its hits. The focus stays in the box: the arrow keys walk through the hits, Enter picks the marked
 * one, and Enter without a mark is the dialog's own. A key that comes before the hits of the typed text waits for them.
 */
@Component({
  selector: 'app-search-pane',
  imports: [Icon],
  templateUrl: './search-pane.html',
  styleUrl: './search-pane.css',
})
export class SearchPane {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly lifetime = inject(DestroyRef);
  private readonly keys = inject(Keys);
  protected readonly id = `search-${++count}`;
  protected readonly words = words;
  protected readonly cellText = cellText;

  readonly label = input.required<string>();
  readonly columns = input.required<readonly Column[]>();
  readonly find = input.required<Find>();
  readonly text = model('');
  /** Says below an empty list where a new entry is made. */
  readonly making = input('');
  /** A hit was chosen. */
  readonly picked = output<Data>();
  /** A hit was marked. */
  readonly marked = output<Data>();
  /** Enter was pressed without a marked hit. */
  readonly entered = output();

  private readonly phone = inject(Device).isPhone();
  protected readonly search = new IncrementalSearch((...asked) => this.find()(...asked));
  protected readonly active = signal(-1);
  /** The marked hit. */
  readonly current = computed<Data | undefined>(() => this.search.hits()[this.active()]);
  private readonly limit = linkedSignal({ source: this.search.searched, computation: () => some });
  protected readonly drawn = computed(() => this.search.hits().slice(0, this.limit()));
  protected readonly shown = computed(() =>
    this.columns().filter(({ shown = true }) => (typeof shown === 'function' ? shown() : shown)),
  );

  /** Searches for the text with which the dialog was opened. */
  begin(): void {
    if (this.text()) void this.search.search(this.text());
  }

  /** How many hits the typed text has. */
  async found(): Promise<number> {
    if (!this.text().trim()) return 0;
    await this.search.rest();
    return this.search.hits().length;
  }

  protected type(text: string): void {
    this.text.set(text);
    this.active.set(-1);
    void this.search.search(text);
  }

  protected async press(event: KeyboardEvent): Promise<void> {
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 10, PageUp: -10 };
    if (event.key !== 'Enter' && !(event.key in steps)) return;
    event.preventDefault();
    event.stopPropagation();
    // What is typed after Enter is meant for what follows the search, once its opener has taken the choice.
    const release = event.key === 'Enter' ? this.keys.waiting.hold({ leaves: 'Escape' }) : undefined;
    await this.search.search(this.text());
    setTimeout(() => release?.());
    if (this.lifetime.destroyed) return;
    const hits = this.search.hits();
    if (!release) this.mark(Math.max(-1, this.active() + steps[event.key]));
    else if (hits[this.active()]) this.picked.emit(hits[this.active()]);
    // Nobody knows what there is while the search has no answer: the next Enter asks again.
    else if (!this.search.complaint()) this.entered.emit();
  }

  protected scroll({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
    if (scrollTop + 2 * clientHeight > scrollHeight) this.draw(this.limit() + some);
  }

  private draw(limit: number): void {
    this.limit.set(limit);
    if (limit > this.search.hits().length) void this.search.rest();
  }

  /** A finger chooses with one tap; the mouse marks, and chooses with a double click. */
  protected click({ pointerType }: MouseEvent & { pointerType?: string }, place: number): void {
    this.mark(place);
    if (this.phone || pointerType === 'touch') this.picked.emit(this.search.hits()[place]);
  }

  /** Marks a hit, or the last one where there are fewer. */
  mark(place: number): void {
    const index = Math.min(place, this.search.hits().length - 1);
    this.active.set(index);
    if (index + some / 2 > this.limit()) this.draw(index + some);
    const hit = this.search.hits()[index];
    if (!hit) return;
    this.marked.emit(hit);
    this.element.querySelector(`#${this.id}-${index}`)?.scrollIntoView({ block: 'nearest' });
  }
}
