import { Component, computed, effect, input, output, untracked, viewChild } from '@angular/core';
import { Form } from '../../kit/form/form.ts';
import type { Group } from '../../kit/form/field.ts';
import type { Column } from '../../kit/grid/column.ts';
import { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import { bare } from '../../kit/live.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { Command } from '../../kit/page/command.ts';
import type { Pane, RecordField, Table } from './record-kind.ts';
import type { RecordScreen } from './record-screen.ts';
import { removeColumn, rowsOf } from './table-rows.ts';

/** One pane of a record's screen. While a saved record is only shown, only what finds another one can be changed. */
@Component({
  selector: 'app-record-pane',
  imports: [Commands, EntryGrid, Form, ReportGrid],
  template: `
    @if (groups(); as groups) {
      <kit-form
        [class.sided]="pane().dense"
        [labels]="pane().dense ? 'beside' : 'above'"
        [groups]="groups"
        [record]="screen().DTO"
        [lists]="screen().lists ?? {}"
        (past)="past.emit($event)"
      />
    }
    @if (pane().list; as list) {
      @defer (on immediate) {
        <kit-report-grid
          [label]="list.label"
          [columns]="listColumns()"
          [rows]="listRows()"
          [page]="list.page ?? 0"
          (opened)="list.opened?.($event, screen())"
        />
      }
    }
    @if (table(); as table) {
      <kit-entry-grid
        [label]="table.label"
        [columns]="columns()"
        [rows]="rows()"
        [locked]="locked()"
        [more]="table.more && more"
        [enter]="table.enter ?? 'along'"
        [blank]="table.blank"
        [state]="table.state"
        [empty]="empty()"
        [filtered]="!!table.filtered"
        [sortable]="!!table.sortable"
        [search]="table.search?.(screen().DTO) ?? ''"
        [completes]="!!table.completes"
        [changed]="screen().changed"
        (changedChange)="screen().changed = $event"
        (entered)="table.entered?.($event, screen())"
        (opened)="table.opened?.($event, screen())"
        (past)="past.emit(undefined)"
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
    .sided {
      --label-width: 104px;
    }
    kit-commands {
      --button-width: 140px;
    }
    kit-entry-grid {
      max-height: 400px;
    }
    kit-report-grid {
      height: 260px;
    }
    :host(.grows) {
      --share: 3;
      /* At least as high as what it holds: on phones the fields alone can fill the screen. */
      flex: var(--share) 0 auto;
      min-height: calc(var(--share) * 108px);
    }
    /* From edge to edge, down to the bar. */
    :host(.grows) kit-entry-grid {
      flex: 1 0 0;
      min-height: 216px;
      max-height: none;
      margin: 0 -10px -10px;
    }
    :host(.grows) kit-report-grid {
      flex: 1 0 0;
    }
    /* On paper the table pushes down what follows it. */
    @media print {
      :host(.grows) {
        display: block;
      }
    }
  `,
  host: { '[class.grows]': 'grows()', '[style.--share]': "typeof grows() === 'number' ? grows() : null" },
})
export class RecordPane {
  readonly screen = input.required<RecordScreen>();
  readonly pane = input.required<Pane & { title?: string }>();
  /** Enter was pressed in the last editor. */
  readonly past = output<Event | undefined>();

  private readonly grid = viewChild(EntryGrid);
  protected readonly table = computed(() => this.pane().table);
  protected readonly grows = computed(() => this.table()?.grows ?? this.pane().list?.grows);
  protected readonly rows = computed(() => rowsOf(this.table()!, this.screen()));
  protected readonly locked = computed(() => {
    const { locked } = this.table()!;
    return !!(locked ? locked(this.screen().DTO, this.screen()) : this.screen().locked);
  });
  protected readonly columns = computed(() => {
    const table = this.table()!;
    const columns = this.columnsOf(table);
    return table.remove ? [removeColumn(table, this.screen()), ...columns] : columns;
  });
  protected readonly empty = computed(() => {
    const { empty = 'No Records Found' } = this.table()!;
    return typeof empty === 'string' ? empty : empty(this.screen().DTO);
  });
  protected readonly listColumns = computed(() => this.columnsOf(this.pane().list!));
  protected readonly listRows = computed(() => bare(rowsOf(this.pane().list!, this.screen())));
  protected readonly more = () => this.table()?.more?.(this.screen().DTO, this.screen());

  protected readonly commands = computed((): readonly Command[] | undefined => {
    const { table, commands } = this.pane();
    const own = commands?.(this.screen());
    if (!table?.add) return own;
    const disabled = () => this.locked();
    return [{ caption: table.add, look: 'plain', disabled, run: () => this.add() }, ...(own ?? [])];
  });

  protected readonly groups = computed((): readonly Group[] | undefined => {
    const screen = this.screen();
    const bound = ({ caption, shown, locked, commit, filter, ...field }: RecordField) => ({
      ...field,
      required: field.required || untracked(() => screen.demands(field.path)),
      caption: typeof caption === 'function' ? (record: unknown) => caption(record, screen) : caption,
      shown: shown && ((record: unknown) => shown(record, screen)),
      locked: (record: unknown) => (!field.finds && screen.locked) || locked?.(record, screen),
      commit: (record: unknown, value: unknown, before: unknown) => {
        if (!field.finds && field.editor !== 'button') screen.touch(field.path);
        return commit?.(record, value, screen, before);
      },
      filter: filter && ((record: unknown) => filter(record, screen)),
    });
    return this.pane().groups?.map(({ shown, fields, ...group }) => ({
      ...group,
      shown: shown && ((record) => shown(record, screen)),
      fields: fields.map(bound),
    }));
  });

  constructor() {
    effect((leave) => {
      const [grid, { tables }] = [this.grid(), this.screen()];
      if (!grid) return;
      tables.add(grid);
      leave(() => tables.delete(grid));
    });
    effect(() => {
      const table = this.table();
      if (!table?.blank || !table.more || this.locked()) return;
      const last = this.rows().at(-1);
      if (!last || !table.blank(last)) untracked(this.more);
    });
  }

  /** Made once for a screen: a grid would take others for new columns. */
  private columnsOf({ columns }: Pick<Table, 'columns'>): readonly Column[] {
    const screen = this.screen();
    return typeof columns === 'function' ? untracked(() => columns(screen)) : columns;
  }

  private add(): void {
    this.more();
    this.grid()!.focusCell(bare(this.rows()).at(-1));
  }
}
