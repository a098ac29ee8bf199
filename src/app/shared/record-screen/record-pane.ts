import { Component, computed, input, output } from '@angular/core';
import { Form } from '../../kit/form/form.ts';
import { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { Pane, RecordField } from './record-kind.ts';
import type { RecordScreen } from './record-screen.ts';

/** One pane of a record's screen. While a saved record is only shown, its editors are locked, but for the free ones. */
@Component({
  selector: 'app-record-pane',
  imports: [Commands, EntryGrid, Form],
  template: `
    @if (groups(); as groups) {
      <kit-form [groups]="groups" [record]="screen().DTO" [lists]="screen().lists ?? {}" (past)="past.emit($event)" />
    }
    @if (pane().table; as table) {
      <kit-entry-grid
        [label]="table.label"
        [columns]="table.columns"
        [rows]="table.rows(screen().DTO)"
        [locked]="screen().locked"
        [more]="more"
      />
    }
    @if (commands(); as commands) {
      <kit-commands [label]="pane().title ?? 'Entry'" [commands]="commands" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 10px;
    }
    kit-commands {
      --button-width: 140px;
    }
    kit-entry-grid {
      max-height: 400px;
    }
  `,
})
export class RecordPane {
  readonly screen = input.required<RecordScreen>();
  readonly pane = input.required<Pane & { title?: string }>();
  /** Enter was pressed in the last editor. */
  readonly past = output<Event>();

  protected readonly more = () => this.pane().table?.more?.(this.screen().DTO);
  protected readonly commands = computed(() => this.pane().commands?.(this.screen()));
  protected readonly groups = computed(() => {
    const screen = this.screen();
    const locking = (field: RecordField): RecordField => ({
      ...field,
      locked: (record) => (!field.free && screen.locked) || field.locked?.(record),
    });
    return this.pane().groups?.map((group) => ({ ...group, fields: group.fields.map(locking) }));
  });
}
