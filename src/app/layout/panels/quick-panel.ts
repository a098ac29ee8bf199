import { DatePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { SidePanels } from '../frame/side-panels.ts';

const endings: Record<string, string> = { one: 'st', two: 'nd', few: 'rd', other: 'th' };

/** Today's date, and the way to the options. */
@Component({
  selector: 'quick-panel',
  imports: [DatePipe],
  template: `
    <h2>Today</h2>
    <p>
      {{ date | date: 'EEEE' }}<br />{{ date | date: 'd' }}<small>{{ ending }}</small> {{ date | date: 'MMMM' }}
    </p>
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
      font-size: 29px;
    }
  `,
})
export class QuickPanelComponent {
  protected readonly panels = inject(SidePanels);
  protected readonly date = new Date();
  protected readonly ending = endings[new Intl.PluralRules('en', { type: 'ordinal' }).select(this.date.getDate())];
}
