import { Component, computed, input } from '@angular/core';
import { ZeroIfNull } from '../../core/session/values.ts';
import { Chart } from '../../kit/chart/chart.ts';
import type { Series } from '../../kit/chart/picture.ts';
import type { Data } from '../../kit/data.ts';
import { fixedText } from '../../kit/numbers.ts';
import { isScreen } from '../../shared/report/kinds.ts';

/** Amounts read beside a chart as in the table above it. */
export const plainAmount = (amount: unknown): string => fixedText(ZeroIfNull(amount), 2);

const parts: Record<string, string> = {
  Sale: 'TotalSale',
  Purchase: 'TotalPurchase',
  Receipt: 'TotalReceipt',
  Payment: 'TotalPayment',
  Income: 'Incomes',
  Expenses: 'Expenses',
};

/** The months of the business summary as bars, the top list as a pie. */
@Component({
  selector: 'app-report-charts',
  imports: [Chart],
  template: `
    @if (months()) {
      <kit-chart label="Business Summary" [labels]="labels()" [series]="series()" [text]="text" />
    } @else {
      <kit-chart type="pie" label="Top list" [labels]="labels()" [series]="top()" [text]="text" />
    }
  `,
  styles: `
    :host {
      padding: 8px 10px;
      background: var(--paper);
    }
  `,
})
export class ReportCharts {
  readonly screen = input.required<number>();
  readonly rows = input.required<readonly Data[]>();
  protected readonly text = plainAmount;
  /** A last line can say something of the others; it has no figures. */
  private readonly bars = computed(() => this.rows().filter((row) => row.Amount ?? row.TotalSale !== undefined));
  protected readonly months = computed(() => isScreen(this.screen(), 'BusinessSummary'));
  protected readonly labels = computed(() => this.bars().map((row) => row.Month ?? row.Description ?? ''));
  protected readonly top = computed<Series[]>(() => [
    { name: 'Amount', values: this.bars().map((row) => ZeroIfNull(row.Amount)) },
  ]);
  protected readonly series = computed<Series[]>(() =>
    Object.entries(parts).map(([name, field]) => ({ name, values: this.bars().map((row) => ZeroIfNull(row[field])) })),
  );
}
