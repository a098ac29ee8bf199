import { Component, inject } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import { links } from '../../core/settings.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Icon } from '../../kit/icon.ts';
import { Mark } from '../../kit/page/mark.ts';
import { SidePanels } from '../frame/side-panels.ts';
import { supportDialog } from '../frame/toolbar.ts';
import { FinancialYear } from '../menu/financial-year.ts';
import { favoritesDialog } from './choose-favorites.ts';

/** A list of ways to somewhere else. */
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
          @if (entry.run) {
            <button type="button" (click)="entry.run()">{{ entry.caption }}</button>
          } @else {
            <a [href]="entry.address" target="#">{{ entry.caption }}</a>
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
  host: { role: 'complementary', 'aria-label': 'Options' },
})
export class ThemeOptionsPanelComponent {
  protected readonly panels = inject(SidePanels);
  private readonly dialogs = inject(Dialogs);
  private readonly year = inject(FinancialYear);
  private readonly years = [
    { caption: 'Switch to Previous Year', run: () => this.year.GoPreviousYear() },
    { caption: 'Switch to Next Year', run: () => this.year.GoNextYear() },
  ];

  protected readonly entries: readonly { caption: string; run?: () => unknown; address?: string }[] = [
    ...(inject(AppService).IsAccountLogin ? [] : this.years),
    { caption: 'Shortcut Keys', run: () => this.dialogs.open(supportDialog, undefined) },
    { caption: 'Favorites', run: () => this.dialogs.open(favoritesDialog, undefined) },
    ...[
      { caption: 'Facebook', address: links.facebook },
      { caption: 'Youtube', address: links.youtube },
      { caption: 'Zorvik ERP', address: links.website },
    ].filter(({ address }) => address),
  ];
}
