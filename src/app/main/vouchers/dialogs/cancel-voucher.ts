import { Component, inject } from '@angular/core';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { CancellationQuestion, CancellationReason } from '../engine/questions.ts';

/** Why a voucher is cancelled. */
@Component({
  selector: 'app-cancel-voucher',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="reason" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class CancelVoucherDialog {
  private readonly dialog = inject<DialogHandle<CancellationQuestion, CancellationReason>>(DIALOG);
  protected readonly reason = live<CancellationReason>({});
  protected readonly groups: Group<CancellationReason>[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'CancelledReasonID',
          caption: 'Reason',
          editor: 'select',
          list: { from: this.dialog.data.reasons, id: 'ComboID', name: 'Reason' },
        },
        { path: 'CancelledRemarks', caption: 'Remarks', editor: 'area' },
      ],
    },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Save', key: 'F10', icon: 'save', run: () => this.dialog.proceed(this.reason) },
  ];
}
