import { Component, computed, input, output } from '@angular/core';
import type { Data } from '../data.ts';
import { Icon } from '../icon.ts';
import type { EntryRow } from './entry-row.ts';

/** Says under an entry grid what is wrong with a row. A message box would swallow what is being typed. */
@Component({
  selector: 'kit-entry-problem',
  imports: [Icon],
  template: `
    @if (problem(); as problem) {
      <button type="button" (click)="picked.emit(problem)"><kit-icon name="error" />{{ problem.text }}</button>
    }
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 6px;
      width: 100%;
      min-height: var(--row);
      padding: 2px 7px;
      border: 0;
      background: none;
      color: var(--bad);
      text-align: left;
      cursor: pointer;
      --icon: 16px;
    }
  `,
  host: { role: 'status' },
})
export class EntryProblem {
  readonly rows = input.required<readonly EntryRow[]>();
  /** The person wants to see the row. */
  readonly picked = output<{ row: Data; field?: string }>();

  protected readonly problem = computed(() => {
    const index = this.rows().findIndex((row) => row.problem());
    const row = this.rows()[index];
    return row && { row: row.row(), field: row.problem()!.field, text: `Row ${index + 1}: ${row.problem()!.text}` };
  });
}
