import { NgTemplateOutlet } from '@angular/common';
import { Component, effect, inject, input } from '@angular/core';
import { Icon } from '../icon.ts';
import { type KeyMap, Keys, LAYER, useKeys } from '../keys.ts';
import { canRun, captionOf, type Command, keyText } from './command.ts';
import { Menu } from './menu.ts';

/**
 * A bar of commands. It also listens to their keys; on phones the buttons show their icons. A button that can't be used is
 * not `disabled` for the browser: the one that was pressed would lose the cursor while its work is under way. Tab
 * passes over it.
 */
@Component({
  selector: 'kit-commands',
  imports: [Icon, Menu, NgTemplateOutlet],
  template: `
    <ng-template #button let-command>
      @if (command.menu; as entries) {
        <kit-menu
          [caption]="captionOf(command)"
          [icon]="command.icon"
          [look]="command.look ?? ''"
          [entries]="entries"
        />
      } @else {
        <button
          type="button"
          class="button"
          [class]="command.look ?? (command === commands()[0] ? 'next' : '')"
          [class.pictured]="command.icon"
          [attr.aria-disabled]="!!command.disabled?.() || null"
          [attr.tabindex]="command.disabled?.() ? -1 : null"
          [attr.aria-keyshortcuts]="command.key"
          (mousedown)="keepFocus($event)"
          (click)="isRepeated($event) || run(command)"
        >
          @if (command.icon; as icon) {
            <kit-icon [name]="icon" />
          }
          <span>{{ captionOf(command) }}</span>
          @if (command.key; as key) {
            <kbd aria-hidden="true">{{ keyText(key) }}</kbd>
          }
        </button>
      }
    </ng-template>
    @for (command of commands(); track command) {
      @if (!command.last && (!command.shown || command.shown())) {
        <ng-container [ngTemplateOutlet]="button" [ngTemplateOutletContext]="{ $implicit: command }" />
      }
    }
    <div class="last">
      @for (command of commands(); track command) {
        @if (command.last && (!command.shown || command.shown())) {
          <ng-container [ngTemplateOutlet]="button" [ngTemplateOutletContext]="{ $implicit: command }" />
        }
      }
    </div>
  `,
  styleUrl: './commands.css',
  host: { role: 'toolbar', '[attr.aria-label]': 'label()' },
})
export class Commands {
  private readonly keys = inject(Keys);
  private readonly layer = inject(LAYER);
  readonly commands = input.required<readonly Command[]>();
  readonly label = input('Commands');
  protected readonly captionOf = captionOf;
  protected readonly keyText = keyText;

  constructor() {
    const keys: KeyMap = {};
    useKeys(keys);
    effect(() => {
      for (const key of Object.keys(keys)) delete keys[key];
      for (const command of this.commands().flatMap((entry) => [entry, ...(entry.menu ?? [])])) {
        for (const key of [command.key, command.otherKey]) {
          if (!key) continue;
          // Two commands may share a key when only one of them is shown at a time.
          const before = keys[key];
          keys[key] = () => (command.anytime || canRun(command) ? command.run?.(true) : before?.());
        }
      }
    });
  }

  /** Pressing a button leaves the focus in the editor, so that typing goes on where it was. */
  protected keepFocus(event: Event): void {
    event.preventDefault();
  }

  /**
   * The second click of a double click on the next step, or on what destroys. By then the first one has done its work, and
   * what stands there now was not meant.
   */
  protected isRepeated({ detail, currentTarget }: MouseEvent): boolean {
    return detail > 1 && (currentTarget as HTMLElement).matches('.next, .bad');
  }

  protected run(command: Command): void {
    void this.keys.perform(() => canRun(command) && command.run!(false), this.layer);
  }
}
