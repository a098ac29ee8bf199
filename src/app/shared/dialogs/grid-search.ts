import { afterNextRender, ApplicationRef, Component, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { ReportService } from '../../core/calls/report-service.ts';
import { Device } from '../../core/session/device.ts';
import { type Data, words } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Column } from '../../kit/grid/column.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import { Keys } from '../../kit/keys.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { Find } from './incremental-search.ts';
import { SearchPane } from './search-pane.ts';
import { changesOf, earlierChoice, listOf, ownName } from './search-kinds.ts';
import type { GridChoice, GridSearch } from './searches.ts';

/** Picks one or several entries of any kind from the server's list. Contracts are too many: they are searched for. */
@Component({
  selector: 'app-grid-search',
  imports: [Commands, ReportGrid, SearchPane],
  template: `
    @if (searching) {
      <app-search-pane label="Contract" [columns]="columns" [find]="find" [(text)]="text" (picked)="choose([$event])" />
    } @else {
      <kit-report-grid
        [label]="list"
        [columns]="columns"
        [rows]="rows()"
        [ticks]="!single"
        [(ticked)]="ticked"
        [page]="15"
        [listed]="false"
        [empty]="empty()"
        (opened)="single && choose([$event])"
        (picked)="single && phone && choose([$event])"
        (tapped)="single && choose([$event])"
      />
    }
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './lists.css',
})
export class GridSearchComponent {
  private readonly dialog = inject<DialogHandle<GridSearch, GridChoice>>(DIALOG);
  private readonly reports = inject(ReportService);
  private readonly ask = inject(Ask);
  private readonly application = inject(ApplicationRef);
  private readonly grid = viewChild(ReportGrid);
  private readonly pane = viewChild(SearchPane);
  private readonly record = { ...this.dialog.data.record };
  private readonly kind = this.record.SearchListType;

  private loaded = false;
  protected readonly phone = inject(Device).isPhone();
  protected readonly list = listOf(this.kind);
  protected readonly single = this.record.SingleSelectionMode;
  protected readonly searching = this.list === 'Contract';
  protected readonly text = signal(this.dialog.data.typed || (this.record.SearchValue ?? ''));
  protected readonly columns: Column[] = [{ field: 'Description', caption: ownName(this.record) || words(this.list) }];
  protected readonly rows = signal<readonly Data[]>([]);
  protected readonly empty = signal('Loading');
  private readonly lost = signal(false);
  protected readonly ticked = signal<readonly Data[]>([]);
  protected readonly commands: Command[] = [
    { caption: 'Apply', key: 'F5', icon: 'done', run: () => this.Proceeds() },
    { caption: 'Cancel', key: 'Escape', icon: 'cancel', run: () => this.dialog.cancel() },
    { caption: 'Try again', shown: () => this.lost(), run: () => this.ShowSearchResult() },
  ];

  constructor() {
    if (this.searching) afterNextRender(() => this.pane()?.begin());
    else {
      this.dialog.start = () => this.grid()?.find(this.dialog.data.typed);
      void this.ShowSearchResult().finally(inject(Keys).waiting.hold({ leaves: 'Escape' }));
    }
  }

  private async ShowSearchResult(): Promise<void> {
    const refused = (reason: string) => {
      this.empty.set(reason);
      this.lost.set(true);
    };
    const call = this.reports.GetMultiSelectDataForOptions(this.list, this.record);
    const reply = await this.ask(call, { cover: false, refused });
    if (!reply) return;
    this.loaded = true;
    this.lost.set(false);
    const rows: Data[] = reply.OptionData ?? [];
    this.rows.set(rows);
    this.ticked.set(earlierChoice(this.kind, this.record, rows));
    this.empty.set('No Records Found');
    this.application.tick();
  }

  protected readonly find: Find = async (SearchValue, refused) => {
    const call = this.reports.GetMultiSelectDataForOptions(this.list, { ...this.record, SearchValue });
    const reply = await this.ask(call, { cover: false, asksAgain: true, refused });
    return reply?.OptionData;
  };

  private Proceeds(): void {
    // Without its list nobody could see what was chosen before, so it stays.
    if (!this.searching && !this.loaded) return this.dialog.cancel();
    const current = this.searching ? this.pane()?.current() : this.single ? this.grid()?.current() : undefined;
    this.choose(current ? [current] : this.ticked());
  }

  protected choose(rows: readonly Data[]): void {
    const [first] = rows;
    const changes = changesOf(this.kind, this.record, rows);
    this.dialog.proceed({ changes, ID: first?.ID ?? 0, Description: first?.Description ?? '' });
  }
}
