import { Component, computed, input } from '@angular/core';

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

/** Upright bars over their captions. Every bar says its value to those who can't see it. */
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
        <li [title]="caption + ': ' + shortAmount(values()[at])">
          <div class="bar" [style.height.%]="(values()[at] / top()) * 100"></div>
          <span class="caption">
            {{ caption }}<span class="unseen">: {{ values()[at] }}</span>
          </span>
        </li>
      }
    </ul>
  `,
  styleUrl: './bar-chart.css',
  host: { '[style.--lines]': 'lines().length - 1' },
})
export class BarChart {
  readonly label = input.required<string>();
  readonly labels = input.required<readonly string[]>();
  readonly values = input.required<readonly number[]>();
  protected readonly shortAmount = shortAmount;
  private readonly step = computed(() => stepFor(Math.max(...this.values(), 0)));
  protected readonly top = computed(
    () => Math.max(1, Math.ceil(Math.max(...this.values(), 0) / this.step())) * this.step(),
  );
  protected readonly lines = computed(() =>
    Array.from({ length: Math.round(this.top() / this.step()) + 1 }, (_, n) => n * this.step()),
  );
}
