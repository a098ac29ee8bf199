import { NgComponentOutlet } from '@angular/common';
import { Component, computed, effect, input, output, signal, type Type } from '@angular/core';
import { Form } from '../../../kit/form/form.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { commandsOf } from './commands.ts';
import type { Pane } from './layout.ts';

/** One pane of a voucher screen. */
@Component({
  selector: 'app-voucher-pane',
  imports: [Commands, EntryGrid, Form, NgComponentOutlet],
  template: `
    @if (pane().groups; as groups) {
      <kit-form
        [labels]="pane().labels ?? 'beside'"
        [groups]="groups"
        [record]="form()"
        [lists]="form()"
        (past)="past.emit($event)"
      />
    }
    @if (table(); as table) {
      <kit-entry-grid
        [label]="table.label"
        [columns]="table.columns"
        [rows]="table.rows(form())"
        [locked]="form().isOnlyShown()"
        (past)="past.emit(undefined)"
      />
    }
    @if (commands(); as commands) {
      <kit-commands label="Entry" [commands]="commands" />
    }
    @if (own(); as component) {
      <ng-container *ngComponentOutlet="component; inputs: { form: form() }" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 6px;
      min-width: 0;
    }
    kit-entry-grid {
      flex: 1;
      min-height: 0;
    }
    /* Its row in hand is marked only while somebody types there. */
    kit-entry-grid:not(:focus-within) {
      --soft: var(--paper);
      --accent: var(--line);
    }
  `,
})
export class VoucherPane {
  readonly form = input.required<VoucherFormEngine>();
  readonly pane = input.required<Pane>();
  /** Enter was pressed where nothing follows in this pane. */
  readonly past = output<Event | undefined>();

  protected readonly own = signal<Type<unknown> | undefined>(undefined);
  protected readonly commands = computed(() => {
    const { commands } = this.pane();
    return commands && commandsOf(this.form(), commands);
  });
  private readonly columns = computed(() => this.pane().table?.columns(this.form()) ?? []);
  protected readonly table = computed(() => {
    const { table } = this.pane();
    return table && (!table.shown || table.shown(this.form())) ? { ...table, columns: this.columns() } : undefined;
  });

  constructor() {
    effect(
      () =>
        void this.pane()
          .own?.()
          .then((component) => this.own.set(component)),
    );
  }
}
