import { Component, input } from '@angular/core';
import { Icon } from '../icon.ts';
import type { Command } from './command.ts';
import { MenuList } from './menu-list.ts';

/** A button that opens a list of commands. */
@Component({
  selector: 'kit-menu',
  imports: [Icon, MenuList],
  template: `
    <button
      #opener
      type="button"
      class="button"
      [class]="look()"
      [class.pictured]="icon()"
      aria-haspopup="menu"
      [attr.aria-label]="caption()"
      [attr.popovertarget]="list.id"
      (keydown.arrowDown)="$event.preventDefault(); list.open(opener)"
    >
      @if (icon(); as name) {
        <kit-icon [name]="name" />
      }
      <ng-content
        ><span>{{ caption() }}</span></ng-content
      >
      <kit-icon class="arrow" name="arrow_drop_down" />
    </button>
    <kit-menu-list #list [label]="caption()" [entries]="entries()" [anchor]="opener" />
  `,
  styleUrl: './menu.css',
})
export class Menu {
  readonly caption = input.required<string>();
  readonly icon = input<string>();
  readonly look = input('');
  readonly entries = input.required<readonly Command[]>();
}
