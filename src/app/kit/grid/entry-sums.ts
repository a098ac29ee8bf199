import { Component, computed, input, type Signal } from '@angular/core';
import type { Data } from '../data.ts';
import { live } from '../live.ts';
import type { Closing, Column } from './column.ts';
import type { Place } from './plan.ts';
import { addUp } from './report-rows.ts';
import { sumText } from './sum-text.ts';
import { entryValueText } from './value-text.ts';

/** The last line of an entry grid. It stands apart so that a new sum does not redraw the rows. */
@Component({
  selector: 'kit-entry-sums',
  template: `
    <div role="row">
      @for (place of places(); track place.column.field) {
        <div role="gridcell" [class]="place.look" [style.left]="place.left" [style.right]="place.right">
          @let cell = sums()()[place.column.field];
          <span [class]="cell?.look">{{ cell?.text }}</span>
        </div>
      }
    </div>
  `,
  styleUrl: './places.css',
  styles: `
    :host {
      display: block;
      position: sticky;
      z-index: 2;
      bottom: 0;
      border-top: 1px solid var(--ink);
      background: var(--paper);
      font-weight: 600;
    }
    [role='row'] {
      display: grid;
      grid-template-columns: var(--tracks);
      background: inherit;
    }
    [role='gridcell'] {
      padding: 0 7px;
      border-right: 1px solid transparent;
      line-height: var(--row);
      white-space: nowrap;
    }
    .wrong {
      color: var(--bad);
    }
    .final {
      border-bottom: 3px double var(--ink);
    }
  `,
})
export class EntrySums {
  readonly places = input.required<readonly Place[]>();
  readonly sums = input.required<Sums>();
}

/** What stands in the last line, by field. */
export type Sums = Signal<Readonly<Record<string, Partial<Closing>>>>;

/** The sum of amounts reads as they do. */
const textOf = (column: Column, sum: number): string =>
  column.kind === 'amount' && column.sum !== 'count' ? entryValueText(column, sum) : sumText(column, sum);

/**
 * Adds up the rows in parts, so that a changed cell asks only those beside it again, however many there are. A blank row
 * doesn't count.
 */
export function entrySums(
  rows: Signal<readonly Data[]>,
  columns: Signal<readonly Column[]>,
  blank: Signal<((row: Data) => unknown) | undefined>,
): Sums {
  const summed = computed(() => columns().filter(({ sum }) => sum && sum !== 'groups'));
  const parts = computed(() =>
    partsOf(rows()).map((rows) => {
      const records = rows.map((row) => live(row));
      const filled = () => records.filter((row) => !blank()?.(row));
      return computed(() => addUp(filled(), summed(), true));
    }),
  );
  return computed(() => {
    const added = parts().map((part) => part());
    const sums = Object.fromEntries(
      summed().map((column) => [column.field, added.reduce((sum, part) => sum + part.get(column)!, 0)]),
    );
    const text = (column: Column) => (column.field in sums ? textOf(column, sums[column.field]!) : '');
    return Object.fromEntries(
      columns().map((column) => [column.field, { text: text(column), ...column.closing?.(sums) }]),
    );
  });
}

const partsOf = (rows: readonly Data[], size = 64): Data[][] =>
  Array.from({ length: Math.ceil(rows.length / size) }, (_, part) => rows.slice(part * size, (part + 1) * size));
