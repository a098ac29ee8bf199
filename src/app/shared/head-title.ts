import { Component, input } from '@angular/core';
import { Mark } from '../kit/page/mark.ts';

/** The title bar of every screen: mark and title, and at the other end whatever the screen has to say. */
@Component({
  selector: 'app-head-title',
  imports: [Mark],
  template: `
    <h1><kit-mark /> {{ screentitle() }}</h1>
    @if (state(); as text) {
      <strong>{{ text }}</strong>
    }
    @if (message(); as text) {
      <p>{{ text }}</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      flex-wrap: wrap;
      align-items: center;
      column-gap: 16px;
      min-height: var(--head);
      padding: 4px 10px;
    }
    h1 {
      display: flex;
      align-items: center;
      gap: 8px;
      margin: 0;
      font-size: var(--title);
      font-weight: 600;
    }
    strong {
      color: var(--bad);
    }
    p {
      margin: 0 0 0 auto;
      color: var(--ink-2);
    }
  `,
})
export class HeadTitleComponent {
  readonly screentitle = input<string | undefined>('');
  /** What has become of the record that is shown, such as "Cancelled". */
  readonly state = input<string | undefined>('');
  readonly message = input<string | undefined>('');
}
