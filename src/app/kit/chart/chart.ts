import { afterRenderEffect, Component, DestroyRef, type ElementRef, inject, input, viewChild } from '@angular/core';
import { amountText } from '../numbers.ts';
import type { Picture, Series } from './picture.ts';

/**
 * Values as upright bars, or as parts of a whole. The exact ones stand under the pointer, and in a list for those who hear
 * the page. What draws them is loaded with the first chart.
 */
@Component({
  selector: 'kit-chart',
  template: `
    <canvas #canvas aria-hidden="true"></canvas>
    <ul class="unseen" [attr.aria-label]="label()">
      @for (caption of labels(); track $index; let at = $index) {
        <li>
          {{ caption }}:
          @for (part of series(); track $index) {
            {{ part.name }} {{ text()(part.values[at]) }}
          }
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      height: 200px;
    }
    canvas {
      position: absolute;
      inset: 0;
    }
  `,
})
export class Chart {
  readonly type = input<Picture['type']>('bar');
  readonly label = input.required<string>();
  readonly labels = input.required<readonly string[]>();
  readonly series = input.required<readonly Series[]>();
  /** Bars of one series have the house's colour unless another one is named. */
  readonly color = input<string>();
  /** What the values across and upwards are, where the captions do not tell. */
  readonly axes = input<Picture['axes']>();
  /** How amounts read around it, where that is not with commas. */
  readonly text = input<Picture['text']>(amountText);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    // When it can't be loaded, the list still tells the values.
    const drawing = import('./drawing.ts').then(
      ({ draw }) => (gone ? undefined : draw(this.canvas().nativeElement)),
      () => undefined,
    );
    let gone = false;
    inject(DestroyRef).onDestroy(() => {
      gone = true;
      void drawing.then((chart) => chart?.end());
    });
    afterRenderEffect(() => {
      const picture: Picture = {
        type: this.type(),
        labels: this.labels(),
        series: this.series(),
        color: this.color(),
        axes: this.axes(),
        text: this.text(),
      };
      void drawing.then((chart) => gone || chart?.show(picture));
    });
  }
}
