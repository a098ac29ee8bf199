import { Component, computed, input } from '@angular/core';
import { amountText } from '../numbers.ts';
import { chartColors } from './colors.ts';

/** Parts of a whole, with their names and amounts beside them. */
@Component({
  selector: 'kit-pie-chart',
  template: `
    <svg viewBox="-1 -1 2 2" role="img" [attr.aria-label]="label()">
      @for (slice of slices(); track $index) {
        <path [attr.d]="slice.path" [style.fill]="slice.color" />
      }
    </svg>
    <ul>
      @for (slice of slices(); track $index) {
        <li><i [style.background]="slice.color"></i> {{ slice.name }}: {{ slice.amount }}</li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 24px;
      height: 220px;
    }
    svg {
      height: 100%;
      rotate: -90deg;
    }
    ul {
      max-height: 100%;
      margin: 0;
      padding: 0;
      overflow: auto;
      list-style: none;
    }
    i {
      display: inline-block;
      width: 10px;
      height: 10px;
    }
  `,
})
export class PieChart {
  readonly label = input.required<string>();
  readonly labels = input.required<readonly string[]>();
  readonly values = input.required<readonly number[]>();

  protected readonly slices = computed(() => {
    const total = this.values().reduce((sum, value) => sum + Math.abs(value), 0) || 1;
    let at = 0;
    return this.values().map((value, index) => {
      const from = at;
      at += Math.abs(value) / total;
      const point = (share: number) => `${Math.cos(share * 2 * Math.PI)} ${Math.sin(share * 2 * Math.PI)}`;
      // A whole circle can't be drawn as one arc.
      const to = Math.min(at, from + 0.9999);
      return {
        name: this.labels()[index],
        amount: amountText(value),
        color: chartColors[index % chartColors.length],
        path: `M 0 0 L ${point(from)} A 1 1 0 ${to - from > 0.5 ? 1 : 0} 1 ${point(to)} Z`,
      };
    });
  });
}
