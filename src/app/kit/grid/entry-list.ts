import { afterRenderEffect, Component, computed, type ElementRef, output, signal, viewChild } from '@angular/core';
import type { Lookup } from './column.ts';
import { matches } from './entry-value.ts';

let count = 0;
const most = 100;

/**
 * The entries that fit what is typed into a cell with a lookup. The first one is taken unless another is chosen, or the typed text
 * counts by itself.
 */
@Component({
  selector: 'kit-entry-list',
  template: `
    <div #popup popover="manual" role="listbox" aria-label="Choices" [id]="id">
      @for (name of names(); track $index) {
        <button
          type="button"
          role="option"
          tabindex="-1"
          [id]="id + '-' + $index"
          [attr.aria-selected]="$index === at()"
          (pointerdown)="$event.preventDefault()"
          (pointerup)="picked.emit(name)"
        >
          {{ name }}
        </button>
      }
    </div>
  `,
  styleUrl: './entry-list.css',
})
export class EntryList {
  readonly picked = output<string>();
  protected readonly id = `choices-${++count}`;
  private readonly popup = viewChild.required<ElementRef<HTMLElement>>('popup');
  private readonly asked = signal<{ lookup: Lookup; text: string } | undefined>(undefined);
  protected readonly at = signal(0);
  protected readonly names = computed<readonly string[]>(() => {
    const asked = this.asked();
    return asked
      ? matches(asked.lookup, asked.text)
          .slice(0, most)
          .map((entry) => String(entry[asked.lookup.name]))
      : [];
  });
  box?: HTMLInputElement;

  constructor() {
    // How wide the list is and where the marked name stands are known only once the names stand in it.
    afterRenderEffect(() => {
      if (this.asked()) this.point(this.at());
    });
  }

  /** Shows under a cell what fits the text; all entries for an empty one. */
  open(box: HTMLInputElement, lookup: Lookup, text: string): void {
    this.asked.set({ lookup, text });
    // An empty frame would hang below the cell, and take the keys that lead to the next row.
    if (!this.names().length) return this.close();
    this.at.set(text && !lookup.free ? 0 : this.names().indexOf(box.value));
    const popup = this.popup().nativeElement;
    const { left, top, bottom, width } = box.getBoundingClientRect();
    const above = bottom + 240 > innerHeight && top > innerHeight - bottom;
    popup.style.left = `${left}px`;
    popup.style.minWidth = `${width}px`;
    popup.style.top = above ? 'auto' : `${bottom}px`;
    popup.style.bottom = above ? `${innerHeight - top}px` : 'auto';
    popup.showPopover();
    this.box = box;
    box.setAttribute('aria-expanded', 'true');
    box.setAttribute('aria-controls', this.id);
  }

  close(): void {
    if (!this.box) return;
    this.box.setAttribute('aria-expanded', 'false');
    this.box.removeAttribute('aria-controls');
    this.box.removeAttribute('aria-activedescendant');
    this.box = undefined;
    this.popup().nativeElement.hidePopover();
    this.asked.set(undefined);
  }

  /** Goes to the next entry or the one before, and answers its name. */
  move(step: 1 | -1): string {
    const names = this.names();
    this.at.update((at) => Math.max(0, Math.min(names.length - 1, at + step)));
    return names[this.at()] ?? '';
  }

  /** Keeps the list within the window, and the marked name within the list. */
  private point(at: number): void {
    const { box, id } = this;
    if (!box) return;
    const popup = this.popup().nativeElement;
    const last = innerWidth - popup.offsetWidth - 4;
    popup.style.left = `${Math.max(4, Math.min(box.getBoundingClientRect().left, last))}px`;
    const option = `${id}-${at}`;
    box.setAttribute('aria-activedescendant', option);
    popup.querySelector(`#${option}`)?.scrollIntoView({ block: 'nearest' });
  }
}
