import { Component, DOCUMENT, inject, signal } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { VoucherService } from '../../core/calls/voucher-service.ts';
import { ReportOptionsService } from '../../core/constants/report-options.ts';
import type { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { beginOf } from '../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Group } from '../../kit/form/field.ts';
import { Form, goToUnread } from '../../kit/form/form.ts';
import { commitFocused } from '../../kit/keys.ts';
import { live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import type { PeriodChoice } from './searches.ts';

/** Chooses the period of a report, by days or by a range with a name; or the type into which a voucher is copied. */
@Component({
  selector: 'app-date-filter',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="record" (past)="finish($event)" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './lists.css',
})
export class DateFilterDialog {
  private readonly dialog = inject<DialogHandle<RptDTO, PeriodChoice>>(DIALOG);
  private readonly options = inject(ReportOptionsService);
  private readonly begin = inject(AppService).Company.BeginDate;
  private readonly ask = inject(Ask);
  private readonly document = inject(DOCUMENT);
  private readonly vouchers = inject(VoucherService);
  private readonly types = signal<readonly string[]>([]);
  private readonly choosesType = ZeroIfNull(this.dialog.data.DeliveryMode) === 1;
  protected readonly record = live({ ...this.dialog.data });

  protected readonly groups: Group<RptDTO>[] = [
    {
      columns: this.choosesType ? 1 : 2,
      fields: this.choosesType
        ? [
            {
              path: 'VoucherType',
              editor: 'select',
              list: () => this.types(),
            },
          ]
        : [
            { path: 'FromDate', editor: 'date' },
            { path: 'ToDate', editor: 'date', since: beginOf },
          ],
    },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F5', run: () => this.submit() },
    { caption: 'Set Range', shown: () => !this.choosesType, menu: this.ranges() },
  ];

  constructor() {
    if (this.choosesType) void this.loadTypes();
  }

  private async loadTypes(): Promise<void> {
    const reply = await this.ask(this.vouchers.LoadVoucherTypeList(this.record.VoucherType), { cover: false });
    this.types.set(reply?.VoucherTypesList ?? []);
  }

  /** A range applies at once. */
  private ranges(): Command[] {
    const { options, record } = this;
    const entries = (texts: readonly string[], set: (index: number) => void) =>
      texts.map((caption, index) => ({
        caption,
        run: () => {
          set(index);
          this.submit();
        },
      }));
    return [
      ...entries(options.Dates, (index) => options.GetDays(index, record, this.begin)),
      { caption: 'Week', menu: entries(options.Weeks, (index) => options.GetWeeks(index, record)) },
      { caption: 'Month', menu: entries(options.Months, (index) => options.GetMonths(index, record)) },
      { caption: 'Quarter', menu: entries(options.Quarter, (index) => options.GetQuarter(index, record)) },
      { caption: 'Year', menu: entries(options.Year, (index) => options.GetYears(index, record)) },
    ];
  }

  /** Enter in the last editor proceeds. */
  protected finish(event: Event): void {
    event.preventDefault();
    commitFocused(this.document);
    if (!goToUnread(this.document)) this.submit();
  }

  private submit(): void {
    const { FromDate, ToDate, VoucherType } = this.record;
    this.dialog.proceed({ FromDate, ToDate, VoucherType });
  }
}
