import { Component, computed, input, output, viewChild } from '@angular/core';
import { Form } from '../../kit/form/form.ts';
import { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { Command } from '../../kit/page/command.ts';
import type { Pane, RecordField, Table } from './record-kind.ts';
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

  private readonly grid = viewChild(EntryGrid);
  protected readonly more = () => this.pane().table?.more?.(this.screen().DTO);
  protected readonly commands = computed((): readonly Command[] | undefined => {
    const { table, commands } = this.pane();
    if (!table?.add) return commands?.(this.screen());
    const disabled = () => this.screen().locked;
    return [{ caption: table.add, look: 'plain', disabled, run: () => this.add(table) }];
  });
  protected readonly groups = computed(() => {
    const screen = this.screen();
    const locking = (field: RecordField): RecordField => ({
      ...field,
      locked: (record) => (!field.free && screen.locked) || field.locked?.(record),
    });
    return this.pane().groups?.map((group) => ({ ...group, fields: group.fields.map(locking) }));
  });

  private add({ rows }: Table): void {
    this.more();
    this.grid()!.focusCell(rows(this.screen().DTO).at(-1));
  }
}
