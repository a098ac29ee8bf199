import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { ReportService } from '../../core/calls/report-service.ts';
import type { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import type { Data } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Column } from '../../kit/grid/column.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { Shown } from './conditions.ts';
import { columnsOf } from './layout.ts';
import { summaries } from './summaries.ts';
import { withoutEmpty } from './tables.ts';

/** One summary of a voucher, or of the report on the screen. */
@Component({
  selector: 'app-summary-report',
  imports: [Commands, ReportGrid],
  template: `
    @if (items().length) {
      <kit-report-grid [label]="type" [columns]="columns()" [rows]="items()" [filtered]="false" [page]="6" />
      @if (dialog.data.HidesRows) {
        <p>This counts the whole report, also what the find boxes hide.</p>
      }
      <kit-commands [commands]="commands" />
    }
  `,
  styleUrl: '../dialogs/lists.css',
})
export class SummaryReportDialog {
  protected readonly dialog = inject<DialogHandle<RptDTO, void>>(DIALOG);
  private readonly reports = inject(ReportService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  private readonly grid = viewChild(ReportGrid);
  private readonly app = inject(AppService);
  protected readonly type = this.dialog.data.SummaryType;
  private readonly shown: Shown = {
    screen: 0,
    title: this.type,
    DTO: this.dialog.data,
    RDTO: {},
    register: {},
    company: this.app.Company,
    user: this.app.User,
  };
  private readonly layout = summaries.find(({ when }) => when(this.shown));
  protected readonly items = signal<readonly Data[]>([]);
  protected readonly columns = computed<Column[]>(() =>
    this.layout ? withoutEmpty(columnsOf(this.layout, this.shown), this.items()) : [],
  );
  protected readonly commands: Command[] = [
    { caption: 'Download', look: 'soft', run: () => this.grid()?.download(this.type) },
  ];

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    const { type, messages, dialog } = this;
    if (!this.layout) {
      await messages.alert('SummaryType not defined.');
      return dialog.cancel();
    }
    const reply = await this.ask(this.reports.GetSummaryReportData(dialog.data, type));
    if (!reply) return;
    this.items.set(reply.ReportData ?? []);
    if (this.items().length) return;
    await messages.alert('No records found');
    dialog.cancel();
  }
}
