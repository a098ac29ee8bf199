import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { onNewDay } from '../../core/new-day.ts';
import { thisDay } from '../../core/this-day.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { SidePanels } from '../frame/side-panels.ts';
import { favoritesDialog } from './choose-favorites.ts';
import { Favorites } from './favorites.ts';

const endings: Record<string, string> = { one: 'st', two: 'nd', few: 'rd', other: 'th' };

/** Today's date, the screens that the person keeps at hand, and the way to the options. */
@Component({
  selector: 'quick-panel',
  imports: [DatePipe, RouterLink],
  template: `
    <h2>Today</h2>
    <p>
      {{ date() | date: 'EEEE' }}<br />{{ date() | date: 'd' }}<small>{{ ending() }}</small> {{ date() | date: 'MMMM' }}
    </p>
    <h2>Favorites</h2>
    <ul>
      @for (screen of favorites.chosen(); track screen.url) {
        <li>
          <a [routerLink]="screen.url">{{ screen.title }}</a>
        </li>
      }
    </ul>
    <button type="button" class="button" (click)="choose()">Choose</button>
    <button type="button" class="button" (click)="panels.toggleOpen('themeOptionsPanel')">Settings</button>
  `,
  styles: `
    :host {
      display: block;
      padding: 16px;
    }
    h2 {
      margin: 0;
      font-size: var(--title);
    }
    p {
      margin: 10px 0 26px;
      font-size: 29px;
    }
    ul {
      margin: 4px 0 16px;
      padding: 0;
      list-style: none;
    }
    a {
      display: block;
      padding: 8px 0;
      border-bottom: 1px solid var(--line);
      color: var(--accent);
    }
    .button {
      margin-right: 8px;
    }
  `,
  host: { role: 'complementary', 'aria-label': 'Quick panel' },
})
export class QuickPanelComponent {
  protected readonly panels = inject(SidePanels);
  protected readonly favorites = inject(Favorites);
  private readonly dialogs = inject(Dialogs);
  protected readonly date = signal(thisDay());
  protected readonly ending = computed(
    () => endings[new Intl.PluralRules('en', { type: 'ordinal' }).select(this.date().getDate())],
  );

  constructor() {
    this.favorites.load();
    onNewDay(() => this.date.set(thisDay()));
  }

  protected choose(): void {
    void this.dialogs.open(favoritesDialog, undefined);
  }
}
