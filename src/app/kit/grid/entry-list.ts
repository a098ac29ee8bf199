import { afterRenderEffect, Component, computed, type ElementRef, output, signal, viewChild } from '@angular/core';
import type { Lookup } from './column.ts';
import { matches } from './entry-value.ts';

let count = 0;
const most = 100;

/** The entries that fit what is typed into a cell with a lookup. The first one is taken unless another is chosen. */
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
    // How wide the list is shows only once its names stand in it. Near the right end of the window it moves to the left.
    afterRenderEffect(() => {
      if (!this.names().length || !this.box) return;
      const { style, offsetWidth } = this.popup().nativeElement;
      const { left } = this.box.getBoundingClientRect();
      style.left = `${Math.max(4, Math.min(left, innerWidth - offsetWidth - 4))}px`;
    });
  }

  /** Shows under a cell what fits the text; all entries for an empty one. */
  open(box: HTMLInputElement, lookup: Lookup, text: string): void {
    this.asked.set({ lookup, text });
    this.at.set(text ? 0 : this.names().indexOf(box.value));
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
    this.point();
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
    this.point();
    return names[this.at()] ?? '';
  }

  private point(): void {
    const option = `${this.id}-${this.at()}`;
    this.box?.setAttribute('aria-activedescendant', option);
    this.popup().nativeElement.querySelector(`#${option}`)?.scrollIntoView({ block: 'nearest' });
  }
}
