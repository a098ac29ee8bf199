import { afterNextRender, Component, ElementRef, inject, input } from '@angular/core';
import { Mark } from '../../kit/page/mark.ts';
import { LayoutConfig } from '../../layout/frame/layout-config.ts';

/** The page of every step before the first screen: logo, title, the step's form, and no application frame around it. */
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
    const hidden = { hidden: true };
    const element: HTMLElement = inject(ElementRef).nativeElement;
    afterNextRender(() => element.querySelector<HTMLElement>('[autofocus]')?.focus());
    inject(LayoutConfig).set({ layout: { navbar: hidden, toolbar: hidden, footer: hidden } });
  }
}
