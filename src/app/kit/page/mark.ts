import { Component } from '@angular/core';

/** The product's mark before a title. */
@Component({
  selector: 'kit-mark',
  template: `<svg viewBox="0 0 30 32" aria-hidden="true">
    <path d="M0 0h29v6L11 19h18v5H0v-6L18 5H0zM0 28h29v3H0z" />
  </svg>`,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      width: var(--mark, 15px);
      color: var(--accent);
    }
    svg {
      width: 100%;
      fill: currentColor;
    }
  `,
})
export class Mark {}
