import { Component, inject } from '@angular/core';
import { links } from '../../core/settings.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Icon } from '../../kit/icon.ts';
import { Mark } from '../../kit/page/mark.ts';
import { SidePanels } from '../frame/side-panels.ts';

const favorites = dialogKind({
  title: 'Role Permission',
  size: ['60vw', '77vh'],
  load: () => import('./favorites-dialog.ts').then((m) => m.FavoritesDialogComponent),
});

interface Entry {
  caption: string;
  run?: () => void;
  address?: string;
}

/** A list of ways to somewhere else. Entries without one are captions. */
@Component({
  selector: 'app-options-panel',
  imports: [Icon, Mark],
  template: `
    <button type="button" class="button" (click)="panels.toggleOpen('themeOptionsPanel')">
      <kit-icon name="close" />Close
    </button>
    <ul>
      @for (entry of entries; track entry) {
        <li>
          <kit-mark />
          @if (entry.run; as run) {
            <button type="button" (click)="run()">{{ entry.caption }}</button>
          } @else if (entry.address) {
            <a [href]="entry.address" target="#">{{ entry.caption }}</a>
          } @else {
            {{ entry.caption }}
          }
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
      padding: 16px;
    }
    ul {
      margin: 10px 0 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      gap: 10px;
      min-height: 44px;
      border-bottom: 1px solid var(--line);
    }
    li > :is(a, button) {
      flex: 1;
      padding: 10px 0;
      border: 0;
      background: none;
      color: var(--accent);
      text-align: left;
      cursor: pointer;
    }
  `,
})
export class ThemeOptionsPanelComponent {
  protected readonly panels = inject(SidePanels);
  private readonly dialogs = inject(Dialogs);

  protected readonly entries: readonly Entry[] = [
    { caption: 'Switch to Previous Year' },
    { caption: 'Switch to Next Year' },
    { caption: 'Shortcut Keys' },
    { caption: 'Favorites', run: () => void this.dialogs.open(favorites, undefined) },
    { caption: 'Utilities' },
    { caption: 'Notes' },
    { caption: "ToDo's" },
    { caption: 'Support' },
    { caption: 'Facebook', address: links.facebook },
    { caption: 'Youtube', address: links.youtube },
    { caption: 'Zorvik ERP', address: links.website },
  ];
}
