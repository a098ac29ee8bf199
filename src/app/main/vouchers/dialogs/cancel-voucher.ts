import { Component, inject } from '@angular/core';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/** Why a voucher is cancelled. The reason stays in the voucher's header; the opener cancels it afterwards. */
@Component({
  selector: 'app-cancel-voucher',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="form" [lists]="form" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class CancelVoucherDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  protected readonly form = this.dialog.data;
  protected readonly groups: Group<VoucherFormEngine>[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'VVDTO.TDTO.CancelledReasonID',
          caption: 'Reason',
          editor: 'select',
          list: { from: 'ReasonList', id: 'ComboID', name: 'Reason' },
        },
        { path: 'VVDTO.TDTO.CancelledRemarks', caption: 'Remarks', editor: 'area' },
      ],
    },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Save', key: 'F10', icon: 'save', run: () => this.dialog.proceed(true) },
  ];
}
