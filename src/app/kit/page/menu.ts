import { Component, type ElementRef, input, viewChild } from '@angular/core';
import { Icon } from '../icon.ts';
import { captionOf, type Command, keyText } from './command.ts';

let count = 0;

/** A button that opens a list of commands. The arrow keys walk through it, Escape closes it. */
@Component({
  selector: 'kit-menu',
  imports: [Icon],
  template: `
    <button
      #opener
      type="button"
      class="button"
      [class]="look()"
      [class.pictured]="icon()"
      aria-haspopup="menu"
      [attr.aria-label]="caption()"
      [attr.popovertarget]="id"
      (keydown.arrowDown)="open($event)"
    >
      @if (icon(); as name) {
        <kit-icon [name]="name" />
      }
      <ng-content
        ><span>{{ caption() }}</span></ng-content
      >
      <kit-icon class="arrow" name="arrow_drop_down" />
    </button>
    <div
      #list
      popover
      role="menu"
      tabindex="-1"
      [id]="id"
      [attr.aria-label]="caption()"
      (toggle)="place($event)"
      (keydown)="walk($event)"
    >
      @for (entry of entries(); track entry) {
        @if (!entry.shown || entry.shown()) {
          <button type="button" role="menuitem" tabindex="-1" [disabled]="entry.disabled?.()" (click)="run(entry)">
            @if (entry.icon; as name) {
              <kit-icon [name]="name" />
            }
            {{ captionOf(entry) }}
            @if (entry.key; as key) {
              <kbd>{{ keyText(key) }}</kbd>
            }
          </button>
        }
      }
    </div>
  `,
  styleUrl: './menu.css',
})
export class Menu {
  readonly caption = input.required<string>();
  readonly icon = input<string>();
  readonly look = input('');
  readonly entries = input.required<readonly Command[]>();
  protected readonly id = `menu-${++count}`;
  protected readonly captionOf = captionOf;
  protected readonly keyText = keyText;
  private readonly opener = viewChild.required<ElementRef<HTMLElement>>('opener');
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  protected open(event: Event): void {
    event.preventDefault();
    this.list().nativeElement.showPopover();
  }

  /** Under the button, or above it where the window ends. */
  protected place(event: Event): void {
    if ((event as ToggleEvent).newState !== 'open') return;
    const list = this.list().nativeElement;
    const at = this.opener().nativeElement.getBoundingClientRect();
    const fits = at.bottom + list.offsetHeight + 4 < innerHeight;
    list.style.left = `${Math.max(4, Math.min(at.left, innerWidth - list.offsetWidth - 4))}px`;
    list.style.top = `${Math.max(4, fits ? at.bottom + 2 : at.top - list.offsetHeight - 2)}px`;
    this.items()[0]?.focus();
  }

  protected walk(event: KeyboardEvent): void {
    const items = this.items();
    const at = items.indexOf(event.target as HTMLElement);
    const next: Record<string, number> = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 };
    if (!(event.key in next)) return;
    event.preventDefault();
    items.at(next[event.key] % items.length)?.focus();
  }

  protected run(entry: Command): void {
    this.list().nativeElement.hidePopover();
    entry.run?.(false);
  }

  private items(): HTMLElement[] {
    return [...this.list().nativeElement.querySelectorAll<HTMLElement>('[role=menuitem]:not(:disabled)')];
  }
}
