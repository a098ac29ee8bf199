import { Component } from '@angular/core';

/** Turns while something is awaited. Quick replies show none: a flicker would tire the eyes. */
@Component({
  selector: 'kit-ring',
  template: '',
  styles: `
    :host {
      display: block;
      width: 40px;
      height: 40px;
      border: 4px solid var(--line);
      border-top-color: var(--accent);
      border-radius: 50%;
      opacity: 0;
      animation:
        turn 900ms linear infinite,
        show 0s 150ms forwards;
    }
    @keyframes show {
      to {
        opacity: 1;
      }
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
  `,
})
export class Ring {}
