import { Component, inject } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { VoucherService } from '../../core/calls/voucher-service.ts';
import type { EVDTO, PrintViewDTO } from '../../core/records/voucher-dialogs.ts';
import { AppService } from '../../core/session/app-service.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Group } from '../../kit/form/field.ts';
import { Form } from '../../kit/form/form.ts';
import { bare, live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { RichText } from '../../kit/rich-text/rich-text.ts';

/** Mails a printed voucher as a PDF file. */
@Component({
  selector: 'app-send-email',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="DTO" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: '../../kit/dialog/column.css',
})
export class SendEmailDialog {
  private readonly dialog = inject<DialogHandle<PrintViewDTO, true>>(DIALOG);
  private readonly service = inject(VoucherService);
  private readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  protected readonly DTO = live<EVDTO>({
    VouID: this.dialog.data.VouID,
    AccountID: this.dialog.data.AccountID,
    ScreenID: this.dialog.data.ScreenID,
    SilentBulkEmailMode: false,
    Attachment: this.dialog.data.src,
  });

  protected readonly groups: Group<EVDTO>[] = [
    {
      columns: 2,
      fields: [
        ...['EmailFrom', 'SenderName'].map((path) => ({ path })),
        { path: 'EmailTo', warning: ({ Delivery }) => Delivery },
        ...['CcEmail', 'BccEmail', 'Subject'].map((path) => ({ path })),
        { path: 'EmailBody', caption: 'Text', editor: RichText, span: 2 },
      ],
    },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Send', key: 'F5', run: () => this.SendEmail() },
    { caption: 'Cancel', key: 'Escape', run: () => this.dialog.cancel() },
  ];

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    const { VouID, VoucherTypePrintID } = this.dialog.data;
    const file = await this.ask(this.service.PrintReport(VouID, VoucherTypePrintID, ['Original'], true));
    if (file === undefined) return;
    if (typeof file !== 'string' || file.startsWith('Error'))
      return this.messages.alert('Error generating file.', 'error');
    this.DTO.Attachment = this.app.GetReportPDFBaseURL() + encodeURIComponent(file);
    const values = await this.ask(this.service.LoadEmailValues(this.DTO));
    if (values) Object.assign(this.DTO, bare(values));
  }

  private async SendEmail(): Promise<void> {
    if ((await this.ask(this.service.SendEmail(this.DTO))) === undefined) return;
    this.messages.notice('Email sent successfully.');
    this.dialog.proceed(true);
  }
}
