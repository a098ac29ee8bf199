import { Component, inject } from '@angular/core';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

const details = (name: string) => `VVDTO.BMDDTO.${name}`;

/** How the goods travel, and the papers that belong to them. What is typed is in the voucher at once. */
const otherDetails: Group<VoucherFormEngine>[] = [
  {
    caption: 'Other Details',
    fields: [
      { path: details('LRNo'), caption: 'LR No' },
      { path: details('LRDate'), caption: 'LR.Dt', editor: 'date' },
      {
        path: details('TransportID'),
        caption: 'Transport',
        editor: 'select',
        list: { from: 'TransportList', id: 'TransportID', name: 'TransportName' },
        span: 2,
        commit: (form) => form.header.FillTransportGST(),
      },
      { path: details('Cases') },
      { path: details('eWayBillNo'), caption: 'EWay #' },
      { path: details('TransportGST'), caption: 'Trans GST' },
      { path: details('DocumentsThrough'), caption: 'Doc.Thru' },
      { path: details('FreightToPayPaid'), caption: 'Freight', editor: 'select', list: ['To Pay', 'Paid'] },
      { path: details('FreightAmount'), caption: 'Frgt Amt', editor: 'amount' },
      { path: details('VehicleNo') },
      { path: details('DueDays'), caption: 'Crdt Days', editor: 'number' },
      { path: details('DueDate'), editor: 'date' },
      { path: details('PONo'), caption: 'PO No' },
      { path: details('PODate'), caption: 'PO.Dt', editor: 'date' },
      { path: details('DCNo'), caption: 'DC No' },
      { path: details('DCDate'), caption: 'DC.Dt', editor: 'date' },
      { path: details('Reference'), caption: 'Enq.Ref' },
    ],
  },
];

@Component({
  selector: 'app-other-details',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="form" [lists]="form" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class OtherDetailsDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  protected readonly form = this.dialog.data;
  protected readonly groups = otherDetails;
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F5', icon: 'done', run: () => this.dialog.proceed(true) },
    { caption: 'Cancel', key: 'Escape', icon: 'cancel', run: () => this.dialog.cancel() },
  ];
}
