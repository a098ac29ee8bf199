import { Component, inject, input } from '@angular/core';
import { Mark } from '../../kit/page/mark.ts';
import { LayoutConfig } from '../../layout/frame/layout-config.ts';

/** A page that stands alone, without the application frame: logo, title, and what the page asks for. */
@Component({
  selector: 'app-entry-page',
  imports: [Mark],
  template: `
    <section>
      <p class="logo"><kit-mark /> zorvik</p>
      <h1>{{ title() }}</h1>
      <ng-content />
    </section>
    <div class="ledger" aria-hidden="true"></div>
  `,
  styleUrl: './entry-page.css',
})
export class EntryPage {
  readonly title = input.required<string>();

  constructor() {
    inject(LayoutConfig).hideFrame();
  }
}
