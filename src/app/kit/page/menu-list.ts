import { Component, type ElementRef, input, model, viewChild } from '@angular/core';
import { Icon } from '../icon.ts';
import { placeBeside } from '../place-beside.ts';
import { captionOf, type Command, keyText } from './command.ts';

let count = 0;

/** Commands that come up beside what they belong to. The arrow keys walk through them, Escape closes the list. */
@Component({
  selector: 'kit-menu-list',
  imports: [Icon],
  template: `
    <div
      #list
      popover
      role="menu"
      tabindex="-1"
      [id]="id"
      [attr.aria-label]="label()"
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
  styleUrl: './menu-list.css',
})
export class MenuList {
  readonly label = input.required<string>();
  readonly entries = input.required<readonly Command[]>();
  readonly anchor = model<Element>();
  /** For the button that opens it. */
  readonly id = `menu-${++count}`;
  protected readonly captionOf = captionOf;
  protected readonly keyText = keyText;
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  open(anchor: Element): void {
    this.anchor.set(anchor);
    this.list().nativeElement.showPopover();
  }

  /** Under its anchor, or above it where the window ends. */
  protected place(event: Event): void {
    if ((event as ToggleEvent).newState !== 'open') return;
    const list = this.list().nativeElement;
    placeBeside(this.anchor()!, list, 2);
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
