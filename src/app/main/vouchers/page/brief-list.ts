import deleteIcon from '@material-design-icons/svg/filled/delete.svg';
import { Component, computed, input, output } from '@angular/core';
import type { Data } from '../../../kit/data.ts';
import { aloneText, isShown } from '../../../kit/grid/cell-text.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import type { RowKind } from '../engine/row-kind.ts';

addIcons({ delete: deleteIcon });

/** Rows as a phone shows them: name and figure, and below them two more fields. A tap opens the row. */
@Component({
  selector: 'app-brief-list',
  imports: [Icon],
  template: `
    <ul [attr.aria-label]="label()">
      @for (row of rows(); track row) {
        <li>
          @if (removable()) {
            <button type="button" class="remove" aria-label="Delete Row" (click)="removed.emit(row)">
              <kit-icon name="delete" />
            </button>
          }
          <button type="button" class="row" (click)="opened.emit(row)">
            @for (column of lines(); track $index) {
              <span>{{ column ? aloneText(column, row) : '' }}</span>
            }
            @if (state()?.(row)?.refused; as problem) {
              <span class="problem"><kit-icon name="error" />{{ problem }}</span>
            }
          </button>
        </li>
      } @empty {
        <li class="empty">No Records Found</li>
      }
    </ul>
  `,
  styles: `
    ul {
      margin: 0;
      padding: 0;
      border-block: 1px solid var(--line);
      background: var(--paper);
      list-style: none;
    }
    li {
      display: flex;
      border-bottom: 1px solid var(--line);
    }
    li:last-child {
      border: 0;
    }
    button {
      border: 0;
      background: none;
      cursor: pointer;
    }
    .remove {
      width: 44px;
      color: var(--ink-2);
    }
    .row {
      flex: 1;
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: 2px 10px;
      min-height: 44px;
      padding: 6px 10px;
      text-align: left;
    }
    /* The figure says most: it is what people compare with the goods before them. */
    .row span:nth-child(2) {
      color: var(--good);
      font-weight: 600;
    }
    .row span:nth-child(n + 3) {
      color: var(--ink-2);
      font-size: var(--label);
    }
    .row span:nth-child(even) {
      text-align: right;
    }
    .row span.problem:nth-child(n) {
      grid-column: 1 / -1;
      display: flex;
      align-items: center;
      gap: 4px;
      color: var(--bad);
      text-align: left;
      --icon: 16px;
    }
    .empty {
      justify-content: center;
      padding: 12px;
      color: var(--ink-2);
    }
  `,
})
export class BriefList {
  readonly label = input.required<string>();
  readonly rows = input.required<readonly Data[]>();
  readonly columns = input.required<readonly Column[]>();
  readonly brief = input.required<readonly string[]>();
  readonly removable = input(false);
  /** Says why a row is not as the server would have it: its price did not come, or was refused. */
  readonly state = input<RowKind['state']>();
  readonly opened = output<Data>();
  readonly removed = output<Data>();

  protected readonly aloneText = aloneText;
  protected readonly lines = computed(() =>
    this.brief()
      .map((field) => {
        // A table may show the figure in one of two columns, as a journal does with what comes in or goes out.
        const column = this.columns().find((candidate) => candidate.field === field) ?? { field };
        return isShown(column) ? column : undefined;
      })
      // The first four keep their places. Further ones, such as who comes at which hour, are there where they are needed.
      .filter((column, index) => index < 4 || column),
  );
}
