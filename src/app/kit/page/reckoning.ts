import { Component, input } from '@angular/core';

/** One figure of a reckoning, with the sign that stands before it. */
export interface Term {
  caption: string;
  figure: string;
  sign?: '+' | '−' | '=';
}

/** Figures that make up a sum, side by side as one would write them down; the last one is the result. */
@Component({
  selector: 'kit-reckoning',
  template: `
    @for (term of terms(); track term.caption) {
      @if (term.sign) {
        <span>{{ term.sign }}</span>
      }
      <p [class.result]="term.sign === '='">
        {{ term.caption }} <output>{{ term.figure }}</output>
      </p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: flex-end;
      justify-content: flex-end;
      gap: 6px 22px;
      padding: 8px 10px;
      border-top: 1px solid var(--line);
      background: var(--bg);
    }
    p {
      margin: 0;
      color: var(--ink-2);
      font-size: 13px;
      text-align: right;
    }
    output {
      display: block;
      color: var(--ink);
      font-size: 17px;
      font-weight: 600;
    }
    .result output {
      border-bottom: 3px double currentColor;
      font-size: 22px;
    }
  `,
})
export class Reckoning {
  readonly terms = input.required<readonly Term[]>();
}
