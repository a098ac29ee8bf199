import { Component, computed, inject, signal } from '@angular/core';
import type { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Form } from '../../kit/form/form.ts';
import { bare, live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { Tabs } from '../../kit/page/tabs.ts';
import { PickBox } from '../pick-box.ts';
import { pagesOf } from './option-pages.ts';
import type { OptionsDialogData } from './options-dialog.ts';

/** Everything that can be asked of a report, by topic. */
@Component({
  selector: 'app-options',
  imports: [Commands, Form, Tabs],
  template: `
    <kit-tabs [tabs]="titles" [(chosen)]="chosen" />
    <div class="page" role="tabpanel" [attr.aria-label]="chosen()">
      @if (tab(); as tab) {
        <kit-form [groups]="tab.groups" [record]="DTO" />
      }
    </div>
    <kit-commands [commands]="commands" />
  `,
  styleUrl: '../../kit/dialog/column.css',
  styles: `
    .page {
      flex: 1;
      min-height: 0;
      overflow: auto;
    }
  `,
})
export class ReportOptionsDialog {
  private readonly dialog = inject<DialogHandle<OptionsDialogData, RptDTO>>(DIALOG);
  private readonly account = inject(AppService).IsAccountLogin;
  /** A copy: the report keeps its parameters unless the changes are applied. */
  protected readonly DTO = live({ ...bare(this.dialog.data.DTO), RDTO: this.dialog.data.RDTO } as RptDTO);
  private readonly shown = pagesOf(this.dialog.data.ScreenID, this.dialog.data.RDTO, this.account).map((page) => ({
    ...page,
    groups: page.groups.map((group) => ({
      ...group,
      fields: group.fields.map((field) => (field.several ? { ...field, editor: PickBox } : field)),
    })),
  }));
  protected readonly titles = this.shown.map(({ title }) => title);
  protected readonly chosen = signal(this.titles[0] ?? '');
  protected readonly tab = computed(() => this.shown.find(({ title }) => title === this.chosen()));
  protected readonly commands: Command[] = [
    { caption: 'Apply', key: 'F5', icon: 'done', run: () => this.apply() },
    { caption: 'Cancel', key: 'Escape', icon: 'cancel', run: () => this.dialog.cancel() },
  ];

  private apply(): void {
    const { RDTO: _, ...DTO } = bare(this.DTO);
    this.dialog.proceed(DTO as RptDTO);
  }
}
