import { Component, computed, input, output, type Signal } from '@angular/core';
import type { Data } from '../data.ts';
import { Icon } from '../icon.ts';
import { bare, live } from '../live.ts';
import type { EntryDrafts } from './entry-drafts.ts';
import type { RowState } from './entry-row.ts';
import type { Plan } from './plan.ts';

/** What is wrong with a row: a text that can't be understood, with its column, or a refusal. */
export interface Problem {
  row: Data;
  field?: string;
  text: string;
}

interface Table {
  rows: Signal<readonly Data[]>;
  plan: Signal<Plan>;
  state: Signal<((row: any) => RowState | undefined) | undefined>;
  wrong: EntryDrafts['wrong'];
  /** Rows that the screen may have refused: asking thousands that nobody has seen or changed would take too long. */
  known: () => Iterable<Data>;
}

/** The problems of a table, also of rows that are out of view. */
export function entryProblems({ rows, plan, state, wrong, known }: Table): Signal<readonly Problem[]> {
  const textOf = (row: Data): string | undefined => {
    const typed = wrong().get(row);
    if (!typed) return state()?.(live(row))?.refused;
    const place = plan().places.find(({ column }) => column.field === typed.field);
    return `${place?.caption}: ${typed.complaint}`;
  };
  return computed(() => {
    const asked = new Set([...wrong().keys(), ...(state() ? known() : [])].map((row) => bare(row)));
    return [...asked]
      .flatMap((row) => {
        const text = textOf(row);
        const at = text ? rows().indexOf(row) : -1;
        return at < 0 ? [] : { at, row, field: wrong().get(row)?.field, text: `Row ${at + 1}: ${text}` };
      })
      .sort((one, other) => one.at - other.at);
  });
}

/** Says under an entry grid what is wrong with a row. A message box would swallow what is being typed. */
@Component({
  selector: 'kit-entry-problem',
  imports: [Icon],
  template: `
    @if (problems()[0]; as problem) {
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
  readonly problems = input.required<readonly Problem[]>();
  /** The person wants to see the row. */
  readonly picked = output<Problem>();
}
