import { ApplicationRef, Component, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import type { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Column } from '../../kit/grid/column.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import { Keys } from '../../kit/keys.ts';
import { bare } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { listKind } from './list-kinds.ts';
import { numbersIn } from './search-kinds.ts';

/** The whole list of a kind: masters find their records in it, and a single choice ends it at once. */
@Component({
  selector: 'app-search-list',
  imports: [Commands, ReportGrid],
  template: `
    <kit-report-grid
      [label]="record.SearchListType"
      [columns]="columns"
      [rows]="rows()"
      [ticks]="!single"
      [(ticked)]="ticked"
      [listed]="false"
      [empty]="empty()"
      (opened)="pick($event)"
      (picked)="single && pick($event)"
    />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './lists.css',
})
export class SearchListComponent {
  private readonly dialog = inject<DialogHandle<RptDTO, Partial<RptDTO>>>(DIALOG);
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly application = inject(ApplicationRef);
  private readonly grid = viewChild.required(ReportGrid);
  protected readonly record = this.dialog.data;
  protected readonly single = !!this.record.SingleSelectionMode;
  private loaded = false;
  private readonly kind = listKind(this.record.SearchListType);

  /** An account is found by its telephone number too: everything that came with an entry counts. */
  protected readonly columns: Column[] = [
    { field: this.kind.name, caption: this.kind.caption, found: (row) => Object.values(row).join('\n') },
  ];
  protected readonly rows = signal<readonly Data[]>([]);
  protected readonly empty = signal('Loading');
  private readonly lost = signal(false);
  protected readonly ticked = signal<readonly Data[]>([]);
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F5', icon: 'check_circle', run: () => this.Proceed() },
    { caption: 'Try again', shown: () => this.lost(), run: () => this.load() },
  ];

  constructor() {
    void this.load().finally(inject(Keys).waiting.hold({ leaves: 'Escape' }));
    this.dialog.start = () => this.grid().find(this.record.SearchValue);
  }

  private async load(): Promise<void> {
    const { record, kind } = this;
    const refused = (reason: string) => {
      this.empty.set(reason);
      this.lost.set(true);
    };
    const rows: Data[] | undefined = await this.ask(kind.load(this.masters, record), { cover: false, refused });
    if (!rows) return;
    this.loaded = true;
    this.lost.set(false);
    this.rows.set(rows);
    const earlier = kind.fresh && this.single ? [] : numbersIn(record[kind.ids]);
    this.ticked.set(rows.filter((row) => earlier.includes(row[kind.id])));
    this.empty.set('No Records Found');
    this.application.tick();
  }

  protected pick(row: Data): void {
    if (this.single) this.finish([row]);
  }

  private Proceed(): void {
    if (!this.loaded) return this.dialog.cancel();
    const current = this.grid().current();
    this.finish(this.single && current ? [current] : this.ticked());
  }

  private finish(rows: readonly Data[]): void {
    const { id, name, written = name, ids, names, record } = this.kind;
    const changes: Data = {
      [ids]: rows.map((row) => row[id]).join(', '),
      [names]: rows.map((row) => row[written]).join(', '),
    };
    if (this.single && record && rows[0]) changes[record] = bare(rows[0]);
    this.dialog.proceed(changes);
  }
}
