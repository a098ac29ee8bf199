import { Component, computed, input, linkedSignal, viewChild } from '@angular/core';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { Chart } from '../../../kit/chart/chart.ts';
import type { Data } from '../../../kit/data.ts';
import { ReportGrid } from '../../../kit/grid/report-grid.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Menu } from '../../../kit/page/menu.ts';
import { isScreen } from '../../../shared/report/kinds.ts';
import { fieldsOf, hasColumnTotal } from '../../../shared/report/pivot-fields.ts';
import { type Area, pivot, type PivotField } from '../../../shared/report/pivot.ts';
import { plainAmount } from '../report-charts.ts';

const areas: [area: Area | undefined, caption: string][] = [
  [undefined, 'Fields'],
  ['row', 'Rows'],
  ['column', 'Columns'],
  ['data', 'Data'],
];

/** An analysis that people arrange themselves: fields are dragged, or sent by their menu, to rows, columns and data. */
@Component({
  selector: 'app-pivot-report',
  imports: [Chart, Menu, ReportGrid],
  template: `
    <div class="areas">
      @for (place of areas; track place) {
        <section (dragover)="$event.preventDefault()" (drop)="drop(place[0])">
          <h2>{{ place[1] }}</h2>
          @for (field of fieldsIn(place[0]); track field) {
            <kit-menu
              draggable="true"
              look="soft"
              [caption]="field.caption"
              [entries]="moves(field)"
              (dragstart)="dragged = field"
            />
          }
        </section>
      }
    </div>
    <kit-report-grid label="Analysis" [columns]="table().columns" [rows]="table().rows" />
    @if (charted() && bars().labels.length) {
      <kit-chart label="Analysis" [labels]="bars().labels" [series]="bars().series" [text]="text" />
    }
  `,
  styleUrl: './pivot-report.css',
})
export class PivotReport {
  readonly screen = input.required<number>();
  readonly rows = input.required<readonly Data[]>();
  readonly subtotals = input(false);
  private readonly grid = viewChild.required(ReportGrid);
  protected readonly areas = areas;
  protected readonly text = plainAmount;
  protected dragged?: PivotField;

  /** Each run starts from the field set of the screen. */
  private readonly fields = linkedSignal(() => fieldsOf(this.screen(), this.rows()));
  private readonly stock = computed(() => isScreen(this.screen(), 'SmartStockSummaryAnalysis'));
  protected readonly charted = this.stock;
  protected readonly table = computed(() =>
    pivot(this.rows(), this.fields(), {
      subtotals: this.subtotals() || this.stock(),
      columnTotal: hasColumnTotal(this.screen()),
    }),
  );

  /** The groups of the first row field with the longest bars, in the order of the table. */
  protected readonly bars = computed(() => {
    const [first] = this.fieldsIn('row');
    const data = this.fieldsIn('data');
    const groups = first ? pivot(this.rows(), [first, ...data]).rows : [];
    const lengthOf = (row: Data) => Math.max(...data.map(({ field }) => Math.abs(ZeroIfNull(row[`total ${field}`]))));
    const kept = new Set(groups.toSorted((one, other) => lengthOf(other) - lengthOf(one)).slice(0, 12));
    const largest = groups.filter((row) => kept.has(row));
    return {
      labels: largest.map((row) => row[`row ${first?.field}`]),
      series: data.map(({ field, caption }) => ({
        name: caption,
        values: largest.map((row) => ZeroIfNull(row[`total ${field}`])),
      })),
    };
  });

  protected fieldsIn(area: Area | undefined): PivotField[] {
    return this.fields().filter((field) => field.area === area);
  }

  protected moves(field: PivotField): Command[] {
    const allowed = areas.filter(([area]) => area !== field.area && (area !== 'data' || field.number));
    return allowed.map(([area, caption]) => ({
      caption: area ? `To ${caption}` : 'Remove',
      run: () => this.move(field, area),
    }));
  }

  protected drop(area: Area | undefined): void {
    if (this.dragged && (area !== 'data' || this.dragged.number)) this.move(this.dragged, area);
  }

  private move(field: PivotField, area: Area | undefined): void {
    this.fields.update((fields) => [...fields.filter((other) => other !== field), { ...field, area }]);
  }

  download(...file: Parameters<ReportGrid['download']>): Promise<void> {
    return this.grid().download(...file);
  }
}
