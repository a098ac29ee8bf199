import { Component, computed, input } from '@angular/core';
import { type Data, read } from '../data.ts';
import type { Place } from './plan.ts';
import { sumText } from './sum-text.ts';

/** The last line of an entry grid. It stands apart so that a new sum does not redraw the rows. */
@Component({
  selector: 'kit-entry-sums',
  template: `
    <div role="row">
      @for (place of places(); track place.column.field) {
        <div role="gridcell" [class]="place.look" [style.left]="place.left" [style.right]="place.right">
          {{ texts()[$index] }}
        </div>
      }
    </div>
  `,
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
    .right {
      text-align: right;
    }
    .pinned {
      position: sticky;
      background: inherit;
    }
    @media (max-width: 599px) {
      .pinned {
        position: static;
      }
    }
  `,
})
export class EntrySums {
  readonly places = input.required<readonly Place[]>();
  readonly rows = input.required<readonly Data[]>();

  protected readonly texts = computed(() => this.places().map(({ column }) => this.text(column)));

  private text(column: Place['column']): string {
    if (column.sum === 'count') return String(this.rows().length);
    if (!column.sum) return '';
    const sum = this.rows().reduce((total, row) => total + (Number(read(row, column.field)) || 0), 0);
    return sumText(column, sum);
  }
}
