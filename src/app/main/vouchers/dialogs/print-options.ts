import { Component, inject } from '@angular/core';
import { type Data, isOn } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { printCopies } from '../../../core/constants/print-copies.ts';
import type { PrintOptionsQuestion } from '../engine/questions.ts';

/** In which format, and for whom, a voucher is printed. */
@Component({
  selector: 'app-print-options',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="state" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class PrintOptionsDialog {
  private readonly dialog = inject<DialogHandle<PrintOptionsQuestion, true>>(DIALOG);
  private readonly formats = this.dialog.data.formats;
  /** The chosen format, and the ticked copies by flag. */
  protected readonly state = live<Data>({ VoucherTypePrintID: this.formats[0].VoucherTypePrintID });

  protected readonly groups: Group[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'VoucherTypePrintID',
          caption: 'Format Name',
          editor: 'select',
          list: { from: this.formats, id: 'VoucherTypePrintID', name: 'PrintFormatName' },
          commit: () => this.preselect(),
        },
      ],
    },
    { columns: 1, fields: Object.entries(printCopies).map(([path, caption]) => ({ path, caption, editor: 'flag' })) },
  ];
  protected readonly commands: Command[] = [{ caption: 'Print', icon: 'print', key: 'F11', run: () => this.Print() }];

  constructor() {
    this.preselect();
    // A single format that names no copies, and does not ask for them, leaves nothing to choose.
    const [format, another] = this.formats;
    if (!another && !isOn(format.AskCopies) && !this.chosen().length) void this.Print();
  }

  private preselect(): void {
    const format = this.formats.find((row) => row.VoucherTypePrintID === this.state.VoucherTypePrintID);
    for (const flag of Object.keys(printCopies)) this.state[flag] = isOn(format?.[flag]);
  }

  private chosen(): string[] {
    return Object.entries(printCopies).flatMap(([flag, copy]) => (this.state[flag] ? [copy] : []));
  }

  private async Print(): Promise<void> {
    if (await this.dialog.data.print(this.state.VoucherTypePrintID, this.chosen())) this.dialog.proceed(true);
  }
}
