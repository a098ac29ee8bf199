import { Component, computed, input } from '@angular/core';
import { chartColors } from './colors.ts';

/** Values that belong together: one for each caption. */
export interface Series {
  name: string;
  values: readonly number[];
}

/** A round step that divides the highest value into about four. */
function stepFor(highest: number): number {
  const rough = highest / 4 || 1;
  const power = 10 ** Math.floor(Math.log10(rough));
  return [1, 2, 2.5, 5, 10].map((factor) => factor * power).find((step) => step >= rough)!;
}

/** Amounts as people say them: 12 L (lakhs), 3.5 Cr (crores). */
function shortAmount(value: number): string {
  const [unit, name] = Math.abs(value) >= 1e7 ? [1e7, ' Cr'] : Math.abs(value) >= 1e5 ? [1e5, ' L'] : [1, ''];
  return `${Math.round((value / unit) * 100) / 100}${name}`;
}

/** Upright bars over their captions, side by side where there are several series. Every bar says its value in words too. */
@Component({
  selector: 'kit-bar-chart',
  template: `
    <div class="scale" aria-hidden="true">
      @for (line of lines(); track line) {
        <span [style.bottom.%]="(line / top()) * 100">{{ shortAmount(line) }}</span>
      }
    </div>
    <ul [attr.aria-label]="label()">
      @for (caption of labels(); track $index; let at = $index) {
        <li>
          @for (part of series(); track $index) {
            <div
              class="bar"
              [title]="part.name + ' ' + caption + ': ' + shortAmount(part.values[at])"
              [style.height.%]="(part.values[at] / top()) * 100"
              [style.background]="colors[$index % colors.length]"
            >
              <span class="unseen">{{ part.name }} {{ part.values[at] }}</span>
            </div>
          }
          <span class="caption">{{ caption }}</span>
        </li>
      }
    </ul>
    @if (series().length > 1) {
      <p aria-hidden="true">
        @for (part of series(); track $index) {
          <span><i [style.background]="colors[$index % colors.length]"></i> {{ part.name }}</span>
        }
      </p>
    }
  `,
  styleUrl: './bar-chart.css',
  host: { '[style.--lines]': 'lines().length - 1', '[style.--bar]': "72 / (series().length + 1) + '%'" },
})
export class BarChart {
  readonly label = input.required<string>();
  readonly labels = input.required<readonly string[]>();
  readonly series = input.required<readonly Series[]>();
  protected readonly shortAmount = shortAmount;
  protected readonly colors = chartColors;
  private readonly highest = computed(() => Math.max(0, ...this.series().flatMap(({ values }) => values)));
  private readonly step = computed(() => stepFor(this.highest()));
  protected readonly top = computed(() => Math.max(1, Math.ceil(this.highest() / this.step())) * this.step());
  protected readonly lines = computed(() =>
    Array.from({ length: Math.round(this.top() / this.step()) + 1 }, (_, n) => n * this.step()),
  );
}
