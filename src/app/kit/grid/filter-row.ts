import { Component, input, output } from '@angular/core';
import { Icon } from '../icon.ts';
import type { Column } from './column.ts';
import type { Place } from './plan.ts';

/** The boxes under a table's headers. What is typed there, the table looks for in the rows. */
@Component({
  selector: 'kit-filter-row',
  imports: [Icon],
  template: `
    <div role="row">
      @if (ticks()) {
        <div role="gridcell"></div>
      }
      @for (place of places(); track place.column) {
        <div
          role="gridcell"
          [class]="place.look"
          [style.left]="place.left"
          [style.right]="place.right"
          [attr.data-column]="$index"
        >
          @if (has()(place.column)) {
            <kit-icon name="search" />
            <input
              #box
              autocomplete="off"
              [attr.aria-label]="'Find in ' + place.caption"
              [value]="texts().get(place.column) ?? ''"
              (input)="typed.emit({ column: place.column, text: box.value })"
            />
          }
        </div>
      }
    </div>
  `,
  styleUrls: ['./places.css', './filter-row.css'],
})
export class FilterRow {
  readonly places = input.required<readonly Place[]>();
  readonly texts = input.required<ReadonlyMap<Column, string>>();
  /** Whether a column has a box. */
  readonly has = input.required<(column: Column) => boolean>();
  /** A column of check boxes stands before all others. */
  readonly ticks = input(false);
  readonly typed = output<{ column: Column; text: string }>();
}
