import { Component, computed, type ElementRef, output, signal, viewChild } from '@angular/core';
import { placeBeside } from '../place-beside.ts';
import type { Column } from './column.ts';

const most = 300;

/** The texts of a column to tick, with a search: the list behind the funnel in a report's header. */
@Component({
  selector: 'kit-report-filter',
  template: `
    <div #popup popover role="dialog" aria-label="Filter" (keydown.escape)="$event.stopPropagation(); close()">
      <input
        #search
        type="search"
        aria-label="Search"
        [value]="part()"
        (input)="part.set(search.value)"
        (keydown.enter)="apply()"
      />
      <label>
        <input type="checkbox" [checked]="isAll()" (change)="all()" />
        (Select All)
      </label>
      <div class="texts">
        @for (text of found(); track text) {
          <label>
            <input type="checkbox" [checked]="chosen().has(text)" (change)="toggle(text)" />
            {{ text || '(Blanks)' }}
          </label>
        }
        @if (hidden(); as count) {
          <p>{{ count }} more</p>
        }
      </div>
      <div class="buttons">
        <button type="button" class="button next" (click)="apply()">OK</button>
        <button type="button" class="button" (click)="close()">Cancel</button>
      </div>
    </div>
  `,
  styleUrl: './report-filter.css',
})
export class ReportFilter {
  private readonly popup = viewChild.required<ElementRef<HTMLElement>>('popup');
  private readonly search = viewChild.required<ElementRef<HTMLInputElement>>('search');
  /** The ticked texts; undefined when all are. */
  readonly picked = output<{ column: Column; texts?: ReadonlySet<string> }>();

  private column!: Column;
  private readonly texts = signal<readonly string[]>([]);
  protected readonly chosen = signal<ReadonlySet<string>>(new Set());
  protected readonly part = signal('');
  private readonly matching = computed(() => {
    const part = this.part().toLowerCase();
    return this.texts().filter((text) => text.toLowerCase().includes(part));
  });
  protected readonly found = computed(() => this.matching().slice(0, most));
  protected readonly hidden = computed(() => this.matching().length - this.found().length);
  protected readonly isAll = computed(() => this.matching().every((text) => this.chosen().has(text)));

  open(column: Column, anchor: Element, texts: readonly string[], chosen?: ReadonlySet<string>): void {
    this.column = column;
    this.texts.set(texts);
    this.chosen.set(chosen ?? new Set(texts));
    this.part.set('');
    const popup = this.popup().nativeElement;
    popup.showPopover();
    placeBeside(anchor, popup, 4);
    this.search().nativeElement.focus();
  }

  protected close(): void {
    this.popup().nativeElement.hidePopover();
  }

  protected toggle(text: string): void {
    this.chosen.update((chosen) => {
      const next = new Set(chosen);
      if (!next.delete(text)) next.add(text);
      return next;
    });
  }

  /** Ticks what the search found, or takes the ticks away. */
  protected all(): void {
    const found = this.matching();
    const off = this.isAll();
    this.chosen.update((chosen) => {
      const next = new Set(chosen);
      for (const text of found)
        if (off) next.delete(text);
        else next.add(text);
      return next;
    });
  }

  /** What a search leaves out counts as not ticked: nobody looks for a text to see all others too. */
  protected apply(): void {
    const texts = new Set(this.matching().filter((text) => this.chosen().has(text)));
    const { column } = this;
    this.picked.emit({ column, ...(texts.size < this.texts().length && { texts }) });
    this.close();
  }
}
