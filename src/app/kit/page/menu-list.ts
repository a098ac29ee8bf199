import { booleanAttribute, Component, type ElementRef, input, model, output, viewChild } from '@angular/core';
import { Icon } from '../icon.ts';
import { placeAside, placeBeside } from '../place-beside.ts';
import { captionOf, type Command, keyText } from './command.ts';

let count = 0;

/**
 * Commands that come up beside what they belong to. The arrow keys walk through them, Escape closes the list. A command
 * with a menu of its own opens it at the right.
 */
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
      (toggle)="toggled($event)"
      (keydown)="walk($event)"
    >
      @for (entry of entries(); track entry) {
        @if (entry.menu; as further) {
          <button
            #opener
            type="button"
            role="menuitem"
            tabindex="-1"
            aria-haspopup="menu"
            (click)="sub.open(opener)"
            (keydown.arrowRight)="sub.open(opener)"
          >
            {{ captionOf(entry) }} <kit-icon name="arrow_right" />
          </button>
          <kit-menu-list #sub aside [label]="captionOf(entry)" [entries]="further" (ran)="close()" />
        } @else if (!entry.shown || entry.shown()) {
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
  /** A menu within another one. */
  readonly aside = input(false, { transform: booleanAttribute });
  /** One of its commands was chosen. */
  readonly ran = output();
  /** For the button that opens it. */
  readonly id = `menu-${++count}`;
  protected readonly captionOf = captionOf;
  protected readonly keyText = keyText;
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  open(anchor: Element): void {
    this.anchor.set(anchor);
    this.list().nativeElement.showPopover();
    this.place();
  }

  /** The browser opened or closed it, some moments ago. */
  protected toggled(event: Event): void {
    const list = this.list().nativeElement;
    if ((event as ToggleEvent).newState === 'open' && !list.contains(document.activeElement)) this.place();
  }

  /** Beside its anchor, with the first command ready for the next key. */
  private place(): void {
    const list = this.list().nativeElement;
    if (this.aside()) placeAside(this.anchor()!, list);
    else placeBeside(this.anchor()!, list, 2);
    this.items()[0]?.focus();
  }

  protected walk(event: KeyboardEvent): void {
    const list = this.list().nativeElement;
    const pressed = event.target as HTMLElement;
    // A menu within this one hears its keys itself.
    if (pressed.closest('[role=menu]') !== list) return;
    if (event.key === 'ArrowLeft' && this.aside()) {
      list.hidePopover();
      (this.anchor() as HTMLElement).focus();
    }
    const items = this.items();
    const at = items.indexOf(pressed);
    const next: Record<string, number> = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 };
    if (!(event.key in next)) return;
    event.preventDefault();
    items.at(next[event.key] % items.length)?.focus();
  }

  protected run(entry: Command): void {
    this.close();
    entry.run?.(false);
  }

  protected close(): void {
    this.list().nativeElement.hidePopover();
    this.ran.emit();
  }

  private items(): HTMLElement[] {
    const list = this.list().nativeElement;
    const items = list.querySelectorAll<HTMLElement>('[role=menuitem]:not(:disabled)');
    return [...items].filter((item) => item.closest('[role=menu]') === list);
  }
}
