import { Component, inject } from '@angular/core';
import { type Data, isOn } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { printCopies } from '../engine/print-copies.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/** In which format, and for whom, a voucher is printed. */
@Component({
  selector: 'app-print-options',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="form" [lists]="form" />
    <kit-form [groups]="ticks" [record]="state" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class PrintOptionsDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  protected readonly form = this.dialog.data;
  /** The ticked copies, by flag. */
  protected readonly state = live<Data>({});

  protected readonly groups: Group<VoucherFormEngine>[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'VoucherTypePrintID',
          caption: 'Format Name',
          editor: 'select',
          list: { from: 'VTPCombo', id: 'VoucherTypePrintID', name: 'PrintFormatName' },
          commit: () => this.preselect(),
        },
      ],
    },
  ];
  protected readonly ticks: Group[] = [
    { columns: 1, fields: Object.entries(printCopies).map(([path, caption]) => ({ path, caption, editor: 'flag' })) },
  ];
  protected readonly commands: Command[] = [{ caption: 'Print', icon: 'print', key: 'F11', run: () => this.Print() }];

  constructor() {
    const { VTPCombo } = this.form;
    this.form.VoucherTypePrintID = VTPCombo[0].VoucherTypePrintID;
    this.preselect();
    // A single format that asks for no copies leaves nothing to choose.
    if (VTPCombo.length === 1 && !this.chosen().length) void this.Print();
  }

  private preselect(): void {
    const { VTPCombo, VoucherTypePrintID } = this.form;
    const format = VTPCombo.find((row) => row.VoucherTypePrintID === VoucherTypePrintID);
    for (const flag of Object.keys(printCopies)) this.state[flag] = isOn(format?.[flag]);
  }

  private chosen(): string[] {
    return Object.entries(printCopies).flatMap(([flag, copy]) => (this.state[flag] ? [copy] : []));
  }

  private async Print(): Promise<void> {
    const { form } = this;
    const asked = await form.commands.print(form.PrintVouID, form.VoucherTypePrintID!, this.chosen(), false);
    if (asked) this.dialog.proceed(true);
  }
}
